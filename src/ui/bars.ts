import { focusPlace } from './focusPlace';
import { topLayer } from './Layer';
import { pages } from './Pages';

const root = document.documentElement;
const answers = '.ui-dialog :is(.ui-content, .ui-content > :only-child) > .ui-buttons:last-child';
const bars = `.ui-header, .ui-footers, .ui-footer:not(.ui-footers > *), ${answers}`;
/** What a message may cover for a moment. */
const passedOver = `${bars}, .ui-tabs, .ui-unseen`;

let watched: HTMLElement[] = [];
let aboveFooter: HTMLElement | null = null;
const sizes = new ResizeObserver(follow);
const parts = new MutationObserver(watch);
let changed = () => {};

/** Calls this one listener whenever header, footer or screen have changed their size. */
export function onBarsChange(listener: () => void): void {
  changed = listener;
}

/** Where the header of the page on screen ends. */
export function headerEnd(): number {
  const header = watched.find(isHeader);
  return header ? Math.max(0, header.getBoundingClientRect().bottom) : 0;
}

/**
 * Where a message hides least: below the header, which says whose page it is, or over one that holds only tools, as above a
 * list; above the footer, when it would hide more at the top. It keeps off `.ui-in-sight` and what has just been used, such
 * as the row that it tells of.
 */
export function messagePlace(message: HTMLElement): { side: 'top' | 'bottom'; distance: number } {
  const page = pages.active;
  const popup = topLayer().querySelector<HTMLElement>(':scope > :is(.ui-popup, .ui-panel)');
  if (popup) return placeOver(popup, message);
  const header = watched.find(isHeader);
  const holdsOnlyTools = header?.querySelector('h1.ui-unseen') && !header.querySelector('h2');
  const start = holdsOnlyTools ? 0 : headerEnd() + 4;
  const atTop = { side: 'top', distance: Math.min(start, innerHeight / 3) } as const;
  if (!page) return atTop;
  const height = message.offsetHeight + 8;
  const { offsetTop = 0, height: visible = innerHeight } = window.visualViewport ?? {};
  const feet = watched.filter(bar => !isHeader(bar));
  if (aboveFooter?.offsetHeight) feet.push(aboveFooter);
  const end = Math.min(offsetTop + visible, ...feet.map(foot => foot.getBoundingClientRect().top));

  const used = focusPlace(page)?.();
  const usedRow = used && !used.closest(passedOver) ? [used.closest('li, tr') ?? used] : [];
  const hidden = (elements: Iterable<Element>, top: number, bottom: number) =>
    [...elements].reduce((sum, element) => {
      const box = element.getBoundingClientRect();
      return sum + Math.max(0, Math.min(bottom, box.bottom) - Math.max(top, box.top));
    }, 0);
  /** What it hides between two heights. Texts that a finger can scroll into sight count no more than `mostForTexts`. */
  const loss = (top: number, bottom: number, mostForTexts: number) =>
    20 * hidden(page.querySelectorAll('.ui-in-sight'), top, bottom) +
    10 * hidden(usedRow, top, bottom) +
    Math.min(countIn(page, top, bottom), mostForTexts);
  const goesOn = root.scrollHeight - innerHeight - scrollY >= height;
  const lossAtTop = loss(headerEnd(), start + height, scrollY >= height ? 0.9 : Number.POSITIVE_INFINITY);
  const lossBelow = loss(end - height, end, goesOn ? 0.5 : Number.POSITIVE_INFINITY);
  return lossAtTop <= lossBelow ? atTop : { side: 'bottom', distance: innerHeight - end + 4 };
}

/** Where the buttons begin that stay at a popup's lower edge, or else that edge: with large text they may be further below. */
export function footStart(popup: HTMLElement): number {
  const { bottom } = popup.getBoundingClientRect();
  const foot = [...popup.querySelectorAll('.ui-buttons, .ui-menu-close')].findLast(
    it => getComputedStyle(it).position === 'sticky',
  );
  return Math.min(bottom, foot?.getBoundingClientRect().top ?? bottom);
}

/** The same over a popup: neither on its heading, which says whose it is, nor on its buttons, where a tap would hit the message. */
function placeOver(popup: HTMLElement, message: HTMLElement): ReturnType<typeof messagePlace> {
  const name = popup.querySelector('h1, h2, h3, h4, .ui-menu-head')?.getBoundingClientRect();
  const start = popup.getBoundingClientRect().top;
  const height = message.offsetHeight + 4;
  if ((name?.top ?? start) > height) return { side: 'top', distance: 4 };
  const buttons = footStart(popup);
  const areInSight = buttons < popup.getBoundingClientRect().bottom;
  const isFreeAbove = areInSight && buttons - height > (name?.bottom ?? start);
  return { side: 'bottom', distance: isFreeAbove ? innerHeight - buttons + 4 : 4 };
}

/** How many texts and fields a page, but for its bars and tabs, has between two heights of the screen. */
function countIn(part: Element, top: number, bottom: number): number {
  let count = 0;
  for (const child of part.children) {
    if (child.matches(passedOver)) continue;
    const box = child.getClientRects().length > 0 && child.getBoundingClientRect();
    if (box ? box.bottom <= top || box.top >= bottom : getComputedStyle(child).display !== 'contents')
      continue;
    const hasText = [...child.childNodes].some(node => node instanceof Text && node.data.trim());
    const isWhole = hasText || child.matches('input, textarea, select, img, ui-icon');
    count += isWhole ? 1 : countIn(child, top, bottom);
  }
  return count;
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
