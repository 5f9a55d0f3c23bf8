// The alerts of the simulated hospital: each kind once, and a crowd of old ones.
import dayjs from 'dayjs';
import type { PatientRowRecord } from '../../src/records/records';
import {
  type ReminderAction,
  type ReminderEvent,
  type ReminderRecord,
  type ReminderSubscription,
  readReminder,
  readSubscription,
  withMute,
} from '../../src/reminders/records';
import type { ReminderHistoryEntry } from '../../src/reminders/resources';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { inboxOf, markup64 } from './inboxes';
import { patientOf } from './messageCenter';
import { Refusal } from './refusals';
import { richPages } from './richPages';

/**
 * The form of the times written here, for alerts and their events, history entries and new
 * messages.
 */
const written = 'MM/DD/YYYY HH:mm:ss';

/**
 * A rough sketch of an alert, which reminderFor completes. Events, actions and the subscription
 * may be partial as well, so that a list entry names only what matters about it.
 */
type Given = Partial<Omit<ReminderRecord, 'events' | 'subscribe' | 'actions'>> & {
  /** Index of the patient; none: the alert is about nobody. */
  patient?: number;
  /**
   * Counted back from the moment reminderFor runs, so the alerts stay fresh with each start.
   * Fractions work: 0.2 is twelve minutes ago.
   */
  hoursAgo: number;
  events?: Partial<ReminderEvent>[];
  actions?: Partial<ReminderAction>[];
  subscribe?: Partial<ReminderRecord['subscribe']>;
};

/**
 * Used by two alerts. reminderFor spreads each event into a new object, so sharing the constant
 * does not tie those alerts together.
 */
const potassium = { desc: 'Potassium', value: '6.8', units: 'mmol/L', status_ind: 4 };
const sodium = { desc: 'Sodium', value: '139', units: 'mmol/L', status_ind: 2 };
/**
 * Two alerts carry this subscription. As mute() goes by subscribe_id, muting it from one of them
 * mutes the other too.
 */
const houseRule = { subscribe_id: 7101, type: 'ORG', description: 'Sepsis screen' };

/**
 * The name must be a key of richPages, which the compiler checks; '/reminder/rcs/content/get'
 * later looks the page up by the same name.
 */
const richContent = (rcs_ccl_subroutine: keyof typeof richPages) => ({
  rcs_ind: 1,
  rcs_source_type: 'CCL',
  rcs_ccl_subroutine,
});

/**
 * The position of an entry decides its id, 8001 for the first and 8013 for the last. An entry put
 * in between or moved shifts the ids of those after it, the crowd included. `patient` is an index
 * into the rows that seedReminders is given.
 */
