import type { DAXELMobile } from '../app/DAXELMobile';
import { copyOf } from '../framework';
import type { ReminderPopupData } from './DMReminderPopup';
import { normalcyOf } from './gravity';
import { encounterOf, type ReminderRecord, subscriptionOf } from './records';
import { dateOf, withUnits } from './texts';

/** What the popup shows of an alert. It gets a record of its own: its answers are no part of the alert. */
export function popupDataOf(app: DAXELMobile, reminder: ReminderRecord): ReminderPopupData {
  const { reminder_type, reminder_class, regarding } = reminder;
  const common = {
    reminder_type,
    reminder_class,
    subscribe_id: subscriptionOf(reminder),
    person_id: regarding.person_id,
    encntr_id: encounterOf(regarding),
    encntr_class: regarding.encntr_class,
    patient_name: regarding.display_name,
    event_id: reminder.event_id,
    // Of whatever type: its results can be endorsed.
    events: reminder.events.map(event => ({
      event_id: event.event_id,
      desc: event.desc,
      value: event.value,
      units: event.units,
      performed_dt_tm: dateOf(app, event.performed_dt_tm, 'MM/DD/YYYY'),
      normalcy: normalcyOf(event),
    })),
  };
  if (reminder_type === 'RESULT')
    return {
      ...common,
      // Events and orders say what it is about.
      reminder_title: reminder.events.length + reminder.orders.length > 0 ? '' : reminder.reminder_title,
      disch_dt_tm: regarding.disch_dt_tm,
      orders: reminder.orders.map(order => ({
        ...order,
        ordered_dt_tm: dateOf(app, order.ordered_dt_tm, 'MM/DD/YYYY'),
      })),
      resent: reminder.resent_ind,
      modified: reminder.modified_ind,
      modified_dt_tm: dateOf(app, reminder.reminder_dt_tm, 'MM/DD HH:mm'),
      tpl_inbox_detail: reminder.tpl_inbox_detail,
    };
  if (reminder_type === 'ORDER' || reminder_type === 'GENERAL_ALERT') {
    const { reminder_title, reminder_subtitle } = reminder;
    return { ...common, reminder_title, reminder_subtitle };
  }
  if (reminder_type === 'MEDICATION') {
    // The dose, which has no name beside it: not a graver event that follows.
    const [dose = { value: '', units: '', performed_dt_tm: '' }] = reminder.events;
    const { value, units, performed_dt_tm } = dose;
    const given = dateOf(app, performed_dt_tm, 'MM/DD HH:mm');
    return {
      ...common,
      reminder_title: `${reminder.reminder_subtitle} ${withUnits({ value: doseOf(value), units })}`.trim(),
      // Not "ordered": who reads that may give it once more.
      reminder_text: given ? `Given ${given}` : reminder.reminder_text,
    };
  }
  const { reminder_title, reminder_subtitle, reminder_text, actions, tpl_inbox_detail } = reminder;
  const texts = { reminder_title, reminder_subtitle, reminder_text, tpl_inbox_detail };
  return { ...common, ...texts, actions: copyOf(actions) };
}

/** "12.50000" is 12.5. What is no plain number, such as "1,000" or "2-4", stays as it is. */
function doseOf(value: string): string {
  return /^\d+\.\d+$/.test(value) ? String(Number(value)) : value;
}
