import { ask } from '../app/ask';
import type { DAXELMobile } from '../app/DAXELMobile';
import type { PatientListProviderRecord, PatientRoleRecord, PatientRowRecord } from '../patients/records';
import { withoutData } from '../start';
import { removalRequest, signOutRequests } from './selection';

interface Change {
  done: Promise<unknown>;
  /** Those who stay as they were when it fails. */
  rows: readonly PatientRowRecord[];
  /** For the report of a failure. */
  name: string;
}

/** Removes the rows from their teams' lists, all at once. Answers those that could not be removed. */
export function removePatients(app: DAXELMobile, rows: readonly PatientRowRecord[]) {
  return failedRows(
    app,
    rows.toReversed().map(row => ({
      done: ask(app, '/pt_list/pt/remove', removalRequest(row, app.userId ?? 0), { isWrite: true }),
      rows: [row],
      name: `Promise Remove failed. for person_id ${row.person_id}`,
    })),
  );
}

/** Hands one role of the rows to a provider, all at once. Answers those whose role could not be handed over. */
export function signOutPatients(
  app: DAXELMobile,
  rows: readonly PatientRowRecord[],
  role: PatientRoleRecord,
  provider: PatientListProviderRecord,
) {
  const { defaults, assignments } = signOutRequests(rows, role, provider, app.userId ?? 0);
  return failedRows(app, [
    ...defaults.map(request => ({
      done: ask(app, '/team/role/default_provider/update', request, { isWrite: true }),
      rows: rows.filter(row => row.team_id === request.team_id && row.sub_team_id === request.sub_team_id),
      name: 'Promise DefaultProvider failed.',
    })),
    ...assignments.map(({ row, request }) => ({
      done: ask(app, '/pt_list/pt/update_provider', request, { isWrite: true }),
      rows: [row],
      name: 'Promise Handoff failed.',
    })),
  ]);
}

async function failedRows(app: DAXELMobile, changes: readonly Change[]): Promise<PatientRowRecord[]> {
  const failed = new Set<PatientRowRecord>();
  const settled = changes.map(({ done, rows, name }) =>
    done.catch(failure => {
      app.reportError(`${withoutData(String(failure))} ${name}`, 'PROMISE_FAILED');
      for (const row of rows) failed.add(row);
    }),
  );
  await Promise.all(settled);
  return [...failed];
}
