// What waits for each user. Lists and counts are derived from it, so that what is done with an item shows everywhere.
import dayjs from 'dayjs';
import type { ConversationRecord } from '../../src/conversations/records';
import type { FolderType, InboxCounts, InboxReadRequest } from '../../src/inbox/resources';
import { isPending, type MessageCenterItem } from '../../src/messagecenter/records';
import type { PatientRowRecord } from '../../src/records/records';
import type { ReminderRecord } from '../../src/reminders/records';
import { conversationsOf } from './conversations';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { inboxOf, type UserInbox } from './inboxes';
import { seedFolders } from './messageCenter';
import { seedReminders } from './reminders';

/**
 * Seeds an inbox for user 1001 from the patients of team 31. Other users have no entry until
 * inboxOf makes an empty one for them.
 */
export function seedInbox(rows: readonly PatientRowRecord[]) {
  const own = rows.filter(({ team_id }) => team_id === 31);
  return {
    inboxes: new Map<number, UserInbox>([
      [1001, { reminders: seedReminders(own), folders: seedFolders(own) }],
    ]),
    /** What notifications about patients leave out, by notification id. */
    notifications: new Map<number, object>(),
  };
}

const isCritical = ({ reminder_class }: ReminderRecord) => reminder_class === 'CRITICAL_RESULT';

/**
 * Works the counts out anew from the inbox and conversations, so nothing has to be updated when an
 * item is read or dismissed. The days limit applies to the folders alone; reminders and
 * conversations are counted whatever their age.
 */
export function countsFor(hospital: Hospital, user_id: number, days = -1): InboxCounts {
  const { reminders, folders } = inboxOf(hospital.data, user_id);
  const conversations = conversationsOf(hospital, user_id).filter(
    it => it.unread_messages > 0 && !it.dismissed_ind,
  );
  const open = reminders.filter(({ dismissed_ind }) => !dismissed_ind);
  const unread = open.filter(({ read_ind }) => !read_ind);
  // Adds conversations, not their messages: 3 unread reminders and one conversation with 5 unread
  // messages make 4.
  const all_unread = unread.length + conversations.length;
  // Taken from the unread reminders, so a critical result that has been read no longer raises the
  // warning.
  const critical = unread.filter(isCritical).length;
  const folder = Object.entries(folders).map(([type, all]) => {
    const items = within(all, days);
    const pending = items.filter(isPending).length;
    // For folders, unread means pending: an opened item still counts in total but not in
    // total_unread.
    return { type: type as FolderType, total: items.length, total_unread: pending, warning_ind: 0 };
  });
  return {
    count: all_unread,
    all_unread,
    important_ind: Number(critical > 0),
    reminders: {
      total: open.length,
      total_unread: unread.length,
      warning_ind: critical ? 2 : 0,
      critical_results: { total_unread: critical },
    },
    folder,
  };
}

/**
 * A negative number of days means no limit. Otherwise an item must be younger than that many days
 * to the moment, not to the calendar day: with 2 days at noon, one from 11:00 two days ago is left
 * out.
 */
function within(items: readonly MessageCenterItem[], days: number): MessageCenterItem[] {
  const since = dayjs().subtract(days, 'day');
  return items.filter(({ creation_dt_tm }) => days < 0 || dayjs(creation_dt_tm).isAfter(since));
}

/**
 * An empty filter lets everything through, and readReminders falls back to it for a type that is
 * not listed.
 */
const filters: Record<InboxReadRequest['filter_type'], (reminder: ReminderRecord) => boolean> = {
  '': () => true,
  UNREAD: ({ read_ind }) => !read_ind,
  CRITICAL_RESULT: isCritical,
  CRITICAL_RESULT_UNREAD: reminder => isCritical(reminder) && !reminder.read_ind,
  FOLLOW_UP: ({ followup_tag_ind }) => followup_tag_ind === 1,
};

/** What sorts first has the greater number. */
const ranks: Record<InboxReadRequest['sort_type'], (reminder: ReminderRecord) => number> = {
  DATE: ({ reminder_dt_tm }) => dayjs(reminder_dt_tm).valueOf(),
  CRITICAL: reminder => Number(isCritical(reminder)),
  // read_ind is 0 or 1, so turning it round ranks unread ones higher.
  UNREAD: ({ read_ind }) => 1 - read_ind,
};

