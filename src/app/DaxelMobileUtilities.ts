import dayjs from 'dayjs';
import { markup, onLongPress } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import './DaxelMobileUtilities.css';

/** One filter of an alert subscription. */
export interface AlertCriteriaFilter {
  class?: string;
  type: string;
  value?: number | null;
}

export interface DateOptions {
  /** People have typed it, or may have. */
  isCharted?: boolean;
}

const datePiece = /\d{1,2}([/-])\d{1,2}(?:\1\d{2,4})?/g;
const usDate = /^(?<month>\d\d?)(?<separator>[/-])(?<day>\d\d)(?:[/-](?<year>\d{4}|\d\d))?$/;

/** What the record writes where only a date can be charted. */
const chartedDate = /^\s*\d\d?([/-])\d\d?\1(?:\d{4}|\d\d(?= ))(?: \d\d?:\d\d(?::\d\d)?)?\s*$/;

/** After "10/05/02": it is a dose when a unit follows, or a number that is no time. */
const restOfDose =
  /^ \(?(?:\d+(?![\d:])|%|(?:u|units?|iu|ui|ie|[mµn]g|mcg|k?g|(?:milli|micro)?grams?|ml|mmol|meq|tab(?:let)?s?|cap(?:sule)?s?|pills?|doses?|puffs?|sprays?|drops?|patch(?:es)?)(?![a-z]))/i;
/** Also a way to take it, unless it is named as a date: "Start: 03/04/24 with meals". */
const wayToTake = /^ \(?(?:s\.?c|sub-?cut\w*|(?:before|with|after) (?:meals?|food))(?![a-z])/i;

/** Dates, alert criteria and long presses, the same on every screen. */
export class DaxelMobileUtilities {
  constructor(readonly parent: DAXELMobile) {}

  /**
   * The text with its month/day dates put day first, where the site wants that. What people have typed stays as it is:
   * they write dates as the site does, and doses.
   */
  _parseAndFormatDateContent(content: string, options?: DateOptions): string;
  _parseAndFormatDateContent(content: string | null | undefined): string | null | undefined;
  _parseAndFormatDateContent(
    content: string | null | undefined,
    { isCharted = false }: DateOptions = {},
  ): string | null | undefined {
    if (!content || !this._dayFirst() || content.includes('undefined')) return content;
    if (isCharted && !chartedDate.test(content)) return content;
    let readable = true;
    const text = content.replace(datePiece, (piece, separator: string, position: number) => {
      // The same figures glued to other text may be a blood pressure or a number: then none of them is touched. Where they
      // only begin a longer date, they are neither.
      const first = content.search(new RegExp(`${piece}(?![/-]\\d)`));
      if (!standsAlone(content, piece, position) || !standsAlone(content, piece, first)) return piece;
      const after = content.slice(position + piece.length);
      const isTimed = /^ \d\d?:\d\d/.test(after);
      // A dose for morning, noon and night: the record writes such dates with slashes, or with a time.
      if (/-\d\d-\d\d$/.test(piece) && !isTimed) return piece;
      if (!/\d{4}$/.test(piece) && restOfDose.test(after)) return piece;
      if (wayToTake.test(after) && !surelyDate.test(content.slice(0, position + piece.length))) return piece;
      const date = readUsDate(piece);
      // "4/5" may be a score. What has a year, and is no date of the record, leaves the others in doubt.
      if (!date && piece.split(separator).length > 2) readable = false;
      // "5/10" may be a pain score. Without a year only the whole text, or what a time follows, is a date.
      const isDate = date?.year || content.trim() === piece || isTimed;
      return date && isDate ? date.dayFirst : piece;
    });
    return readable ? text : content;
  }

  /** The short date of an inbox row: the time today, day and month this year, month and year before that. */
  _addDateFormatByCriteria(dateData: string | Date | null | undefined): string {
    const date = dayjs(dateData ?? ''); // without anything it would be now
    const now = dayjs();
    if (!date.isValid()) return '';
    if (date.isSame(now, 'day')) return date.format('HH:mm');
    // On New Year's Day, too, last night is told from last month.
    if (date.isBefore(now, 'year') && date.isBefore(now.subtract(1, 'month')))
      return date.format(this._dayFirst() ? "MM 'YY" : "MMM 'YY");
    return date.format(this._dayFirst() ? 'DD/MM' : 'MMM DD');
  }

  /** A subscription's filters in words. */
  _getAlertCriteria(subscribe_id: number, filters: AlertCriteriaFilter[] | null | undefined): string {
    let criteria = '';
    const trend = { amount: 0, direction: 0, unit: '', abnormal: '', hours: '', admission: '' };
    for (const { type, value } of filters ?? []) {
      const amount = Number(value ?? 0);
      switch (type) {
        case 'GREATER_THAN':
          criteria += `> ${amount};`;
          break;
        case 'LESS_THAN':
          criteria += `< ${amount};`;
          break;
        case '24_HOUR_DOSE_EXCEEDS':
          if (amount > 0) criteria += `24hr dose > ${amount};`;
          break;
        case 'DOSE_EXCEEDS':
          if (amount > 0) criteria += `24hr Dose Exceeds ${amount};`;
          break;
        case 'DOSE_INCREASE':
          if (amount > 0) criteria += `24hr Dose Increasing by ${amount}%;`;
          break;
        case 'LOW':
        case 'HIGH':
        case 'CRITICAL':
        case 'ABNORMAL':
        case 'ALL':
          criteria += `${type.toLowerCase()};`;
          break;
        case 'TREND_VALUE':
          trend.amount = amount;
          break;
        case 'TREND_PERCENT':
          Object.assign(trend, { unit: '%;', direction: amount });
          break;
        case 'TREND_NUMERIC':
          Object.assign(trend, { unit: ';', direction: amount });
          break;
        case 'TREND_ABNORMAL_ONLY':
          trend.abnormal = 'Abnormal Only - ';
          break;
        case 'TREND_HOURS_BACK':
          trend.hours = `Last ${amount} hours;`;
          break;
        case 'TREND_SINCE_ADM':
          trend.admission = 'Since admission;';
          break;
      }
    }

    let description = '';
    if (trend.amount && trend.unit) {
      const directions: Record<number, string> = { 0: 'Increase', 2: 'Increase & Decrease' };
      description = `${directions[trend.direction] ?? 'Decrease'} ${trend.amount}${trend.unit}`;
    }
    description += trend.abnormal + trend.hours + trend.admission;
    if (description) criteria += `TRENDING: ${description};`;

    if (!criteria && subscribe_id > 1) return 'all';
    return criteria.slice(0, -1);
  }

  /**
   * Calls back when one of the matching elements is held down; a spinner at the finger shows that holding
   * does something. Returns what takes the gesture off again.
   */
  _addTapholdEvent(
    jqDom: HTMLElement,
    domSelector: string,
    callbackFn: (press: { event: HTMLElement }) => void,
  ): () => void {
    return onLongPress(jqDom, (_press, element) => callbackFn({ event: element }), {
      on: domSelector,
      whileHolding: showSpinner,
    });
  }

  private _dayFirst(): boolean {
    const setting = this.parent.config?.const_date_format_us_ind;
    return setting !== undefined && setting !== null && Number(setting) === 0;
  }
}

/** What can be nothing but a date may also end a part of a sentence. */
const surelyDate = /\d{4}$|\b(?:(?:start|stop|end|until|since):|date:?) ?\d\d?([/-])\d\d\1\d\d$/i;

function standsAlone(content: string, piece: string, position: number): boolean {
  const end = position + piece.length;
  const isSure = surelyDate.test(content.slice(0, end));
  const [before, after] = isSure ? [/(^|[\s>(])$/, /^(?:[,;)<]|\.?(?:\s|$))/] : [/(^|[ >])$/, /^(?: |$)/];
  return before.test(content.slice(0, position)) && after.test(content.slice(end));
}

function readUsDate(piece: string): { year: string | undefined; dayFirst: string } | undefined {
  const { month, separator, day, year } = usDate.exec(piece)?.groups ?? {};
  if (!month || !day || (separator === '-' && month.length === 1)) return undefined;
  const century = Number(year) <= 68 ? '20' : '19';
  const fullYear =
    year === undefined ? new Date().getFullYear() : Number(year.length === 2 ? century + year : year);
  const date = new Date(fullYear, Number(month) - 1, Number(day));
  if (date.getMonth() !== Number(month) - 1 || date.getDate() !== Number(day)) return undefined;
  return { year, dayFirst: `${day}${separator}${month}${year === undefined ? '' : separator + year}` };
}

function showSpinner(press: PointerEvent): () => void {
  const spinner = markup`<div class="k7r-dm-patient-list-taphold-spinner ui-spinner"></div>`.toElement();
  spinner.style.left = `${press.pageX - 75}px`;
  spinner.style.top = `${press.pageY - 60}px`;
  document.body.append(spinner);
  return () => spinner.remove();
}
