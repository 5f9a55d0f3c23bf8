/**
 * Runs what changes a list's rows. The row that is pressed, or else the first in sight, then stands where it was, if
 * it stays: nobody taps the patient below the one they meant. Only a page that is read from its start shows what comes
 * there, as an alert that nobody has seen is of no use; a tap that was on its way by then does nothing.
 */
export function keepPlace(list: HTMLElement, change: () => void): void {
  const inSight: { row: Element; top: number }[] = [];
  for (const row of list.children) {
    const { top, bottom } = row.getBoundingClientRect();
    if (top >= innerHeight) break;
    if (bottom > 0 && bottom > top) inSight.push({ row, top });
  }
  change();
  const staying = inSight.filter(({ row }) => row.parentElement === list);
  const pressed = staying.find(({ row }) => row.matches(':active'));
  const held = pressed ?? staying[0];
  if (!held) return;
  const shift = held.row.getBoundingClientRect().top - held.top;
  if (scrollY < 1 && shift > 0 && !pressed) {
    const atRest = { pointerEvents: 'none' };
    list.animate([atRest, atRest], 400);
  } else scrollBy(0, shift);
}
