import type { InboxCounts } from '../../src/inbox/resources';
import type { Handlers } from './handlers';

export function seedInbox() {
  const counts: InboxCounts = { count: 4, all_unread: 4, important_ind: 1, folder: [] };
  return {
    counts,
    /** What notifications about patients leave out, by notification id. */
    notifications: new Map<number, object>(),
  };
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
  '/inbox/count/get': (_request, { data }) => data.counts,

  '/notification/read': ({ notification_id }, { data }) => {
    const id = Number(notification_id);
    const content = data.notifications.get(id) ?? anyContent;
    return { notification_id: id, notification_json: JSON.stringify({ content }) };
  },
} satisfies Partial<Handlers>;
