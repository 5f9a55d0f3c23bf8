import type { Notice } from '../app/MediatorEvents';

/** What the earlier inbox shows: alerts with conversations, or a folder. */
export type InboxSelector = 'inbox' | 'documents' | 'results' | 'orders' | 'messages';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** The user has chosen another tab. */
    UIPanelChanged: Notice<[selector: InboxSelector]>;
    /** How many messages and alerts are unread. */
    NewUnreadConvCount: Notice<[count: number]>;
    /** 0: it belongs to an alert. */
    DocumentEndorsed: Notice<[taskId: number]>;
  }
}
