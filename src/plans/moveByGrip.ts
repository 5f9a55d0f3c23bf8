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
      const isHeld = phase === 'start' || phase === 'move';
      row.classList.toggle('k7r-dm-dragged', isHeld);
      row.style.translate = isHeld ? `0 ${y}px` : '';
      if (phase !== 'end') return true;
      const all = rows();
      const middle = row.offsetTop + row.offsetHeight / 2 + y;
      const above = all.filter(other => other !== row && other.offsetTop + other.offsetHeight / 2 < middle);
      const from = all.indexOf(row);
      if (from >= 0 && from !== above.length) onMoved(from, above.length);
      return true;
    },
    { axis: 'y' },
  );
}
