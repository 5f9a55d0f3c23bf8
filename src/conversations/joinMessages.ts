import type { ConversationMessage } from './records';

/**
 * What is held and a page that the server has answered, both oldest first, as one list. Where they overlap, the server's
 * order and records count; what it doesn't have yet has just been pushed.
 */
export function joinMessages(
  held: readonly ConversationMessage[],
  page: readonly ConversationMessage[],
): ConversationMessage[] {
  const ids = new Set(page.map(({ message_id }) => message_id));
  const start = held.findIndex(({ message_id }) => ids.has(message_id));
  const older = held.slice(0, Math.max(0, start));
  const others = held.slice(Math.max(0, start)).filter(({ message_id }) => !ids.has(message_id));
  return [...older, ...page, ...others];
}
