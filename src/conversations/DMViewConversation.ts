import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';

/** The place of a conversation's page. */
export class DMViewConversation extends standIn<{ conversationId: number | string }>(
  'Conversation',
  ({ conversationId }) => `conversation/${conversationId}`,
) {
  constructor(parent: DAXELMobile, conversationId: number | string) {
    super(parent, { conversationId });
  }
}
