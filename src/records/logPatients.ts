import { K7R_Analytics_Logger } from '../start';
import type { PatientRowRecord } from './records';

type Service = Pick<PatientRowRecord, 'facility' | 'service' | 'service_cd'>;

/** Tells the usage service what was done with these patients of a service. A failing log keeps nobody from it. */
export function logPatients(
  event: 'PATIENT_LIST_LOADED' | 'HANDOFF_PAGE_LOADED' | 'HANDOFF_DATA_UPDATED',
  patients: readonly PatientRowRecord[],
  { facility, service, service_cd }: Service,
): void {
  const names = { usage_val_text: service, usage_val_json: { facility, service } };
  try {
    K7R_Analytics_Logger.logUsage(
      true,
      event,
      patients.map(({ person_id, encntr_id, encntr_type_cd, encntr_type }) => ({
        person_id,
        encntr_id,
        encntr_type_cd,
        encntr_type,
      })),
      [{ usage_attr_name: 'SERVICE', usage_val_num: service_cd, ...names }],
    );
  } catch (error) {
    console.error(error);
  }
}
