import type { EntityToken } from '../recipients/EntityToken';
import type { RegardingEntity } from './DMInboxSelectRegarding';
import type { NewestMessages } from './findCreated';
import type { ComposerData } from './MessageComposer';

/** The patient, with what tells them from others of the same name, as far as it is known. */
type RegardedPatient = EntityToken & Partial<Pick<RegardingEntity, 'mrn' | 'gender' | 'birth_dt_tm'>>;

/** What is entered for a new conversation: one record for its page and the composer at its foot. */
export interface NewConversationPageData extends ComposerData {
  // The page's.
  /** One at most. */
  regarding_list: RegardedPatient[];
  participant_list: EntityToken[];
  not_patient_specific: boolean;
  show_required_regarding_legend: boolean;
  show_required_particpant_legend: boolean;

  // The composer's.
  message: string;
  high_priority: boolean;
  private_convo: boolean;
  show_required_field_legend: boolean;
  message_is_not_empty: boolean;
  /**
   * What the conversations held before the first try to send: this one may be among those that have changed since. Null
   * when that try came first: nobody knows it then.
   */
  known_before?: NewestMessages | null;
  /** What has been sent from here. */
  tried?: string[];
}
