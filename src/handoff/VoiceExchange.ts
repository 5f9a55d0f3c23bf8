import type { Microphone, Stop } from '../phone';
import { phone, phoneError } from '../phone';
import { withoutData } from '../start';

interface Listener {
  /** The server has heard enough. */
  heard(): void;
  /** Its answer to what was said. */
  answered(reply: string): void;
  /** The connection is gone without an answer. */
  failed(): void;
}

const settings = {
  audioSourceType: 0,
  sampleRate: 16_000,
  bufferSize: 8192,
  channels: 1,
  format: 'PCM_16BIT',
} as const;

/**
 * One spoken command, over one connection: first whom it may be about, then what the microphone hears, then "STOP".
 * Nothing of it reaches its listener once it has ended.
 */
export class VoiceExchange {
  /** The phone asks its user for the microphone. On Android that pauses the app. */
  isAsking = false;
  private readonly _socket: WebSocket;
  private readonly _over = new AbortController();
  private readonly _stops: Stop[] = [];
  private _isRecording = true;

  constructor(
    address: string,
    private readonly _greeting: () => string,
    private readonly _listener: Listener,
  ) {
    this._socket = new WebSocket(address);
    const { signal } = this._over;
    this._socket.addEventListener('open', () => this._begin(), { signal });
    this._socket.addEventListener('message', ({ data }) => this._hear(String(data)), { signal });
    this._socket.addEventListener('close', () => this._fail(), { signal });
  }

  /** Ends the recording; the answer is still to come. What was said before the connection stood is lost. */
  stop({ byServer = false } = {}): void {
    if (!this._isRecording) return;
    this._endRecording();
    if (this._socket.readyState !== WebSocket.OPEN) this._fail();
    else if (!byServer) this._socket.send('STOP');
  }

  end(): void {
    this._over.abort();
    this._endRecording();
    this._socket.close();
  }

  private _begin(): void {
    this._socket.send(this._greeting());
    const microphone = phone()?.microphone;
    if (microphone) void this._record(microphone);
  }

  /** Without the permission, or after a fault, the exchange goes on without sound. */
  private async _record(microphone: Microphone): Promise<void> {
    try {
      if (!(await microphone.hasPermission())) {
        this.isAsking = true;
        const { granted, message } = await microphone.requestPermission().finally(() => {
          this.isAsking = false;
        });
        if (!granted) {
          console.error(`User denied permission to record: ${message}`);
          return;
        }
      }
      if (!this._isRecording || microphone.isCapturing()) return;
      this._stops.push(
        microphone.onCapture(samples => this._socket.send(JSON.stringify(samples))),
        microphone.onError(error => console.error(withoutData(JSON.stringify(error)))),
        () => void microphone.stop().catch(logFault),
      );
      await microphone.start(settings);
      // The user may have stopped while it started.
      if (!this._isRecording) await microphone.stop();
    } catch (error) {
      logFault(error);
    }
  }

  private _endRecording(): void {
    this._isRecording = false;
    for (const stop of this._stops.splice(0)) stop();
  }

  private _hear(frame: string): void {
    if (frame === 'SUBMITTING_AUDIO') {
      this.stop({ byServer: true });
      this._listener.heard();
      return;
    }
    this.end();
    this._listener.answered(frame);
  }

  private _fail(): void {
    this.end();
    this._listener.failed();
  }
}

function logFault(error: unknown): void {
  console.error(`The microphone failed: ${phoneError(error).message}`);
}
