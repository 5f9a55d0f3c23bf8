import { parseRecord, textOf } from './reading';

/**
 * The server has refused a request. Its own words may name a patient: they are for the screen alone. Written out, as
 * in a report, a refusal tells only its kind: "refused" or "HTTP 502".
 */
export class ServerRefusal extends Error {
  constructor(
    kind: string,
    /** A function, as the console writes out what an error holds. */
    readonly words: () => string,
  ) {
    super(kind);
  }

  override toString(): string {
    return this.message;
  }
}

/**
 * Whether a server has said no. After a gateway's error, a time-out or a broken connection it may all the same have
 * done what was asked.
 */
export function isRefusal(failure: unknown): boolean {
  return failure instanceof ServerRefusal && /^(refused|HTTP 4\d\d)$/.test(failure.message);
}

/** What the user may read of a failure; nothing when a gateway has sent a page of its own. */
export function wordsOf(failure: unknown): string {
  const words = failure instanceof ServerRefusal ? failure.words() : String(failure ?? '');
  if (/^\s*</.test(words)) return '';
  return /^\s*\{/.test(words) ? textOf(parseRecord(words).message) : words;
}
