// For tests: what a reply holds, in few words.
import dayjs from 'dayjs';
import type { QuickViewElement, QuickViewIOEntry } from './resources';

type Result = [date: string, value?: string, label?: string];

/** Results "MM/DD/YYYY HH:mm:ss", the newest first, each of a kind of its own: 100, 101, … */
export function element(element_name: string, results: Result[], value = results[0]?.[1]): QuickViewElement {
  return {
    element_name,
    name: element_name,
    value,
    list: results.map(([date, value, label = '']) => ({
      date,
      value,
      label,
      short_date: date.slice(0, 5),
      short_date_time: `${date.slice(0, 5)} ${date.slice(11, 16)}`,
      units: 'mg',
    })),
    result: results.map((_result, index) => ({ event_id: 900 + index, event_cd: 100 + index })),
  };
}

/** Shifts of eight hours, the first of them beginning at `newest`. */
export function fluid(name: string, volumes: number[], newest: string): QuickViewIOEntry {
  const [type = '', category = '', event = ''] = name.split('::');
  const date = (index: number, hours: number) =>
    dayjs(newest)
      .subtract(index * 8, 'hour')
      .add(hours, 'hour')
      .format('MM/DD/YYYY HH:mm:ss');
  return {
    type,
    category,
    event,
    shift_io: volumes.map((volume, index) => ({
      start_dt_tm: '',
      end_dt_tm: '',
      start_date: date(index, 0),
      end_date: date(index, 8),
      volume,
    })),
  };
}
