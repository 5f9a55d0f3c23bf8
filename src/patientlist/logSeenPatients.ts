import type { DAXELMobile } from '../app/DAXELMobile';
import { logPatients } from '../records/logPatients';
import type { PatientRowRecord } from '../records/records';

/** Notes whose names the user has seen, and for the usage log which patients of each chosen service. */
export function logSeenPatients(app: DAXELMobile, patients: readonly PatientRowRecord[]): void {
  app.logHipaa([...patients], 'DM - Patient List');
  for (const service of app.userPrefs.nav_fac_service ?? []) {
    const seen = patients.filter(({ service_cd }) => service_cd === service.service_cd);
    logPatients('PATIENT_LIST_LOADED', seen, service);
  }
}
