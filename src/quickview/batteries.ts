import { readNumber } from '../app/text/numbers';
import { readDate, startOfDay } from '../records/dates';
import { measuredNumber, round } from './decimals';
import { type ChartedResult, type ClinicalElement, hoursBack } from './elements';

/** Results of one kind that were taken at the same moment. */
interface FishboneBattery {
  date: Date;
  /** By element name. */
  results: Map<string, ChartedResult>;
}

/** The most complete battery of each of the two days, the later one where several are. */
export interface FishboneDays {
  today?: FishboneBattery;
  yesterday?: FishboneBattery;
}

/** Also ">600", "1 000" and "6.8 (H)": left out, they would leave their place to an older, harmless value. An empty value counts, too. */
export function countsAsNumber(value: string | undefined): boolean {
  return value !== undefined && (value.trim() === '' || measuredNumber(value) !== undefined);
}

export function fishboneDays(
  elements: ReadonlyMap<string, ClinicalElement>,
  names: readonly string[],
  timeLimit: string,
  now: Date,
): FishboneDays {
  const earliest = hoursBack(timeLimit, now);
  const batteries = new Map<string, FishboneBattery>();
  for (const name of names) {
    for (const result of elements.get(name)?.list ?? []) {
      const date = readDate(result.date);
      if (!date || !countsAsNumber(result.value) || (earliest && date < earliest)) continue;
      const battery = batteries.get(result.date) ?? { date, results: new Map() };
      batteries.set(result.date, battery);
      battery.results.set(name, result);
    }
  }
  const ofDay = (day: Date, next: Date) =>
    [...batteries.values()]
      .filter(({ date }) => date >= day && date < next)
      .sort((a, b) => b.results.size - a.results.size || b.date.getTime() - a.date.getTime())[0];
  const today = startOfDay(now);
  return { today: ofDay(today, startOfDay(now, 1)), yesterday: ofDay(startOfDay(now, -1), today) };
}

/** In as few digits as laboratories read aloud; a value with a sign stays as it was charted. */
export function shownLabValue(value: string): string {
  const number = readNumber(value);
  if (number === undefined) return value;
  return String(round(number, number >= 20 ? 0 : number >= 2 ? 1 : 2));
}
