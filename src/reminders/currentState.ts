import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { listOf, membersOf } from '../app/requests/reading';
import { anyInbox, inboxRequest } from '../inboxitems/inboxRequest';
import type { ReminderChange } from './events';
import { type ReminderRecord, readReminder } from './records';

/** Among so many of the latest an alert is looked for. */
const mostSought = 500;

/** What the server says by now of an alert that can change, if it is among the latest: for when no answer has come. */
export async function currentState(
  app: DAXELMobile,
  alert: Pick<ReminderRecord, 'reminder_id' | 'reminder_class'>,
): Promise<ReminderChange | undefined> {
  const reminder = await find(app, alert);
  if (!reminder) return undefined;
  const { mute_ind } = reminder; // not always told
  return { ...membersOf(reminder, changing), ...(mute_ind !== undefined && { mute_ind }) };
}

/** A server may give fewer at a time than it is asked for. */
async function find(
  app: DAXELMobile,
  { reminder_id, reminder_class }: Pick<ReminderRecord, 'reminder_id' | 'reminder_class'>,
): Promise<ReminderRecord | undefined> {
  let last_reminder_id: number | null = null;
  for (let sought = 0; sought < mostSought; ) {
    const reply = await ask(app, '/inbox/read', {
      ...inboxRequest(app.userPrefs),
      ...anyInbox,
      max_num_conversations: 0,
      max_num_reminders: mostSought,
      last_reminder_id,
      inbox_show_dismissed: 1,
      inbox_show_hours_back: 0,
      filter_type: reminder_class === 'CRITICAL_RESULT' ? reminder_class : '',
    });
    const reminders = listOf(readReminder)(reply.reminders);
    const found = reminders.find(it => it.reminder_id === reminder_id);
    const last = reminders.at(-1);
    if (found || !last || last.reminder_id === last_reminder_id) return found;
    last_reminder_id = last.reminder_id;
    sought += reminders.length;
  }
  return undefined;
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
