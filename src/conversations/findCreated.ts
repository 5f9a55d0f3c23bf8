import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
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
    inbox_show_role: [],
    inbox_show_regarding: [],
    last_message_id: null,
    last_reminder_id: null,
    filter_type: '',
    sort_type: 'DATE',
    sort_direction: 'DESC',
  });
  return conversations.map(readConversation);
}

export async function newestMessages(app: DAXELMobile): Promise<NewestMessages> {
  const conversations = await readAll(app);
  return Object.fromEntries(
    conversations.map(({ conversation_id, last_message }) => [conversation_id, last_message.message_id]),
  );
}

/** Looks for the conversation that a first message has begun, or gone on with, since `before`. */
export async function findCreated(
  app: DAXELMobile,
  before: NewestMessages,
  message: { text: string; type: string; encntr_id: number | undefined },
): Promise<ConversationRecord | undefined> {
  const conversations = await readAll(app);
  for (const conversation of conversations) {
    const { conversation_id, regarding, last_message } = conversation;
    const after = before[conversation_id] ?? 0;
    if (last_message.message_id === after || regarding[0]?.parent_entity_id !== message.encntr_id) continue;
    if (await findSent(app, conversation_id, { ...message, after })) return conversation;
  }
  return undefined;
}
