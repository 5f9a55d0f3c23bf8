// What waits in the folders of the simulated hospital: messages, orders to sign, documents and results. What is done
// with an item there shows in its folder.
import dayjs from 'dayjs';
import type { FolderType } from '../../src/inbox/resources';
import { type MessageCenterItem, readItem } from '../../src/messagecenter/records';
import type { RefuseReason, TaskStatus } from '../../src/messagecenter/resources';
import type { PatientRowRecord } from '../../src/records/records';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { inboxOf, type UserInbox } from './inboxes';
import { bloodResults } from './results';

/**
 * The format in which item times are written as text, for seeded items and replies alike.
 */
const written = 'MM/DD/YYYY HH:mm:ss';
const documents = ['Discharge Summary', 'Progress Note', 'Consultation', 'Operative Report'];
const orders = [
  ['Heparin infusion', '25,000 units / 250 mL, 12 units/kg/h'],
  ['Potassium chloride', '20 mEq oral, twice a day'],
  ['Chest film', 'Portable, once, shortness of breath'],
  ['Vancomycin', '1 g IV every 12 hours'],
] as const;
/**
 * Some texts hold markup, and one has a bare "<" that opens no tag, so a reader of messages meets
 * both.
 */
const questions = [
  'Can she go home with the new inhaler?<br>Her daughter asks.',
  'Please look at the <b>potassium</b> of this morning: K <normal range, 6.1 at 06:00.',
  'The patient refuses the evening dose.',
  'Family meeting moved to 4 pm.',
];

/**
 * Field names are checked against MessageCenterItem but values are not, because readItem takes the
 * raw record.
 */
type Extra = Partial<{ [K in keyof MessageCenterItem]: unknown }>;

/** Whose an item is, as the folders tell it. */
export function patientOf(row: PatientRowRecord) {
  // Splits "LAST, FIRST"; a name without ", " becomes the last name, with an empty first name.
  const [last_name = '', first_name = ''] = row.patient_name.split(', ');
  return {
    person_id: row.person_id,
    person_name: row.patient_name,
    first_name,
    last_name,
    age: row.age,
    gender: row.gender,
    loc_facility: row.facility,
    loc_nurse_unit: row.unit,
    loc_room: row.room,
    encounter_id: row.encntr_id,
    encntr_type: row.encntr_type,
    admit_dt_tm: row.admit_dt_tm,
    disch_dt_tm: row.disch_dt_tm,
  };
}

/**
 * Builds the four folders from the same few patients, with values that depend on the index or the
 * id instead of chance, so a seed gives the same mix of cases each time. Only the times move, as
 * they count back from now.
 */
