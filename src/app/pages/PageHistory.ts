import { endComponentsIn } from '../../framework';
import { phone } from '../../phone';
import { closePopup, loadMask, pages, setPageOpener, type Transition } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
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
  constructor(private readonly _app: DAXELMobile) {
    setPageOpener({
      open: (page, onClosed) => this.openPage(page, onClosed, true),
      close: page => this.closePage(page),
    });
  }

  /**
   * Shows a page. A main page is opened alone; a dialog or a passing page with (page, null, true): it leaves the
   * document when the user goes back from it, and the components in it end.
   */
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
    left?.setAttribute('scroll_position', String(scrollY));
    if (left?.isConnected && this._app.pageHistory.length === 0) this.addToHistory(left, null, true);
    if (bAddToHistory) this.addToHistory(page, fnGoBack, bRemove ?? false);
    this._show(page, 'forward', { onShown: () => left && this._discard(left) });
  }

  /** Goes back one page, or through the history to the given one. From the last page it leaves the app. */
  goBack(jqPage?: HTMLElement | null): void {
    const entries = this._app.pageHistory;
    const current = pages.active;
    this._drop(entry => !document.body.contains(entry.page));

    const isRecorded = entries.at(-1)?.page === current;
    const wanted = jqPage && newestCopy(jqPage);
    const target = entries.findLastIndex(entry => entry.page === wanted);
    if (entries.length <= (isRecorded ? 1 : 0)) {
      phone()?.exitApp();
      return;
    }

    let left: PageHistoryEntry[] = [];
    if (target >= 0) left = entries.splice(target + 1).reverse();
    else if (isRecorded) left = entries.splice(-1);
    const destination = entries.at(-1);
    if (!destination) return;
    this._show(destination.page, 'back', {
      onBegin: () => {
        for (const entry of left) this._leave(entry);
        if (current && !isRecorded) this._discard(current);
        if (target >= 0 && destination.page !== current) destination.fn?.();
      },
    });
  }

  /** Goes back from this page when it is on screen; from beneath other pages it goes unseen. */
  closePage(jqPage: HTMLElement): void {
    const page = newestCopy(jqPage);
    if (page === pages.active) this.goBack();
    else for (const entry of this._drop(({ page: dropped }) => dropped === page)) this._leave(entry);
  }

  /**
   * Puts a page that was drawn afresh in the place of its older copy: in the document, in the history and,
   * without a transition, on screen. A component that replaces its loading page also says how the full page
   * is left; a copy that already stands in the document stays where it is.
   */
  replaceWith(
    jqOldPage: HTMLElement,
    jqNewPage: HTMLElement,
    fnGoBack?: (() => void) | null,
    bRemove?: boolean | null,
  ): void {
    const wasOnScreen = jqOldPage === pages.active && (jqOldPage.isConnected || jqNewPage.isConnected);
    const entries = this._app.pageHistory.filter(({ page }) => page === jqOldPage || page === jqNewPage);
    for (const entry of entries) entry.page = jqNewPage;
    const newest = entries.at(-1);
    if (newest && fnGoBack !== undefined) newest.fn = fnGoBack;
    if (newest && bRemove !== undefined) newest.remove = bRemove;

    const position = jqOldPage.getAttribute('scroll_position');
    if (position !== null) jqNewPage.setAttribute('scroll_position', position);
    for (; loadMask.count(jqOldPage) > 0; loadMask.hide(jqOldPage)) loadMask.show(jqNewPage);
    rememberCopy(jqOldPage, jqNewPage);

    if ((newest || wasOnScreen) && !jqNewPage.isConnected) jqOldPage.replaceWith(jqNewPage);
    jqOldPage.remove();
    if (!wasOnScreen) return;
    // A loading page has no address yet.
    if (jqNewPage.getAttribute('location_hash') !== jqOldPage.getAttribute('location_hash'))
      nameInAddress(jqNewPage);
    pages.show(jqNewPage, { transition: 'none' });
  }

  /** Puts a page on the way back without showing it. */
  addToHistory(jqPage: HTMLElement, fnGoBack?: (() => void) | null, bRemove?: boolean | null): void {
    this._app.pageHistory.push({ page: newestCopy(jqPage), fn: fnGoBack ?? null, remove: bRemove });
  }

  /** Forgets the way back; its pages leave the document, and with them every dialog that waits for an answer. */
  resetHistory(): void {
    while (closePopup());
    this._app.listNetworkErrorDialogs.length = 0;
    for (const { page } of this._app.pageHistory.splice(0).reverse()) page.remove();
  }

  private _show(
    page: HTMLElement,
    transition: Transition,
    { onBegin, onShown }: { onBegin?: () => void; onShown?: () => void },
  ): void {
    // Ends the input, so that what was typed is not lost, and the phone's keyboard closes.
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && focused.matches('input, select, textarea, [contenteditable]'))
      focused.blur();

    // One without an address stands above another: the address must not go on naming the page that was left.
    const named = ({ page }: PageHistoryEntry) => page.hasAttribute('location_hash');
    nameInAddress((transition === 'back' && this._app.pageHistory.findLast(named)?.page) || page);
    pages.show(page, {
      transition,
      onBegin: () => {
        scrollTo(0, Number.parseFloat(page.getAttribute('scroll_position') ?? '') || 0);
        this._app.isLoading = loadMask.count(page) > 0;
        onBegin?.();
      },
      onShown,
    });
  }

  private _leave(entry: PageHistoryEntry): void {
    try {
      entry.fn?.();
    } catch (error) {
      reportError(error);
    }
    if (entry.remove && this._discard(entry.page)) endComponentsIn(entry.page);
  }

  /** Takes a page out of the document, unless it has come back on screen or on the way back since. */
  private _discard(page: HTMLElement): boolean {
    if (page === pages.active || this._app.pageHistory.some(entry => entry.page === page)) return false;
    page.remove();
    return true;
  }

  /** Takes entries out of the shared list, and returns them last first. */
  private _drop(isMeant: (entry: PageHistoryEntry) => boolean): PageHistoryEntry[] {
    const entries = this._app.pageHistory;
    const dropped = entries.filter(isMeant).reverse();
    for (const entry of dropped) entries.splice(entries.lastIndexOf(entry), 1);
    return dropped;
  }
}

/** The start router finds the page by it again. */
function nameInAddress(page: HTMLElement): void {
  const hash = page.getAttribute('location_hash');
  if (hash !== null) location.hash = hash;
}
