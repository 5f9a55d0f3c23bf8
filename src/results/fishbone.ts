import dayjs from 'dayjs';
import { readDate } from '../records/dates';
import {
  type ClinicalEvent,
  type ClinicalEventResult,
  isNumeric,
  type Normalcy,
  normalcyOf,
} from './clinicalEvents';

/** What stands at one place of a diagram. */
export interface FishboneValue {
  text: string;
  /** "note" stands for words that have no room, unless they are critical. */
  look: Normalcy | 'note';
  event_id: number;
  event_cd: number;
}

const pending = /in[ -]?progress|pending/i;

/** Empty results say nothing, unless they are critical. */
function resultsOf(event: ClinicalEvent, day: Date): ClinicalEventResult[] {
  const date = dayjs(day).format('MM/DD/YYYY');
  return event.results.filter(
    ({ event_end_date, result_val, critical_ind }) =>
      event_end_date.startsWith(date) && (result_val.trim() !== '' || critical_ind === 1),
  );
}

/** Words give way to an older number, a limit such as "greater than 600" doesn't. What is critical never does. */
const isKnown = ({ result_val, critical_ind }: ClinicalEventResult) =>
  critical_ind === 1 || (/\d/.test(result_val) && !pending.test(result_val));

function shown(result: ClinicalEventResult, event: ClinicalEvent): FishboneValue {
  const { result_val, event_id, event_cd } = result;
  const look = normalcyOf(result, event);
  if (isNumeric(result_val)) return { text: result_val.trim() || '–', look, event_id, event_cd };
  const text = pending.test(result_val) ? 'Pend*' : 'Note*';
  return { text, look: look === 'critical' ? look : 'note', event_id, event_cd };
}

/**
 * The day's newest values of some batteries, by the place that the event names: "chem_na". Several events may have one
 * place, such as the laboratory's and the bedside's; of values of one time the later event's counts.
 */
export function fishboneValues(
  events: readonly ClinicalEvent[],
  batteries: readonly string[],
  day: Date,
): Map<string, FishboneValue> {
  const charted = new Map<string, { result: ClinicalEventResult; event: ClinicalEvent }[]>();
  for (const event of batteries.flatMap(battery => events.filter(event => event.class === battery))) {
    const place = event.event.toLowerCase();
    const results = resultsOf(event, day).map(result => ({ result, event }));
    charted.set(place, [...results, ...(charted.get(place) ?? [])]);
  }
  const values = new Map<string, FishboneValue>();
  for (const [place, results] of charted) {
    const newest = results.toSorted((a, b) => timeOf(b.result) - timeOf(a.result));
    const taken = newest.find(({ result }) => isKnown(result)) ?? newest[0];
    if (taken) values.set(place, shown(taken.result, taken.event));
  }
  return values;
}

const timeOf = ({ event_end_date }: ClinicalEventResult) => readDate(event_end_date)?.getTime() ?? 0;

/** When the day's battery was taken, "MM/DD/YYYY HH:mm", or why there is no one time. */
export function batteryDate(events: readonly ClinicalEvent[], battery: string, day: Date): string {
  let date: string | undefined;
  for (const event of events.filter(event => event.class === battery)) {
    const dates = resultsOf(event, day)
      .filter(isKnown)
      .map(({ event_end_date }) => event_end_date.slice(0, 16));
    if (date === undefined) date = dates[0];
    else if (dates.some(other => other !== date)) return 'Multiple Result Dates';
  }
  return date ?? 'No results found';
}
