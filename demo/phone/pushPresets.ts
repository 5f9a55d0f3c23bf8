/** The server's record inside a notification. */
export interface PushPayload {
  notification_id: number;
  notification_type: string;
  /** 1: the content holds patient data and is fetched from the server. */
  contains_phi: 0 | 1;
  [content: string]: unknown;
}

/** Notifications to choose from in the drawer. Each area adds its own. */
export const pushPresets: Record<string, (notificationId: number) => PushPayload> = {
  'Reminder, content on the server': notification_id => ({
    notification_id,
    notification_type: 'NewReminder',
    contains_phi: 1,
  }),
  'New message': notification_id => ({
    notification_id,
    notification_type: 'NewMessage',
    contains_phi: 0,
    conversation_id: 601,
    sender_display_name: 'Demo, Nurse',
    notification_silent: false,
  }),
  'New conversation': notification_id => ({
    notification_id,
    notification_type: 'NewConversation',
    contains_phi: 0,
    conversation_id: 601,
  }),
};
