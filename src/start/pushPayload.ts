import type { ReplyOf } from '../app/requests/Resources';
import type { PushNotificationPayload, PushNotificationType } from '../inbox/events';

const types: Record<PushNotificationType, true> = {
  NewReminder: true,
  NewMessage: true,
  NewConversation: true,
  MessageSeen: true,
  ReminderMuted: true,
};

/** The server's record in what the phone delivers; nothing when the app doesn't know its type. */
export function readPayload(value: unknown): PushNotificationPayload | undefined {
  if (!isRecord(value)) return undefined;
  const { notification_id, notification_type, contains_phi } = value;
  if (!isId(notification_id) || !isKnownType(notification_type)) return undefined;
  return { ...value, notification_id, notification_type, contains_phi: Number(contains_phi) };
}

/** The same notification with what the server held back. Throws when there is nothing to read. */
export function withContent(
  payload: PushNotificationPayload,
  { notification_id: id, notification_json }: ReplyOf<'/notification/read'>,
): PushNotificationPayload {
  if (!id) throw new Error('The server has no content for this notification.');
  const { content } = Object(JSON.parse(notification_json, withoutPrototypes));
  if (!isRecord(content)) throw new Error('The notification has no content.');
  const { notification_id, notification_type, contains_phi } = payload;
  return { ...merged(payload, content), notification_id, notification_type, contains_phi };
}

/** A whole number, sent as such or as text. */
function isId(id: unknown): id is number | string {
  return (typeof id === 'number' || typeof id === 'string') && /^\d+$/.test(String(id));
}

function isKnownType(type: unknown): type is PushNotificationType {
  return typeof type === 'string' && Object.hasOwn(types, type);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function merged(under: Record<string, unknown>, over: Record<string, unknown>): Record<string, unknown> {
  const result = { ...under };
  for (const [name, value] of Object.entries(over)) {
    const before = result[name];
    result[name] = isRecord(before) && isRecord(value) ? merged(before, value) : value;
  }
  return result;
}

/** Leaves out what would change the behaviour of every object, once it is merged into one. */
function withoutPrototypes(name: string, value: unknown): unknown {
  return ['__proto__', 'constructor', 'prototype'].includes(name) ? undefined : value;
}
