import dayjs from 'dayjs';

const pattern = /^(\d\d?)[-/](\d\d?)[-/](\d{4}|\d\d)(?: (\d\d?):(\d\d)(?::(\d\d))?(?: (AM|PM))?)?\s*$/;

/**
 * Reads a local date: "MM/DD/YYYY" or "M-D-YY", alone or with "HH:mm", "HH:mm:ss" or "hh:mm:ss AM".
 * By hand, because a keystroke reads thousands of them. None begins with a blank: lists cut day and hour out of the text.
 */
export function readDate(text: string): Date | null {
  const found = pattern.exec(text);
  if (!found) return null;
  const [month = 0, day = 0, year = 0, hour = 0, minute = 0, second = 0] = found
    .slice(1, 7)
    .map(part => Number(part ?? 0));
  const half = found[7];
  if (hour > (half ? 12 : 23) || minute > 59 || second > 59) return null;
  const hours = half ? (hour % 12) + (half === 'PM' ? 12 : 0) : hour;
  const date = new Date(
    year < 100 ? year + (year > 68 ? 1900 : 2000) : year,
    month - 1,
    day,
    hours,
    minute,
    second,
  );
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

const monthName = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*';
const written = new RegExp(
  String.raw`^(?:\d{4}-\d\d-\d\d|${monthName} \d\d?,? \d{4}|\d\d?[- ]${monthName}[- ]\d{4})(?![^T ])`,
  'i',
);

/**
 * Also reads "2024-03-15T08:30", "15-MAR-2024" and "March 15, 2024", as other systems write them. Browsers alone would
 * find a date in "Post-op day 3", too.
 */
export function readWrittenDate(text: string): Date | null {
  const trimmed = text.trim();
  const date = readDate(trimmed) ?? (written.test(trimmed) ? dayjs(trimmed).toDate() : null);
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** Who was born on "03/05/62" is no child of 2062; "12/31/2100" stands for a day that nobody knows. */
export function readBirthDate(text: string, now: Date): Date | null {
  const born = readWrittenDate(text);
  if (!born || born < startOfDay(now, 2)) return born;
  if (/\d{4}/.test(text)) return null;
  born.setFullYear(born.getFullYear() - 100);
  return born;
}

/** The local midnight that begins a day, so many days after the given one. */
export function startOfDay(date: Date, daysLater = 0): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater);
}

/** How many months have gone by in full from one day to a later one; the last day of a month completes it. */
export function wholeMonths(from: Date, to: Date): number {
  const months = (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth();
  const isMonthEnd = new Date(to.getFullYear(), to.getMonth(), to.getDate() + 1).getDate() === 1;
  return to.getDate() < from.getDate() && !isMonthEnd ? months - 1 : months;
}
