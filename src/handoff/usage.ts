import type { PatientRowRecord, RowIdentity } from '../records/records';
import { K7R_Analytics_Logger } from '../start';

/** Tells the usage service what was done in a patient's chart. A failing log keeps nobody from it. */
export function logChart(
  event: 'HANDOFF_PAGE_LOADED' | 'HANDOFF_DATA_UPDATED',
  { person_id, encntr_id, service_cd }: RowIdentity,
  row: PatientRowRecord | undefined,
): void {
  if (!row) return;
  const { encntr_type_cd, encntr_type, facility, service } = row;
  try {
    K7R_Analytics_Logger.logUsage(
      true,
      event,
      [{ person_id, encntr_id, encntr_type_cd, encntr_type }],
      [
        {
          usage_attr_name: 'SERVICE',
          usage_val_num: service_cd,
          usage_val_text: service,
          usage_val_json: { facility, service },
        },
      ],
    );
  } catch (error) {
    console.error(error);
  }
}
