import type { MediaAttachment } from '../app/device/DeviceServices';
import type { OfUser } from '../app/session/sessionResources';
import type { EntityToken } from '../recipients/EntityToken';
import type { ConversationMessage, ConversationRecord } from './records';

/** What these resources take beside the credentials of the request itself. */
interface SessionPair {
  session_id: number | null;
  session_key: string | null;
}

/** A message on its way. */
export interface NewMessage {
  /** 1, or 2 for an important one. */
  priority_ind: number;
  /** "TEXT", or the attachment's `media_type`. */
  message_type: string;
  /** As `encodeMessage` writes it. */
  message: string;
  /** One at most. */
  attachments?: MediaAttachment[];
}

export interface MessageAction {
  message_id: number;
  action_type: 'READ' | 'SEEN' | 'UNREAD';
  action_value_ind: 1;
}

/** What a participant can change of a conversation for themselves. */
export type OwnSetting = { notify_on_reply_ind: number } | { dismissed_ind: number };

type Entity = Pick<EntityToken, 'parent_entity_name' | 'parent_entity_id'>;

declare module '../app/requests/Resources' {
  interface Resources {
    /** The newest messages, or the newest of those before `last_message_id`; none: there are no older ones. */
    '/conversation/read': {
      request: OfUser & { conversation_id: number; max_num_messages: number; last_message_id?: number };
      reply: ConversationRecord & { message_list: ConversationMessage[] };
    };
    '/message/create': {
      request: OfUser & SessionPair & NewMessage & { conversation_id: number };
      reply: ConversationMessage;
    };
    /** 1: stored. */
    '/message/action/create': {
      request: OfUser & SessionPair & { action_list: MessageAction[] };
      reply: { status: number };
    };
    /** The same people about the same patient go on with the conversation that they have. */
    '/conversation/create': {
      request: OfUser &
        SessionPair & {
          private_ind: number;
          regarding: Entity[];
          first_message: NewMessage & { sender_prsnl_id: number };
          participants: (Entity & Partial<EntityToken>)[];
        };
      reply: ConversationRecord;
    };
    '/conversation/user/update': {
      request: OfUser & { conversation_id: number } & OwnSetting;
      reply: object;
    };
    '/conversation/participant/delete': {
      request: OfUser & Entity & { conversation_id: number };
      reply: object;
    };
  }

  interface ServerResources {
    /** A JPEG in base64. */
    'POST /photo': { request: { image_data: string }; reply: MediaAttachment };
    'GET /photo/:uuid': { request: null; reply: Blob };
    'GET /video/:uuid': { request: null; reply: Blob };
  }
}
