import type { Notice } from '../app/MediatorEvents';
import type { ReminderRecord } from './records';

/** What can change of an alert while it is listed. */
export type ReminderChange = Partial<
  Pick<
    ReminderRecord,
    | 'read_ind'
    | 'dismissed_ind'
    | 'followup_tag_ind'
    | 'acknowledged_ind'
    | 'rejected_ind'
    | 'forwarded_ind'
    | 'mute_ind'
    | 'subscribe'
  >
>;

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** The server has stored this. The alert may have been loaded anew since it was opened. */
    ReminderChanged: Notice<[reminder_id: number, change: ReminderChange]>;
    /** The site's own page of an alert can't be shown. */
    OpenStandardRemimnderDialog: Notice<[reminder: ReminderRecord]>;
  }
}
