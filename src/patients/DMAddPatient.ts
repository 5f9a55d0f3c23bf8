import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';

/** What the page has chosen at its start. */
export interface AddPatientPresets {
  facility_name?: string;
  service_cd?: number;
  team_id?: number;
  sub_team_id?: number;
}

/** The place of the page for adding a patient. */
export class DMAddPatient extends standIn<AddPatientPresets>('Add Patient') {
  constructor(
    parent: DAXELMobile,
    readonly previousPage: HTMLElement | null,
    presets: AddPatientPresets,
  ) {
    super(parent, presets);
  }
}
