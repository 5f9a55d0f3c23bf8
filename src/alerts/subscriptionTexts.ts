import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import type { AlertCriteriaFilter } from '../app/DaxelMobileUtilities';
import { readWrittenDate } from '../records/dates';
import type { NotifySubscription, PastReminder } from './subscriptionResources';

/** "BIRCHLEY, TOMAS 45Y M". An age that isn't known is left out. */
export function patientLine(subscription: NotifySubscription): string {
  const { patient_name, patient_birth_dt_tm, patient_gender } = subscription;
  const born = readWrittenDate(patient_birth_dt_tm);
  const age = born && `${dayjs().diff(born, 'year')}Y`;
  return [patient_name, age, patient_gender.charAt(0)].filter(Boolean).join(' ');
}

/** The day of a change, as the site writes it; empty when it can't be read. */
export function dayOf(app: DAXELMobile, text: string): string {
  const date = readWrittenDate(text);
  return date ? app.daxelMobileUtilities._parseAndFormatDateContent(dayjs(date).format('MM-DD-YYYY')) : '';
}

/** A rule's criteria in words. */
export function ruleCriteria(filters: readonly AlertCriteriaFilter[]): string {
  return filters
    .flatMap(({ type, value }) => {
      if (type === 'GREATER_THAN') return `> ${value}`;
      if (type === 'LESS_THAN') return `< ${value}`;
      return ['LOW', 'HIGH', 'CRITICAL', 'ABNORMAL', 'ALL'].includes(type) ? type.toLowerCase() : [];
    })
    .join('; ');
}

const activities: Record<string, string> = {
  NEW_ORDER: 'New Order: ',
  ANY_ORDER: 'Order: ',
  NEW_PATIENT: 'New Patient Added to List',
  ANY_RESULT: 'Result: ',
  NEW_RESULT: 'New Result: ',
  CRITICAL_RESULT: 'Critical Result: ',
};

/** What sets a rule off. */
export function ruleTrigger({ qual_activity, triggers }: NotifySubscription): string {
  const label = activities[qual_activity] ?? '';
  if (qual_activity === 'NEW_PATIENT') return label;
  return label + (triggers.length > 1 ? 'Multiple' : (triggers[0]?.parent_entity_desc ?? ''));
}

/** An alert that a subscription has raised. */
export interface SubscriptionHistoryEntry {
  reminder_dt_tm: string;
  reminder_label: string;
  reminder_text: string;
  patient_name: string;
}

export function historyEntry(app: DAXELMobile, reminder: PastReminder): SubscriptionHistoryEntry {
  return {
    reminder_dt_tm: app.daxelMobileUtilities._parseAndFormatDateContent(reminder.reminder_dt_tm ?? '') ?? '',
    reminder_label: reminder.reminder_label ?? '',
    reminder_text: reminder.subscribe?.parent_entity_desc ?? '',
    patient_name: reminder.subscribe?.patient_name ?? '',
  };
}
