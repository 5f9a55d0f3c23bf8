import dayjs from 'dayjs';
import { numberOf, recordOf, recordsOf, textOf } from '../app/requests/reading';
import type { OfUser } from '../app/session/sessionResources';
import { medicationState } from '../chart/medicationState';
import { readDate, startOfDay } from '../records/dates';
import type { InputValue } from './dataElements';

/** A counted item, such as a line's days, or an order of restraint. */
interface QualityMeasureEntry {
  days?: number;
  days_target_default?: number;
  /** Set for this patient; above 0 it counts in place of the default. */
  keep_days?: number;
  reason_to_keep?: string;
  /** "MM/DD/YYYY HH:mm:ss" */
  reason_to_keep_dt_tm?: string;
  status?: string;
  order_desc?: string;
  end_dt_tm?: string;
}

/** Which members it has depends on the measure. */
export interface QualityMeasureReply {
  quality_measure?: string;
  list?: QualityMeasureEntry[];
  medication_name?: string;
  mechanical_name?: string;
  ews?: number | string;
  active_cnt?: number | string;
  dc_cnt?: number | string;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/quality_measures/get': {
      request: OfUser & {
        person_id: number;
        encntr_id: number;
        service_cd: number;
        quality_measure: string;
      };
      reply: QualityMeasureReply;
    };
  }
}

interface SmartText {
  text: string;
  mark?: 'red' | 'yellow';
}

/** Puts the day first where the site writes dates so. */
type LocalDates = (date: string) => string;

/** What is known of an option of a checklist, in a line; empty when there is nothing to say. */
export function smartText(
  { option_class, option_type }: Pick<InputValue, 'option_class' | 'option_type'>,
  reply: unknown,
  localDates: LocalDates,
  now = new Date(),
): SmartText {
  const data = recordOf(reply);
  switch (option_class) {
    case 'QM':
      return measureText(option_type.toUpperCase(), data, localDates, now);
    case 'MED':
      return { text: medicationNames(recordsOf(data.list)) };
    case 'ORDER':
      return {
        text: recordsOf(data.orders)
          .map(order => textOf(order.catalog_desc))
          .join(', '),
      };
    case 'RESULT':
      return { text: latestResult(recordsOf(data.results)) };
    default:
      return { text: '' };
  }
}

/** What is given now comes first: "DC'ED: Heparin, Warfarin" would read as if both had ended. */
function medicationNames(medications: Record<string, unknown>[]): string {
  const isOver = (medication: unknown) => medicationState(medication) !== '';
  return medications
    .toSorted((a, b) => Number(isOver(a)) - Number(isOver(b)))
    .map(medication => medicationState(medication) + textOf(medication.name))
    .join(', ');
}

function measureText(
  measure: string,
  data: Record<string, unknown>,
  localDates: LocalDates,
  now: Date,
): SmartText {
  const [first] = recordsOf(data.list);
  switch (measure) {
    case 'UC':
    case 'CL': {
      if (!first) return { text: '' };
      const reason = textOf(first.reason_to_keep);
      const since = shortDate(textOf(first.reason_to_keep_dt_tm), localDates);
      if (measure === 'CL') {
        return { text: reason && since ? `Day ${numberOf(first.days)} ${reason}: ${since}` : '' };
      }
      const target = numberOf(first.keep_days) > 0 ? first.keep_days : first.days_target_default;
      const text = `Day ${numberOf(first.days)} of ${numberOf(target)} ${reason}`;
      return { text: since ? `${text}: ${since}` : text };
    }
    case 'VTE':
      return { text: [data.medication_name, data.mechanical_name].map(textOf).filter(Boolean).join(', ') };
    case 'SEPSIS': {
      const score = numberOf(data.ews);
      return {
        text: score > 0 ? `EWS: ${score}` : '',
        mark: score >= 5 ? 'red' : score >= 3 ? 'yellow' : undefined,
      };
    }
    case 'RESTRAINT':
      return { text: restraintText(data, localDates, now) };
    default:
      return { text: '' };
  }
}

function restraintText(data: Record<string, unknown>, localDates: LocalDates, now: Date): string {
  if (textOf(data.active_cnt) === '') return '';
  const active = numberOf(data.active_cnt);
  const orders = recordsOf(data.list);
  if (active >= 2) return 'Multiple active orders';
  if (active === 1) {
    // Those that it has taken the place of may stand before it.
    const order = orders.find(({ status }) => textOf(status).toUpperCase() === 'ORDERED');
    if (!order) return '';
    const end = readDate(textOf(order.end_dt_tm));
    return `${textOf(order.order_desc)}${end ? ` ${localDates(dayjs(end).format('MM/DD'))}` : ''}`;
  }
  if (active !== 0 || numberOf(data.dc_cnt) < 1) return '';
  const ended = orders.flatMap(order => {
    const end = readDate(textOf(order.end_dt_tm));
    return end ? [{ order, end }] : [];
  });
  const [last] = ended.toSorted((a, b) => b.end.getTime() - a.end.getTime());
  if (!last) return '';
  const isToday = last.end >= startOfDay(now) && last.end < startOfDay(now, 1);
  const isYesterday = last.end >= startOfDay(now, -1) && last.end < startOfDay(now);
  const format = isToday ? 'HH:mm' : isYesterday ? 'MM/DD HH:mm' : 'MM/DD';
  return `DC: ${textOf(last.order.order_desc)} ${localDates(dayjs(last.end).format(format))}`;
}

/** "1/21" */
function shortDate(text: string, localDates: LocalDates): string {
  const date = readDate(text);
  return date ? localDates(dayjs(date).format('MM/DD')).replace(/\b0/g, '') : '';
}

function latestResult(results: Record<string, unknown>[]): string {
  // "/Date(2019-09-24T08:57:00.000-07:00)/"
  const timeOf = (result: Record<string, unknown>) =>
    Date.parse(textOf(result.event_end_dt_tm).replace(/^\/Date\((.*)\)\/$/, '$1')) || 0;
  const [latest] = results.toSorted((a, b) => timeOf(b) - timeOf(a));
  if (!latest) return '';
  return [latest.result_val, latest.result_units_display].map(textOf).filter(Boolean).join(' ');
}
