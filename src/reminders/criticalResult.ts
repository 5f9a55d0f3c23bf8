import type { DAXELMobile } from '../app/DAXELMobile';
import { mainEventOf, normalcyOf } from './gravity';
import { encounterOf, type ReminderEvent, type ReminderRecord, subscriptionOf } from './records';
import { dateOf } from './texts';

/** What the pages to acknowledge, reject and forward a critical result are given. */
export interface CriticalResultDialogData {
  /** Who acts. */
  user_id: number;
  reminder_id: number;
  /** When it came to the user, as the server writes it. */
  reminder_dt_tm: string;
  /** "NOTE", or the alert is about a result. */
  reminder_type: string;
  subscribe_id: number;
  reminder_title: string;
  reminder_subtitle: string;
  patient_name: string;
  person_id: number;
  encntr_id: number;
  /** Of the event that the alert is about; empty, and the status 0, when there is none. */
  event_id: number | '';
  event_desc: string;
  /** With its units. */
  event_value: string;
  /** As it is shown: "MM/DD/YYYY", or day first. */
  event_dt_tm: string;
  performed_by: string;
  status_ind: number;
  /** What else the alert holds that is critical: it is answered together with the event. */
  others: { event_value: string; event_dt_tm: string }[];
  /** "CLINICAL-VIEWER": from a page of its own, which is left together with this one. */
  event_type: '' | 'CLINICAL-VIEWER';
}

export function criticalResultOf(
  app: DAXELMobile,
  reminder: ReminderRecord,
  event_type: CriticalResultDialogData['event_type'],
): CriticalResultDialogData {
  const { reminder_id, reminder_dt_tm, reminder_type, reminder_title, reminder_subtitle, regarding } =
    reminder;
  const event = mainEventOf(reminder);
  const resultedOn = (it?: ReminderEvent) => dateOf(app, it?.performed_dt_tm ?? '', 'MM/DD/YYYY');
  const others = reminder.events.filter(it => it !== event && normalcyOf(it) === 'critical');
  return {
    user_id: app.userId ?? 0,
    reminder_id,
    reminder_dt_tm,
    reminder_type,
    subscribe_id: subscriptionOf(reminder),
    reminder_title,
    reminder_subtitle,
    patient_name: regarding.display_name,
    person_id: regarding.person_id,
    encntr_id: encounterOf(regarding),
    event_id: event?.event_id ?? '',
    event_desc: event?.desc ?? '',
    event_value: event ? `${event.value} ${event.units}`.trim() : '',
    event_dt_tm: resultedOn(event),
    performed_by: event?.performed_by ?? '',
    status_ind: event?.status_ind ?? 0,
    others: others.map(it => ({
      event_value: `${it.desc} ${it.value} ${it.units}`.trim(),
      event_dt_tm: resultedOn(it),
    })),
    event_type,
  };
}
