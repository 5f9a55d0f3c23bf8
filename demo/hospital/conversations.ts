// Who talks with whom about whom. What one writes reaches the phones of the others, and those of the staff who use no
// phone here read it soon, and answer a question.
import dayjs from 'dayjs';
import type {
  ConversationMessage,
  ConversationParticipant,
  ConversationRecord,
  ConversationRegarding,
  ResponseAction,
} from '../../src/conversations/records';
import type { NewMessage } from '../../src/conversations/resources';
import type { PatientRowRecord } from '../../src/records/records';
import type { Hospital } from './Hospital';
import type { Handlers, ServerHandlers } from './handlers';
import { HttpError, Refusal } from './refusals';
import type { HospitalData } from './seed';
import type { User } from './session';
import type { Clinician } from './staff';

interface Conversation {
  conversation_id: number;
  created_dt_tm: string;
  created_by_id: number;
  private_ind: number;
  regarding: ConversationRegarding[];
  participants: ConversationParticipant[];
  /** The oldest first. */
  messages: ConversationMessage[];
  /** What each user has set, by id. */
  settings: Map<number, { unread: number; dismissed_ind: number; notify_on_reply_ind: number }>;
}

const timeForm = 'MM/DD/YYYY HH:mm:ss';

interface People {
  users: User[];
  clinicians: Clinician[];
}

function nameOf({ users, clinicians }: People, id: number) {
  const user = users.find(({ userId }) => userId === id)?.prefs.full_name?.replace(/^(.*) (\S+)$/, '$2, $1');
  const full = clinicians.find(({ userId }) => userId === id)?.fullName ?? user;
  if (!full) throw new Refusal(`No provider ${id}`);
  const [last = '', first = ''] = full.split(', ');
  return { full, last, first };
}

function provider(people: People, id: number): ConversationParticipant {
  const { full, first } = nameOf(people, id);
  return {
    parent_entity_name: 'PROVIDER',
    parent_entity_id: id,
    display_name_full: full,
    display_name_short: first,
  };
}

function regardingOf(row: PatientRowRecord): ConversationRegarding {
  const { encntr_id, patient_name, mrn, birth_date, gender, facility, unit, room } = row;
  return {
    parent_entity_name: 'ENCOUNTER',
    parent_entity_id: encntr_id,
    display_name: patient_name,
    mrn,
    birth_date,
    gender,
    facility,
    unit,
    room,
  };
}

interface Thread {
  patient?: string;
  people: number[];
  team?: { code: number; name: string };
  count: number;
  /** Who says what in the newest messages; before them stands small talk. */
  last: [sender: number, text: string][];
  unread?: number;
  isPrivate?: boolean;
  /** Hours since the newest message. */
  age: number;
}

/** Between the two who sign in, so that two phones can talk; Ashgrove and others take part, too. */
const threads: Thread[] = [
  {
    patient: 'CALDERWICK',
    people: [1001, 1002, 2001],
    count: 12,
    last: [
      [1002, 'Weight is up 1.2 kg since yesterday, lungs crackle at both bases.'],
      [
        1001,
        'Furosemide 40 mg iv now, please. Goal: output &#62; 1 L by 18:00\\nCall me if pressure is &#60; 95.',
      ],
      [1002, 'Given at 13:20. Dosing table: https://www.example.org/furosemide?dose=40&route=iv'],
      [2001, 'Potassium tomorrow at 6, please.'],
    ],
    unread: 2,
    age: 0.4,
  },
  {
    patient: 'BIRCHLEY',
    people: [1001, 1002],
    count: 40,
    last: [
      [1002, 'Redness has passed the mark.'],
      [1001, 'I will look at it before rounds.'],
    ],
    age: 3,
  },
  {
    patient: 'ABERNALD',
    people: [1001, 1002],
    team: { code: 31, name: 'Medicine - Medicine Blue' },
    count: 41,
    last: [
      [1001, 'Who calls the daughter today?'],
      [1002, 'I do, after 5 pm.'],
    ],
    unread: 1,
    age: 9,
  },
  {
    patient: 'DELAVECHIA',
    people: [1001, 1002, 2001, 2002, 2003],
    count: 500,
    last: [[2003, 'Haemoglobin 8.1, stable. Next at 22:00.']],
    age: 26,
  },
  {
    people: [1001, 1002],
    count: 2,
    last: [
      [1002, 'Can you swap the Friday night shift with me?'],
      [1001, 'Yes, if you take Sunday.'],
    ],
    isPrivate: true,
    age: 50,
  },
];

