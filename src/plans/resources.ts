import type { OfUser } from '../app/session/sessionResources';

/** One medication. `notes` is in the stored form. */
export interface MedRecord {
  /** "SCH", "PRN" or "IV" */
  class: string;
  name: string;
  dose_string: string;
  notes: string;
  /** 1: it is left out when the handoff is printed. */
  dontprint: number;
  discontinued_ind: number;
  stopped_ind: number;
  suspended_ind: number;
  order_id: number;
  /** Neither is read; both go back as they came. */
  abx?: unknown;
  abx_date?: unknown;
}

export interface MedListRecord {
  data_patient_id: number;
  order_id?: number;
  list: MedRecord[];
}

export interface DischargeServiceRecord {
  service_cd: number;
  service_name: string;
  data_patient_id: number;
  /** 0 not cleared, 1 medically cleared, 2 and 3 barriers; -1 where none has been given */
  status_ind: number;
  barriers: { barrier: string }[];
  /** In the stored form. */
  value: string;
  updt_prsnl: string;
  updt_dt_tm: string;
  /** 1: the service of the team whose chart it is. */
  my_service_ind: number;
  edit_ind: number;
}

export interface DischargePlanReply {
  disch_date_type: string;
  /** "MM/DD/YYYY", "MM/DD/YY" or empty */
  disch_date_date: string;
  /** "HH:mm", or empty */
  disch_date_time: string;
  disch_date_edit_ind: number;
  element_type_id: number;
  service: DischargeServiceRecord[];
}

interface DischargeServiceUpdate {
  service_cd: number;
  data_patient_id: number;
  /** The status. */
  value: string;
  barriers: { barrier: string }[];
  /** The text, in pieces. */
  values: { value: string }[];
}

/** A problem or diagnosis. `notes` is in the stored form. */
export interface ProblemListEntry {
  originating_display: string;
  display: string;
  code_vocab: string;
  code_display: string;
  notes: string;
  dontprint: number;
  parent_entity_id: number;
  parent_entity_name: string;
}

export interface ProblemListElement {
  /** "PROBLEM" or "DIAGNOSIS" */
  class: string;
  data_patient_id: number;
  element_type_id: number;
  /** "print=no": none of them is printed. */
  value: string;
  list: ProblemListEntry[];
}

interface Chart extends OfUser {
  person_id: number;
  encntr_id: number;
  service_cd: number;
  team_id: number | '';
}

interface ElementHead {
  element_type_id: number;
  storage_level: string;
  data_meaning: string;
  data_patient_id: number;
  value: string;
}

type Done = Record<string, never>;

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/med_list/get': { request: Chart & { therapeutic_class?: string }; reply: MedListRecord };
    '/pt_data/med_list/update': {
      request: Chart & {
        elements: (ElementHead & {
          order_id?: number;
          list: (Pick<MedRecord, 'abx' | 'abx_date' | 'notes' | 'dontprint' | 'order_id'> & {
            data_patient_id: number;
          })[];
        })[];
      };
      reply: Done;
    };
    '/pt_data/disch_plan/get': {
      request: Chart & { element_type_id: number | undefined };
      reply: DischargePlanReply;
    };
    '/pt_data/disch_plan/update': {
      request: OfUser &
        Pick<
          DischargePlanReply,
          'element_type_id' | 'disch_date_date' | 'disch_date_time' | 'disch_date_type'
        > & { person_id: number; encntr_id: number; service: DischargeServiceUpdate[] };
      reply: Done;
    };
    '/pt_data/prob_list/get': { request: Chart; reply: { element: ProblemListElement[] } };
    '/pt_data/prob_list/update': {
      request: Chart & {
        elements: (ElementHead & {
          list: Pick<ProblemListEntry, 'parent_entity_id' | 'parent_entity_name' | 'dontprint' | 'notes'>[];
        })[];
      };
      reply: Done;
    };
  }
}
