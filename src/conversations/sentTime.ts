import dayjs from 'dayjs';
import { readWrittenDate } from '../records/dates';

const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });
const endings: Record<string, string> = { one: 'st', two: 'nd', few: 'rd' };

/** "Mon, 13:20", or after a week "Mar 5th, 13:20"; empty for a time that can't be read. */
export function sentTime(text: string, now = new Date()): string {
  const date = readWrittenDate(text);
  if (!date) return '';
  const time = dayjs(date);
  if (dayjs(now).diff(time, 'day') <= 6) return time.format('ddd, HH:mm');
  const day = time.date();
  return `${time.format('MMM')} ${day}${endings[ordinals.select(day)] ?? 'th'}, ${time.format('HH:mm')}`;
}
