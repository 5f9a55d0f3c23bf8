import { markup } from '../ui';
import type { AnyComponent } from './ComponentBase';
import './MoreRows.css';

/** What the next page of a list has brought: "more" may follow, "all" is there, or it "failed" and the user has been told. */
export type NextPage = 'more' | 'all' | 'failed';

/**
 * Stands where a list goes on that is read page by page, below its rows or above them: it asks for the next page while
 * the reader comes near. `KeptRows` then shows the longer list, and the row that is read stays in its place.
 */
export class MoreRows {
  readonly element = markup`<div class="k7r-dm-more-rows"></div>`.toElement();
  private readonly _watcher = new IntersectionObserver(
    entries => entries.some(({ isIntersecting }) => isIntersecting) && void this._load(),
    { rootMargin: '50% 0px' },
  );
  /** Of the list as it was loaded last. What an earlier one still brings counts no more. */
  private _list = {};
  private _loadingOf: object | undefined;

  constructor(
    owner: Pick<AnyComponent, 'own'>,
    private readonly _loadNext: () => Promise<NextPage>,
  ) {
    owner.own(() => this._watcher.disconnect());
  }

  /** A list has been loaded, or loaded anew, and may go on. */
  start(): void {
    this._list = {};
    this.element.replaceChildren();
    this._watch();
  }

  /** All is there. */
  stop(): void {
    this._list = {};
    this.element.replaceChildren();
    this._watcher.disconnect();
  }

  private _watch(): void {
    this._watcher.disconnect();
    this._watcher.observe(this.element); // it answers at once
  }

  private async _load(): Promise<void> {
    const list = this._list;
    if (this._loadingOf === list) return;
    this._loadingOf = list;
    this._watcher.disconnect();
    this.element.replaceChildren(
      markup`<span class="ui-spinner" role="status" aria-label="Loading"></span>`.toElement(),
    );
    const next = await this._loadNext();
    if (this._list !== list) return;
    this._loadingOf = undefined;
    this.element.replaceChildren();
    if (next === 'more') this._watch();
    if (next === 'failed') this._offerRetry();
  }

  private _offerRetry(): void {
    const button = markup`<button type="button" class="ui-button ui-quiet">Try Again</button>`.toElement();
    button.addEventListener('click', () => void this._load());
    this.element.replaceChildren(button);
  }
}
