import dayjs from 'dayjs';
import { readDate } from '../records/dates';

/** "14:30" today, "Mar 05" this year, "Dec 16'" before; the same at every site. */
export function rowDate(sent: string, now = new Date()): string {
  const date = readDate(sent);
  if (!date) return '';
  const time = dayjs(date);
  if (time.isSame(now, 'day')) return time.format('HH:mm');
  return time.format(time.isBefore(now, 'year') ? "MMM YY'" : 'MMM DD');
}
