import type { DAXELMobile } from '../app/DAXELMobile';
import { decodeMessage } from './messageText';
import { readSince } from './readSince';
import type { ConversationMessage } from './records';
import type { NewMessage } from './resources';

/**
 * Looks for a message of the user's own whose answer never came, among those that a conversation has got since `after`,
 * the newest that was known before; 0 when there was none. One that is important only by now has not been sent. Rejects
 * when nobody can tell.
 */
export async function findSent(
  app: DAXELMobile,
  conversation_id: number,
  { message: text, attachments, priority_ind }: NewMessage,
  after: number,
): Promise<ConversationMessage | undefined> {
  const { messages } = await readSince(app, conversation_id, after);
  const known = messages.findIndex(({ message_id }) => message_id === after);
  return messages
    .slice(known + 1)
    .find(
      message =>
        message.sender_prsnl_id === app.userId &&
        message.attachments[0]?.media_uuid === attachments?.[0]?.media_uuid &&
        (message.priority_ind !== 1 || priority_ind !== 2) &&
        inOneLine(message.message) === inOneLine(decodeMessage(text)),
    );
}

/** Reports store blanks and line breaks in their own way. */
function inOneLine(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
