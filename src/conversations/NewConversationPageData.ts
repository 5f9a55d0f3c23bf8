import type { EntityToken } from '../recipients/EntityToken';
import type { NewestMessages } from './findCreated';
import type { ComposerData } from './MessageComposer';

/** What is entered for a new conversation: one record for its page and the composer at its foot. */
export interface NewConversationPageData extends ComposerData {
  // The page's.
  /** The patient; one at most. */
  regarding_list: EntityToken[];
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
