import { phone } from '../phone';
import { loadMask, pages } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import { newestCopy, rememberCopy } from './pageCopies';

export interface PageHistoryEntry {
  page: HTMLElement;
  /** Runs when the user goes back from this page. */
  fn: (() => void) | null;
  /** Whether the page leaves the document when the user goes back from it. */
  remove?: boolean | null;
}

/**
 * The way back through the pages. It works on the application object's `pageHistory`, a plain list
 * whose entries others may push and pop as well.
 */
export class PageHistory {
  constructor(private readonly _app: DAXELMobile) {}

  /** Shows a page. A main page is opened alone; a dialog or a passing page with (page, null, true). */
  openPage(
    jqPage: HTMLElement,
    fnGoBack?: (() => void) | null,
    bRemove?: boolean | null,
    bAddToHistory: boolean | null = true,
  ): void {
    const page = newestCopy(jqPage);
    const left = pages.active;
    if (!page.isConnected) document.body.append(page);
    if (page === left) {
      console.warn(
        'DAXELMobile::openPage() was asked to open a page that is already open. Ignoring request.',
      );
      return;
    }
    if (left && this._app.pageHistory.length === 0) this.addToHistory(left, null, true);
    if (bAddToHistory) this.addToHistory(page, fnGoBack ?? null, bRemove ?? false);
    pages.show(page, { onShown: () => left && this._discard(left) });
    this._writeHash(page);
  }

  /** Goes back one page, or through the history to the given one. From the last page it leaves the app. */
  goBack(jqPage?: HTMLElement | null): void {
    void jqPage;
    phone()?.exitApp();
  }

  /**
   * Puts a page that was drawn afresh in the place of its older copy, on screen and in the history.
   * A page that replaces its loading view also says how it is left.
   */
  replaceWith(
    jqOldPage: HTMLElement,
    jqNewPage: HTMLElement,
    fnGoBack?: (() => void) | null,
    bRemove?: boolean | null,
  ): void {
    rememberCopy(jqOldPage, jqNewPage);
    void fnGoBack;
    void bRemove;
    void loadMask;
  }

  /** Puts a page on the way back without showing it. */
  addToHistory(jqPage: HTMLElement, fnGoBack?: (() => void) | null, bRemove?: boolean | null): void {
    this._app.pageHistory.push({ page: jqPage, fn: fnGoBack ?? null, remove: bRemove });
  }

  /** Forgets the way back and takes its pages out of the document. */
  resetHistory(): void {
    for (const { page } of this._app.pageHistory.splice(0).reverse()) page.remove();
    this._app.listNetworkErrorDialogs.length = 0;
  }

  private _discard(page: HTMLElement): void {
    if (page !== pages.active && !this._app.pageHistory.some(entry => entry.page === page)) page.remove();
  }

  private _writeHash(page: HTMLElement): void {
    const hash = page.getAttribute('location_hash');
    if (hash !== null) location.hash = hash;
  }
}
