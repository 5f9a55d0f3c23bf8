import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { membersOf } from '../app/requests/reading';
import { type MessageCenterItem, readItem } from '../messagecenter/records';
import { mainEventOf, type ReminderRecord } from '../reminders/records';

const members = [
  'notification_uid',
  'event_id',
  'events',
  'person_id',
  'order_id',
  'order_notification_id',
] as const;

/** An item whose box is ticked, as the actions for many need it. It is made anew whenever one of them changes. */
export interface CheckedInboxItem extends Pick<MessageCenterItem, (typeof members)[number]> {
  /** Of an order its `order_id`, of an alert its `reminder_id`, else the `task_id`. */
  id: number;
  /** The patient; of a message, who has sent it. */
  person_name: string;
  /** Whom it is about, in every folder. */
  patient_name: string;
  subject: string;
  /** "PENDING" or "OPENED", in any case of letters; of an alert its `read_ind`. */
  status: string | number;
  /** 1 for an alert that has been dismissed. */
  dismissed_ind: number;
  /** The list's own record. */
  item: MessageCenterItem | ReminderRecord;
}

/** `subject`: what it is, in one line of text. */
export function checkedTask(item: MessageCenterItem, subject: string): CheckedInboxItem {
  const { order_id, task_id, person_name, task_status } = item;
  return {
    ...membersOf(item, members),
    id: order_id || task_id,
    person_name,
    patient_name: person_name,
    subject,
    status: task_status,
    dismissed_ind: 0,
    item,
  };
}

const noTask = membersOf(readItem({}), members);

export function checkedReminder(parent: DAXELMobile, reminder: ReminderRecord): CheckedInboxItem {
  const { reminder_id, regarding, reminder_title, read_ind, dismissed_ind } = reminder;
  const event = mainEventOf(reminder);
  const performed = dayjs(event?.performed_dt_tm);
  const day = performed.isValid()
    ? parent.daxelMobileUtilities._parseAndFormatDateContent(performed.format('MM/DD/YYYY'))
    : '';
  return {
    ...noTask,
    id: reminder_id,
    person_name: regarding.display_name,
    patient_name: regarding.display_name,
    subject: event ? `${event.desc} ${event.value}${day && ` on ${day}`}` : reminder_title,
    status: read_ind,
    dismissed_ind,
    item: reminder,
  };
}
