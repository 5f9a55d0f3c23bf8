import type { OfUser } from '../app/session/sessionResources';
import type { ConversationRecord } from '../conversations/records';
import type { MessageCenterItem } from '../messagecenter/records';
import type { ReminderRecord } from '../reminders/records';

export type FolderType = 'MESSAGES' | 'ORDERS' | 'DOCUMENTS' | 'RESULTS';

interface Counter {
  total: number;
  total_unread: number;
  /** 1 warning, 2 alert */
  warning_ind: number;
}

export interface FolderCounter extends Counter {
  type: FolderType;
}

/** Of the alerts. */
interface ReminderCounter extends Counter {
  critical_results: { total_unread: number };
}

export interface InboxCounts {
  /** The number on the app's icon. */
  count: number;
  all_unread: number;
  /** 1 while critical results are unread. */
  important_ind: number;
  reminders: ReminderCounter;
  folder: FolderCounter[];
}

/** What the server selects of alerts and conversations; "" for all. */
export type InboxFilter = '' | 'UNREAD' | 'CRITICAL_RESULT_UNREAD' | 'CRITICAL_RESULT' | 'FOLLOW_UP';
export type InboxSort = 'DATE' | 'CRITICAL' | 'UNREAD';

export interface InboxReadRequest {
  /** null: no limit */
  max_num_conversations: number | null;
  max_num_reminders: number;
  inbox_show_conv_ind?: number;
  inbox_show_results?: number;
  inbox_show_tasks?: number;
  inbox_show_dismissed?: number;
  inbox_show_hours_back?: number;
  inbox_show_role: unknown[];
  inbox_show_regarding: unknown[];
  /** The last of those read before; null for the first ones. */
  last_message_id: number | null;
  last_reminder_id: number | null;
  filter_type: InboxFilter;
  sort_type: InboxSort;
  sort_direction: 'ASC' | 'DESC';
}

declare module '../app/session/sessionResources' {
  interface UserPrefs {
    /** Ids of folders, joined by commas. */
    mobile_message_center_folders_selected?: string;
    /** 0: not chosen yet; -1: all */
    mobile_message_center_lookback_days?: number;
    inbox_show_conv_ind?: number;
    inbox_show_results?: number;
    inbox_show_tasks?: number;
    inbox_show_dismissed?: number;
    inbox_show_hours_back?: number;
    inbox_show_role?: unknown[];
    inbox_show_regarding?: unknown[];
    /** 0: not chosen */
    mobile_preffered_messaging_vendor?: number;
    /** "message, call" */
    mobile_preffered_messaging_action?: string;
  }

  interface SiteConfig {
    /** Apps of other makers, `preferredVendor` reads them. */
    vendors?: object[];
  }
}

declare module '../app/requests/Resources' {
  interface Resources {
    /** Alerts and conversations, filtered, sorted and paged by the server. */
    '/inbox/read': {
      request: OfUser & InboxReadRequest;
      reply: { conversations: ConversationRecord[]; reminders: ReminderRecord[] };
    };
    /** All items of a folder within the days looked back. `type`: a `FolderType`, or the folder that a site has added. */
    '/message_center/folder/get': {
      request: OfUser & { type: string; mobile_message_center_lookback_days: number };
      reply: { list: MessageCenterItem[] };
    };
    '/inbox/count/get': {
      request: OfUser & { mobile_message_center_lookback_days?: number };
      reply: InboxCounts;
    };
    /** What a notification left out because it concerns a patient; id 0 when the server has nothing. */
    '/notification/read': {
      request: OfUser & { notification_id: number | string };
      reply: { notification_id: number; notification_json: string };
    };
  }
}
