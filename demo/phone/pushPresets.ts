/** The server's record inside a notification. */
export interface PushPayload {
  notification_id: number;
  notification_type: string;
  /** 1: the content holds patient data and is fetched from the server. */
  contains_phi: 0 | 1;
  [content: string]: unknown;
}

type Preset = (notificationId: number) => PushPayload;

const whole =
  (notification_type: string, content: object): Preset =>
  notification_id => ({ notification_id, notification_type, contains_phi: 0, ...content });

const onServer =
  (notification_type: string): Preset =>
  notification_id => ({ notification_id, notification_type, contains_phi: 1 });

const message = {
  conversation_id: 601,
  message_id: 7001,
  message_type: 'TEXT',
  sender_prsnl_id: 1002,
  sender_full_name: 'Nurse, Sample',
  sender_display_name: 'Nurse, Sample',
  message: 'Are you free for a moment?',
  notification_silent: false,
};

/** Notifications to choose from in the drawer. Each area adds its own. */
export const pushPresets: Record<string, Preset> = {
  'Reminder, content on the server': onServer('NewReminder'),
  Reminder: whole('NewReminder', { reminder_id: 801, reminder_title: 'Shift report is due' }),
  'New message': id => whole('NewMessage', { ...message, message_id: id })(id),
  'New message, content on the server': onServer('NewMessage'),
  'New conversation': whole('NewConversation', { conversation_id: 601, last_message: message }),
  'New conversation, content on the server': onServer('NewConversation'),
  'Message seen': whole('MessageSeen', { ...message, response_action: [] }),
  'Reminder muted': whole('ReminderMuted', { reminder_id: 801 }),
};
