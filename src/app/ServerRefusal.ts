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

/** What the user may read of a failure. */
export function wordsOf(failure: unknown): string {
  return failure instanceof ServerRefusal ? failure.words() : String(failure);
}
