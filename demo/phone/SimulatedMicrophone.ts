import type { Microphone, PhoneError, Stop } from '../../src/phone';
import type { SimulatedPhone } from './SimulatedPhone';

/** Hears silence, a buffer at a time. */
export class SimulatedMicrophone implements Microphone {
  private _timer: ReturnType<typeof setInterval> | undefined;
  private readonly _listeners = new Set<(samples: number[]) => void>();
  private readonly _errorListeners = new Set<(error: PhoneError) => void>();

  constructor(private readonly _phone: SimulatedPhone) {}

  async hasPermission(): Promise<boolean> {
    return this._phone.kept?.permissions.includes('RECORD_AUDIO') ?? false;
  }

  async requestPermission(): Promise<{ granted: boolean; message: string }> {
    const granted = await this._phone.requestPermissions(['RECORD_AUDIO']);
    return { granted, message: granted ? '' : 'The user said no' };
  }

  async start({ bufferSize, sampleRate }: Parameters<Microphone['start']>[0]): Promise<void> {
    if (this._timer) throw { code: 1, message: 'The microphone is on already' } satisfies PhoneError;
    const silence = new Array<number>(bufferSize).fill(0);
    this._timer = setInterval(
      () => {
        for (const listener of this._listeners) listener([...silence]);
      },
      (1000 * bufferSize) / sampleRate,
    );
    this._phone.tell('The microphone is on');
  }

  async stop(): Promise<void> {
    clearInterval(this._timer);
    this._timer = undefined;
    this._phone.tell('The microphone is off');
  }

  isCapturing(): boolean {
    return this._timer !== undefined;
  }

  onCapture(listener: (samples: number[]) => void): Stop {
    this._listeners.add(listener);
    return () => this._listeners.delete(listener);
  }

  onError(listener: (error: PhoneError) => void): Stop {
    this._errorListeners.add(listener);
    return () => this._errorListeners.delete(listener);
  }
}
