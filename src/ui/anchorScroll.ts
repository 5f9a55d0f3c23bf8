import { headerEnd } from './bars';

/**
 * Holds the place of what is read while something above it grows or goes, as most browsers do by themselves: nobody
 * taps what comes under the finger instead.
 */
export function anchorScroll(): () => void {
  let anchor: Element | undefined;
  let top = 0;
  let offset = 0;
  const startOf = (element: Element) => element.getBoundingClientRect().top;
  const note = () => {
    const start = headerEnd();
    const found = [8, 56, 104, 152].map(y => document.elementFromPoint(innerWidth / 2, start + y));
    anchor = found.find(element => element && startOf(element) >= start) ?? undefined;
    top = anchor ? startOf(anchor) : 0;
    offset = scrollY;
  };
  const sizes = new ResizeObserver(() => {
    // Who scrolls moves it anyway, and at its start a page shows what comes there.
    const moved = anchor?.getClientRects().length ? startOf(anchor) - top : 0;
    // Even a step of none would end a smooth scroll that has just begun.
    if (moved && scrollY === offset && offset > 0) scrollBy({ top: moved, behavior: 'instant' });
    note();
  });
  sizes.observe(document.body);
  addEventListener('scroll', note, { passive: true });
  return () => {
    sizes.disconnect();
    removeEventListener('scroll', note);
  };
}
