import type { OfUser } from '../app/session/sessionResources';

/** What a user may do with a document. */
export interface EndorseAction {
  prsnl_id: number;
  /** As its button says it: "Sign". */
  display: string;
  /** "SIGN", "REVIEW" */
  action: string;
}

/** 1: done; 0 and -1: not, for the reason in `status_message` */
interface UpdateStatus {
  status_ind: number;
  status_message: string;
}

export type TaskStatus = 'OPENED' | 'PENDING' | 'DELETED';

interface TaskStatusChange {
  /** The item's `notification_uid`. */
  original_task_uid: string;
  status: TaskStatus;
}

export interface RefuseReason {
  reason_cd: number;
  reason: string;
  /** 1: a comment says the reason. */
  other_ind: number;
}

/** What a reply can ask of its recipients. */
export interface ActionRequest {
  action_cd: number;
  action: string;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/document/get': {
      request: OfUser & { event_id: number };
      reply: {
        event_title_text: string;
        event_disp: string;
        result_dt_tm: string;
        /** Markup. */
        note: string;
        endorse_actions: EndorseAction[];
      };
    };
    '/message_center/document/update': {
      request: OfUser & {
        action: string;
        action_person_id: number;
        /** "MM/DD/YYYY HH:mm:ss" */
        action_dt_tm: string;
        comments: '';
        reject_comments: '';
        reject_reason: string;
        list: { event_id: number }[];
      };
      reply: UpdateStatus & { list: (UpdateStatus & { event_id: number })[] };
    };

    /** Of messages, documents and results. */
    '/message_center/status/update': {
      request: OfUser & (TaskStatusChange | { list: TaskStatusChange[] });
      reply: UpdateStatus & {
        list: (UpdateStatus & { original_task_uid: string; notification_uid?: string })[];
      };
    };
    '/message_center/message/status/update': {
      request: OfUser & TaskStatusChange;
      reply: UpdateStatus;
    };
    /** All items that hold these events. */
    '/message_center/result/status/update': {
      request: OfUser & { status: 'OPENED' | 'PENDING'; list: { event_id: number }[] };
      reply: UpdateStatus;
    };
    '/message_center/results_fyi/endorse': {
      request: OfUser & {
        action_person_id: number;
        /** "MM/DD/YYYY HH:mm:ss" */
        action_dt_tm: string;
        comments: string;
        list: { event_id: number }[];
      };
      /** 1: all are endorsed; 0: some; -1: none */
      reply: UpdateStatus & { list: { event_id: number; status_ind: number }[] };
    };

    '/message_center/order/cosign': {
      request: OfUser & { action: 'COSIGN'; list: { order_id: number }[] };
      reply: UpdateStatus & { list: (UpdateStatus & { order_id: number })[] };
    };
    '/message_center/order/refuse': {
      request: OfUser & {
        list: { order_id: number; order_notification_id: number; reason_cd: number; comment: string }[];
      };
      reply: UpdateStatus & { list: (UpdateStatus & { order_id: number })[] };
    };
    '/message_center/refuse/reason/get': { request: OfUser; reply: { list: RefuseReason[] } };

    '/message_center/action/get': {
      request: OfUser & { task_type: string };
      reply: { list: ActionRequest[] };
    };
    '/message_center/message/reply': {
      request: OfUser & {
        delete_ind: 0;
        original_task_uid: string;
        person_id: number;
        encntr_id: number;
        msg_subject: string;
        /** Markup. */
        msg_text: string;
        /** "MM/DD/YYYY HH:mm:ss", or "" */
        reminder_dt_tm: string;
        due_dt_tm: string;
        recipients: { person_id: number; cc_ind: number }[];
        action_request_list: { action_request_cd: number }[];
      };
      reply: Partial<UpdateStatus>;
    };
  }
}
