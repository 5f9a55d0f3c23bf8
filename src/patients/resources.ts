import type { OfUser } from '../app/session/sessionResources';
import type { EncounterSearchRecord, PatientSearchRecord } from './foundPatients';

/** What a site calls a patient's medical service. */
export interface MedServiceRecord {
  med_service_cd: number;
  med_service_name: string;
}

export interface NurseUnitRecord {
  unit_cd: number;
  unit_name: string;
}

export interface FoundPatient extends PatientSearchRecord {
  encntr_list: EncounterSearchRecord[];
}

export interface PatientSearchRequest extends OfUser {
  inpatient_only_ind: 0 | 1;
  mrn?: string;
  fin?: string;
  /** The last name first. */
  patient_name?: { term: string }[];
  /** Codes of buildings, joined by commas. */
  building_list?: string;
  nurse_unit_cd?: number;
  med_service_cd?: number;
}

interface OnTeam extends OfUser {
  patient_list: { person_id: number; encntr_id: number }[];
  team_id: number;
  sub_team_id: number;
}

export interface AddPatientRequest extends OnTeam {
  providers: [];
  status_cd: 0;
  service_cd: number;
  consult_ind: 0 | 1;
  primary_team_ind: 0 | 1;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/get_med_services': { request: OfUser; reply: { med_service_list: MedServiceRecord[] } };
    '/facility/get_nurse_units': {
      request: OfUser & { building_cd_list: string };
      reply: { unit_list: NurseUnitRecord[] };
    };
    '/patient/search': {
      request: PatientSearchRequest;
      /** "TIMEOUT": the search took too long and found nothing of use. */
      reply: { status: string; patient_list: FoundPatient[] };
    };
    '/pt_list/pt/check_exists': {
      request: OnTeam;
      reply: { patient_list: { is_on_team: number }[] };
    };
    '/add_pt/add': { request: AddPatientRequest; reply: { status: string; message?: string } };
  }
}
