import dayjs from 'dayjs';
import { readWrittenDate } from '../records/dates';

/**
 * "14:30" today, "Mar 05" this year and in the last eleven months, "Dec 16'" before; the same at every site. On New Year's
 * Day last night's "Dec 26'" would read as the 26th.
 */
export function rowDate(sent: string, now = new Date()): string {
  const date = readWrittenDate(sent);
  if (!date) return '';
  const time = dayjs(date);
  if (time.isSame(now, 'day')) return time.format('HH:mm');
  const isOld = time.isBefore(now, 'year') && time.isBefore(dayjs(now).subtract(11, 'month'));
  return time.format(isOld ? "MMM YY'" : 'MMM DD');
}
