import { announce, onDrag } from '../ui';

interface SortOptions {
  /** Those of the list that can be seen, in their order. */
  rows(): HTMLElement[];
  /** The places that the row leaves and takes. */
  onMoved(from: number, to: number): void;
}

/** Lets a row of a list be moved by its grip: by finger or mouse, and with the arrow keys. */
export function moveByGrip(grip: HTMLElement, row: HTMLElement, { rows, onMoved }: SortOptions): void {
  grip.addEventListener('keydown', event => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const { length } = rows();
    const from = rows().indexOf(row);
    const to = from + step;
    if (from < 0 || to < 0 || to >= length) return;
    onMoved(from, to);
    announce(`Row ${to + 1} of ${length}`);
  });
  grip.style.touchAction = 'none';
  onDrag(
    grip,
    ({ phase, y }) => {
      const all = rows();
      const from = all.indexOf(row);
      const others = all.filter(other => other !== row);
      const { top, bottom, height } = placeOf(row);
      const [first, last] = [placeOf(all[0] ?? row), placeOf(all.at(-1) ?? row)];
      const moved = Math.max(first.top - top, Math.min(y, last.bottom - bottom)); // it stays in the list
      // One gives way when its middle is covered.
      const edge = (place: number) => moved + (place < from ? top : bottom);
      const to = others.filter((other, place) => placeOf(other).middle < edge(place)).length;
      const isHeld = phase === 'start' || phase === 'move';
      row.classList.toggle('k7r-dm-dragged', isHeld);
      row.style.translate = isHeld ? `0 ${moved}px` : '';
      for (const [place, other] of others.entries()) {
        const room = height * (Number(place >= to) - Number(place >= from));
        other.style.translate = isHeld && room !== 0 ? `0 ${room}px` : '';
      }
      if (phase === 'end' && from >= 0 && from !== to) onMoved(from, to);
      return true;
    },
    { axis: 'y' },
  );
}

/** Where a row stands when none is held. */
function placeOf({ offsetTop: top, offsetHeight: height }: HTMLElement) {
  return { top, height, middle: top + height / 2, bottom: top + height };
}
