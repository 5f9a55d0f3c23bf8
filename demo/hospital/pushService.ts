import type { WebSocket } from 'ws';
import type { PushPayload } from '../phone/pushPresets';

/** Stands for the push services of the phones' makers: each simulated phone keeps a line open, by its registration. */
export class PushService {
  private readonly _lines = new Map<string, Set<WebSocket>>();

  connect(registration: string, socket: WebSocket): void {
    const lines = this._lines.get(registration) ?? new Set(); // two windows may show the same phone
    this._lines.set(registration, lines.add(socket));
    socket.on('close', () => lines.delete(socket));
  }

  send(registration: string, payload: PushPayload): void {
    for (const line of this._lines.get(registration) ?? []) line.send(JSON.stringify(payload));
  }
}
