import dayjs from 'dayjs';
import { readDate } from '../records/dates';

/** Codes for the due times that sites offer: how many days from today, and when. */
const dueTimes: Partial<Record<string, [days: number, hour: number, minute: number]>> = {
  1: [0, 17, 0],
  2: [0, 23, 59],
  3: [1, 7, 0],
  4: [1, 12, 0],
  5: [1, 17, 0],
  6: [1, 23, 59],
};

/** When a task is due of which a site says "3" or "12-31-2027"; nothing for anything else. */
export function taskDateOf(text: string | undefined): string | undefined {
  if (!text) return undefined;
  if (/^\d\d-\d\d-\d{4}$/.test(text) && readDate(text)) return text;
  const [days, hour, minute] = dueTimes[text] ?? [];
  if (days === undefined) return undefined;
  const date = dayjs().startOf('day').add(days, 'day');
  return date
    .hour(hour ?? 0)
    .minute(minute ?? 0)
    .format('MM-DD-YYYY HH:mm:ss');
}
