import { listOf, numberOf, recordReader, textOf, wordOf } from '../app/requests/reading';
import { readNumber } from '../app/text/numbers';

/** One charted result of a patient. */
export interface ClinicalEventResult {
  /** As charted: a number, or words such as "Pending". */
  result_val: string;
  result_units_display: string;
  /** When it was taken or performed: "MM/DD/YYYY HH:mm:ss". */
  event_end_date: string;
  event_update_date: string;
  /** 1 abnormal, 0 normal; others say nothing. */
  normalcy_ind?: number;
  /** 1 critical */
  critical_ind?: number;
  /** Of a document, the id under which its note is read. */
  event_id: number;
  /** The kind of result, on which an alert subscription is made. */
  event_cd: number;
  /** Missing where the event's own label names it. */
  event_disp?: string;
  event_title_text: string;
  verify_name: string;
  emar_result_val: string;
  emar_iv_event: string;
}

/** A kind of result with what was charted of it. */
export interface ClinicalEvent {
  /** "DOCUMENT", "MICRO", "MED", or a plain result's. */
  event_class: string;
  /** The battery that it belongs to: "CBC", "CHEM7", "CHEM10". */
  class: string;
  event: string;
  label: string;
  grouper_disp: string;
  order_status: string;
  /** A number, or empty. */
  normal_low: string;
  /** The newest first. */
  results: ClinicalEventResult[];
}

/** Nothing is no 0, which says that a result is normal. */
const flagOf = (value: unknown) => (value === true ? 1 : readNumber(textOf(value)));

const readResult = recordReader<ClinicalEventResult>({
  result_val: textOf,
  result_units_display: textOf,
  event_end_date: textOf,
  event_update_date: textOf,
  normalcy_ind: flagOf,
  critical_ind: flagOf,
  event_id: numberOf,
  event_cd: numberOf,
  event_disp: value => (typeof value === 'string' ? value : undefined),
  event_title_text: textOf,
  verify_name: textOf,
  emar_result_val: textOf,
  emar_iv_event: textOf,
});

export const readClinicalEvents = listOf(
  recordReader<ClinicalEvent>({
    event_class: wordOf,
    class: wordOf,
    event: wordOf,
    label: textOf,
    grouper_disp: textOf,
    order_status: wordOf,
    normal_low: textOf,
    results: listOf(readResult),
  }),
);

/** Whether a value is a plain number, or empty: "-0.5" or "1,200", not "<0.5" or "Pending". */
export function isNumeric(value: string): boolean {
  return value.trim() === '' || readNumber(value) !== undefined;
}

export type Normalcy = 'critical' | 'abnormal' | 'low' | 'normal' | '';

/** How a result stands to its normal range; empty when nobody has said. */
export function normalcyOf(result: ClinicalEventResult, { normal_low }: ClinicalEvent): Normalcy {
  if (result.critical_ind === 1) return 'critical';
  if (result.normalcy_ind === 0) return 'normal';
  if (result.normalcy_ind !== 1) return '';
  const [number, low] = [readNumber(result.result_val), readNumber(normal_low)];
  return number !== undefined && low !== undefined && number < low ? 'low' : 'abnormal';
}
