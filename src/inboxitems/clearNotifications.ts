import type { DAXELMobile } from '../app/DAXELMobile';
import type { ReminderRecord } from '../reminders/records';

/** Takes away what the phone still shows of an item that has been read. */
export function clearNotifications(
  { pushNotificationPluginListener: tray }: DAXELMobile,
  { notification_id, notifications }: Pick<ReminderRecord, 'notification_id' | 'notifications'>,
): void {
  const shown = notification_id ? [{ notification_id }] : notifications;
  for (const { notification_id: id } of shown) tray?.removeNotificationFromOStray(id);
}
