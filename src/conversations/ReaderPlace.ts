import type { AnyComponent } from '../framework';
import { pages } from '../ui';

/** Whoever is so near the end, in pixels, reads what comes. */
const nearEnd = 400;

/** Below the end of any page. iPhones take what has more than 31 bits for 0. */
const farthest = 1e9;

/** Where the reader is on a page that goes on at its end, above a footer that grows and shrinks. */
export class ReaderPlace {
  isNearEnd = true;
  /** Until the reader turns back. */
  private _isAtEnd = true;
  private _offset = 0;
  /** Where the footer begins, in pixels from above. */
  private _lowestLine = 0;
  private _footer: HTMLElement | undefined;

  /** `onNearEnd` runs when the reader comes there. */
  constructor(
    private readonly _page: AnyComponent,
    private readonly _onNearEnd: () => void,
  ) {
    const { signal } = _page;
    addEventListener('scroll', () => this._noteScroll(), { passive: true, signal });
    addEventListener('resize', () => this._keepLineInSight(), { signal });
  }

  watch(footer: HTMLElement): void {
    this._footer = footer;
    const size = new ResizeObserver(() => this._keepLineInSight());
    size.observe(footer);
    this._page.own(() => size.disconnect());
  }

  /** A page beneath others opens there. */
  scrollToEnd(behavior: ScrollBehavior = 'instant'): void {
    this._isAtEnd = true;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this._page.jqDom.setAttribute('scroll_position', String(farthest));
    if (this._isOnScreen)
      scrollTo({ top: document.documentElement.scrollHeight, behavior: isStill ? 'instant' : behavior });
  }

  private get _isOnScreen(): boolean {
    return pages.active === this._page.jqDom;
  }

  private _noteScroll(): void {
    if (!this._isOnScreen) return;
    const below = document.documentElement.scrollHeight - innerHeight - scrollY;
    const wasNearEnd = this.isNearEnd;
    this.isNearEnd = below <= nearEnd;
    this._isAtEnd = below < 2 || (this._isAtEnd && scrollY >= this._offset); // it may still be on its way there
    this._offset = scrollY;
    if (this.isNearEnd && !wasNearEnd) this._onNearEnd();
  }

  /** The phone's keyboard or an attachment takes room from below: the line that stands there moves up with it. */
  private _keepLineInSight(): void {
    if (!this._isOnScreen || !this._footer) return;
    const before = this._lowestLine;
    this._lowestLine = innerHeight - this._footer.offsetHeight;
    if (this._isAtEnd) this.scrollToEnd();
    else if (before) scrollTo(0, this._offset + before - this._lowestLine);
  }
}