const smallTalk = [
  'Vital signs are stable.',
  'Thank you.',
  'Family is here and would like to speak with you.',
  'On my way, ten minutes.',
  'Patient sleeps. Pain 2 of 10.',
  'Please repeat the labs at six.',
];

/** Conversations 601 and on. */
export function seedConversations(people: People, rows: readonly PatientRowRecord[]) {
  const now = dayjs();
  let lastId = 7000;
  const conversations = threads.map((thread, index): Conversation => {
    const row =
      thread.patient && rows.find(({ patient_name }) => patient_name.startsWith(thread.patient ?? ''));
    const participants = thread.people.map(id => provider(people, id));
    if (thread.team)
      participants.push({
        parent_entity_name: 'TEAM',
        parent_entity_id: thread.team.code,
        display_name_full: thread.team.name,
        display_name_short: thread.team.name,
      });
    const { count, last, unread = 0 } = thread;
    const messages = Array.from({ length: count }, (_, place): ConversationMessage => {
      const fromEnd = count - 1 - place;
      const talk: [number, string] = [
        thread.people[place % thread.people.length] ?? 1002,
        `${smallTalk[place % smallTalk.length]} (${place + 1})`,
      ];
      const [sender, text] = last[last.length - 1 - fromEnd] ?? talk;
      const sent = now.subtract(thread.age, 'hour').subtract(fromEnd * 17, 'minute');
      const message = newMessage(people, ++lastId, sender, sent.format(timeForm), {
        priority_ind: text.includes('Furosemide 40 mg') ? 2 : 1,
        message_type: 'TEXT',
        message: text,
      });
      for (const reader of thread.people)
        if (reader !== sender && !(reader === 1001 && fromEnd < unread))
          for (const action of ['READ', 'SEEN'])
            message.response_action.push(actionOf(people, ++lastId, reader, action, sent.add(2, 'minute')));
      return message;
    });
    return {
      conversation_id: 601 + index,
      created_dt_tm: messages[0]?.sent_dt_tm ?? now.format(timeForm),
      created_by_id: thread.people[0] ?? 0,
      private_ind: thread.isPrivate ? 1 : 0,
      regarding: row ? [regardingOf(row)] : [],
      participants,
      messages,
      settings: new Map([[1001, { unread, dismissed_ind: 0, notify_on_reply_ind: 1 }]]),
    };
  });
  return {
    conversations,
    lastConversationRecordId: lastId,
    /** Photos and videos of messages, by uuid. */
    media: new Map<string, Blob>(),
  };
}

function newMessage(
  people: People,
  message_id: number,
  sender_prsnl_id: number,
  sent_dt_tm: string,
  { priority_ind, message_type, message, attachments = [] }: NewMessage,
): ConversationMessage {
  const { full, last, first } = nameOf(people, sender_prsnl_id);
  return {
    message_id,
    conversation_id: 0,
    sent_dt_tm,
    priority_ind,
    message_type,
    sender_prsnl_id,
    sender_full_name: full,
    sender_first_name: first,
    sender_last_name: last,
    sender_display_name: full,
    message,
    attachments,
    response_action: [],
  };
}

function actionOf(
  people: People,
  id: number,
  prsnl_id: number,
  action_type: string,
  time = dayjs(),
): ResponseAction {
  const { full, last, first } = nameOf(people, prsnl_id);
  return {
    msg_prtp_act_id: id,
    prsnl_id,
    prsnl_full_name: full,
    prsnl_first_name: first,
    prsnl_last_name: last,
    action_type,
    action_value_ind: 1,
    timestamp: time.format(timeForm),
  };
}

/** Whom a participant stands for: a person, or whoever covers a role, a team or a service now. */
function peopleBehind(
  { teams, rows }: HospitalData,
  { regarding }: Conversation,
  { parent_entity_name: kind, parent_entity_id: id }: ConversationParticipant,
): number[] {
  if (kind === 'PROVIDER') return [id];
  if (kind === 'TEAM')
    return [...(teams.find(({ subTeams }) => subTeams.some(({ code }) => code === id))?.members ?? [])];
  if (kind === 'SERVICE')
    return teams.filter(({ service }) => service.code === id).flatMap(({ members }) => [...members]);
  const ofPatient = rows.filter(({ encntr_id }) => encntr_id === regarding[0]?.parent_entity_id);
  const role = [...ofPatient, ...rows]
    .flatMap(({ roles }) => roles)
    .find(({ team_role_reltn_id }) => team_role_reltn_id === id);
  return [role?.assign_parent_entity_id || 2002];
}

function peopleIn(data: HospitalData, conversation: Conversation): Set<number> {
  return new Set(conversation.participants.flatMap(it => peopleBehind(data, conversation, it)));
}

