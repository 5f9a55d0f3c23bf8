import type { DAXELMobile } from '../app/DAXELMobile';
import type {
  PatientListProviderRecord,
  PatientRoleRecord,
  PatientRowRecord,
  RowIdentity,
} from '../patients/records';
import { rowKey } from '../patients/records';
import { markup } from '../ui';

/** Tells who has been signed out to whom, and who has not. */
export function tellSignOut(
  app: DAXELMobile,
  { role_id, role_name }: PatientRoleRecord,
  { full_name }: PatientListProviderRecord,
  rows: readonly PatientRowRecord[],
  failed: readonly RowIdentity[],
): void {
  const failedKeys = new Set(failed.map(rowKey));
  const holders = rows.filter(({ roles }) => roles.some(role => role.role_id === role_id));
  const done = holders.filter(row => !failedKeys.has(rowKey(row)));
  const success =
    done.length > 0 && markup`<p><b>${named(done)}</b> signed out.<br>${role_name}: <b>${full_name}</b></p>`;
  if (failed.length === 0) {
    app.showNotification(success || 'None of these patients has this role.', {
      type: success ? 'success' : 'error',
      timeout: 7000,
    });
    return;
  }
  app.reportFailure(`${failed.length} failed`, {
    component: 'DMPatientList',
    method: '_signoutSelectedPatients',
    errorType: 'HANDOFF_FAILED',
  });
  app.showNotification(
    markup`
      <p><b><big>Failed to sign-out patients.</big></b></p>
      <p>Please sign out again: <b>${named(rows.filter(row => failedKeys.has(rowKey(row))))}</b>. They are still selected.</p>
      ${success}
      <p>Please verify your internet connection is active and try again.</p>
      <p>If this error persists, please contact IT Services.</p>
      <small>Error: ${app.errorCode}</small>`,
    { type: 'error', timeout: 15_000 },
  );
}

function named(rows: readonly PatientRowRecord[]): string {
  return rows.length > 3 ? `${rows.length} patients` : rows.map(row => row.patient_name).join('; ');
}
