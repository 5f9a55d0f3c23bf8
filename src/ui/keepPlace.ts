/**
 * Runs what changes a list's rows. The row that is pressed, or else the first in sight, then stands where it was, if
 * it stays: nobody taps the patient below the one they meant.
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
  const held = staying.find(({ row }) => row.matches(':active')) ?? staying[0];
  if (held) scrollBy(0, held.row.getBoundingClientRect().top - held.top);
}