function settingsOf({ settings }: Conversation, user: number) {
  const own = settings.get(user) ?? { unread: 0, dismissed_ind: 0, notify_on_reply_ind: 1 };
  settings.set(user, own);
  return own;
}

/** A conversation as one user gets it. */
function conversationFor(conversation: Conversation, user: number): ConversationRecord {
  const { messages, settings: _, ...record } = conversation;
  const { unread, dismissed_ind, notify_on_reply_ind } = settingsOf(conversation, user);
  const newest = messages.at(-1);
  return {
    ...record,
    unread_messages: unread,
    dismissed_ind,
    notify_on_reply_ind,
    last_message: {
      message_id: newest?.message_id ?? 0,
      sent_dt_tm: newest?.sent_dt_tm ?? '',
      priority_ind: newest?.priority_ind ?? 1,
      sender_prsnl_id: newest?.sender_prsnl_id ?? 0,
      sender_display_name: newest?.sender_display_name ?? '',
      message: newest?.message ?? '',
    },
  };
}

/** Those in which a user takes part, the latest first. */
export function conversationsOf({ data }: Hospital, user: number): ConversationRecord[] {
  return data.conversations
    .filter(conversation => peopleIn(data, conversation).has(user))
    .map(conversation => conversationFor(conversation, user))
    .sort((one, other) => other.last_message.message_id - one.last_message.message_id);
}

function find({ data }: Hospital, id: number, user: number): Conversation {
  const conversation = data.conversations.find(({ conversation_id }) => conversation_id === id);
  if (!conversation || !peopleIn(data, conversation).has(user))
    throw new Refusal(`You take no part in conversation ${id}`);
  return conversation;
}

/** Adds a message and tells the others of it. */
export function say(
  hospital: Hospital,
  conversation: Conversation,
  sender: number,
  content: NewMessage,
): ConversationMessage {
  const { data } = hospital;
  for (const { media_uuid } of content.attachments ?? [])
    if (!data.media.has(media_uuid)) throw new Refusal(`No media ${media_uuid}`);
  const message = newMessage(
    data,
    ++data.lastConversationRecordId,
    sender,
    dayjs().format(timeForm),
    content,
  );
  const isFirst = conversation.messages.push(message) === 1;
  for (const user of peopleIn(data, conversation)) {
    if (user === sender) continue;
    const settings = settingsOf(conversation, user);
    settings.unread++;
    settings.dismissed_ind = 0;
    if (isFirst) hospital.push('NewConversation', conversationFor(conversation, user), [user]);
    else
      hospital.push(
        'NewMessage',
        {
          ...message,
          conversation_id: conversation.conversation_id,
          notification_silent: !settings.notify_on_reply_ind,
        },
        [user],
      );
  }
  letColleagueRead(hospital, conversation, message);
  return message;
}

function act(hospital: Hospital, conversation: Conversation, id: number, user: number, type: string): void {
  const message = conversation.messages.find(({ message_id }) => message_id === id);
  if (!message) throw new Refusal(`No message ${id}`);
  if (type !== 'SEEN') settingsOf(conversation, user).unread = type === 'READ' ? 0 : 1;
  const { response_action } = message;
  if (response_action.some(it => it.prsnl_id === user && it.action_type === type)) return;
  response_action.push(actionOf(hospital.data, ++hospital.data.lastConversationRecordId, user, type));
  if (type !== 'SEEN') return;
  const others = [...peopleIn(hospital.data, conversation)].filter(it => it !== user);
  const { conversation_id } = conversation;
  hospital.push('MessageSeen', { conversation_id, message_id: id, response_action }, others);
}

/** Staff without a phone of their own here: the first of them reads soon, and answers a question. */
function letColleagueRead(
  hospital: Hospital,
  conversation: Conversation,
  message: ConversationMessage,
): void {
  const { data } = hospital;
  const colleague = [...peopleIn(data, conversation)].find(
    id => id !== message.sender_prsnl_id && !data.users.some(({ userId }) => userId === id),
  );
  if (!colleague || !data.users.some(({ userId }) => userId === message.sender_prsnl_id)) return;
  const later = (seconds: number, act: () => void) => setTimeout(act, seconds * 1000).unref();
  later(2, () => {
    act(hospital, conversation, message.message_id, colleague, 'READ');
    act(hospital, conversation, message.message_id, colleague, 'SEEN');
  });
  if (!message.message.trimEnd().endsWith('?')) return;
  later(5, () =>
    say(hospital, conversation, colleague, {
      priority_ind: 1,
      message_type: 'TEXT',
      message: 'Yes. I will see to it in a quarter of an hour.',
    }),
  );
}

