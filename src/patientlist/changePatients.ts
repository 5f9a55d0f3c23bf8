import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { type Entry, entryOf } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import type { StoringResource } from '../app/requests/storedThings';
import {
  type PatientListProviderRecord,
  type PatientRoleRecord,
  type PatientRowRecord,
  readPatients,
  rowKey,
} from '../records/records';
import { withoutData } from '../start';
import { removalRequest, signOutRequests } from './selection';

interface Change {
  send(): Promise<unknown>;
  entry: Entry;
  /** The patient, or one of the team, that stays as it was when it fails. */
  row: PatientRowRecord;
  /** For the report of a failure. */
  name: string;
  /** Whether the row, as it is listed now, shows the change. */
  isDone?(listed: PatientRowRecord | undefined): boolean;
}

/** Browsers send six to one host and hold the others back, whose time would run out meanwhile. */
const atOnce = 5;

/** Removes the rows from their teams' lists. Answers those that could not be removed. */
export async function removePatients(
  app: DAXELMobile,
  rows: readonly PatientRowRecord[],
): Promise<PatientRowRecord[]> {
  const changes = rows.toReversed().map(row => ({
    ...begin(app, '/pt_list/pt/remove', removalRequest(row, app.userId ?? 0)),
    row,
    name: `Promise Remove failed. for person_id ${row.person_id}`,
    isDone: (listed?: PatientRowRecord) => !listed,
  }));
  return (await failedOf(app, changes)).map(({ row }) => row).toReversed();
}

export interface SignOutOutcome {
  done: PatientRowRecord[];
  /** They stay with their provider. */
  failed: PatientRowRecord[];
  /** One row of each team whose new patients may still go to the provider before. */
  failedTeams: PatientRowRecord[];
}

/** Hands one role of the rows, and of their teams, to a provider. */
export async function signOutPatients(
  app: DAXELMobile,
  rows: readonly PatientRowRecord[],
  role: PatientRoleRecord,
  provider: PatientListProviderRecord,
): Promise<SignOutOutcome> {
  const requests = signOutRequests(rows, role, provider, app.userId ?? 0);
  const defaults = requests.defaults.map(({ row, request }) => ({
    ...begin(app, '/team/role/default_provider/update', request),
    row,
    name: 'Promise DefaultProvider failed.',
  }));
  const assignments = requests.assignments.map(({ row, request }) => ({
    ...begin(app, '/pt_list/pt/update_provider', request),
    row,
    name: 'Promise Handoff failed.',
    isDone: (listed?: PatientRowRecord) => {
      const { parent_entity_id: receiver, provider_id: former } = request;
      const holds = (id?: number) =>
        listed?.roles.some(it => it.role_id === role.role_id && it.assign_parent_entity_id === id);
      return Boolean(holds(receiver)) && (receiver === former || !holds(former));
    },
  }));
  const failed = new Set(await failedOf(app, [...defaults, ...assignments]));
  const rowsOf = (changes: readonly Change[], hasFailed: boolean) =>
    changes.flatMap(change => (failed.has(change) === hasFailed ? [change.row] : [])).toReversed();
  return {
    done: rowsOf(assignments, false),
    failed: rowsOf(assignments, true),
    failedTeams: rowsOf(defaults, true),
  };
}

/** It is noted at once: those that wait for their turn are lost when the app is locked. */
function begin<R extends StoringResource>(app: DAXELMobile, resource: R, request: RequestOf<R>) {
  const entry = entryOf(resource, request);
  entry.begin();
  return { entry, send: () => ask(app, resource, request, { isWrite: true, entry }) };
}

/**
 * Carries the changes out, a few at a time, and answers those that failed: not what the hospital has done all the same,
 * now or at an earlier try, and only the answer was lost.
 */
async function failedOf(app: DAXELMobile, changes: readonly Change[]): Promise<Change[]> {
  const { userPrefs } = app;
  const failed = new Set<Change>();
  const waiting = changes.values();
  const work = async () => {
    for (const change of waiting)
      await change.send().catch(failure => {
        app.reportError(`${withoutData(String(failure))} ${change.name}`, 'PROMISE_FAILED');
        failed.add(change);
      });
  };
  await Promise.all(Array.from({ length: atOnce }, work));
  if (failed.size === 0) return [];
  const request = { apply_user_prefs_ind: 1, mobile_ind: 1 } as const;
  const reply = await ask(app, '/pt_list/get', request).catch(() => undefined);
  const listed = new Map(reply && readPatients(reply).map(row => [rowKey(row), row]));
  const isTold = reply && userPrefs === app.userPrefs; // the list of other teams proves nothing
  const isDone = ({ row, isDone }: Change) => isTold && isDone?.(listed.get(rowKey(row)));
  for (const change of failed) if (isDone(change)) change.entry.strike();
  return changes.filter(change => failed.has(change) && !isDone(change));
}
