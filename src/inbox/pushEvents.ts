import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { ask } from '../app/requests/ask';
import {
  type ConversationMessage,
  type ConversationRecord,
  patientIn,
  readConversation,
  readMessage,
} from '../conversations/records';
import { observable } from '../framework';
import { type InboxItem, isConversation, isReminder, nameOf, patientOf } from '../inboxitems/items';
import { availabilityView, siteRule } from '../navigation/availability';
import { readWrittenDate } from '../records/dates';
import { type ReminderRecord, readReminder } from '../reminders/records';
import { markup, pages } from '../ui';
import type { FolderItems } from './FolderItems';

/** A list of alerts and conversations. */
interface PushedList {
  readonly parent: DAXELMobile;
  readonly items: Pick<FolderItems, 'find'>;
  /** Whoever holds the phone has yet to sign in. */
  readonly isViewer?: boolean;
  readonly counters: { refresh(): void };
  add(item: InboxItem): void;
  openItem(item: InboxItem): void;
  openConversation(id: number): void;
  /** Adds one that is not listed: a message has come. */
  fetchConversation(id: number): Promise<void>;
}

/** What has just come: it joins the list, and the user is told, wherever they are in the app. A tap on that opens it. */
export function pushEvents(list: PushedList): MediatorHandlers {
  const { parent } = list;
  const isOwn = (id: number) => id === parent.userId;
  /** A notification that is delivered and then tapped tells of the same twice; a list that was loaded may know it before. */
  const told = new Set<string>();
  const repeats = (kind: 'alert' | `conversation ${number}`, id: number) => {
    const isKnown = told.has(`${kind} ${id}`);
    if (id > 0) told.add(`${kind} ${id}`);
    return isKnown;
  };
  const isRead = (id: number) => pages.active?.getAttribute('location_hash') === `conversation/${id}`;
  /** Over another patient's page the words alone would be taken for that patient's. */
  const tell = (patient: string | undefined, lead: string, text: string, open: () => void) =>
    !list.isViewer &&
    parent.showNotification(markup`${patient && markup`<p><b>${patient}</b></p>`}<b>${lead}</b> ${text}`, {
      isNews: true,
      timeout: 5000,
      onCloseClick: open,
    });
  const tellMessage = async (id: number, sender: string, text: string, known?: ConversationRecord) => {
    const request = { conversation_id: id, max_num_messages: 1 };
    const read = () => ask(parent, '/conversation/read', request, { timeout: 5000 }).catch(() => ({}));
    const patient = patientIn(await (known ?? read().then(readConversation)));
    // A tap on the notification has opened it by now.
    if (!isRead(id)) tell(patient?.display_name, `${sender}:`, text, () => list.openConversation(id));
  };

  const findConversation = (id: number) =>
    list.items.find(item => isConversation(item) && item.conversation_id === id) as
      | ConversationRecord
      | undefined;
  const findReminder = (id: number) =>
    list.items.find(item => isReminder(item) && item.reminder_id === id) as ReminderRecord | undefined;

  return {
    onNewConversation: pushed => {
      const conversation = readConversation(pushed);
      const { conversation_id: id, created_by_id, last_message } = conversation;
      if (!id) return;
      list.add(conversation);
      const isRepeated = repeats(`conversation ${id}`, last_message.message_id);
      if (!isRepeated && !isOwn(created_by_id) && isWanted(parent))
        void tellMessage(id, last_message.sender_display_name, last_message.message, conversation);
    },

    onNewReminder: pushed => {
      const reminder = readReminder({ read_ind: 0, ...pushed });
      const { reminder_id: id, reminder_title } = reminder;
      if (!id) return;
      const isRepeated = repeats('alert', id);
      const listed = findReminder(id);
      if (listed) list.counters.refresh();
      else list.add(reminder);
      if (listed && (isRepeated || listed.read_ind === 1)) return;
      // The server has marked the alert with the former value as outdated.
      if (reminder.is_modified_ind) parent.mediator.broadcast('RefreshInboxList');
      if (isWanted(parent, reminder.reminder_class === 'CRITICAL_RESULT'))
        tell(nameOf(patientOf(reminder)), 'New Result:', reminder_title, () => list.openItem(reminder));
    },

    onNewMessage: pushed => {
      const message = readMessage(pushed);
      const {
        conversation_id: id,
        message_id,
        sender_prsnl_id,
        sender_full_name,
        sender_display_name,
      } = message;
      const isHeard = Number(pushed.notification_silent ?? true) === 0;
      const conversation = findConversation(id);
      const lastId = conversation?.last_message.message_id ?? 0;
      // What the list was loaded with has been counted.
      const isCounted = message_id <= lastId && !told.has(`conversation ${id} ${lastId}`);
      if (repeats(`conversation ${id}`, message_id)) return;
      if (conversation) {
        const isNewest = isNewer(message, conversation);
        if (isNewest) putLast(message, conversation);
        if (!isOwn(sender_prsnl_id) && (isNewest || !isCounted))
          observable(conversation).unread_messages += 1;
        if (isNewest) list.add(conversation); // it may have waited for its turn, further down
      }
      // The server may have brought back one that was dismissed.
      if (!conversation || conversation.dismissed_ind === 1) void list.fetchConversation(id);
      list.counters.refresh();
      if (!isOwn(sender_prsnl_id) && isHeard)
        void tellMessage(id, sender_full_name || sender_display_name, message.message, conversation);
    },

    onMessageRead: id => {
      const conversation = findConversation(id);
      if (conversation) observable(conversation).unread_messages = 0;
      list.counters.refresh();
    },

    onOpenConversation: id => list.openConversation(id),
    onOpenReminder: id => {
      const reminder = findReminder(id);
      if (reminder) list.openItem(reminder);
    },
  };
}

/** In Do Not Disturb only what the site, or the user, lets through all the same. */
function isWanted({ config, userPrefs }: DAXELMobile, isCritical = false): boolean {
  const { isDoNotDisturb, alerts } = availabilityView(config, userPrefs);
  return !isDoNotDisturb || (isCritical && (siteRule(config) === 'alert' || alerts === true));
}

function isNewer(
  { message_id, sent_dt_tm }: ConversationMessage,
  { last_message: last }: ConversationRecord,
) {
  const [sent, lastSent] = [readWrittenDate(sent_dt_tm), readWrittenDate(last.sent_dt_tm)];
  return (!message_id || message_id !== last.message_id) && (!sent || !lastSent || sent >= lastSent);
}

function putLast(message: ConversationMessage, conversation: ConversationRecord): void {
  const { message_id, sent_dt_tm, priority_ind, sender_prsnl_id, sender_display_name } = message;
  observable(conversation).last_message = {
    ...{ message_id, sent_dt_tm, priority_ind, sender_prsnl_id, sender_display_name },
    message: message.message,
  };
}
