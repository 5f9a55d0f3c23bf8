/**
 * Runs what changes a list's rows, and scrolls so that the row under the finger, or else the first in sight, stays where it
 * was: nobody taps the patient below the one they meant. A page at its very start doesn't scroll, so that a new alert is
 * seen there; its rows then move, and for a moment they take no tap, which was meant for another one. `readsUp`: the list
 * goes on above, and the page scrolls at its start, too. `moved`: rows that the change puts elsewhere; the page does not
 * follow them.
 */
export function keepPlace(
  list: HTMLElement,
  change: () => void,
  { readsUp = false, moved = [] }: { readsUp?: boolean; moved?: readonly Element[] } = {},
): void {
  const before = inSight(list).filter(({ row }) => !moved.includes(row));
  change();
  const staying = before.filter(({ row }) => row.parentElement === list);
  const pressed = staying.find(({ row }) => row.matches(':active'));
  const held = pressed ?? staying[0];
  const shiftOf = ({ row, top }: (typeof before)[0]) => row.getBoundingClientRect().top - top;
  if (held) {
    if (scrollY >= 1 || pressed || readsUp) scrollBy(0, shiftOf(held));
    // A finger still hits the row it was meant for.
    if (pressed || staying.every(it => Math.abs(shiftOf(it)) < 10)) return;
  } else if (before.length === 0) return;
  const atRest = { pointerEvents: 'none' };
  for (const { row } of inSight(list)) row.animate([atRest, atRest], 400);
}

function inSight(list: HTMLElement): { row: Element; top: number }[] {
  const rows: { row: Element; top: number }[] = [];
  for (const row of list.children) {
    const { top, bottom } = row.getBoundingClientRect();
    if (top >= innerHeight) break;
    if (bottom > 0 && bottom > top) rows.push({ row, top });
  }
  return rows;
}
