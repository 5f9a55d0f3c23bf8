export interface ConversationRecord {
  conversation_id?: number | string;
  [content: string]: unknown;
}