const alerts: Given[] = [
  {
    hoursAgo: 0.2,
    patient: 0,
    reminder_type: 'RESULT',
    reminder_class: 'CRITICAL_RESULT',
    reminder_title: 'Critical potassium',
    events: [sodium, potassium],
  },
  {
    hoursAgo: 0.5,
    patient: 1,
    reminder_type: 'NOTE',
    reminder_class: 'CRITICAL_RESULT',
    reminder_title: 'CT Head',
    reminder_subtitle: 'Radiology',
    events: [{ desc: 'CT Head', status_ind: 4, performed_by: 'Takemura, Ren' }],
  },
  {
    hoursAgo: 1,
    patient: 2,
    reminder_type: 'RESULT',
    reminder_class: 'RULE',
    reminder_title: 'Lactate',
    events: [{ desc: 'Lactate', value: '3.1', units: 'mmol/L', status_ind: 3 }],
    subscribe: { ...houseRule, mute_ind: 1 },
  },
  {
    hoursAgo: 1.5,
    patient: 3,
    reminder_type: 'RESULT',
    reminder_class: 'RULE',
    reminder_title: 'White cells',
    events: [{ desc: 'White cells', value: '18.2', units: '10^9/L', status_ind: 3 }],
    subscribe: { ...houseRule, mute_ind: 1 },
  },
  {
    hoursAgo: 2,
    patient: 0,
    reminder_type: 'MEDICATION',
    reminder_class: 'ADHOC',
    reminder_title: 'Medication given',
    reminder_subtitle: 'Vancomycin 1 g',
    reminder_text: 'Vancomycin 1 g was given at the bedside.',
    subscribe: { subscribe_id: 7102, type: 'AD_HOC', description: 'Vancomycin' },
  },
  {
    hoursAgo: 2.5,
    reminder_type: 'GENERAL_ALERT',
    reminder_class: 'RULE',
    reminder_title: 'Downtime tonight',
    reminder_text: 'The health record is read-only from 02:00 to 02:30.',
  },
  {
    hoursAgo: 3,
    patient: 4,
    reminder_type: 'DIAGNOSIS_SUGGESTION',
    reminder_class: 'RULE',
    reminder_title: 'Acute kidney injury?',
    tpl_inbox_text_1: markup64('<p>Acute kidney injury?</p>'),
    reminder_text: 'Creatinine has doubled within 48 hours.',
    events: [{ desc: 'Creatinine', value: '2.4', units: 'mg/dL', status_ind: 3 }],
    actions: [
      {
        reminder_action_id: 1,
        display_type: 'BUTTON',
        display_text: 'Add "Acute kidney injury"',
        action_type: 'ADD_DIAGNOSIS',
        action_detail_1: 'NOMENCLATURE_ID',
        action_detail_2: '4512.00',
      },
      {
        reminder_action_id: 2,
        display_type: 'BUTTON',
        display_text: 'Order urine sodium',
        action_type: 'ADD_ORDER',
        action_detail_1: 'SYNONYM_ID',
        action_detail_2: '8801.00',
      },
    ],
  },
  {
    hoursAgo: 3.5,
    patient: 2,
    reminder_type: 'RESULT',
    reminder_class: 'FOLDER_RESULT',
    reminder_title: 'Basic metabolic panel',
    events: [sodium, { desc: 'Glucose', value: '212', units: 'mg/dL', status_ind: 3 }],
  },
  {
    hoursAgo: 4,
    patient: 0,
    reminder_type: 'RESULT',
    reminder_class: 'RULE',
    reminder_title: 'Potassium trend',
    events: [potassium],
    subscribe: {
      subscribe_id: 7103,
      type: 'ORG',
      description: 'Potassium trend',
      ...richContent('potassium_page'),
    },
  },
  {
    hoursAgo: 4.5,
    patient: 1,
    reminder_type: 'RESULT',
    reminder_class: 'RULE',
    reminder_title: 'Broken page',
    events: [{ desc: 'Magnesium', value: '1.2', units: 'mg/dL', status_ind: 1 }],
    subscribe: {
      subscribe_id: 7104,
      type: 'ORG',
      description: 'Magnesium & more',
      ...richContent('broken_page'),
    },
  },
  {
    hoursAgo: 5,
    patient: 3,
    reminder_type: 'RESULT',
    reminder_class: 'ADHOC',
    reminder_title: 'Hemoglobin',
    events: [{ desc: 'Hemoglobin', value: '7.9', units: 'g/dL', status_ind: 1 }],
    modified_ind: 1,
    resent_ind: 1,
    subscribe: { subscribe_id: 7105, type: 'AD_HOC', description: 'Hemoglobin' },
  },
  {
    hoursAgo: 6,
    patient: 5,
    reminder_type: 'ORDER',
    reminder_class: 'RULE',
    reminder_title: 'New order',
    orders: [{ order_name: 'Heparin infusion', ordered_by: 'Ashgrove, Lena', ordered_dt_tm: '' }],
    read_ind: 1,
  },
  {
    hoursAgo: 7,
    patient: 6,
    reminder_type: 'SAFETY_ALERT',
    reminder_class: 'RULE',
    reminder_title: 'Fall risk',
    tpl_inbox_text_1: markup64('<p>Fall risk</p>'),
    reminder_text: 'The patient has fallen at home twice this month.',
    was_forwarded_ind: 1,
    read_ind: 1,
  },
];

