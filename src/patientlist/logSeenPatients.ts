import type { DAXELMobile } from '../app/DAXELMobile';
import type { PatientRowRecord } from '../records/records';
import { K7R_Analytics_Logger } from '../start';

/** Notes whose names the user has seen, and for the usage log which patients of each chosen service. */
export function logSeenPatients(app: DAXELMobile, patients: PatientRowRecord[]): void {
  app.logHipaa(patients, 'DM - Patient List');
  try {
    for (const { facility, service, service_cd } of app.userPrefs.nav_fac_service ?? []) {
      K7R_Analytics_Logger.logUsage(
        true,
        'PATIENT_LIST_LOADED',
        patients
          .filter(row => row.service_cd === service_cd)
          .map(({ person_id, encntr_id, encntr_type_cd, encntr_type }) => ({
            person_id,
            encntr_id,
            encntr_type_cd,
            encntr_type,
          })),
        [
          {
            usage_attr_name: 'SERVICE',
            usage_val_num: service_cd,
            usage_val_text: service,
            usage_val_json: { facility, service },
          },
        ],
      );
    }
  } catch (error) {
    console.error(error);
  }
}
