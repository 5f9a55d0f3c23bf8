import { announce, onDrag, onTap, openMenu } from '../ui';

interface SortOptions {
  /** Those of the list that can be seen, in their order. */
  rows(): HTMLElement[];
  /** The places that the row leaves and takes. */
  onMoved(from: number, to: number): void;
}

/** Lets a row of a list be moved by its grip: with a drag, with the arrow keys, and from the menu that a tap opens. */
export function moveByGrip(grip: HTMLElement, row: HTMLElement, { rows, onMoved }: SortOptions): void {
  const canMove = (step: number) => rows()[rows().indexOf(row) + step] !== undefined;
  const move = (step: number) => {
    if (!canMove(step)) return;
    const from = rows().indexOf(row);
    onMoved(from, from + step);
    announce(`Row ${from + step + 1} of ${rows().length}`);
  };
  grip.addEventListener('keydown', event => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    move(step);
  });
  onTap(grip, () => {
    const up = { icon: 'up', label: 'Up', act: () => move(-1) };
    const down = { icon: 'down', label: 'Down', act: () => move(1) };
    const entries = [...(canMove(-1) ? [up] : []), ...(canMove(1) ? [down] : [])];
    if (entries.length > 0) openMenu(entries, { at: grip, label: grip.ariaLabel ?? '' });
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