/** They come after the crowd: the ids of all others stay as they are. */
const latest: Given[] = [
  {
    hoursAgo: 3.2,
    patient: 4,
    reminder_type: 'RESULT',
    reminder_class: 'CRITICAL_RESULT',
    reminder_title: 'Critical hemoglobin',
    events: [{ desc: 'Hemoglobin', value: '5.9', units: 'g/dL', status_ind: 4 }],
    mute_ind: 0,
    subscribe: {
      subscribe_id: 7106,
      type: 'AD_HOC',
      description: 'Hemoglobin',
      parent_entity_desc: 'Hemoglobin',
      ...richContent('all_actions'),
    },
  },
  {
    hoursAgo: 8,
    patient: 5,
    reminder_type: 'SAFETY_ALERT',
    reminder_class: 'RULE',
    reminder_title: 'Allergy <img src=x onerror=alert(1)>',
    reminder_text: 'Penicillin was ordered. <b>Anaphylaxis</b> is documented.',
    tpl_inbox_text_1: markup64('<p>Penicillin and <b style="color: #ffe14d">anaphylaxis</b></p>'),
    tpl_inbox_detail: markup64(
      '<div><p>Allergy: <b style="color: #ffe14d">penicillin</b></p><script>alert(1)</script></div>',
    ),
  },
];

/** Sixty results of earlier days, most of them dismissed. */
const crowd = Array.from(
  { length: 60 },
  (_, index): Given => ({
    hoursAgo: 24 + index,
    patient: index % 8,
    reminder_type: 'RESULT',
    reminder_class: 'ADHOC',
    reminder_title: 'Platelets',
    events: [{ desc: 'Platelets', value: String(140 + index), units: '10^9/L', status_ind: 2 }],
    read_ind: 1,
    seen_ind: 1,
    dismissed_ind: index % 4 ? 1 : 0,
  }),
);

/** An alert as the hospital writes it; also for tests and for pushes. */
export function reminderFor(given: Given, reminder_id: number, row?: PatientRowRecord): ReminderRecord {
  // Members that need work are taken out; the rest goes into the record as it is. `hoursAgo` and
  // `patient` thus never reach the record itself.
  const { hoursAgo, patient, events = [], subscribe, ...members } = given;
  // One time serves the alert and its events, unless an event brings its own.
  const time = dayjs().subtract(hoursAgo, 'hour').format(written);
  // A name is expected as "Last, First". Without a row both parts are empty, and without a comma
  // the whole name becomes the last name.
  const [last_name = '', first_name = ''] = row?.patient_name.split(', ') ?? [];
  // An ORG subscription carries its mute in a scope, not on itself. With houseRule and mute_ind 1
  // this gives one scope with mute_ind 1, while the subscription's own mute_ind is set to 0 below.
  // Other types keep their own mute_ind and get no scope.
  const scopes = subscribe?.type === 'ORG' ? [{ mute_ind: subscribe.mute_ind ?? 0, mute_dt_tm: '' }] : [];
  // The order of the spreads decides who wins. read_ind 0 comes before the given members and is
  // only a default, whereas reminder_id, events and regarding come after them. Event ids derive
  // from the alert's: the second event of 8001 is 80011. More than ten events would therefore run
  // into the ids of the next alert. A given event's own members override the defaults.
  return readReminder({
    reminder_dt_tm: time,
    read_ind: 0,
    ...members,
    reminder_id,
    events: events.map((event, index) => ({
      event_id: reminder_id * 10 + index,
      performed_dt_tm: time,
      performed_by: 'Okafemi, Tunde',
      ...event,
    })),
    regarding: row && {
      ...row,
      display_name: row.patient_name,
      // Some answers leave this one out.
      parent_entity_id: reminder_id % 2 ? row.encntr_id : 0,
      encntr_class: 'INPATIENT',
      last_name,
      first_name,
    },
    subscribe: {
      type: 'ORG',
      description: members.reminder_title,
      encntr_id: row?.encntr_id,
      subscribe_enabled_list: scopes,
      ...subscribe,
      mute_ind: subscribe?.type === 'ORG' ? 0 : subscribe?.mute_ind,
    },
    subscribe_id: subscribe?.subscribe_id,
    notifications: [{ notification_id: 300_000 + reminder_id }],
  });
}

/**
 * Numbers the three lists as one: 8001 to 8013 for the alerts, 8014 to 8073 for the crowd, 8074
 * and 8075 for the latest. The patient is compared with undefined because 0 is a valid index. An
 * index beyond the rows gives an alert without a patient.
 */
export function seedReminders(rows: readonly PatientRowRecord[]): ReminderRecord[] {
  return [...alerts, ...crowd, ...latest].map((given, index) =>
    reminderFor(given, 8001 + index, given.patient === undefined ? undefined : rows[given.patient]),
  );
}

