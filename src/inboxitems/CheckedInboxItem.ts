import type { MessageCenterItem } from '../messagecenter/records';
import type { ReminderRecord } from '../reminders/records';

/** What the server wants to know of an item of its folders. */
export const taskMembers = [
  'notification_uid',
  'event_id',
  'events',
  'person_id',
  'encounter_id',
  'order_id',
  'order_notification_id',
] as const;

/** An item whose box is ticked, as the actions for many need it. It is made anew whenever one of them changes. */
export interface CheckedInboxItem extends Pick<MessageCenterItem, (typeof taskMembers)[number]> {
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
