import type { EncounterInfo } from '../app/session/sessionResources';

/** A patient whom the user has picked. Dates are as the server writes them. */
export interface PatientSearchRecord {
  person_id: number;
  patient_name: string;
  mrn: string;
  gender: string;
  birth_dt_tm: string;
  /** Ready for display. */
  age: string;
  /** Empty for a patient of the user's own list. */
  race: string;
}

/** The encounter that was picked with the patient. Its number and type are empty for a patient of the user's own list. */
export type EncounterSearchRecord = Omit<EncounterInfo, 'person_id' | 'full_name' | 'mrn'>;

export type PickPatient = (patient: PatientSearchRecord, encounter: EncounterSearchRecord) => void;
