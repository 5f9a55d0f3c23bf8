import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import type { ConversationRecord } from './records';

declare module '../start/classes' {
  interface ScreenClasses {
    DMCreateConversation: typeof DMCreateConversation;
  }
}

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
