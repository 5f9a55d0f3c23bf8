import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { type ConversationMessage, readMessage } from './records';

const max_num_messages = 40;

interface Sent {
  text: string;
  type: string;
  /** The newest message that was known before; 0 when there was none. */
  after: number;
}

/**
 * Looks for a message of the user's own whose answer never came, among those that a conversation has got since. Rejects
 * when nobody can tell.
 */
export async function findSent(
  app: DAXELMobile,
  conversation_id: number,
  { text, type, after }: Sent,
): Promise<ConversationMessage | undefined> {
  const reply = await ask(app, '/conversation/read', { conversation_id, max_num_messages });
  const messages = reply.message_list.map(readMessage);
  const known = messages.findIndex(({ message_id }) => message_id === after);
  if (known < 0 && messages.length === max_num_messages) throw new Error('Too much has been written since.');
  return messages
    .slice(0, known < 0 ? undefined : known)
    .find(
      message =>
        message.sender_prsnl_id === app.userId &&
        message.message_type === type &&
        inOneLine(message.message) === inOneLine(text),
    );
}

/** Reports store line breaks in their own way. */
function inOneLine(text: string): string {
  return text.replace(/(\\n|\s)+/g, ' ').trim();
}
