import type { OfUser } from '../app/sessionResources';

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
  }
}
