import { loadMask, pages } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { newestCopy } from '../pages/pageCopies';

/** Covers pages while work is under way. Each page counts its own masks. */
export class LoadMasks {
  constructor(private readonly _app: DAXELMobile) {}

  /**
   * Covers the page, or the one on screen, and returns what uncovers that same page again, once:
   * for work that may end after the user has moved on.
   */
  showLoad(jqPage?: HTMLElement | null): () => void {
    this._app.isLoading = true;
    const page = jqPage ?? pages.active;
    if (!page) return () => {};
    loadMask.show(newestCopy(page));
    let covered = true;
    return () => {
      if (covered) this.hideLoad(page);
      covered = false;
    };
  }

  /** Takes one mask off the page, or off the one on screen. */
  hideLoad(jqPage?: HTMLElement | null): void {
    this._app.isLoading = false;
    const page = jqPage ?? pages.active;
    if (page) loadMask.hide(newestCopy(page));
  }
}
