import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import type { EncounterSearchRecord, PatientSearchRecord } from '../patients/foundPatients';
import type { EntityToken } from '../providers/DMProviderSearch';

/** The patient whom something is about. */
export interface RegardingEntity extends EntityToken, Omit<PatientSearchRecord, 'patient_name' | 'age'> {
  parent_entity_name: 'ENCOUNTER';
}

export interface RegardingOptions {
  /** Offers the encounters of a searched patient who has several; otherwise the first is taken. */
  select_encounter?: boolean;
  title?: string;
  /** The question under the title. */
  sub_header?: string;
  include_patient_list?: boolean;
  include_patient_search?: boolean;
  /** Picking a team or a service is still to come. */
  include_team: false;
  include_service: false;
}

export type PickRegarding = (patient: RegardingEntity, encounter: EncounterSearchRecord) => void;

/** The place of the page that asks whom something is about. */
export class DMInboxSelectRegarding extends standIn<RegardingOptions>('Select patient') {
  constructor(
    parent: DAXELMobile,
    readonly fnEntitySelected: PickRegarding,
    options: RegardingOptions,
  ) {
    super(parent, options);
  }
}
