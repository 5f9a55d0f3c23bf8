/**
 * Tells whether an answer still belongs to the newest request of its kind:
 *
 *   const isLatest = this._searches.start();
 *   apiCall(true, '/provider/search', data, found => { if (isLatest()) this.show(found); });
 */
export class Latest {
  #newest = 0;

  start(): () => boolean {
    this.#newest += 1;
    const own = this.#newest;
    return () => own === this.#newest;
  }

  /** No answer counts any more. */
  cancel(): void {
    this.#newest += 1;
  }
}
