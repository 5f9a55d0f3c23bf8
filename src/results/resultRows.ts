import dayjs from 'dayjs';
import type { DateOptions } from '../app/DaxelMobileUtilities';
import { readDate } from '../records/dates';
import { type ClinicalEvent, type ClinicalEventResult, type Normalcy, normalcyOf } from './clinicalEvents';
import { rangeOf } from './resultRange';

/** What a site can choose for a list of results. Those up to `sortOrder` only go into the request. */
export const resultOptions = {
  eventSet: '',
  specialFlowsheet: '',
  showEmpty: 'NO',
  translateBlob: 'NO',
  /** "DD-MMM-YYYY HH:mm:ss" */
  dateStart: '',
  dateEnd: '',
  lookBackType: 'H',
  lookBackValue: 24 as number | string,
  encntrSpecific: 'NO',
  filterDAXELFishbone: 'NO',
  filterDAXELRptCE: '',
  filterEventSet: '',
  /** The groups have headings only in the order "SEQ". */
  sortOrder: 'SEQ',
  showGrouper: true,
  /** "DOCUMENTLIST": a row for each result in place of one for each event. */
  displayTemplate: '',
  displayDCOrdersInactive: false,
  showResultUnits: false,
  /** Each value has its own name above it, unless that is the one that `displayResultType` names. */
  showResultEventDisp: false,
  displayResultType: 'event_disp',
  showValueWrap: false,
  displayDateFormat: '',
};

export type ResultOptions = typeof resultOptions;

/** A value as a cell shows it. */
export interface ShownResult {
  /** May have several lines. */
  text: string;
  /** Empty unless they are to follow the value. */
  units: string;
  /** Empty unless it is to stand above the value. */
  name: string;
  normalcy: Normalcy;
  wraps: boolean;
}

interface Row {
  event_id: number;
  event_cd: number;
  value: ShownResult;
  date: string;
  /** Whether a note can be opened. */
  is_note: boolean;
}

/** An event with its newest value. */
export interface ResultRow extends Row {
  /** Stands above the row when it begins a group. */
  heading?: string;
  name: string;
  is_inactive: boolean;
  units: string;
  range?: [ShownResult, ShownResult];
}

export interface DocumentRow extends Row {
  title: string;
  provider: string;
}

const isNote = ({ event_class }: ClinicalEvent) => event_class === 'DOCUMENT' || event_class === 'MICRO';
const isMedication = ({ event_class }: ClinicalEvent) => event_class === 'MED';

/** Writes results as one site and user read them; `localDates` puts the dates in a text into the site's order. */
export class ResultDisplay {
  constructor(
    private readonly _options: ResultOptions,
    private readonly _localDates: (text: string, options?: DateOptions) => string,
  ) {}

  /** One row for each event that has results, in the given order. */
  resultRows(events: readonly ClinicalEvent[]): ResultRow[] {
    const { showGrouper, sortOrder, displayDCOrdersInactive } = this._options;
    const hasHeadings = showGrouper && sortOrder === 'SEQ';
    let group: string | undefined;
    return events.flatMap(event => {
      const newest = event.results[0];
      if (!newest) return [];
      const begins = hasHeadings && event.grouper_disp !== group;
      group = event.grouper_disp;
      const range = isMedication(event) || isNote(event) ? undefined : rangeOf(event.results);
      return {
        ...this._row(newest, event),
        heading: begins ? group : undefined,
        name: newest.event_disp ?? event.label,
        is_inactive:
          displayDCOrdersInactive && isMedication(event) && event.order_status.toUpperCase() !== 'ORDERED',
        units: newest.result_units_display,
        range: range && [this._show(range[0], event), this._show(range[1], event)],
      };
    });
  }

  /** One row for each result, the newest first. */
  documentRows(events: readonly ClinicalEvent[]): DocumentRow[] {
    return events
      .flatMap(event => event.results.map(result => ({ event, result })))
      .map(entry => ({ ...entry, time: readDate(entry.result.event_end_date)?.getTime() ?? 0 }))
      .sort((a, b) => b.time - a.time)
      .map(({ event, result }) => ({
        ...this._row(result, event),
        title: result.event_title_text,
        provider: result.verify_name,
      }));
  }

  private _row(result: ClinicalEventResult, event: ClinicalEvent): Row {
    const { event_id, event_cd, emar_iv_event, emar_result_val, event_end_date } = result;
    const given = [emar_iv_event, emar_result_val].filter(Boolean).join(': ');
    return {
      event_id,
      event_cd,
      value: this._show(result, event, isMedication(event) ? given : undefined),
      date: this._formatDate(event_end_date),
      is_note: isNote(event),
    };
  }

  private _show(result: ClinicalEventResult, event: ClinicalEvent, text = result.result_val): ShownResult {
    const { showResultUnits, showResultEventDisp, displayResultType, showValueWrap } = this._options;
    const { result_units_display: units, event_disp = '' } = result;
    const normalcy = normalcyOf(result, event);
    const usualName = { label: event.label, event: event.event }[displayResultType] ?? event_disp;
    return {
      text: this._localLines(text),
      units: showResultUnits && !text.includes(units) ? units : '',
      name: showResultEventDisp && event_disp.trim() !== usualName.trim() ? event_disp : '',
      normalcy,
      wraps: showValueWrap || normalcy === 'normal',
    };
  }

  private _localLines(text: string): string {
    return this._localDates(text, { isCharted: true }).replaceAll('\r\n', '\n');
  }

  private _formatDate(date: string): string {
    const { displayDateFormat } = this._options;
    const moment = readDate(date);
    if (!moment) return this._localDates(date);
    if (displayDateFormat) return dayjs(moment).format(displayDateFormat);
    return this._localDates(dayjs(moment).format('MM/DD/YY HH:mm'));
  }
}
