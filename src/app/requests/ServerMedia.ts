import type { DAXELMobile } from '../DAXELMobile';
import { serverAccess } from './serverAccess';

type Medium = HTMLImageElement | HTMLVideoElement;

/** No copy of these outlives the sign-out. */
const patientsMedia = /^\/(photo|video)\//;

/**
 * Loads the application server's pictures and videos: `<img data-media="/user/1001/avatar" alt="">`,
 * `<video data-media="/video/7#t=5">`. One that can't be loaded raises its "error" event, and is hidden, so that
 * what lies beneath it shows. Whoever shows a patient's medium tells it by the event "left" that nobody sees it any more:
 * it is let go, or no longer loaded, and the line is free for what comes next.
 */
export class ServerMedia {
  /** What its user has changed: at its former address the browser goes on showing the one before. */
  private readonly _changes = new Map<string, string>();
  /** A token leaves the address as it is, and the browser keeps some pictures for weeks: each start asks anew. */
  private readonly _start = `_=${Date.now()}`;

  constructor(private readonly _app: DAXELMobile) {}

  /** Those inside `root` that have no source yet. Without the slash, foreign markup could name another server. */
  load(root: ParentNode): void {
    for (const medium of root.querySelectorAll<Medium>('[data-media^="/"]:not([src])'))
      void this._load(medium);
  }

  /** Shows what has changed on the server, wherever it stands. */
  reload(resource: string): void {
    this._changes.set(resource, `_=${Date.now()}`);
    for (const medium of document.querySelectorAll<Medium>(`[data-media="${resource}"]`))
      void this._load(medium);
  }

  private async _load(medium: Medium): Promise<void> {
    const { authType, session } = this._app;
    const [path = '', fragment = ''] = (medium.dataset.media ?? '').split(/(?=#)/);
    /** After another sign-in it is another one. */
    const access = () => {
      const { query, headers } = serverAccess(this._app);
      const parameters = [...query, this._changes.get(path) ?? this._start].join('&');
      return { address: `${this._app.daxelApiUrl}${path}?${parameters}`, headers };
    };
    medium.onload = () => {
      medium.hidden = false;
    };
    medium.onerror = () => {
      medium.hidden = true;
    };
    const isOfPatient = patientsMedia.test(path);
    if (authType !== 'TOKEN' && !isOfPatient) {
      medium.src = access().address + fragment;
      return;
    }
    // An address can't carry the token, and what it shows stays in the browser's cache.
    const stop = new AbortController();
    const end = session.own(() => stop.abort());
    medium.addEventListener('left', end, { once: true });
    try {
      const cache = isOfPatient ? 'no-store' : 'default';
      const get = () => {
        const { address, headers } = access();
        return fetch(address, { headers, cache, signal: stop.signal });
      };
      let reply = await get();
      if (reply.status === 401 && (await this._app.reopenSession())) reply = await get();
      if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
      const copy = URL.createObjectURL(await reply.blob());
      const release = () => URL.revokeObjectURL(copy);
      medium.src = copy + fragment;
      if (medium instanceof HTMLImageElement && !isOfPatient) medium.decode().then(release, release);
      else stop.signal.addEventListener('abort', release);
    } catch {
      medium.dispatchEvent(new Event('error'));
    }
  }
}
