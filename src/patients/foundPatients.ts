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

/** The encounter that was picked with the patient. */
export interface EncounterSearchRecord {
  encntr_id: number;
  /** Empty for a patient of the user's own list, as is the type. */
  fin: string;
  encntr_type: string;
  status: string;
  facility: string;
  nurse_unit: string;
  reg_dt_tm: string;
  disch_dt_tm: string;
  med_service: string;
}

export type PickPatient = (patient: PatientSearchRecord, encounter: EncounterSearchRecord) => void;
