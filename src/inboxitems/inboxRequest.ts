import { numberOf } from '../app/requests/reading';
import type { UserPrefs } from '../app/session/sessionResources';
import type { InboxReadRequest } from '../inbox/resources';

/** What the user's preferences say of alerts and conversations. */
export function inboxRequest(prefs: UserPrefs) {
  const { inbox_show_hours_back: hours } = prefs;
  return {
    inbox_show_conv_ind: prefs.inbox_show_conv_ind,
    inbox_show_results: prefs.inbox_show_results,
    inbox_show_tasks: prefs.inbox_show_tasks,
    inbox_show_dismissed: prefs.inbox_show_dismissed,
    inbox_show_hours_back: hours === undefined ? undefined : numberOf(hours),
    inbox_show_role: prefs.inbox_show_role ?? [],
    inbox_show_regarding: prefs.inbox_show_regarding ?? [],
  };
}

/** The newest first, whatever the user has chosen to see. */
export const anyInbox = {
  inbox_show_role: [],
  inbox_show_regarding: [],
  last_message_id: null,
  last_reminder_id: null,
  filter_type: '',
  sort_type: 'DATE',
  sort_direction: 'DESC',
} satisfies Partial<InboxReadRequest>;