type Entity = Pick<ConversationParticipant, 'parent_entity_name' | 'parent_entity_id'>;

/** The same for the same people or patients, in whatever order. */
const keyOf = (entities: readonly Entity[]) =>
  [...new Set(entities.map(it => `${it.parent_entity_name} ${it.parent_entity_id}`))].sort().join();

export const conversationHandlers = {
  '/conversation/read': ({ conversation_id, max_num_messages, last_message_id, user_id }, hospital) => {
    const conversation = find(hospital, conversation_id, user_id);
    const { messages } = conversation;
    const end = last_message_id
      ? messages.findIndex(({ message_id }) => message_id === last_message_id)
      : undefined;
    if (end === -1) throw new Refusal(`No message ${last_message_id}`);
    return {
      ...conversationFor(conversation, user_id),
      message_list: messages.slice(0, end).slice(-max_num_messages).reverse(),
    };
  },

  '/message/create': ({ conversation_id, user_id, ...message }, hospital) =>
    say(hospital, find(hospital, conversation_id, user_id), user_id, message),

  '/message/action/create': ({ action_list, user_id }, hospital) => {
    for (const { message_id, action_type } of action_list) {
      const conversation = hospital.data.conversations.find(({ messages }) =>
        messages.some(message => message.message_id === message_id),
      );
      if (!conversation) throw new Refusal(`No message ${message_id}`);
      act(hospital, conversation, message_id, user_id, action_type);
    }
    return { status: 1 };
  },

  '/conversation/create': ({ regarding, participants, first_message, private_ind, user_id }, hospital) => {
    const { data } = hospital;
    const patients = regarding.map(({ parent_entity_id }) => {
      const row = data.rows.find(({ encntr_id }) => encntr_id === parent_entity_id);
      if (!row) throw new Refusal(`No encounter ${parent_entity_id}`);
      return regardingOf(row);
    });
    const everybody = participants
      .filter((it, index) => participants.findIndex(other => keyOf([other]) === keyOf([it])) === index)
      .map(({ parent_entity_name, parent_entity_id, display_name = '' }) =>
        parent_entity_name === 'PROVIDER'
          ? provider(data, parent_entity_id)
          : {
              parent_entity_name,
              parent_entity_id,
              display_name_full: display_name,
              display_name_short: display_name,
            },
      );
    const existing = data.conversations.find(
      it => keyOf(it.regarding) === keyOf(regarding) && keyOf(it.participants) === keyOf(everybody),
    );
    const conversation: Conversation = existing ?? {
      conversation_id: 601 + data.conversations.length,
      created_dt_tm: dayjs().format(timeForm),
      created_by_id: user_id,
      private_ind,
      regarding: patients,
      participants: everybody,
      messages: [],
      settings: new Map(),
    };
    if (!existing) data.conversations.push(conversation);
    say(hospital, conversation, user_id, first_message);
    return conversationFor(conversation, user_id);
  },

  '/conversation/user/update': ({ conversation_id, user_id, ...setting }, hospital) => {
    Object.assign(settingsOf(find(hospital, conversation_id, user_id), user_id), setting);
    return {};
  },

  '/conversation/participant/delete': (request, hospital) => {
    const { conversation_id, parent_entity_name, parent_entity_id, user_id } = request;
    const conversation = find(hospital, conversation_id, user_id);
    conversation.participants = conversation.participants.filter(
      it => it.parent_entity_name !== parent_entity_name || it.parent_entity_id !== parent_entity_id,
    );
    return {};
  },
} satisfies Partial<Handlers>;

function store({ data }: Hospital, media_type: string, medium: Blob) {
  const media_uuid = crypto.randomUUID();
  data.media.set(media_uuid, medium);
  return { media_type, media_uuid };
}

function medium({ data }: Hospital, uuid: string): Blob {
  const found = data.media.get(uuid);
  if (!found) throw new HttpError(404);
  return found;
}

export const conversationServerHandlers = {
  'POST /photo': ({ image_data }, hospital) =>
    store(hospital, 'PHOTO', new Blob([Buffer.from(image_data, 'base64')], { type: 'image/jpeg' })),
  'POST /video': ({ video }, hospital) => store(hospital, 'VIDEO', video),
  'GET /photo/:uuid': (_request, hospital, { uuid }) => medium(hospital, uuid),
  'GET /video/:uuid': (_request, hospital, { uuid }) => medium(hospital, uuid),
} satisfies Partial<ServerHandlers>;
