// The alerts of the simulated hospital: each kind once, and a crowd of old ones.
import dayjs from 'dayjs';
import type { PatientRowRecord } from '../../src/records/records';
import { type ReminderEvent, type ReminderRecord, readReminder } from '../../src/reminders/records';
import type { Handlers } from './handlers';
import { inboxOf, markup64 } from './inboxes';

const written = 'MM/DD/YYYY HH:mm:ss';

type Given = Partial<Omit<ReminderRecord, 'events' | 'subscribe'>> & {
  /** Index of the patient; none: the alert is about nobody. */
  patient?: number;
  hoursAgo: number;
  events?: Partial<ReminderEvent>[];
  subscribe?: Partial<ReminderRecord['subscribe']>;
};

const potassium = { desc: 'Potassium', value: '6.8', units: 'mmol/L', status_ind: 4 };
const sodium = { desc: 'Sodium', value: '139', units: 'mmol/L', status_ind: 2 };
const houseRule = { subscribe_id: 7101, type: 'ORG', description: 'Sepsis screen' };

const richPage = `<div class="rcs_main_section"><div class="rcs_header">Potassium</div>
<div rcs_flowsheet="Chemistry"><p rcs_flowsheet_item="K" rcs_flowsheet_units="mmol/L" rcs_flowsheet_last_value="6.8" rcs_flowsheet_last_date="03/05" rcs_flowsheet_range="3.5,5.1"></p></div>
<button class="rcs_btn_blue" rcs_action="read">x</button><button class="rcs_grid_3" rcs_action="forward">Forward</button></div>`;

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
      rcs_ind: 1,
      rcs_source_type: 'CCL',
      rcs_ccl_subroutine: 'potassium_page',
    },
    tpl_inbox_detail: markup64(richPage),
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
      rcs_ind: 1,
      rcs_source_type: 'CCL',
      rcs_ccl_subroutine: 'broken_page',
    },
    tpl_inbox_detail: markup64('<div>Magnesium & more</div>'),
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
    reminder_text: 'The patient has fallen at home twice this month.',
    was_forwarded_ind: 1,
    read_ind: 1,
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
  const { hoursAgo, patient, events = [], subscribe, ...members } = given;
  const time = dayjs().subtract(hoursAgo, 'hour').format(written);
  const [last_name = '', first_name = ''] = row?.patient_name.split(', ') ?? [];
  const scopes = subscribe?.type === 'ORG' ? [{ mute_ind: subscribe.mute_ind ?? 0, mute_dt_tm: '' }] : [];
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

export function seedReminders(rows: readonly PatientRowRecord[]): ReminderRecord[] {
  return [...alerts, ...crowd].map((given, index) =>
    reminderFor(given, 8001 + index, given.patient === undefined ? undefined : rows[given.patient]),
  );
}

export const reminderHandlers = {
  '/reminder/update': (request, { data }) => {
    const { reminders } = inboxOf(data, request.user_id);
    const changes = 'list' in request ? request.list : [request];
    const found = changes.flatMap(change => {
      const reminder = reminders.find(({ reminder_id }) => reminder_id === change.reminder_id);
      const { read_ind, dismissed_ind, followup_tag_ind } = { ...reminder, ...change };
      return reminder ? [Object.assign(reminder, { read_ind, dismissed_ind, followup_tag_ind })] : [];
    });
    if (!('list' in request)) return {};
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
    const reminder = inboxOf(data, user_id).reminders.find(it => it.reminder_id === reminder_id);
    if (reminder) reminder.seen_ind = 1;
    return reminder ? { status: 'OK' } : { status: 'FAIL', message: 'The alert was not found.' };
  },
} satisfies Partial<Handlers>;
