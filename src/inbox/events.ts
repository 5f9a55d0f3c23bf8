import type { Notice } from '../app/MediatorEvents';
import type { ConversationRecord } from '../conversations/records';
import type { InboxCriteria } from './criteria';

/** The server's record inside a notification. The rest of it depends on the type. */
export interface PushNotificationPayload {
  notification_id: number | string;
  notification_type: PushNotificationType;
  /** 1: the content concerns a patient, and has been read from the server. */
  contains_phi: number;
  conversation_id?: number | string;
  [content: string]: unknown;
}

export type PushNotificationType =
  'NewReminder' | 'NewMessage' | 'NewConversation' | 'MessageSeen' | 'ReminderMuted';

type Arrived = Notice<[payload: PushNotificationPayload, refresh: boolean]>;
/** Without a payload when several notifications were tapped as one. */
type Tapped = Notice<[payload?: PushNotificationPayload, refresh?: boolean]>;

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    NewReminder: Arrived;
    NewMessage: Arrived;
    /** Also told of one that the user has just created. `readConversation` reads both. */
    NewConversation: Notice<[conversation: ConversationRecord | PushNotificationPayload, refresh?: boolean]>;
    MessageSeen: Arrived;
    ReminderMuted: Arrived;
    /** A notification could not be read: who shows what is new asks the server. */
    NewsMissed: Notice;
    TapNewReminder: Tapped;
    TapNewMessage: Tapped;
    TapNewConversation: Tapped;

    /** Shows only the unread critical results. */
    InboxCriticalBannerClicked: Notice<[filter: 'CRITICAL_RESULT_UNREAD']>;
    SearchInInboxList: Notice<[text: string]>;
    FilterInboxList: Notice<[filter: InboxCriteria['filter_type']]>;
    SortInboxList: Notice<[type: InboxCriteria['sort_type'], direction: InboxCriteria['sort_direction']]>;
    RemovedFilterFromInboxBanner: Notice;

    // What was done to one of its items.
    RefreshInboxMessageCenter: Notice;
    /** Told by the screens of sites alone, as is `MessageCenterEndorsedItems`. */
    DismissedReminder: Notice<[reminderId: number]>;
    TagIndicatorChanged: Notice<[reminderId: number, value: number]>;
    /** An order may wait twice; `notificationId` tells which one is meant. */
    RejectedOrCosignedOrder: Notice<[orderId: number, notificationId?: number]>;
    /** Without `isGone` it has only changed. */
    MessageCenterItemDeleted: Notice<[taskId: number, isGone?: boolean]>;
    /** A message has been answered. */
    MessageCenterItemUpdated: Notice;

    /** The list opens this item. */
    OpenConversation: Notice<[conversationId: number]>;
    OpenReminder: Notice<[reminderId: number]>;

    // What was done to several items of the inbox at once.
    RejectedOrCosignedBatchOrder: Notice<[orderIds: number[], notificationIds?: number[]]>;
    MessageCenterItemStatusUpdated: Notice<
      [items: { id: number; status: string; order_notification_id?: number }[]]
    >;
    MessageCenterListItemsDeleted: Notice<[items: { id: number }[]]>;
    MessageCenterEndorsedItems: Notice<[items: { id: number }[]]>;
    RejectedDocumentsMessageCenterItemsInBatch: Notice<
      [items: { event_id: number; notification_uid?: string }[]]
    >;
    NotifyItemsUpdatedInBatch: Notice<
      [items: { reminder_id: number; data: { read_ind: number; dismissed_ind: number } }[]]
    >;
  }
}
