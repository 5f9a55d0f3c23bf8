import type { OfUser } from '../app/session/sessionResources';
import type { ReminderRecord, ReminderSubscription } from './records';

type State = Pick<ReminderRecord, 'read_ind' | 'dismissed_ind' | 'followup_tag_ind'>;
/** Exactly one of them. */
export type StateChange = {
  [K in keyof State]: Pick<State, K> & { [Other in Exclude<keyof State, K>]?: never };
}[keyof State];

/** Some answers lack it: all is done then. */
interface MaybeStatus {
  /** 0 or less: refused, for the reason in `status_message` */
  status_ind?: number;
  status_message?: string;
}

export interface ReminderHistoryEntry {
  /** As the server writes it. */
  activity_dt_tm: string;
  activity_desc: string;
  /** "SYSTEM" or a person */
  action_prsnl: string;
  action_prsnl_id: number;
}

interface CriticalAnswer extends OfUser {
  reminder_id: number;
  event_id: number | '';
  dismissed_ind: 1;
  update_message_center_ind: 1;
}

interface Addition extends OfUser {
  person_id: number;
  encntr_id: number;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/reminder/update': {
      request: OfUser &
        (({ reminder_id: number } & StateChange) | { list: ({ reminder_id: number } & StateChange)[] });
      reply: {
        status_ind?: number;
        status_message?: string;
        /** One outcome for each reminder of a list. */
        status?: { reminder_id: number; status_ind: number; status_message: string }[];
        list?: ReminderRecord[];
      };
    };
    /** It has been on the user's screen. */
    '/reminder/seen': {
      request: OfUser & { reminder_id: number };
      reply: { status?: string; message?: string };
    };
    '/reminder/history/get': {
      request: OfUser & { reminder_id: number };
      reply: { history: ReminderHistoryEntry[] };
    };

    '/reminder/critical/acknowledge': {
      request: CriticalAnswer & { acknowledge_prsnl_id: number };
      reply: MaybeStatus;
    };
    '/reminder/critical/reject': {
      request: CriticalAnswer & {
        /** "NOT-PATIENT", "OFF-SERVICE" or "OTHER", with a text */
        rejected_reason: string;
        rejected_reason_text: string;
        reject_prsnl_id: number;
      };
      reply: MaybeStatus;
    };
    '/reminder/forward': {
      request: OfUser & {
        reminder_id: number;
        /** A person; no team and no role. */
        forward_prsnl_id: number;
        subscribe_id: number;
        event_id: number | '';
      };
      reply: MaybeStatus;
    };
    /** A note to oneself in the message center. Dates are in the site's order. */
    '/message_center/reminder/create': {
      request: Addition & {
        action_person_id: number;
        recipient_person_id: number;
        subject: string;
        text: string;
        note_subject: string;
        acknowledge_dt_tm: string;
        notification_dt_tm: string;
        res_collection_dt_tm: string;
        res_dt_tm: string;
        res_title: string;
        res_val: string;
        /** "Critical", "Abnormal" or "Normal" */
        res_normalcy: string;
        /** "MM-DD-YYYY" */
        due_dt_tm?: string;
      };
      reply: MaybeStatus;
    };

    /** The subscription as it shall be, muted or not, with all that it came with. */
    '/notify/subscription/mute': {
      request: OfUser & ReminderSubscription;
      reply: { status?: string; message?: string; list?: ReminderSubscription[] };
    };
    /** Whatever has muted it for the user. */
    '/subscriptions/user/mute/delete': {
      request: OfUser & { subscribe_id: number };
      reply: MaybeStatus;
    };

    /** The site's own page about an alert, in base64. */
    '/reminder/rcs/content/get': {
      request: OfUser & {
        reminder_id: number;
        source_type: string;
        ccl_subroutine: string;
        base64_ind: 1;
      };
      reply: { content?: string };
    };

    // What an alert proposes for the patient's record. An id of 0: not added, for the reason in `status_message`.
    '/pt_data/diagnosis/add': {
      request: Addition & { nomenclature_id: number; comment: '' };
      reply: { diagnosis_id: number; status_message?: string };
    };
    '/pt_data/problem/add': {
      request: Addition & { nomenclature_id: number; comment: '' };
      reply: { diagnosis_id: number; status_message?: string };
    };
    '/pt_data/order/add': {
      request: Addition & { synonym_id: number } & (
          | { comment: '' }
          /** A JSON text that the site has written. */
          | { encntr_class: string; details: string }
        );
      reply: MaybeStatus;
    };
    '/message_center/results_fyi/review': {
      request: OfUser & {
        action_person_id: number;
        /** "MM/DD/YYYY HH:mm:ss" */
        action_dt_tm: string;
        comments: string;
        list: { event_id: number }[];
      };
      reply: MaybeStatus;
    };
  }
}
