import { readWrittenDate } from '../records/dates';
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
  return [...older, ...page.map(message => withLaterActions(message, held)), ...others];
}

/** Whoever has seen a message since the question was told by a notification, which may overtake the answer. */
function withLaterActions(
  message: ConversationMessage,
  held: readonly ConversationMessage[],
): ConversationMessage {
  const known = held.find(({ message_id }) => message_id === message.message_id)?.response_action ?? [];
  return known.length > message.response_action.length ? { ...message, response_action: known } : message;
}

/**
 * With one that has just come: a notification may overtake another, or the answer that tells of the user's own message.
 * Neither number nor time decides alone, as servers give numbers ahead, and a clock is put back once a year.
 */
export function withMessage(
  held: readonly ConversationMessage[],
  message: ConversationMessage,
): ConversationMessage[] {
  const sent = readWrittenDate(message.sent_dt_tm);
  const isLater = ({ message_id, sent_dt_tm }: ConversationMessage) => {
    const time = readWrittenDate(sent_dt_tm);
    return message_id > message.message_id && sent !== null && time !== null && time >= sent;
  };
  return held.toSpliced(held.findLastIndex(other => !isLater(other)) + 1, 0, message);
}
