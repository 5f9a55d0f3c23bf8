import type { Normalcy } from '../results/clinicalEvents';
import type { ReminderEvent, ReminderRecord } from './records';

export function normalcyOf({ status_ind }: Pick<ReminderEvent, 'status_ind'>): Normalcy {
  if (status_ind === 4) return 'critical';
  return [1, 3, 5, 6].includes(status_ind) ? 'abnormal' : '';
}

/** The gravest first: it may have come after a normal one. */
export function byGravity<E>(events: readonly E[], normalcyOf: (event: E) => Normalcy): E[] {
  const rankOf = (event: E) => ['critical', 'abnormal', ''].indexOf(normalcyOf(event));
  return events.toSorted((event, other) => rankOf(event) - rankOf(other));
}

/** What an alert is about in the first place, and what its row shows. */
export function mainEventOf({ events }: Pick<ReminderRecord, 'events'>): ReminderEvent | undefined {
  return byGravity(events, normalcyOf)[0];
}