export function seedFolders(rows: readonly PatientRowRecord[]): Record<FolderType, MessageCenterItem[]> {
  const now = dayjs();
  // Shared by the four folders, so ids run on in the order the folders are built: messages 30001
  // to 30012, orders 30013 to 30034, documents 30035 to 30074, results 30075 to 30092. Changing a
  // count or the order shifts the ids after it.
  let lastId = 30_000;
  const item = (
    index: number,
    more: (row: PatientRowRecord, id: number, time: string, sender_id: number, round: number) => Extra,
  ) => {
    // Goes round the patients again when there are more items than rows: with 5 rows, index 7
    // takes row 2 in round 1. An empty list gives no row and throws.
    const row = rows[index % rows.length];
    if (!row) throw new Error('No patients');
    const id = ++lastId;
    // The first item is one hour old and each further one three hours older, so folders start out
    // newest first; the last of 40 documents is 118 hours old.
    const time = now.subtract(index * 3 + 1, 'hour').format(written);
    const sender_id = 2001 + (index % 3);
    // Every third item is already opened. The fields from `more` are spread last, so a folder can
    // replace any default above them.
    return readItem({
      task_id: id,
      notification_uid: `uid-${id}`,
      task_status: index % 3 === 2 ? 'OPENED' : 'PENDING',
      task_status_meaning: index % 3 === 2 ? 'Opened' : 'Pending',
      sender_id,
      sender_name: ['Ashgrove, Lena', "D'Orvelle, Marc", 'Kestrelby, Jun'][index % 3],
      creation_dt_tm: time,
      updated_dt_tm: time,
      event_id: id * 10,
      ...patientOf(row),
      encntr_class: 'INPATIENT',
      notifications: [{ notification_id: 400_000 + id }],
      ...more(row, id, time, sender_id, Math.floor(index / rows.length)),
    });
  };
  // Calls item with indexes from 0 to count - 1; the index sets patient, age, status and sender.
  const many = (count: number, more: Parameters<typeof item>[1]) =>
    Array.from({ length: count }, (_, index) => item(index, more));

  return {
    MESSAGES: many(12, (row, id, time, sender_id) => ({
      subject: `Question about ${row.patient_name}`,
      task_type: 'Messages',
      recipients: [
        { reason: 'SENDTO', to_prsnl_id: 1001, to_prsnl_name: 'Demo, Robin', cc_ind: 0 },
        { reason: 'SENDTO', to_prsnl_id: 2004, to_prsnl_name: 'Marisanto, Paula', cc_ind: 1 },
      ],
      message_detail: {
        msg_text: questions[id % questions.length],
        msg_due_dt_tm: id % 4 ? '' : time,
        msg_overdue_ind: id % 4 ? 0 : 1,
        msg_priority_stat_ind: id % 5 ? 0 : 1,
        msg_sender_id: sender_id,
      },
    })),
    ORDERS: many(22, (_row, id, time) => {
      // The type and text of an order follow its id: 30013 % 4 = 1 gives potassium chloride. Its
      // order_id is then 50013, and its order_notification_id 70013.
      const [subject = '', detail_display = ''] = orders[id % orders.length] ?? [];
      return {
        subject,
        task_type: 'Order Cosign',
        task_activity: 'Cosign',
        order_id: id + 20_000,
        order_notification_id: id + 40_000,
        order_detail: { detail_display, creation_dt_tm: time },
      };
    }),
    DOCUMENTS: many(40, (_row, id, time) => ({
      subject: documents[id % documents.length],
      recipients: [
        {
          reason: id % 3 ? 'SIGN_REQUESTED' : 'REVIEW_REQUESTED',
          to_prsnl_id: 1001,
          to_prsnl_name: 'Demo, Robin',
        },
      ],
      document_detail: {
        event: documents[id % documents.length],
        event_title_text: documents[id % documents.length],
        creation_dt_tm: time,
        performed_prsnl_name: 'Kestrelby, Jun',
      },
    })),
    RESULTS: many(18, (row, id, time, _sender, round) => {
      // Ids that divide by 6 become a film with one event, the others a panel with one to four. Id
      // 30075 gives a panel with 30075 % 4 + 1 = 4 events, marked abnormal because there are
      // several, and critical because the id divides by 5.
      const isDocument = id % 6 === 0;
      const count = isDocument ? 1 : 1 + (id % 4);
      return {
        event_title_text: isDocument ? 'Chest film' : 'Basic metabolic panel',
        event_document_ind: Number(isDocument),
        event_flowsheet_ind: Number(!isDocument),
        events: bloodResults(row.person_id, round, count),
        result_detail: {
          total_count: count,
          abnormal_cnt: Number(count > 1),
          critical_cnt: Number(id % 5 === 0),
          result_val: isDocument ? '' : String(3 + (id % 4)),
          result_units: isDocument ? '' : 'mmol/L',
          creation_dt_tm: time,
        },
      };
    }),
  };
}

/**
 * Makes both collections empty. Locks are keyed by task id or order id; endorsed holds texts of
 * the form "user action event".
 */
export function seedLocks() {
  return {
    /** Items that nothing can be done with, by their id: why, or "" where an answer says nothing of them. */
    locks: new Map<number, string>(),
    /** What a user has signed or reviewed is not offered to them again. */
    endorsed: new Set<string>(),
  };
}

/**
 * other_ind 1 marks the reason that needs a comment, which the refusal handler checks.
 */
const reasons: RefuseReason[] = [
  { reason_cd: 9101, reason: 'Wrong provider', other_ind: 0 },
  { reason_cd: 9102, reason: 'Order not given by me', other_ind: 0 },
  { reason_cd: 9103, reason: 'Other', other_ind: 1 },
];

const requests = [
  { action_cd: 9201, action: 'Call me' },
  { action_cd: 9202, action: 'Please schedule an appointment' },
];

/**
 * Goes both with the single items and with the answer as a whole. status_ind 1 is success, and a
 * single item then has an empty message.
 */
interface Outcome {
  status_ind: number;
  status_message: string;
}

