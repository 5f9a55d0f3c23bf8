import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { answerServer } from './applicationServer';
import { answerBundle } from './bundles';
import { answerRelay } from './contacts';
import { answerControl, answerControls } from './controls';
import type { Hospital } from './Hospital';
import { Incoming, reply, send } from './http';
import { answerProxy } from './proxy';
import { PushService } from './pushService';
import { HttpError, unexpected } from './refusals';
import { answerRegistration } from './registration';
import { answerReportFile } from './reportFiles';
import { answerUsageService } from './usageService';
import { VoiceServer } from './voiceServer';

/** What else the server answers, such as the app's files. */
type Others = (incoming: Incoming) => Promise<Response | undefined>;

/** `SLOW=300 npm test` finds the tests that hang on a quick hospital. */
const slow = Number(process.env.SLOW ?? 0);

/** Requests and answers overtake each other. */
async function takeTime(answer: () => Promise<Response>): Promise<Response> {
  if (slow) await sleep(Math.random() * slow);
  const response = await answer();
  if (slow) await sleep(Math.random() * slow);
  return response;
}

/**
 * Serves any number of hospitals and the service that registers their site codes:
 *
 *   /registration/site_code/DEMO   /hospital/DEMO/proxy   /hospital/DEMO/api/…
 */
export class HospitalServer {
  readonly hospitals = new Map<string, Hospital>();
  readonly voice = new VoiceServer();
  private readonly _pushService = new PushService();
  private readonly _server: Server;
  private readonly _sockets: WebSocketServer;
  private _origin = '';

  constructor(readonly others?: Others) {
    this._server = createServer((message, response) => void this._answer(message, response));
    this._sockets = new WebSocketServer({ server: this._server });
    this._sockets.on('connection', (socket, { url = '' }) => {
      if (url === '/voice') this.voice.connect(socket);
      else this._pushService.connect(url.slice('/push/'.length), socket);
    });
  }

  /** Port 0: any that is free. */
  async listen(port = 0): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      this._sockets.once('error', reject); // its server's errors reach it first
      this._server.listen(port, '127.0.0.1', resolve);
    });
    const address = this._server.address();
    if (typeof address !== 'object' || !address) throw new Error('The server has no port');
    this._origin = `http://localhost:${address.port}`;
  }

  async close(): Promise<void> {
    const closed = new Promise(resolve => this._server.close(resolve));
    this._server.closeAllConnections();
    for (const socket of this._sockets.clients) socket.terminate();
    await closed;
  }

  get origin(): string {
    return this._origin;
  }

  get siteCodeUrl(): string {
    return `${this._origin}/registration`;
  }

  add(hospital: Hospital): Hospital {
    hospital.address = `${this._origin}/hospital/${hospital.siteCode}`;
    hospital.carry = (registration, payload) => this._pushService.send(registration, payload);
    this.hospitals.set(hospital.siteCode, hospital);
    return hospital;
  }

  private async _answer(message: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const incoming = await Incoming.from(message, this._origin);
      await send(incoming.method === 'OPTIONS' ? reply(200, '') : await this._route(incoming), response);
    } catch (error) {
      if (!message.complete) return; // The client has gone.
      const { status, body, reason } = error instanceof HttpError ? error : unexpected(error);
      // When a connection merely closes, the browser asks again by itself.
      if (status === 0)
        message.socket.end('HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n');
      else await send(reply(status, body, reason), response);
    }
  }

  private async _route(incoming: Incoming): Promise<Response> {
    const common = (await answerRegistration(this, incoming)) ?? (await answerUsageService(this, incoming));
    if (common) return common;
    const { pathname } = incoming.url;
    if (pathname === '/hospital') return answerControls(this, incoming);
    const [, siteCode = '', path = ''] = /^\/hospital\/([^/]+)\/(.+)$/.exec(pathname) ?? [];
    const hospital = this.hospitals.get(decodeURIComponent(siteCode));
    if (hospital && path === 'proxy') return takeTime(() => answerProxy(hospital, incoming));
    if (hospital && path.startsWith('api/'))
      return takeTime(() => answerServer(hospital, path.slice(3), incoming));
    if (hospital && path.startsWith('relay/')) return answerRelay(hospital, incoming);
    if (hospital && path.startsWith('quickview/')) return answerReportFile(hospital, incoming);
    if (hospital && path === 'bundle') return answerBundle(hospital, incoming);
    if (hospital) return answerControl(hospital, path, incoming);
    return (await this.others?.(incoming)) ?? reply(404, 'Not found');
  }
}
