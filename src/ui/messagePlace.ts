import { bars, contentEnd, footStart, headerEnd, pageHeader } from './bars';
import { focusPlace } from './focusPlace';
import { topLayer } from './Layer';
import { pages } from './Pages';

/** What a message may cover for a moment. */
const passedOver = `${bars}, .ui-tabs, .ui-unseen`;

/**
 * Where a message hides least: below the header, which says whose page it is, or over one that holds only tools, as above a
 * list; above the footer, when it would hide more at the top. It keeps off `.ui-in-sight` and what has just been used, such
 * as the row that it tells of.
 */
export function messagePlace(message: HTMLElement): { side: 'top' | 'bottom'; distance: number } {
  const page = pages.active;
  const popup = topLayer().querySelector<HTMLElement>(':scope > :is(.ui-popup, .ui-panel)');
  if (popup) return placeOver(popup, message);
  const header = pageHeader();
  const holdsOnlyTools = header?.querySelector('h1.ui-unseen') && !header.querySelector('h2, .ui-in-sight');
  const start = holdsOnlyTools ? 0 : headerEnd() + 4;
  const atTop = { side: 'top', distance: Math.min(start, innerHeight / 3) } as const;
  if (!page) return atTop;
  const height = message.offsetHeight + 8;
  const end = contentEnd();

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
  const goesOn = document.documentElement.scrollHeight - innerHeight - scrollY >= height;
  const lossAtTop = loss(headerEnd(), start + height, scrollY >= height ? 0.9 : Number.POSITIVE_INFINITY);
  const lossBelow = loss(end - height, end, goesOn ? 0.5 : Number.POSITIVE_INFINITY);
  return lossAtTop <= lossBelow ? atTop : { side: 'bottom', distance: innerHeight - end + 4 };
}

/** The same over a popup: neither on its heading, which says whose it is, nor on its buttons, where a tap would hit the message. */
function placeOver(popup: HTMLElement, message: HTMLElement): ReturnType<typeof messagePlace> {
  const name = popup.querySelector('h1, h2, h3, h4, .ui-menu-head, .ui-in-sight')?.getBoundingClientRect();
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
