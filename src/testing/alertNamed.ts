// For tests: an alert of the simulated hospital, opened from a page as from the inbox.

import { ask } from '../app/requests/ask';
import { listOf } from '../app/requests/reading';
import { anyInbox } from '../inboxitems/inboxRequest';
import { ReminderActions } from '../reminders/ReminderActions';
import { type ReminderRecord, readReminder } from '../reminders/records';
import { aboutOf } from '../reminders/texts';
import { signedInApp } from './signedInApp';

export async function alertNamed(title: string, changes: Partial<ReminderRecord> = {}) {
  const { app, hospital } = await signedInApp();
  const page = document.createElement('div');
  page.className = 'ui-page';
  page.textContent = 'Inbox';
  app.openPage(page);
  const reply = await ask(app, '/inbox/read', {
    max_num_conversations: 0,
    max_num_reminders: 100,
    ...anyInbox,
  });
  const reminder = listOf(readReminder)(reply.reminders).find(it => it.reminder_title === title);
  if (!reminder) throw new Error(`No alert ${title}`);
  Object.assign(reminder, changes);
  const taskTextOf = (it: ReminderRecord) => aboutOf(app, it);
  const actions = new ReminderActions(app, reminder, { className: 'Test', taskTextOf });
  return { app, hospital, reminder, actions, inbox: page };
}
