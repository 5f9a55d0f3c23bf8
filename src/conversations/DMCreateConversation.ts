import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import type { ConversationRecord } from './records';

/** The place of the page for a new conversation. */
export class DMCreateConversation extends standIn('Create Conversation', () => 'inbox/create') {
  constructor(
    parent: DAXELMobile,
    readonly jqParentPage: HTMLElement,
    readonly fnConvoStarted: (conversation: ConversationRecord) => void,
  ) {
    super(parent, {});
  }
}
