import {
  idOf,
  listOf,
  numberOf,
  optionalText,
  recordReader,
  recordsOf,
  textOf,
  wordOf,
} from '../app/requests/reading';

/**
 * An item of a folder: a message, an order to sign, a document or results. Dates are as the server writes them. The inbox's
 * search looks into every member, also into those that no row shows.
 */
export interface MessageCenterItem {
  /** Where it waits: "ORDERS", or a folder that only this site has. */
  folder: string;
  task_id: number;
  /** Names the item when its status changes. */
  notification_uid: string;
  /** "PENDING" until it has been opened, in any case of letters */
  task_status: string;
  task_status_meaning: string;
  task_type: string;
  task_activity: string;
  subject: string;
  sender_id: number;
  sender_name: string;
  creation_dt_tm: string;
  updated_dt_tm: string;
  event_id: number;
  person_id: number;
  person_name: string;
  first_name: string;
  last_name: string;
  age: string;
  gender: string;
  loc_facility: string;
  loc_nurse_unit: string;
  loc_room: string;
  encounter_id: number;
  encntr_class: string;
  encntr_type: string;
  admit_dt_tm: string;
  /** Empty until the patient is discharged; undefined where nobody says so. */
  disch_dt_tm: string | undefined;
  recipients: Recipient[];
  /** Those on the phone that tell of it; the first is there when it has come with one. */
  notification_id: number | '';
  notifications: { notification_id: number }[];
  notification_type: string;

  document_detail: DocumentDetail;
  message_detail: MessageDetail;

  /** Of an order alone. */
  order_id: number;
  order_notification_id: number;
  order_detail: { detail_display: string; creation_dt_tm: string };

  /** Of results alone. */
  event_title_text: string;
  event_document_ind: number;
  event_flowsheet_ind: number;
  /** They go back to the server with all that they came with. */
  events: { event_id: number }[];
  result_detail: ResultDetail;
}

export interface Recipient {
  /** "SENDTO", "SIGN_REQUESTED" or "REVIEW_REQUESTED" */
  reason: string;
  to_prsnl_id: number;
  to_prsnl_name: string;
  cc_ind: number;
}

interface DocumentDetail {
  event: string;
  event_title_text: string;
  creation_dt_tm: string;
  performed_prsnl_name: string;
}

interface MessageDetail {
  /** Formatted text. */
  msg_text: string;
  msg_due_dt_tm: string;
  msg_remind_dt_tm: string;
  msg_reminder_ind: number;
  msg_overdue_ind: number;
  msg_priority_stat_ind: number;
  msg_sender_id: number;
}

interface ResultDetail {
  total_count: number;
  abnormal_cnt: number;
  critical_cnt: number;
  result_val: string;
  result_units: string;
  creation_dt_tm: string;
}

const readMembers = recordReader<MessageCenterItem>({
  folder: textOf,
  task_id: numberOf,
  notification_uid: textOf,
  task_status: wordOf,
  task_status_meaning: textOf,
  task_type: textOf,
  task_activity: textOf,
  subject: textOf,
  sender_id: numberOf,
  sender_name: textOf,
  creation_dt_tm: textOf,
  updated_dt_tm: textOf,
  event_id: numberOf,
  person_id: numberOf,
  person_name: textOf,
  first_name: textOf,
  last_name: textOf,
  age: textOf,
  gender: textOf,
  loc_facility: textOf,
  loc_nurse_unit: textOf,
  loc_room: textOf,
  encounter_id: numberOf,
  encntr_class: textOf,
  encntr_type: textOf,
  admit_dt_tm: textOf,
  disch_dt_tm: optionalText,
  recipients: listOf(
    recordReader<Recipient>({
      reason: textOf,
      to_prsnl_id: numberOf,
      to_prsnl_name: textOf,
      cc_ind: numberOf,
    }),
  ),
  notification_id: idOf,
  notifications: listOf(recordReader<{ notification_id: number }>({ notification_id: numberOf })),
  notification_type: textOf,
  document_detail: recordReader<DocumentDetail>({
    event: textOf,
    event_title_text: textOf,
    creation_dt_tm: textOf,
    performed_prsnl_name: textOf,
  }),
  message_detail: recordReader<MessageDetail>({
    msg_text: textOf,
    msg_due_dt_tm: textOf,
    msg_remind_dt_tm: textOf,
    msg_reminder_ind: numberOf,
    msg_overdue_ind: numberOf,
    msg_priority_stat_ind: numberOf,
    msg_sender_id: numberOf,
  }),
  order_id: numberOf,
  order_notification_id: numberOf,
  order_detail: recordReader<MessageCenterItem['order_detail']>({
    detail_display: textOf,
    creation_dt_tm: textOf,
  }),
  event_title_text: textOf,
  event_document_ind: numberOf,
  event_flowsheet_ind: numberOf,
  events: value => recordsOf(value).map(event => ({ ...event, event_id: numberOf(event.event_id) })),
  result_detail: recordReader<ResultDetail>({
    total_count: numberOf,
    abnormal_cnt: numberOf,
    critical_cnt: numberOf,
    result_val: textOf,
    result_units: textOf,
    creation_dt_tm: textOf,
  }),
});

export function readItem(record: unknown, folder = ''): MessageCenterItem {
  const item = readMembers(record);
  item.folder = folder;
  // No question and no outcome goes without the patient's name.
  item.person_name ||= [item.last_name, item.first_name].filter(Boolean).join(', ');
  return item;
}

/** Whether nobody has opened it yet. What comes without a status is new. */
export function isPending({ task_status }: Pick<MessageCenterItem, 'task_status'>): boolean {
  return ['', 'PENDING'].includes(task_status.toUpperCase());
}
