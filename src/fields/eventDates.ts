import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { readDate } from '../records/dates';

// The dates of what clinicians write: "MM-DD-YYYY" where they are stored, "YYYY-MM-DD" in a date field.

/** Empty for what is no date. */
export function toField(stored: string): string {
  const date = readDate(stored);
  return date ? dayjs(date).format('YYYY-MM-DD') : '';
}

/** Empty for an empty field. */
export function fromField(value: string): string {
  const [year, month, day] = value.split('-');
  return day ? `${month}-${day}-${year}` : '';
}

export function today(): string {
  return dayjs().format('MM-DD-YYYY');
}

/** What has been written in a field before the site has made it one for dates stays as it is. */
export function dateOrText(app: DAXELMobile, stored: string, options?: { short?: boolean }): string {
  return toField(stored) ? shownDate(app, stored, options) : stored;
}

/** As the site writes it; `short` leaves the current year out. */
export function shownDate(app: DAXELMobile, stored: string, { short = false } = {}): string {
  const date = readDate(stored);
  if (!date) return 'Invalid date';
  const isThisYear = date.getFullYear() === new Date().getFullYear();
  const format = short ? (isThisYear ? 'M/DD' : 'M/DD/YY') : 'MM/DD/YYYY';
  return app.daxelMobileUtilities._parseAndFormatDateContent(dayjs(date).format(format));
}