/** What has happened to each alert, by its id. One that has been forwarded shares it with its first one. */
export function seedHistories() {
  // Each call returns new containers. The histories start empty, since historyOf fills them when
  // first asked. lastReminder begins far above the seeded ids, so that forwarded alerts and
  // created messages, which both count it up, cannot collide with them.
  return {
    histories: new Map<number, ReminderHistoryEntry[]>(),
    lastReminder: 90_000,
    /** What alerts have led to. */
    placedOrders: [] as { person_id: number; catalog_desc: string; order_detail: string }[],
  };
}

/**
 * A history is made on first use, with a "Sent" entry at the alert's own time. The caller gets the
 * stored array itself, not a copy, so whatever it pushes is kept.
 */
function historyOf({ data }: Hospital, { reminder_id, reminder_dt_tm }: ReminderRecord) {
  const history = data.histories.get(reminder_id) ?? [
    { activity_dt_tm: reminder_dt_tm, activity_desc: 'Sent', action_prsnl: 'SYSTEM', action_prsnl_id: 1 },
  ];
  // Without this a newly made history would be lost, along with the entries that note() adds to
  // it.
  data.histories.set(reminder_id, history);
  return history;
}

/**
 * Looks only in this user's inbox, so an id from somebody else's is refused as well. The live
 * record is returned, and handlers change it in place.
 */
function find({ data }: Hospital, user_id: number, id: number): ReminderRecord {
  const reminder = inboxOf(data, user_id).reminders.find(({ reminder_id }) => reminder_id === id);
  if (!reminder) throw new Refusal('The alert was not found.');
  return reminder;
}

/**
 * Appends to the stored history, which also shows the entry on every alert that shares it through
 * forwarding. A user who is not among the clinicians is noted with an empty name.
 */
function note(hospital: Hospital, reminder: ReminderRecord, user_id: number, activity_desc: string): void {
  historyOf(hospital, reminder).push({
    activity_dt_tm: dayjs().format(written),
    activity_desc,
    action_prsnl: nameOf(hospital, user_id) ?? '',
    action_prsnl_id: user_id,
  });
}

/**
 * Undefined for an id that belongs to no clinician; note() turns that into an empty name.
 */
function nameOf({ data }: Hospital, id: number): string | undefined {
  return data.clinicians.find(({ userId }) => userId === id)?.fullName;
}

/** An alert reaches somebody else, on all their phones too. */
function forward(hospital: Hospital, reminder: ReminderRecord, receiver: number): void {
  const { data } = hospital;
  // Counted up before use, so the first forwarded alert gets 90001.
  const reminder_id = ++data.lastReminder;
  // The same array is stored under both ids. A later acknowledgement by the receiver therefore
  // shows in the sender's history too, and the other way round. Without this line historyOf would
  // start a new one for the copy.
  data.histories.set(reminder_id, historyOf(hospital, reminder));
  // The clone comes first and the members after it override it: a new id and time, and every flag
  // of what the sender did set back to 0. Only was_forwarded_ind is raised. The clone is deep, so
  // events and subscription are not shared between the two inboxes.
  const copy: ReminderRecord = {
    ...structuredClone(reminder),
    reminder_id,
    reminder_dt_tm: dayjs().format(written),
    ...{ read_ind: 0, seen_ind: 0, dismissed_ind: 0, followup_tag_ind: 0 },
    ...{ acknowledged_ind: 0, rejected_ind: 0, forwarded_ind: 0, was_forwarded_ind: 1 },
    notifications: [],
  };
  // Put on top of the inbox before the push goes out, so that a phone which reacts at once can
  // already find the alert by its id.
  inboxOf(data, receiver).reminders.unshift(copy);
  hospital.push('NewReminder', copy, [receiver]);
}

/**
 * A mute belongs to the subscription, but each alert carries its own. So all alerts of this user
 * with the same subscribe_id are brought up to date; other users' inboxes stay untouched.
 */
