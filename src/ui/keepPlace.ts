/**
 * Runs what changes a list's rows, and scrolls so that the row under the finger, or else the first in sight, stays where it
 * was: nobody taps the patient below the one they meant. A page at its very start doesn't scroll, so that a new alert is
 * seen there. For a moment rows that have moved take no tap, which was meant for another one; a stroke does no harm, and
 * who dismisses one alert after another is not held up. `readsUp`: the list goes on above, and the page scrolls at its
 * start, too. `moved`: rows that the change puts elsewhere; the page does not follow them.
 */
export function keepPlace(
  list: HTMLElement,
  change: () => void,
  { readsUp = false, moved = [] }: { readsUp?: boolean; moved?: readonly Element[] } = {},
): void {
  const before = rowsAround(list).filter(({ row }) => !moved.includes(row));
  change();
  const staying = before.filter(({ row }) => row.parentElement === list);
  const pressed = staying.find(({ row }) => row.matches(':active'));
  const held = pressed ?? staying.find(({ top }) => top < innerHeight);
  const shiftOf = ({ row, top }: (typeof before)[0]) => row.getBoundingClientRect().top - top;
  if (held && (scrollY >= 1 || pressed || readsUp)) scrollBy(0, shiftOf(held));
  // A finger still hits these if it was meant for them.
  const unmoved = staying.filter(it => Math.abs(shiftOf(it)) < 10).map(({ row }) => row);
  if (before.length === 0 || (held && unmoved.length === staying.length)) return;
  const atRest = { pointerEvents: 'none' };
  for (const { row } of rowsAround(list)) {
    if (unmoved.includes(row)) continue;
    for (const content of row.children) content.animate([atRest, atRest], 400);
    // Else a phone would give a tap near its edge to the next control, in a row that has not moved.
    row.addEventListener('click', () => {}, { signal: AbortSignal.timeout(400) });
  }
}

/** Those in sight, and below them what may move into sight. */
function rowsAround(list: HTMLElement): { row: Element; top: number }[] {
  const rows: { row: Element; top: number }[] = [];
  for (const row of list.children) {
    const { top, bottom } = row.getBoundingClientRect();
    if (top >= 2 * innerHeight) break;
    if (bottom > 0 && bottom > top) rows.push({ row, top });
  }
  return rows;
}
