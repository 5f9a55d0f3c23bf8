import type { MediatorHandlers } from '../app/MediatorEvents';
import { observable } from '../framework';
import { pushEvents } from '../inbox/pushEvents';
import { isConversation, isReminder } from '../inboxitems/items';
import type { ReminderChange } from '../reminders/events';
import { type ReminderRecord, readReminder, withMute } from '../reminders/records';
import type { DMInbox } from './DMInbox';

/** What the earlier inbox hears of: pushes, and what other screens have changed. */
export function inboxEvents(inbox: DMInbox): MediatorHandlers {
  const { onNewConversation, onNewReminder, onNewMessage, onMessageRead } = pushEvents(inbox);

  const changeReminder = (id: number, changeOf: (reminder: ReminderRecord) => ReminderChange) => {
    const reminder = inbox.items.find(item => isReminder(item) && item.reminder_id === id);
    if (!reminder || !isReminder(reminder)) return;
    Object.assign(observable(reminder), changeOf(reminder));
    inbox.counters.refresh();
  };

  return {
    onNewConversation,
    onNewReminder,
    onNewMessage,
    onMessageRead,
    onInboxSettingsChange: () => inbox.followSettings(),
    onRefreshInboxList: () => inbox.reload(),
    onConversationUpdate: (id, change) => {
      const conversation = inbox.items.find(item => isConversation(item) && item.conversation_id === id);
      if (conversation) Object.assign(observable(conversation), change);
    },
    onReminderChanged: (id, change) => changeReminder(id, () => change),
    onReminderMuted: muted =>
      changeReminder(readReminder(muted).reminder_id, ({ subscribe }) => ({
        mute_ind: 1,
        subscribe: withMute(subscribe, { mute_ind: 1, mute_dt_tm: '' }),
      })),
    onDocumentEndorsed: taskId => {
      const document =
        taskId && inbox.itemsOf('documents').find(it => 'task_id' in it && it.task_id === taskId);
      if (document) inbox.remove(document);
    },
    onUIPanelChanged: selector => inbox.open(selector === 'inbox' ? 'notify' : selector),
  };
}
