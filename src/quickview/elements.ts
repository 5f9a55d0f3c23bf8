import {
  isRecord,
  listOf,
  numberOf,
  optionalText,
  recordOf,
  recordReader,
  recordsOf,
  textOf,
} from '../app/requests/reading';
import { startOfDay } from '../records/dates';
import { leadingInteger } from './decimals';
import type {
  QuickViewElement,
  QuickViewIOEntry,
  QuickViewReply,
  QuickViewResultEntry,
  QuickViewResultRef,
  QuickViewShiftVolume,
} from './resources';

/** A charted result with the clinical event behind it, where the server has told that. */
export type ChartedResult = QuickViewResultEntry & Partial<QuickViewResultRef>;

/** What the widgets read of a clinical data element. */
export interface ClinicalElement extends Pick<QuickViewElement, 'element_name'> {
  value?: string;
  /** The newest first. */
  list: ChartedResult[];
  /** Of all its results, each once. */
  event_codes: number[];
  io: QuickViewIOEntry[];
}

const readResult = recordReader<QuickViewResultEntry>({
  label: textOf,
  value: optionalText,
  date: textOf,
  short_date: textOf,
  short_date_time: textOf,
  units: textOf,
});

const readShift = recordReader<QuickViewShiftVolume>({
  start_dt_tm: textOf,
  end_dt_tm: textOf,
  start_date: textOf,
  end_date: textOf,
  volume: numberOf,
});

const readFluids = listOf(
  recordReader<QuickViewIOEntry>({
    type: textOf,
    category: textOf,
    event: textOf,
    shift_io: value => (Array.isArray(value) ? value.map(readShift) : []), // by position, whatever is missing
  }),
);

function readElement(element: Record<string, unknown>): ClinicalElement {
  const events = Array.isArray(element.result) ? element.result : [];
  const list = Array.isArray(element.list) ? element.list : [];
  return {
    element_name: textOf(element.element_name),
    value: optionalText(element.value),
    list: list.flatMap((entry, index) => {
      if (!isRecord(entry)) return [];
      const event = events[index];
      if (!isRecord(event)) return [readResult(entry)];
      return [
        { ...readResult(entry), event_id: numberOf(event.event_id), event_cd: numberOf(event.event_cd) },
      ];
    }),
    event_codes: [...new Set(recordsOf(events).map(({ event_cd }) => numberOf(event_cd)))].filter(Boolean),
    io: readFluids(element.io),
  };
}

/** Reads the elements of these names out of the whole reply. Of several with one name the last counts. */
export function elementsNamed(
  reply: QuickViewReply,
  names: readonly string[],
): ReadonlyMap<string, ClinicalElement> {
  const found = new Map<string, ClinicalElement>();
  const wanted = new Set(names);
  const elements: unknown[] = Array.isArray(reply.element) ? reply.element : [];
  for (let index = elements.length - 1; index >= 0 && wanted.size > 0; index--) {
    const element = recordOf(elements[index]);
    const name = textOf(element.element_name);
    if (wanted.delete(name)) found.set(name, readElement(element));
  }
  return found;
}

/**
 * From when on results count, for a limit in hours: they go back that far twice, once from now and once from the
 * midnight before that. By the clock, so that 24 hours are a day also when the clock changes.
 */
export function hoursBack(limit: string, now: Date): Date | undefined {
  const hours = leadingInteger(limit);
  if (hours === undefined) return undefined;
  const then = new Date(now);
  then.setHours(then.getHours() - hours);
  const cutOff = startOfDay(then);
  cutOff.setHours(-hours);
  return cutOff;
}
