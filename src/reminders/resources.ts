import type { OfUser } from '../app/sessionResources';
import type { ReminderRecord } from './records';

type State = Pick<ReminderRecord, 'read_ind' | 'dismissed_ind' | 'followup_tag_ind'>;
/** Exactly one of them. */
type StateChange = {
  [K in keyof State]: Pick<State, K> & { [Other in Exclude<keyof State, K>]?: never };
}[keyof State];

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
  }
}
