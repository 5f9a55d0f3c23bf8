import { readDate, startOfDay } from '../records/dates';
import { _convertCharToAscii, piecesOf } from '../records/storedText';
import type { DischargeServiceRecord } from './resources';

export interface ServiceEdit {
  name: string;
  status_ind: number;
}

/** What the user can change of a plan. */
export interface DischargePlanEdit {
  /** "MM/DD/YYYY", "MM/DD/YY" or empty; as it was loaded until the user picks one */
  disch_date_date: string;
  /** "HH:mm", or empty */
  disch_date_time: string;
  /** By `service_cd`. */
  services: Record<string, ServiceEdit>;
}

/** Some sites write "10\/31\/2019". */
export function plannedDate(text: string): Date | null {
  return readDate(text.replaceAll('\\', ''));
}

/** AM or PM; neither for a text that is no time. Noon counts as AM. */
export function halfOfDay(time: string): 'AM' | 'PM' | '' {
  const [, hour, minute] = /^(\d\d?):(\d\d)$/.exec(time) ?? [];
  if (hour === undefined || Number(hour) > 23 || Number(minute) > 59) return '';
  return Number(hour) * 60 + Number(minute) > 12 * 60 ? 'PM' : 'AM';
}

export type StatusColour = 'gray' | 'green' | 'red' | 'blue';

/** How far a service's clearance is, for the day of discharge. */
export function statusColour(
  { edit_ind }: DischargeServiceRecord,
  status: number,
  date: Date | null,
  now = new Date(),
): StatusColour {
  if (edit_ind !== 1 || !date) return 'gray';
  const isDue = date < startOfDay(now, 2);
  if (!isDue || ![0, 1, 2, 3].includes(status)) return 'gray';
  if (status >= 2) return 'red';
  return date < startOfDay(now) ? 'blue' : 'green';
}

/** A service's text, as it is sent. */
export function textBlocks(text: string): { value: string }[] {
  return piecesOf(_convertCharToAscii(text), 500).map(value => ({ value }));
}
