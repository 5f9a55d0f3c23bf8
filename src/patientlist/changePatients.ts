import { ask } from '../app/ask';
import type { DAXELMobile } from '../app/DAXELMobile';
import type { PatientListProviderRecord, PatientRoleRecord, PatientRowRecord } from '../patients/records';
import { withoutData } from '../start';
import { removalRequest, signOutRequests } from './selection';

interface Change {
  send(): Promise<unknown>;
  /** The patient, or one of the team, that stays as it was when it fails. */
  row: PatientRowRecord;
  /** For the report of a failure. */
  name: string;
}

/** Browsers send so many to one host and hold the others back, whose time would run out meanwhile. */
const atOnce = 6;

/** Removes the rows from their teams' lists. Answers those that could not be removed. */
export async function removePatients(app: DAXELMobile, rows: readonly PatientRowRecord[]) {
  const failed = await carryOut(
    app,
    rows.toReversed().map(row => ({
      send: () => ask(app, '/pt_list/pt/remove', removalRequest(row, app.userId ?? 0), { isWrite: true }),
      row,
      name: `Promise Remove failed. for person_id ${row.person_id}`,
    })),
  );
  return rows.filter(row => failed.has(row));
}

export interface SignOutOutcome {
  done: PatientRowRecord[];
  /** They stay with their provider. */
  failed: PatientRowRecord[];
  /** One row of each team whose new patients still go to the provider before. */
  failedTeams: PatientRowRecord[];
}

/** Hands one role of the rows, and of their teams, to a provider. */
export async function signOutPatients(
  app: DAXELMobile,
  rows: readonly PatientRowRecord[],
  role: PatientRoleRecord,
  provider: PatientListProviderRecord,
): Promise<SignOutOutcome> {
  const { defaults, assignments } = signOutRequests(rows, role, provider, app.userId ?? 0);
  const [failedTeams, failed] = await Promise.all([
    carryOut(
      app,
      defaults.map(({ row, request }) => ({
        send: () => ask(app, '/team/role/default_provider/update', request, { isWrite: true }),
        row,
        name: 'Promise DefaultProvider failed.',
      })),
    ),
    carryOut(
      app,
      assignments.map(({ row, request }) => ({
        send: () => ask(app, '/pt_list/pt/update_provider', request, { isWrite: true }),
        row,
        name: 'Promise Handoff failed.',
      })),
    ),
  ]);
  const holders = assignments.map(({ row }) => row).toReversed();
  return {
    done: holders.filter(row => !failed.has(row)),
    failed: holders.filter(row => failed.has(row)),
    failedTeams: [...failedTeams],
  };
}

/** Answers the rows whose change has failed. */
async function carryOut(app: DAXELMobile, changes: readonly Change[]): Promise<Set<PatientRowRecord>> {
  const failed = new Set<PatientRowRecord>();
  const waiting = changes.values();
  const work = async () => {
    for (const { send, row, name } of waiting)
      await send().catch(failure => {
        app.reportError(`${withoutData(String(failure))} ${name}`, 'PROMISE_FAILED');
        failed.add(row);
      });
  };
  await Promise.all(Array.from({ length: atOnce }, work));
  return failed;
}
