import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { numberOf, parseRecord } from './reading';

const prefix = 'DM_CACHE_';

/** Answers of the proxy that hold for the rest of the session. A key belongs to one user, resource and payload. */
export const answerCache = {
  key(request: string): string {
    return `${prefix}${bytesToHex(md5(utf8ToBytes(request)))}`;
  },

  get(key: string): unknown {
    const { answer, lifetime, since } = parseRecord(sessionStorage.getItem(key) ?? '');
    // The clock may have been put back.
    return lifetime && Math.abs(Date.now() - numberOf(since)) > numberOf(lifetime) ? undefined : answer;
  },

  /** `lifetime` in milliseconds, for what changes during a session. */
  keep(key: string, answer: object, lifetime?: number): void {
    try {
      sessionStorage.setItem(key, JSON.stringify({ answer, lifetime, since: Date.now() }));
    } catch {
      // The storage is full: the next request asks again.
    }
  },

  drop(key: string): void {
    sessionStorage.removeItem(key);
  },

  clear(): void {
    for (const key of Object.keys(sessionStorage)) if (key.startsWith(prefix)) sessionStorage.removeItem(key);
  },
};