/** Does it with each item, unless it is gone or locked. `find` answers nothing for one that no longer waits. */
function withEach<T extends object>(
  { data }: Hospital,
  asked: readonly T[],
  find: (of: T) => MessageCenterItem | undefined,
  act: (item: MessageCenterItem, of: T) => string | undefined,
): Outcome & { list: (T & Outcome)[] } {
  // Items are handled one after another, and each is looked up after the one before it was dealt
  // with. An entry given twice therefore fails the second time if the first removed its item.
  const list = asked.flatMap(of => {
    const item = find(of);
    // A lock on the task comes before one on the order. Without an item there is no lock to look
    // up.
    const lock = item && (data.locks.get(item.task_id) ?? data.locks.get(item.order_id));
    // The item is dropped from the list but still counts as asked, so the whole can not report
    // full success. It must be told apart from undefined, which means not locked.
    if (lock === '') return [];
    // A lock's message keeps `act` from running at all. `act` returns undefined for success, or a
    // text saying why it did nothing.
    const status_message = item ? (lock ?? act(item, of) ?? '') : 'This item no longer waits for you.';
    // The fields of the request are repeated in the answer, so the caller can tell which entry an
    // outcome belongs to.
    return [{ ...of, status_ind: Number(!status_message), status_message }];
  });
  // Of three asked, with one done, one gone and one silently locked, the list has two entries, the
  // status is 0 and the message "1 of 3 done." An empty request counts as success.
  const done = list.filter(({ status_ind }) => status_ind === 1).length;
  return {
    status_ind: Number(done === asked.length),
    status_message: `${done} of ${asked.length} done.`,
    list,
  };
}

function remove({ folders }: UserInbox, item: MessageCenterItem): void {
  // The check matters: indexOf gives -1 for an absent item, and splice would then take the last
  // one. Items are compared as objects, so it must be the stored item and not a copy. The array is
  // changed in place because the inbox holds it.
  for (const items of Object.values(folders)) if (items.includes(item)) items.splice(items.indexOf(item), 1);
}

/**
 * Moves items to another status, whichever folder they are in. Deleting is a status in the
 * request, but the item is taken out instead of being marked.
 */
function changeStatus(
  hospital: Hospital,
  user_id: number,
  changes: { original_task_uid: string; status: TaskStatus }[],
) {
  const inbox = inboxOf(hospital.data, user_id);
  const find = ({ original_task_uid: uid }: (typeof changes)[number]) =>
    Object.values(inbox.folders)
      .flat()
      .find(({ notification_uid }) => notification_uid === uid);
  return withEach(hospital, changes, find, (item, { status }) => {
    if (status === 'DELETED') remove(inbox, item);
    else item.task_status = status;
    return undefined;
  });
}

/**
 * Endorses single events, not whole items: an item stays until its last event is endorsed. An
 * event endorsed before is held by no item any more and is answered as no longer waiting.
 */
export function endorseResults(hospital: Hospital, user_id: number, list: { event_id: number }[]) {
  const inbox = inboxOf(hospital.data, user_id);
  const holder = ({ event_id }: { event_id: number }) =>
    inbox.folders.RESULTS.find(({ events }) => events.some(event => event.event_id === event_id));
  const outcome = withEach(hospital, list, holder, (item, { event_id }) => {
    item.events = item.events.filter(event => event.event_id !== event_id);
    // Kept in step with the events left, since the total was seeded as a number of its own.
    item.result_detail.total_count = item.events.length;
    if (item.events.length === 0) remove(inbox, item);
    return undefined;
  });
  const hasSome = outcome.list.some(({ status_ind }) => status_ind === 1);
  // Tells three cases apart: 1 when all were done, 0 when some were, -1 when none was. Two events
  // of which one is gone give 0.
  return { ...outcome, status_ind: outcome.status_ind || (hasSome ? 0 : -1) };
}

