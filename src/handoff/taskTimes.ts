/** By `day_night_ind`: when in the day a task is meant to be done. */
const times = [
  { icon: 'unset', word: 'Day or night' },
  { icon: 'moon', word: 'Night' },
  { icon: 'sun', word: 'Day' },
];

export function taskTime(indicator: number): { icon: string; word: string } {
  return times[indicator] ?? { icon: 'unset', word: 'Day or night' };
}

/** Not set, night, day and round again. Another value of the site's stays. */
export function nextTaskTime(indicator: number): number {
  return indicator in times ? (indicator + 1) % times.length : indicator;
}
