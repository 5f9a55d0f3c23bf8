/**
 * Tells whether an answer still belongs to the newest request of its kind:
 *
 *   const isLatest = this._searches.start();
 *   apiCall(true, '/provider/search', data, found => { if (isLatest()) this.show(found); });
 */
export class Latest {
  private _newest = 0;

  start(): () => boolean {
    this._newest += 1;
    const own = this._newest;
    return () => own === this._newest;
  }

  /** No answer counts any more. */
  cancel(): void {
    this._newest += 1;
  }
}
