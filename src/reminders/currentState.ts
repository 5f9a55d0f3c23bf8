import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { listOf, membersOf } from '../app/requests/reading';
import { anyInbox, inboxRequest } from '../inboxitems/inboxRequest';
import type { ReminderChange } from './events';
import { type ReminderRecord, readReminder } from './records';

/** What the server says by now of an alert that can change, if it is among the latest: for when no answer has come. */
export async function currentState(
  app: DAXELMobile,
  { reminder_id, reminder_class }: Pick<ReminderRecord, 'reminder_id' | 'reminder_class'>,
): Promise<ReminderChange | undefined> {
  const reply = await ask(app, '/inbox/read', {
    ...inboxRequest(app.userPrefs),
    ...anyInbox,
    max_num_conversations: 0,
    max_num_reminders: 500,
    inbox_show_dismissed: 1,
    inbox_show_hours_back: 0,
    filter_type: reminder_class === 'CRITICAL_RESULT' ? reminder_class : '',
  });
  const reminder = listOf(readReminder)(reply.reminders).find(it => it.reminder_id === reminder_id);
  if (!reminder) return undefined;
  const { mute_ind } = reminder; // not always told
  return { ...membersOf(reminder, changing), ...(mute_ind !== undefined && { mute_ind }) };
}

const changing = [
  'read_ind',
  'dismissed_ind',
  'followup_tag_ind',
  'acknowledged_ind',
  'rejected_ind',
  'forwarded_ind',
  'subscribe',
] as const;
