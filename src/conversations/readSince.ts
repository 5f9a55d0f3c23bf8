import type { DAXELMobile } from '../app/DAXELMobile';
import { type AskOptions, ask } from '../app/requests/ask';
import { type ConversationMessage, type ConversationRecord, readConversation, readMessage } from './records';

/** How many messages are asked for at a time. Some servers give fewer. */
export const maxNumMsgRequest = 40;

/**
 * A conversation as it is now, and its newest messages, the oldest first, back to one that is known, with nothing missing
 * between them.
 */
export async function readSince(
  app: DAXELMobile,
  conversation_id: number,
  known: number,
  options?: AskOptions,
): Promise<{ conversation: ConversationRecord; messages: ConversationMessage[] }> {
  let messages: ConversationMessage[] = [];
  for (;;) {
    const last_message_id = messages[0]?.message_id;
    const request = {
      conversation_id,
      max_num_messages: maxNumMsgRequest,
      ...(last_message_id && { last_message_id }),
    };
    const read = await ask(app, '/conversation/read', request, options);
    const page = read.message_list.map(readMessage).reverse();
    messages = [...page, ...messages];
    const isLast = page.length === 0 || page[0]?.message_id === last_message_id;
    if (isLast || page.some(({ message_id }) => message_id === known))
      return { conversation: readConversation(read), messages };
  }
}