function mute(hospital: Hospital, user_id: number, subscription: ReminderSubscription): void {
  for (const reminder of inboxOf(hospital.data, user_id).reminders)
    if (reminder.subscribe.subscribe_id === subscription.subscribe_id) {
      // All matching alerts now hold the very same object, so editing it through one of them would
      // change them all.
      reminder.subscribe = subscription;
      const scopes = subscription.subscribe_enabled_list;
      // One muted place is enough: a subscription with mute_ind 0 and a scope with 1 gives an
      // alert with 1.
      reminder.mute_ind = Number([subscription, ...scopes].some(({ mute_ind }) => mute_ind === 1));
    }
}

/**
 * Each handler takes the request and the hospital, changes the data in place and returns the
 * answer. Failure has two forms: find() throws a Refusal, while other handlers return an answer
 * whose status says so.
 */
export const reminderHandlers = {
  '/reminder/history/get': ({ user_id, reminder_id }, hospital) => ({
    history: historyOf(hospital, find(hospital, user_id, reminder_id)),
  }),

  '/reminder/critical/acknowledge': ({ user_id, reminder_id }, hospital) => {
    // Comes before any change, so an unknown id leaves both flags and history as they were.
    const reminder = find(hospital, user_id, reminder_id);
    // An acknowledged alert is dismissed in the same step.
    Object.assign(reminder, { acknowledged_ind: 1, dismissed_ind: 1 });
    note(hospital, reminder, user_id, 'Acknowledged');
    return {};
  },

  '/reminder/critical/reject': ({ user_id, reminder_id, rejected_reason }, hospital) => {
    const reminder = find(hospital, user_id, reminder_id);
    Object.assign(reminder, { rejected_ind: 1, dismissed_ind: 1 });
    // The reason is kept in the text of the history entry; the alert itself holds only the flag.
    note(hospital, reminder, user_id, `Rejected (${rejected_reason})`);
    return {};
  },

  '/reminder/forward': ({ user_id, reminder_id, forward_prsnl_id: receiver }, hospital) => {
    const reminder = find(hospital, user_id, reminder_id);
    const person = hospital.data.clinicians.find(({ userId }) => userId === receiver);
    // An unknown person and one without messaging are answered alike, before anything is changed
    // or noted.
    if (!person?.messaging)
      return { status_ind: 0, status_message: `${person?.fullName ?? 'This person'} has no mobile device.` };
    // The sender's alert is marked before it is cloned, which does no harm because forward() sets
    // this flag back to 0 in the copy.
    reminder.forwarded_ind = 1;
    note(hospital, reminder, user_id, `Forwarded to ${person.fullName}`);
    forward(hospital, reminder, receiver);
    return { status_ind: 1, status_message: '' };
  },

  /** It waits among the user's own messages. */
  '/message_center/reminder/create': ({ user_id, ...request }, { data }) => {
    const { MESSAGES } = inboxOf(data, user_id).folders;
    // The first message of user 1001 serves as the model for the new one and supplies every member
    // that is not set below. With that folder empty, nothing can be created.
    const [model] = inboxOf(data, 1001).folders.MESSAGES;
    const row = data.rows.find(({ encntr_id }) => encntr_id === request.encntr_id);
    // A missing model and an encounter that is in no row get the same answer.
    if (!model || !row) return { status_ind: 0, status_message: 'The message center is closed.' };
    const time = dayjs().format(written);
    // Drawn from the same counter as forwarded alerts, so the two never share a number.
    const task_id = ++data.lastReminder;
    // The model is cloned first, then patient, sender, times and text are laid over it. An empty
    // note_subject falls back to the subject, as `||` passes over empty strings.
    MESSAGES.unshift({
      ...structuredClone(model),
      task_id,
      notification_uid: `uid-${task_id}`,
      task_status: 'PENDING',
      subject: request.note_subject || request.subject,
      sender_id: user_id,
      ...patientOf(row),
      creation_dt_tm: time,
      updated_dt_tm: time,
      message_detail: {
        ...model.message_detail,
        msg_text: request.text,
        msg_due_dt_tm: request.due_dt_tm ?? '',
        msg_sender_id: user_id,
      },
    });
    return { status_ind: 1, status_message: '' };
  },

  '/notify/subscription/mute': ({ user_id, ...subscription }, hospital) => {
    // The same object goes onto the alerts and into the answer, so the phone is told what was
    // stored.
    const stored = readSubscription(subscription);
    mute(hospital, user_id, stored);
    return { status: 'OK', message: '', list: [stored] };
  },

  '/subscriptions/user/mute/delete': ({ user_id, subscribe_id }, hospital) => {
    const { reminders } = inboxOf(hospital.data, user_id);
    // Subscriptions are kept nowhere but on the alerts, so the first alert that carries this one
    // supplies it. If there is none, nothing changes and the answer is the same.
    const subscription = reminders.find(it => it.subscribe.subscribe_id === subscribe_id)?.subscribe;
    if (subscription) mute(hospital, user_id, withMute(subscription, { mute_ind: 0 }));
    return {};
  },

  '/reminder/rcs/content/get': ({ ccl_subroutine }) => ({
    content: markup64(richPages[ccl_subroutine as keyof typeof richPages] ?? ''),
  }),

  '/pt_data/order/add': ({ person_id, synonym_id }, { data }) => {
    // The order offered by the kidney injury alert has the number 8801. Any number but these two
    // gives undefined and is refused.
    const catalog_desc = { 8801: 'Urine Sodium', 8802: 'Red Blood Cells' }[synonym_id];
    if (!catalog_desc) return { status_ind: 0, status_message: 'This order is not offered here.' };
    const start = dayjs().format('MM/DD/YY HH:mm');
    // '/pt_data/orders/get' reads this list, so the order appears among the patient's active ones.
    data.placedOrders.push({ person_id, catalog_desc, order_detail: `Start: ${start}` });
    return { status_ind: 1, status_message: '' };
  },

  '/message_center/results_fyi/review': ({ user_id, list }, { data }) => {
    const ids = new Set(list.map(({ event_id }) => event_id));
    const { reminders } = inboxOf(data, user_id);
    // One named event is enough to dismiss the whole alert, even when its other events were not in
    // the list.
    const reviewed = reminders.filter(({ events }) => events.some(({ event_id }) => ids.has(event_id)));
    for (const reminder of reviewed) reminder.dismissed_ind = 1;
    const isDone = reviewed.length > 0;
    // Finding a single alert counts as success; -1 is answered only when no event matched.
    return { status_ind: isDone ? 1 : -1, status_message: isDone ? '' : 'The results were not found.' };
  },

  '/reminder/update': (request, { data }) => {
    const { reminders } = inboxOf(data, request.user_id);
    // A request carries either a list of changes or is itself the single change; from here on both
    // are handled as a list.
    const changes = 'list' in request ? request.list : [request];
    const found = changes.flatMap(change => {
      const reminder = reminders.find(({ reminder_id }) => reminder_id === change.reminder_id);
      // The change is laid over the alert, so flags it leaves out keep their value: with read_ind
      // 1 alone, dismissed_ind and followup_tag_ind stay as they were. Only these three are taken
      // over, whatever else the change holds. An unknown id yields an empty array and so drops out
      // of `found`.
      const { read_ind, dismissed_ind, followup_tag_ind } = { ...reminder, ...change };
      return reminder ? [Object.assign(reminder, { read_ind, dismissed_ind, followup_tag_ind })] : [];
    });
    // The single form gets an empty answer, even for an unknown id; only the list form reports
    // what was found.
    if (!('list' in request)) return {};
    // Known alerts are changed even if others are missing. With three changes and one unknown id,
    // two are applied, the overall status is 0, and the entry of the missing one says why.
    return {
      status_ind: found.length === changes.length ? 1 : 0,
      status_message: found.length === changes.length ? '' : 'Some alerts were not found.',
      status: changes.map(({ reminder_id }) => {
        const isThere = found.some(it => it.reminder_id === reminder_id);
        return {
          reminder_id,
          status_ind: Number(isThere),
          status_message: isThere ? '' : 'The alert was not found.',
        };
      }),
      list: found,
    };
  },

  '/reminder/seen': ({ user_id, reminder_id }, { data }) => {
    // Searches by itself instead of calling find(), because a missing alert is answered here with
    // FAIL and not thrown as a Refusal.
    const reminder = inboxOf(data, user_id).reminders.find(it => it.reminder_id === reminder_id);
    if (reminder) reminder.seen_ind = 1;
    return reminder ? { status: 'OK' } : { status: 'FAIL', message: 'The alert was not found.' };
  },
} satisfies Partial<Handlers>;
