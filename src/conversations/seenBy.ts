import { joinNames } from './joinNames';
import type { ConversationMessage, ResponseAction } from './records';

type Seen = Pick<ConversationMessage, 'message_id' | 'sender_prsnl_id' | 'response_action'>;

/** Who has had a message on screen, but for its sender and the user. */
export function seenActions(message: Seen, userId: number | null): ResponseAction[] {
  return message.response_action.filter(
    ({ action_type, action_value_ind, prsnl_id }) =>
      action_type === 'SEEN' &&
      action_value_ind === 1 &&
      prsnl_id !== userId &&
      prsnl_id !== message.sender_prsnl_id,
  );
}

/** "Seen by …" for each of these messages, the oldest first: everybody is named under the newest that they have seen. */
export function seenByLines(messages: readonly Seen[], userId: number | null): Map<number, string> {
  const lines = new Map<number, string>();
  const named = new Set<number>();
  for (const message of messages.toReversed()) {
    const actions = seenActions(message, userId);
    const names = actions.filter(({ prsnl_id }) => !named.has(prsnl_id));
    for (const { prsnl_id } of actions) named.add(prsnl_id);
    const text = joinNames(names.map(it => it.prsnl_first_name || it.prsnl_full_name));
    lines.set(message.message_id, text && `Seen by ${text}`);
  }
  return lines;
}
