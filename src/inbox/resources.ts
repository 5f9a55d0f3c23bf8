import type { OfUser } from '../app/sessionResources';

export interface FolderCounter {
  type: 'MESSAGES' | 'ORDERS' | 'DOCUMENTS' | 'RESULTS';
  total: number;
  total_unread: number;
  /** 1 warning, 2 alert */
  warning_ind: number;
}

export interface InboxCounts {
  /** The number on the app's icon. */
  count: number;
  all_unread: number;
  /** 1 while critical results are unread. */
  important_ind: number;
  folder: FolderCounter[];
}

declare module '../app/requests/Resources' {
  interface Resources {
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
