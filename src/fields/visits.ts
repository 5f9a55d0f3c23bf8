import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import { readDate } from '../records/dates';
import type { InputElement } from './dataElements';

/** Written under another stay, before this one began. `registered` is when it began. */
export function isFromPriorVisit(
  { config }: DAXELMobile,
  element: Pick<InputElement, 'updt_dt_tm' | 'encntr_id'>,
  registered: string,
  encntrId: number,
): boolean {
  if (!isOn(config.const_show_previous_ind) || element.encntr_id === encntrId) return false;
  const written = readDate(element.updt_dt_tm);
  const began = readDate(registered);
  return written !== null && began !== null && written < began;
}

/** When a text was written last: "Today 14:05", "Yst 23:59", or the date as the site writes it. */
export function writtenAt(
  app: DAXELMobile,
  written: string,
  now = new Date(),
): { day: string; time: string } {
  const date = readDate(written);
  if (!date) return { day: '', time: written };
  const midnight = dayjs(now).startOf('day');
  const time = dayjs(date).format('HH:mm');
  if (dayjs(date).isAfter(midnight)) return { day: 'Today ', time };
  if (dayjs(date).isBefore(midnight) && dayjs(date).isAfter(midnight.subtract(1, 'day')))
    return { day: 'Yst ', time };
  return {
    day: '',
    time: app.daxelMobileUtilities._parseAndFormatDateContent(dayjs(date).format('MM/DD/YYYY')),
  };
}
