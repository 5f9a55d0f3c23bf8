import { topLayer } from './Layer';
import { pages } from './Pages';

const root = document.documentElement;
const answers = '.ui-dialog :is(.ui-content, .ui-content > :only-child) > .ui-buttons:last-child';
const bars = `.ui-header, .ui-footers, .ui-footer:not(.ui-footers > *), ${answers}`;

let watched: HTMLElement[] = [];
let aboveFooter: HTMLElement | null = null;
const sizes = new ResizeObserver(follow);
const parts = new MutationObserver(watch);
let changed = () => {};

/** For what stands at their edges. */
export function onBarsChange(listener: () => void): void {
  changed = listener;
}

/** Where the header of the page on screen ends. */
export function headerEnd(): number {
  const header = watched.find(isHeader);
  return header ? Math.max(0, header.getBoundingClientRect().bottom) : 0;
}

/**
 * Where a message hides nothing: at the top, below whose page it is, but over a header that holds only tools, as above a
 * list. Where that would cover what is read, such as the first patient's name, it stands above the footer, if the page
 * goes on there or has nothing to show.
 */
export function messagePlace(message: HTMLElement): { side: 'top' | 'bottom'; distance: number } {
  const page = pages.active;
  const popup = topLayer().querySelector(':scope > :is(.ui-popup, .ui-panel)');
  if (popup) {
    // It has its own words for whose it is.
    const name = popup.querySelector('h1, h2, h3, h4, .ui-menu-head') ?? popup;
    const isFree = name.getBoundingClientRect().top > message.offsetHeight + 4;
    return { side: isFree ? 'top' : 'bottom', distance: 4 };
  }
  const header = watched.find(isHeader);
  const holdsOnlyTools = header?.querySelector('h1.ui-unseen') && !header.querySelector('h2');
  const start = holdsOnlyTools ? 0 : headerEnd() + 4;
  const atTop = { side: 'top', distance: Math.min(start, innerHeight / 3) } as const;
  const height = message.offsetHeight + 8;
  if (!page || !isInUse(page, headerEnd(), start + height)) return atTop;
  const { offsetTop = 0, height: visible = innerHeight } = window.visualViewport ?? {};
  const feet = watched.filter(bar => !isHeader(bar)).map(bar => bar.getBoundingClientRect().top);
  const end = Math.min(offsetTop + visible, ...feet);
  const goesOn = root.scrollHeight - innerHeight - scrollY >= height;
  const isFree = goesOn || !isInUse(page, end - height, end);
  return isFree ? { side: 'bottom', distance: innerHeight - end + 4 } : atTop;
}

/** Whether a page, but for its bars and tabs, has text or a field between two heights of the screen. */
function isInUse(part: Element, top: number, bottom: number): boolean {
  return [...part.children].some(child => {
    if (child.matches(`${bars}, .ui-tabs, .ui-unseen`)) return false;
    const box = child.getClientRects().length > 0 && child.getBoundingClientRect();
    if (!box) return getComputedStyle(child).display === 'contents' && isInUse(child, top, bottom);
    if (box.bottom <= top || box.top >= bottom) return false;
    const hasText = [...child.childNodes].some(node => node instanceof Text && node.data.trim());
    return hasText || child.matches('input, textarea, select, img, ui-icon') || isInUse(child, top, bottom);
  });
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
  const header = watched.find(isHeader);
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
