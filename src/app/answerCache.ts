import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** Answers of the proxy that hold for the rest of the run. A key belongs to one user, resource and payload. */
export const answerCache = {
  key(request: string): string {
    return `DM_CACHE_${bytesToHex(md5(utf8ToBytes(request)))}`;
  },

  get(key: string): unknown {
    return JSON.parse(sessionStorage.getItem(key) ?? 'null');
  },

  keep(key: string, answer: object): void {
    try {
      sessionStorage.setItem(key, JSON.stringify(answer));
    } catch {
      // The storage is full: the next request asks again.
    }
  },

  drop(key: string): void {
    sessionStorage.removeItem(key);
  },
};
