/**
 * Tells whether an answer still belongs to the newest request of its kind:
 *
 *   const isLatest = this._searches.start();
 *   const found = await tryAsk(this, '_search', '/provider/search', request, { isLatest });
 *   if (found && isLatest()) this.show(found);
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
