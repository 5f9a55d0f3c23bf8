import type { DAXELMobile } from '../app/DAXELMobile';
import { membersOf } from '../app/requests/reading';
import { type CheckedInboxItem, taskMembers } from '../inboxitems/CheckedInboxItem';
import { readItem } from '../messagecenter/records';
import { mainEventOf } from './gravity';
import { encounterOf, type ReminderRecord } from './records';
import { dateOf } from './texts';

const noTask = membersOf(readItem({}), taskMembers);

export function checkedReminder(parent: DAXELMobile, reminder: ReminderRecord): CheckedInboxItem {
  const { reminder_id, regarding, reminder_title, read_ind, dismissed_ind } = reminder;
  const event = mainEventOf(reminder);
  const day = dateOf(parent, event?.performed_dt_tm ?? '', 'MM/DD/YYYY');
  return {
    ...noTask,
    id: reminder_id,
    encounter_id: encounterOf(regarding),
    person_name: regarding.display_name,
    patient_name: regarding.display_name,
    subject: event ? `${event.desc} ${event.value}${day && ` on ${day}`}` : reminder_title,
    status: read_ind,
    dismissed_ind,
    item: reminder,
  };
}