export const messageCenterHandlers = {
  '/message_center/status/update': (request, hospital) =>
    changeStatus(hospital, request.user_id, 'list' in request ? request.list : [request]),

  '/message_center/message/status/update': ({ user_id, original_task_uid, status }, hospital) => {
    // Wraps the one message as a list of one to share the checks. A silently locked item leaves
    // that list empty, and the answer is then status 0 without a message.
    const { list } = changeStatus(hospital, user_id, [{ original_task_uid, status }]);
    return { status_ind: list[0]?.status_ind ?? 0, status_message: list[0]?.status_message ?? '' };
  },

  '/message_center/result/status/update': ({ user_id, status, list }, { data }) => {
    // Events have no status of their own here: an item takes the new status if at least one of its
    // events is named.
    const ids = new Set(list.map(({ event_id }) => event_id));
    const { RESULTS } = inboxOf(data, user_id).folders;
    for (const item of RESULTS)
      if (item.events.some(({ event_id }) => ids.has(event_id))) item.task_status = status;
    return { status_ind: 1, status_message: '' };
  },

  '/message_center/results_fyi/endorse': ({ user_id, list }, hospital) =>
    endorseResults(hospital, user_id, list),

  '/message_center/document/update': ({ user_id, action, list }, hospital) => {
    const inbox = inboxOf(hospital.data, user_id);
    // The recipient reason that this action settles. Without one, the recipients are all cleared
    // and the item leaves the folder.
    const done = { SIGN: 'SIGN_REQUESTED', REVIEW: 'REVIEW_REQUESTED' }[action];
    // Documents of a chart wait in no folder, and can be signed all the same.
    const outcomes = list.map(({ event_id }) => {
      const item = inbox.folders.DOCUMENTS.find(it => it.event_id === event_id);
      const status_message = (item && hospital.data.locks.get(item.task_id)) ?? '';
      if (item && !status_message) {
        // A document leaves the folder once nobody is left to act on it. Seeded ones have one
        // recipient, so signing 300350, which asks for a signature, removes it; reviewing it
        // leaves it there.
        item.recipients = done ? item.recipients.filter(({ reason }) => reason !== done) : [];
        if (item.recipients.length === 0) remove(inbox, item);
      }
      // Recorded for chart documents too, which have no item to change. Signing event 300350 as
      // user 1001 adds "1001 SIGN 300350".
      if (!status_message) hospital.data.endorsed.add(`${user_id} ${action} ${event_id}`);
      return { event_id, status_ind: Number(!status_message), status_message };
    });
    const isDone = outcomes.every(({ status_ind }) => status_ind === 1);
    return { status_ind: Number(isDone), status_message: '', list: outcomes };
  },

  '/message_center/order/cosign': ({ user_id, list }, hospital) => {
    const inbox = inboxOf(hospital.data, user_id);
    const find = ({ order_id }: { order_id: number }) =>
      inbox.folders.ORDERS.find(item => item.order_id === order_id);
    // Cosigning has no outcome to keep on the order, so taking it out of the folder is the whole
    // effect.
    return withEach(hospital, list, find, item => {
      remove(inbox, item);
      return undefined;
    });
  },

  '/message_center/order/refuse': ({ user_id, list }, hospital) => {
    const inbox = inboxOf(hospital.data, user_id);
    // Both ids must belong to the same order: 50013 goes with 70013, and a mixed pair is answered
    // as no longer waiting.
    const find = (of: { order_id: number; order_notification_id: number }) =>
      inbox.folders.ORDERS.find(
        ({ order_id, order_notification_id }) =>
          order_id === of.order_id && order_notification_id === of.order_notification_id,
      );
    return withEach(hospital, list, find, (item, { reason_cd, comment }) => {
      const reason = reasons.find(it => it.reason_cd === reason_cd);
      // Checked before the removal, so an order refused without a valid reason stays in the
      // folder. Reason 9103 needs a comment; the other two do not.
      if (!reason || (reason.other_ind && !comment)) return 'A reason is missing.';
      remove(inbox, item);
      return undefined;
    });
  },

  '/message_center/refuse/reason/get': () => ({ list: reasons }),

  '/message_center/action/get': ({ task_type }) => ({ list: task_type === 'Messages' ? requests : [] }),

  /** It waits for each recipient who has a name here. */
  '/message_center/message/reply': (request, hospital) => {
    const { user_id, original_task_uid, recipients } = request;
    const { data } = hospital;
    const inbox = inboxOf(data, user_id);
    const question = inbox.folders.MESSAGES.find(it => it.notification_uid === original_task_uid);
    // Answered before anything is written, so no recipient gets a reply to a message that is gone.
    if (!question) return { status_ind: 0, status_message: 'The message is no longer there.' };
    const time = dayjs().format(written);
    for (const { person_id } of recipients) {
      // One above the highest task id in the sender's own inbox. The question was just found
      // there, so the list of ids is not empty and Math.max gives a real number.
      const task_id =
        Math.max(...Object.values(inbox.folders).flatMap(items => items.map(it => it.task_id))) + 1;
      // A copy of the question, so patient and encounter carry over, with sender, text and times
      // replaced. Recipients can share a task id, so the uid also holds the person:
      // uid-30093-2004.
      const answer: MessageCenterItem = {
        ...question,
        task_id,
        notification_uid: `uid-${task_id}-${person_id}`,
        task_status: 'PENDING',
        subject: request.msg_subject,
        sender_id: user_id,
        sender_name: hospital.user(user_id).prefs.full_name ?? '',
        creation_dt_tm: time,
        updated_dt_tm: time,
        message_detail: {
          ...question.message_detail,
          msg_text: request.msg_text,
          msg_due_dt_tm: request.due_dt_tm,
          msg_remind_dt_tm: request.reminder_dt_tm,
          msg_sender_id: user_id,
        },
      };
      // Put in front because folders are kept newest first. A recipient without an inbox gets one
      // from inboxOf.
      inboxOf(data, person_id).folders.MESSAGES.unshift(answer);
    }
    return { status_ind: 1, status_message: '' };
  },
} satisfies Partial<Handlers>;
