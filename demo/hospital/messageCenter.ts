// What waits in the folders of the simulated hospital: messages, orders to sign, documents and results.
import dayjs from 'dayjs';
import type { FolderType } from '../../src/inbox/resources';
import { type MessageCenterItem, readItem } from '../../src/messagecenter/records';
import type { PatientRowRecord } from '../../src/records/records';

const written = 'MM/DD/YYYY HH:mm:ss';
const documents = ['Discharge Summary', 'Progress Note', 'Consultation', 'Operative Report'];
const orders = [
  ['Heparin infusion', '25,000 units / 250 mL, 12 units/kg/h'],
  ['Potassium chloride', '20 mEq oral, twice a day'],
  ['Chest film', 'Portable, once, shortness of breath'],
  ['Vancomycin', '1 g IV every 12 hours'],
] as const;
const questions = [
  'Can she go home with the new inhaler?<br>Her daughter asks.',
  'Please look at the <b>potassium</b> of this morning: K <normal range, 6.1 at 06:00.',
  'The patient refuses the evening dose.',
  'Family meeting moved to 4 pm.',
];

type Extra = Partial<{ [K in keyof MessageCenterItem]: unknown }>;

export function seedFolders(rows: readonly PatientRowRecord[]): Record<FolderType, MessageCenterItem[]> {
  const now = dayjs();
  let lastId = 30_000;
  const item = (index: number, more: (row: PatientRowRecord, id: number, time: string) => Extra) => {
    const row = rows[index % rows.length];
    if (!row) throw new Error('No patients');
    const id = ++lastId;
    const time = now.subtract(index * 3 + 1, 'hour').format(written);
    const [last_name = '', first_name = ''] = row.patient_name.split(', ');
    return readItem({
      task_id: id,
      notification_uid: `uid-${id}`,
      task_status: index % 3 === 2 ? 'OPENED' : 'PENDING',
      task_status_meaning: index % 3 === 2 ? 'Opened' : 'Pending',
      sender_id: 2001 + (index % 3),
      sender_name: ['Ashgrove, Lena', "D'Orvelle, Marc", 'Kestrelby, Jun'][index % 3],
      creation_dt_tm: time,
      updated_dt_tm: time,
      event_id: id * 10,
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
      encntr_class: 'INPATIENT',
      encntr_type: row.encntr_type,
      admit_dt_tm: row.admit_dt_tm,
      disch_dt_tm: row.disch_dt_tm,
      notifications: [{ notification_id: 400_000 + id }],
      ...more(row, id, time),
    });
  };
  const many = (count: number, more: Parameters<typeof item>[1]) =>
    Array.from({ length: count }, (_, index) => item(index, more));

  return {
    MESSAGES: many(12, (row, id, time) => ({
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
        msg_sender_id: 2001,
      },
    })),
    ORDERS: many(22, (_row, id, time) => {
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
    RESULTS: many(18, (_row, id, time) => {
      const isDocument = id % 6 === 0;
      const count = isDocument ? 1 : 1 + (id % 4);
      return {
        event_title_text: isDocument ? 'Chest film' : 'Basic metabolic panel',
        event_document_ind: Number(isDocument),
        event_flowsheet_ind: Number(!isDocument),
        events: Array.from({ length: count }, (_, n) => ({ event_id: id * 10 + n })),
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
