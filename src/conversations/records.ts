import type { MediaAttachment } from '../app/device/DeviceServices';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { decodeMessage } from './messageText';

/** As it is listed, created or told of. Read what comes from outside with `readConversation`. */
export interface ConversationRecord {
  conversation_id: number;
  /** "MM/DD/YYYY HH:mm:ss", as all times here. */
  created_dt_tm: string;
  created_by_id: number;
  unread_messages: number;
  /** The user has dismissed it from the inbox. */
  dismissed_ind: number;
  private_ind: number;
  notify_on_reply_ind: number;
  /** The first entry counts; none when it is about no patient. */
  regarding: ConversationRegarding[];
  /** Everybody taking part, the user as well. */
  participants: ConversationParticipant[];
  last_message: LastMessage;
}

export interface ConversationRegarding {
  /** "ENCOUNTER" */
  parent_entity_name: string;
  parent_entity_id: number;
  display_name: string;
  mrn: string;
  birth_date: string;
  gender: string;
  facility: string;
  unit: string;
  room: string;
}

export interface ConversationParticipant {
  /** "PROVIDER", "TEAM", "TEAM_ROLE" or "SERVICE" */
  parent_entity_name: string;
  /** Of a provider the same as a `userId`. */
  parent_entity_id: number;
  /** "Last, First MD" */
  display_name_full: string;
  display_name_short: string;
}

/** The newest message in short. */
export interface LastMessage {
  message_id: number;
  sent_dt_tm: string;
  /** 2: important */
  priority_ind: number;
  sender_prsnl_id: number;
  /** "Last, First" */
  sender_display_name: string;
  /** As people read it. */
  message: string;
}

export interface ConversationMessage extends LastMessage {
  /** In a notification alone; 0 otherwise. */
  conversation_id: number;
  message_type: string;
  sender_full_name: string;
  sender_first_name: string;
  sender_last_name: string;
  /** The first entry counts. */
  attachments: MediaAttachment[];
  response_action: ResponseAction[];
}

/** What a participant has done with a message. */
export interface ResponseAction {
  msg_prtp_act_id: number;
  prsnl_id: number;
  prsnl_full_name: string;
  prsnl_first_name: string;
  prsnl_last_name: string;
  /** "READ", "SEEN" or "UNREAD" */
  action_type: string;
  /** 1: it holds */
  action_value_ind: number;
  timestamp: string;
}

/** The patient whom a conversation is about. */
export function patientIn({
  regarding: [about],
}: Pick<ConversationRecord, 'regarding'>): ConversationRegarding | undefined {
  return about?.parent_entity_name === 'ENCOUNTER' ? about : undefined;
}

const lastMessage = {
  message_id: numberOf,
  sent_dt_tm: textOf,
  priority_ind: numberOf,
  sender_prsnl_id: numberOf,
  sender_display_name: textOf,
  message: (stored: unknown) => decodeMessage(textOf(stored)),
};

export const readConversation = recordReader<ConversationRecord>({
  conversation_id: numberOf,
  created_dt_tm: textOf,
  created_by_id: numberOf,
  unread_messages: numberOf,
  dismissed_ind: numberOf,
  private_ind: numberOf,
  notify_on_reply_ind: numberOf,
  regarding: listOf(
    recordReader<ConversationRegarding>({
      parent_entity_name: textOf,
      parent_entity_id: numberOf,
      display_name: textOf,
      mrn: textOf,
      birth_date: textOf,
      gender: textOf,
      facility: textOf,
      unit: textOf,
      room: textOf,
    }),
  ),
  participants: listOf(
    recordReader<ConversationParticipant>({
      parent_entity_name: textOf,
      parent_entity_id: numberOf,
      display_name_full: textOf,
      display_name_short: textOf,
    }),
  ),
  last_message: recordReader<LastMessage>(lastMessage),
});

export const readResponseActions = listOf(
  recordReader<ResponseAction>({
    msg_prtp_act_id: numberOf,
    prsnl_id: numberOf,
    prsnl_full_name: textOf,
    prsnl_first_name: textOf,
    prsnl_last_name: textOf,
    action_type: textOf,
    action_value_ind: numberOf,
    timestamp: textOf,
  }),
);

export const readMessage = recordReader<ConversationMessage>({
  ...lastMessage,
  conversation_id: numberOf,
  message_type: textOf,
  sender_full_name: textOf,
  sender_first_name: textOf,
  sender_last_name: textOf,
  attachments: listOf(recordReader<MediaAttachment>({ media_type: textOf, media_uuid: textOf })),
  response_action: readResponseActions,
});
