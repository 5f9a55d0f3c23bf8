import './LoadMask.css';
import { openLayer } from './Layer';
import { markup } from './Markup';
import { pages } from './Pages';

const stalledAfter = 15_000;

/**
 * Covers a page while work is under way. Each page counts its own masks in the attribute `load_mask_count`;
 * the display stands over the page on screen as long as that page has one.
 */
class LoadMask {
  private _display: HTMLDialogElement | undefined;
  private _closeDisplay: (() => void) | undefined;
  private _stallTimer: ReturnType<typeof setTimeout> | undefined;
  private _onAbort: (() => void) | undefined;
  /** When the user began to wait, and when the last display has closed. */
  private _since = 0;
  private _closedAt = Number.NEGATIVE_INFINITY;

  constructor() {
    pages.onChange(page => this.refresh(page));
  }

  get isShown(): boolean {
    return this._display !== undefined;
  }

  count(page: HTMLElement): number {
    return Math.max(0, Number.parseInt(page.getAttribute('load_mask_count') ?? '', 10) || 0);
  }

  show(page: HTMLElement): void {
    page.setAttribute('load_mask_count', String(this.count(page) + 1));
    this.refresh(page);
    if (page === pages.active) this._awaitStall();
  }

  hide(page: HTMLElement): void {
    page.setAttribute('load_mask_count', String(Math.max(0, this.count(page) - 1)));
    this.refresh(page);
  }

  /** Shows what the page's own count says, when it is the page on screen. */
  refresh(page: HTMLElement): void {
    if (page !== pages.active) return;
    if (this.count(page) === 0) this._closeDisplay?.();
    else if (!this.isShown) this._openDisplay();
  }

  /** How much of a transfer is done, and with `onAbort` a control that ends it. Both go with the mask. */
  progress(percent: number, onAbort?: () => void): void {
    const transfer = this._display?.querySelector<HTMLElement>('.k7r-jq-dm-progress-exit-container');
    const bar = transfer?.querySelector('progress');
    const abort = transfer?.querySelector('button');
    if (!transfer || !bar || !abort) return;
    this._onAbort = onAbort;
    transfer.hidden = false;
    bar.value = percent;
    abort.hidden = !onAbort;
  }

  private _openDisplay(): void {
    const display = document.createElement('dialog');
    display.className = 'ui-load';
    display.ariaLabel = 'Loading';
    display.append(
      markup`
        <span class="ui-load-card"><span class="ui-spinner"></span></span>
        <div class="k7r-jq-dm-progress-exit-container" hidden>
          <progress class="k7r-jq-dm-progress-bar" max="100" aria-label="Transfer"></progress>
          <button type="button" class="k7r-jq-dm-exit-loading-btn">Cancel</button>
        </div>
        <button type="button" class="k7r-jq-dm-stalled-exit-container" hidden>
          This is taking longer than usual. <small>Tap to go on without waiting.</small>
        </button>`.toFragment(),
    );
    display.querySelector('.k7r-jq-dm-exit-loading-btn')?.addEventListener('click', event => {
      event.stopPropagation();
      this._onAbort?.();
    });
    display.addEventListener('click', () => {
      if (display.classList.contains('ui-stalled') && pages.active) this.hide(pages.active);
    });
    // Between two requests of one wait the page must not look free.
    const now = performance.now();
    if (now - this._closedAt > 100) this._since = now;
    display.style.setProperty('--waited', `${now - this._since}ms`);
    document.body.append(display);
    this._display = display;
    this._closeDisplay = openLayer(display, () => this._displayClosed(), { dismissible: false });
    this._awaitStall();
  }

  private _displayClosed(): void {
    clearTimeout(this._stallTimer);
    this._closedAt = performance.now();
    this._display?.remove();
    this._display = this._closeDisplay = this._onAbort = undefined;
    if (pages.active) this.refresh(pages.active); // a web view can close a dialog by itself
  }

  private _awaitStall(): void {
    clearTimeout(this._stallTimer);
    this._stallTimer = setTimeout(() => {
      const display = this._display;
      const notice = display?.querySelector<HTMLElement>('.k7r-jq-dm-stalled-exit-container');
      display?.classList.add('ui-stalled');
      notice?.removeAttribute('hidden');
      if (document.activeElement === display) notice?.focus(); // so that it is heard
    }, stalledAfter);
  }
}

export const loadMask = new LoadMask();
