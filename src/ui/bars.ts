import { pages } from './Pages';

const root = document.documentElement;
const answers = '.ui-dialog :is(.ui-content, .ui-content > :only-child) > .ui-buttons:last-child';
export const bars = `.ui-header, .ui-footers, .ui-footer:not(.ui-footers > *), ${answers}`;

let watched: HTMLElement[] = [];
let aboveFooter: HTMLElement | null = null;
const sizes = new ResizeObserver(follow);
const parts = new MutationObserver(watch);
let changed = () => {};

/** Calls this one listener whenever header, footer or screen have changed their size. */
export function onBarsChange(listener: () => void): void {
  changed = listener;
}

/** The header of the page on screen. */
export function pageHeader(): HTMLElement | undefined {
  return watched.find(isHeader);
}

/** Where it ends. */
export function headerEnd(): number {
  const header = pageHeader();
  return header ? Math.max(0, header.getBoundingClientRect().bottom) : 0;
}

/** Where the content of that page ends: at its footer, unless that is hidden, the keyboard or the edge of the screen. */
export function contentEnd(): number {
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {};
  const feet = watched.filter(bar => !isHeader(bar) && bar.offsetHeight > 0);
  if (aboveFooter?.offsetHeight) feet.push(aboveFooter);
  return Math.min(offsetTop + height, ...feet.map(foot => foot.getBoundingClientRect().top));
}

/** Where the buttons begin that stay at a popup's lower edge, or else that edge: with large text they may be further below. */
export function footStart(popup: HTMLElement): number {
  const { bottom } = popup.getBoundingClientRect();
  const foot = [...popup.querySelectorAll('.ui-buttons, .ui-menu-close')].findLast(
    it => getComputedStyle(it).position === 'sticky',
  );
  return Math.min(bottom, foot?.getBoundingClientRect().top ?? bottom);
}

function isHeader(bar: HTMLElement): boolean {
  return bar.matches('.ui-header');
}

function watch(): void {
  const page = pages.active;
  if (!page) return;
  sizes.disconnect();
  watched = [...page.querySelectorAll<HTMLElement>(bars)];
  aboveFooter = page.querySelector('.ui-above-footer');
  for (const bar of [...watched, aboveFooter]) if (bar) sizes.observe(bar, { box: 'border-box' });
}

/**
 * Header and footer are as high as their words: what has the focus, such as the line being written, is never beneath.
 * What has it in a bar is in sight, and scrolls nothing.
 */
function measure(focused: EventTarget | null = document.activeElement): void {
  const header = pageHeader();
  const above = header?.offsetHeight ?? 0;
  const footer = Math.max(0, ...watched.map(bar => (isHeader(bar) ? 0 : bar.offsetHeight)));
  const below = footer + (aboveFooter?.offsetHeight ?? 0);
  if (aboveFooter) aboveFooter.style.bottom = `${footer}px`;
  const passing = header && above + below > innerHeight * 0.4 ? passingIn(header) : 0;
  if (header) header.style.top = passing ? `${-passing}px` : '';
  const isCrowded = passing > 0 && above - passing + below > innerHeight * 0.4;
  for (const bar of watched) if (!isHeader(bar)) bar.classList.toggle('ui-passing', isCrowded);
  root.style.scrollPaddingBlock = isInBar(focused) ? '0px' : `${above - passing}px ${below}px`;
}

function follow(): void {
  if (aboveFooter?.isConnected === false && pages.active?.isConnected) watch();
  measure();
  changed();
}

function isInBar(element: EventTarget | null): boolean {
  return element instanceof Element && element.closest(bars) !== null;
}

/** How much of a header may scroll away: what shares a box with its `ui-kept`. */
function passingIn(header: HTMLElement): number {
  let kept = header.querySelector<HTMLElement>('.ui-kept');
  while (kept && getComputedStyle(kept).position !== 'sticky') kept = kept.parentElement;
  if (!kept || kept === header) return 0;
  let box = kept.parentElement;
  while (box && !box.offsetHeight) box = box.parentElement; // `display: contents`
  if (!box) return 0;
  const { top, marginBottom } = getComputedStyle(kept);
  const around = box === header ? Number.parseFloat(top) + Number.parseFloat(marginBottom) : 0;
  return box.clientHeight - kept.offsetHeight - around;
}

pages.onChange(page => {
  parts.disconnect();
  parts.observe(page, { childList: true });
  watch();
});
addEventListener('resize', follow);
window.visualViewport?.addEventListener('resize', () => changed());

// Chromium scrolls to what gets the focus before it tells so, iPhones only after that.
addEventListener('focusout', ({ relatedTarget }) => measure(relatedTarget));
addEventListener('focusin', ({ target }) => measure(target));

/** For browsers that scroll to a field that gets the focus as if bars covered nothing. */
export function uncoverFields(): void {
  addEventListener('focusin', ({ target }) => {
    if (target instanceof Element && target.matches('.ui-input, [contenteditable]') && !isInBar(target))
      requestAnimationFrame(() => target.scrollIntoView({ block: 'nearest' }));
  });
}
