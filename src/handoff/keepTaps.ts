import type { Stop } from '../phone';

const untouched = { pointerEvents: 'none' };

/**
 * The parts of a chart come one after the other, and each moves those below it. What has just come or moved takes no tap for
 * a moment: it was meant for what stood there before.
 */
export function keepTaps(parts: HTMLElement): Stop {
  let places: { top: number; isLoading: boolean }[] = [];
  const note = () => {
    places = [...parts.children].map(part => ({
      top: part.getBoundingClientRect().top,
      isLoading: part.matches('.k7r-dm-loading'),
    }));
  };
  const sizes = new ResizeObserver(() => {
    const before = places;
    note();
    for (const [index, { top, isLoading }] of places.entries()) {
      const former = before[index];
      const hasMoved = former && Math.abs(top - former.top) >= 10; // else a finger still hits what it was meant for
      if (hasMoved || (former?.isLoading && !isLoading))
        parts.children[index]?.animate([untouched, untouched], 400);
    }
  });
  for (const grown of [parts, document.body]) sizes.observe(grown); // a line above them moves them all
  addEventListener('scroll', note, { passive: true });
  return () => {
    sizes.disconnect();
    removeEventListener('scroll', note);
  };
}
