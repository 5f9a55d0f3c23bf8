import type { OfUser } from '../app/session/sessionResources';
import type { ClinicalEvent, ClinicalEventResult } from './clinicalEvents';
import type { IntakeOutputCategory, IntakeOutputEntry } from './fluidBalance';

export interface OfPatient extends OfUser {
  person_id: number;
  encntr_id: number;
}

/** What is asked of a patient's results. Where nothing else is said, an empty text selects all. */
export interface ClinicalEventRequest extends OfPatient {
  /** 1: of this encounter alone */
  encntr_only: 0 | 1;
  event_type_list: 'EVENTSET';
  event_set_list: string;
  /** A list of results that the server has defined, such as "CBCCHEM7". */
  special_flowsheet: string;
  show_empty: string;
  translate_blob: string;
  pull_maternal_data?: 'NO';
  /** "DD-MMM-YYYY HH:mm:ss", the month in capitals */
  date_start: string;
  date_end: string;
  /** "H": `look_back` counts hours; "LOS": the whole stay. */
  look_back_type: string;
  look_back: number | string;
  filter_fishbone_only: string;
  filter_daxel_rpt_ce: string;
  filter_event_set_list: string;
  filter_event_type_list: 'EVENTSET';
  sort: string;
  /** 0: the answer is one flat list. */
  group_ind?: 0;
}

/** Results that the caller knows by their ids. */
interface ClinicalEventsByIdRequest extends OfUser {
  person_id: number;
  event_ids: { event_id: number }[];
}

/** A row of the flat list. */
interface FlatResult extends ClinicalEventResult {
  /** The year comes first. */
  event_end_dt_tm: string;
}

export interface OrdersRequest extends OfPatient {
  catalog: string;
  catalog_type: string;
  activity_type: string;
  clin_cat: string;
  therapeutic_class: string;
  status: string;
  cross_encntr: string;
  sort_order: string;
  /** 0 active orders, 1 inactive ones, 2 both */
  inactive_ind: 0 | 1 | 2;
  /** How far back inactive orders reach; -1 without a limit. */
  inactive_hours?: number;
}

export interface PatientOrderRecord {
  catalog_desc: string;
  order_detail: string;
}

/** What a site shows under one of its data elements. */
interface ElementRequest extends OfPatient {
  team_id: number | '';
  service_cd: number;
  element_type_id: number | string;
}

export interface SurgicalCaseRecord {
  procedures: { procedure_name: string; surgeon: string }[];
  surgery_date: string;
  /** -999: none */
  post_op_days: number;
}

export interface TubeLineDrainItem {
  /** 1 a tube, 2 a line, others a drain */
  type: number;
  description: string;
  /** "MM/DD/YYYY HH:mm" */
  created_dt_tm: string;
  /** The newest shift first. */
  shift_io: { intake: number; output: number }[];
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/clinical_event/get': {
      request: ClinicalEventRequest | ClinicalEventsByIdRequest;
      reply: { events: ClinicalEvent[]; results: FlatResult[] };
    };
    '/pt_data/intake_output/get': {
      request: OfPatient;
      reply: {
        options: {
          urine_cat: string;
          disp_rate: number;
          weight: number;
          precision: number;
          /** JSON; without it the other options count for nothing. */
          user_config_json: string;
        };
        data: IntakeOutputEntry[];
        cat: IntakeOutputCategory[];
      };
    };
    '/pt_data/allergy_list/get': {
      request: OfPatient;
      reply: { list: { allergen: string; severity: string; active_ind: number }[] };
    };
    '/pt_data/orders/get': { request: OrdersRequest; reply: { orders: PatientOrderRecord[] } };
    '/pt_data/procedures/get': { request: ElementRequest; reply: { list: SurgicalCaseRecord[] } };
    '/pt_data/tubes_lines_drains/get': { request: ElementRequest; reply: { list: TubeLineDrainItem[] } };
  }
}
