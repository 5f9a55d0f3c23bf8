import { membersOf } from '../app/requests/reading';
import { type CheckedInboxItem, taskMembers } from '../inboxitems/CheckedInboxItem';
import type { MessageCenterItem } from './records';

/** `subject`: what it is, in one line of text. */
export function checkedTask(item: MessageCenterItem, subject: string): CheckedInboxItem {
  const { order_id, task_id, person_name, task_status } = item;
  return {
    ...membersOf(item, taskMembers),
    id: order_id || task_id,
    person_name,
    patient_name: person_name,
    subject,
    status: task_status,
    dismissed_ind: 0,
    item,
  };
}
