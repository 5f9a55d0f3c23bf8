import type { DAXELMobile } from '../app/DAXELMobile';
import {
  type PatientListProviderRecord,
  type PatientRoleRecord,
  type PatientRowRecord,
  teamName,
} from '../records/records';
import { markup } from '../ui';
import type { SignOutOutcome } from './changePatients';
import { showUndonePage } from './showUndonePage';

/** Tells who has been signed out to whom, and who has not. */
export function tellSignOut(
  app: DAXELMobile,
  { role_name }: PatientRoleRecord,
  { full_name }: PatientListProviderRecord,
  { done, failed, failedTeams }: SignOutOutcome,
  nameOf: (row: PatientRowRecord) => string,
): void {
  const who = done.length > 3 ? `${done.length} patients` : done.map(nameOf).join('; ');
  const success =
    done.length > 0 && markup`<p><b>${who}</b> signed out.<br>${role_name}: <b>${full_name}</b></p>`;
  if (failed.length === 0 && failedTeams.length === 0) {
    app.showNotification(success || 'None of these patients has this role.', {
      type: success ? 'success' : 'error',
      timeout: 7000,
    });
    return;
  }
  app.reportFailure(`${failed.length} patients and ${failedTeams.length} teams failed`, {
    component: 'DMPatientList',
    method: '_signoutSelectedPatients',
    errorType: 'HANDOFF_FAILED',
  });
  const teams = [...new Set(failedTeams.map(row => `${row.service} - ${teamName(row)}`))];
  showUndonePage(app, {
    title: 'Sign-out',
    failure: failed.length > 0 ? 'Failed to sign-out patients.' : 'Failed to sign-out new patients.',
    advice: 'Please sign out again:',
    names: failed.map(nameOf),
    more: markup`
      ${teams.length > 0 && markup`<p>New patients of <b>${teams.join('; ')}</b> may still go to the provider before.</p>`}
      ${success}`,
  });
}
