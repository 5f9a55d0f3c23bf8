/**
 * Runs what changes a list's rows. The row that is pressed, or else the first in sight, then stands where it was, if
 * it stays: nobody taps the patient below the one they meant. Only a page that is read from its start shows what comes
 * there, as an alert that nobody has seen is of no use, and closes up when something goes; a tap that was on its way by
 * then does nothing. `readsUp`: the list goes on above, and who reads there reads on. `moved`: rows that the change puts
 * elsewhere; the page does not follow them.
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
  if (!held) return;
  const shift = () => held.row.getBoundingClientRect().top - held.top;
  if (scrollY >= 1 || pressed || readsUp) scrollBy(0, shift());
  if (pressed || Math.abs(shift()) < 10) return; // a finger still hits the row it was meant for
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
