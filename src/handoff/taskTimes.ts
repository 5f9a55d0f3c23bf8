/** Not set, night, day and round again. Another value of the site's stays. */
export function nextTaskTime(indicator: number): number {
  return [0, 1, 2].includes(indicator) ? (indicator + 1) % 3 : indicator;
}
