import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import type { RequestOf } from '../app/requests/Resources';
import { anyInbox } from '../inboxitems/inboxRequest';
import { isSameEntity } from '../recipients/EntityToken';
import { findSent } from './findSent';
import { type ConversationRecord, readConversation } from './records';

/** The newest message of each conversation, by the conversation's id. */
export type NewestMessages = Record<number, number>;

async function readAll(app: DAXELMobile): Promise<ConversationRecord[]> {
  const { conversations } = await ask(app, '/inbox/read', {
    max_num_conversations: null,
    max_num_reminders: 0,
    inbox_show_conv_ind: 1,
    inbox_show_dismissed: 1,
    inbox_show_hours_back: 0,
    ...anyInbox,
  });
  return conversations.map(readConversation);
}

export async function newestMessages(app: DAXELMobile): Promise<NewestMessages> {
  const conversations = await readAll(app);
  return Object.fromEntries(
    conversations.map(({ conversation_id, last_message }) => [conversation_id, last_message.message_id]),
  );
}

/** Looks for the conversation that a request has begun, or gone on with, since `before`: with the same people, about the same patient. */
export async function findCreated(
  app: DAXELMobile,
  before: NewestMessages,
  { first_message, regarding: [about], participants }: RequestOf<'/conversation/create'>,
): Promise<ConversationRecord | undefined> {
  const conversations = await readAll(app);
  for (const conversation of conversations) {
    const { conversation_id, regarding, last_message } = conversation;
    const after = before[conversation_id] ?? 0;
    const isMeant =
      last_message.message_id !== after &&
      regarding[0]?.parent_entity_id === about?.parent_entity_id &&
      participants.every(wanted => conversation.participants.some(other => isSameEntity(other, wanted)));
    if (isMeant && (await findSent(app, conversation_id, first_message, after))) return conversation;
  }
  return undefined;
}