/**
 * Filters, sorts and then cuts out one page. Dismissed reminders take part when the request asks
 * for them with inbox_show_dismissed 1.
 */
function readReminders(all: readonly ReminderRecord[], request: InboxReadRequest): ReminderRecord[] {
  const { filter_type, sort_type, sort_direction, last_reminder_id, max_num_reminders } = request;
  const rank = ranks[sort_type] ?? ranks.DATE;
  // Ranks are compared as a minus b, so -1 puts the greatest first. Any direction but 'ASC' counts
  // as descending. Equal ranks fall back to the newest first in both directions.
  const sign = sort_direction === 'ASC' ? 1 : -1;
  const sorted = all
    .filter(({ dismissed_ind }) => !dismissed_ind || request.inbox_show_dismissed === 1)
    .filter(filters[filter_type] ?? filters[''])
    .toSorted((a, b) => sign * (rank(a) - rank(b)) || ranks.DATE(b) - ranks.DATE(a));
  // The page starts after the last reminder the app already has. If that is at index 2 and the
  // maximum is 2, the slice takes indexes 3 and 4. An id that is not found gives -1, so the page
  // starts at the top.
  const last = sorted.findIndex(({ reminder_id }) => reminder_id === last_reminder_id);
  return sorted.slice(last + 1, last + 1 + max_num_reminders);
}

/** Only alerts can be critical or flagged. */
function readConversations(
  all: readonly ConversationRecord[],
  request: InboxReadRequest,
): ConversationRecord[] {
  // Filters other than the empty one and UNREAD leave no conversations, while readReminders still
  // applies them to the reminders of the same request.
  const { filter_type, last_message_id, max_num_conversations } = request;
  const fitting = all
    .filter(({ dismissed_ind }) => !dismissed_ind || request.inbox_show_dismissed === 1)
    .filter(({ unread_messages }) => !filter_type || (filter_type === 'UNREAD' && unread_messages > 0))
    .toSorted((a, b) => dayjs(b.last_message.sent_dt_tm).diff(a.last_message.sent_dt_tm));
  const last = fitting.findIndex(({ last_message }) => last_message.message_id === last_message_id);
  // Pages as readReminders does, but by the id of a conversation's last message. Without a maximum
  // the rest is returned.
  return fitting.slice(last + 1, last + 1 + (max_num_conversations ?? fitting.length));
}

/** For notifications that nobody has prepared, such as those of the simulated phone's drawer: it fits each type. */
const anyContent = {
  reminder_id: 801,
  reminder_title: 'Potassium 6.1 for CALDERWICK, IMOGEN',
  conversation_id: 601,
  message_id: 7002,
  sender_display_name: 'Demo, Nurse',
  message: 'Potassium 6.1 for CALDERWICK, IMOGEN. Please call back.',
  notification_silent: false,
};

export const inboxHandlers = {
  '/inbox/read': (request, hospital) => ({
    conversations: readConversations(conversationsOf(hospital, request.user_id), request),
    reminders: readReminders(inboxOf(hospital.data, request.user_id).reminders, request),
  }),

  '/message_center/folder/get': ({ user_id, type, mobile_message_center_lookback_days }, { data }) => {
    // Widened to any string key so that a folder type without a list can be asked for; it answers
    // an empty list.
    const folders: Partial<Record<string, MessageCenterItem[]>> = inboxOf(data, user_id).folders;
    return { list: within(folders[type] ?? [], mobile_message_center_lookback_days) };
  },

  '/inbox/count/get': ({ user_id, mobile_message_center_lookback_days }, hospital) =>
    countsFor(hospital, user_id, mobile_message_center_lookback_days),

  /** Nothing here reads them: the app names them in each request. */
  '/inbox/settings/update': () => ({}),

  '/notification/read': ({ notification_id }, { data }) => {
    const id = Number(notification_id);
    // The content is nested under "content" and sent as JSON text inside the JSON reply, so the
    // receiver has to parse twice.
    const content = data.notifications.get(id) ?? anyContent;
    return { notification_id: id, notification_json: JSON.stringify({ content }) };
  },
} satisfies Partial<Handlers>;
