import type { Notice } from '../app/MediatorEvents';
import type { ConversationMessage } from './records';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** A reply has been stored; the thread that shows this conversation takes it in. */
    AppendMessage: Notice<[message: ConversationMessage, conversationId: number]>;
    /** Of the thread on screen. */
    OpenConversationDetails: Notice;
    /** The user has read a conversation up to this message. */
    MessageRead: Notice<[conversationId: number, messageId: number]>;
    ConversationUpdate: Notice<[conversationId: number, change: { notify_on_reply_ind: number }]>;
    /** What the inbox lists has changed on the server. */
    RefreshInboxList: Notice;
    /** What the inbox shows, or of which replies it tells, has changed on the server. */
    InboxSettingsChange: Notice;
  }
}
