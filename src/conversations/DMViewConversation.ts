import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import type { ReplyDraft } from './DMConversationFooter';

/** The place of a conversation's page. */
export class DMViewConversation extends standIn<{ conversationId: number | string }>(
  'Conversation',
  ({ conversationId }) => `conversation/${conversationId}`,
) {
  constructor(
    parent: DAXELMobile,
    conversationId: number | string,
    readonly draft?: ReplyDraft,
  ) {
    super(parent, { conversationId });
  }
}
