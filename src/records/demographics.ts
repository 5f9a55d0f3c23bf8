import { filledListOf, listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { OfUser, PatientKey } from '../app/session/sessionResources';

/** Who a patient is and how the stay goes, as the health record writes it. */
export interface Demographics {
  /** "LAST, FIRST" */
  patient_name: string;
  preferred_name: string;
  mrn: string;
  fin: string;
  location: string;
  service: string;
  admit_dt_tm: string;
  admit_day: number;
  birthdate: string;
  status: string;
  attending: string;
  /** "46 Years" */
  age: string;
  sex: string;
  pcp: string;
  weight_for_calc: string;
  height_for_calc: string;
  type: string;
  insurance: { type: string; name: string }[];
  code_status: CodeStatusOrder[];
  /** What else the site shows; the value is markup. */
  custom_fields: { field_name: string; field_value: string }[];
}

export interface CodeStatusOrder {
  order_as: string;
  /** The order's detail, then "Start: " and its date. */
  order_detail: string;
  /** 1: do not attempt resuscitation. */
  dnar: number;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/demographics/get': {
      request: OfUser & PatientKey & { mobile_ind?: 1 };
      reply: Demographics;
    };
  }
}

export const readDemographics = recordReader<Demographics>({
  patient_name: textOf,
  preferred_name: textOf,
  mrn: textOf,
  fin: textOf,
  location: textOf,
  service: textOf,
  admit_dt_tm: textOf,
  admit_day: numberOf,
  birthdate: textOf,
  status: textOf,
  attending: textOf,
  age: textOf,
  sex: textOf,
  pcp: textOf,
  weight_for_calc: textOf,
  height_for_calc: textOf,
  type: textOf,
  insurance: listOf(recordReader({ type: textOf, name: textOf })),
  code_status: filledListOf(recordReader({ order_as: textOf, order_detail: textOf, dnar: numberOf })),
  custom_fields: listOf(recordReader({ field_name: textOf, field_value: textOf })),
});
