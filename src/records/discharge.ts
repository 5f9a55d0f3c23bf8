import { readDate, startOfDay } from './dates';
import type { DischargePlanRecord } from './records';

type DischargeDay = 'none' | 'past' | 'today' | 'tomorrow' | 'later' | 'unreadable';

/** red: barriers, green: due and cleared, gray: far or no date, blue: date passed */
export type DischargeColour = 'red' | 'green' | 'gray' | 'blue';

export function dischargeDay(plan: DischargePlanRecord, now: Date): DischargeDay {
  if (plan.disch_date_date === '') return 'none';
  const day = readDate(plan.disch_date_date);
  if (!day) return 'unreadable';
  if (day < startOfDay(now)) return 'past';
  if (day < startOfDay(now, 1)) return 'today';
  return day < startOfDay(now, 2) ? 'tomorrow' : 'later';
}

/** The colour of a row's discharge dot, which the filter and the sort go by too. */
export function dischargeColour(plan: DischargePlanRecord, now: Date): DischargeColour | null {
  const day = dischargeDay(plan, now);
  if (day === 'none' || day === 'later') return 'gray';
  if (day === 'unreadable') return null;
  switch (plan.my_status_ind) {
    case 0:
    case 1:
      return day === 'past' ? 'blue' : 'green';
    case 2:
    case 3:
      return 'red';
    default:
      return null;
  }
}
