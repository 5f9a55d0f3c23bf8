import type {
  PatientListProviderRecord,
  PatientRoleRecord,
  PatientRowRecord,
  RowIdentity,
  TeamInfoRecord,
} from '../records/records';
import { rowKey } from '../records/records';
import type { DefaultProviderRequest, RemovePatientRequest, UpdateProviderRequest } from './resources';

/** The rows that a removal or sign-out acts on: only what the user can see. */
export function selectedRows(rows: readonly PatientRowRecord[]): PatientRowRecord[] {
  return rows.filter(row => row.selected && !row.filtered);
}

/** Selects exactly the given rows, wherever they stand in a newly loaded list. */
export function selectAgain(rows: readonly PatientRowRecord[], chosen: readonly RowIdentity[]): void {
  const keys = new Set(chosen.map(rowKey));
  for (const row of rows) row.selected = !row.filtered && keys.has(rowKey(row));
}

export function withoutRows(
  rows: readonly PatientRowRecord[],
  removed: readonly RowIdentity[],
): PatientRowRecord[] {
  const keys = new Set(removed.map(rowKey));
  return rows.filter(row => !keys.has(rowKey(row)));
}

/** The secured teams that the user is not on, where the user's rights (`team_read_only_sec`) bind them to it. */
export function readOnlyTeams(teams: readonly TeamInfoRecord[], enforced: boolean): TeamInfoRecord[] {
  return teams.filter(team => enforced && team.team_sec_pt_list === 1 && team.user_is_member === 0);
}

/** The read-only teams among those of the given rows. */
export function readOnlyTeamsOf(
  rows: readonly RowIdentity[],
  teams: readonly TeamInfoRecord[],
  enforced: boolean,
): TeamInfoRecord[] {
  const ids = new Set(rows.map(row => row.team_id));
  return readOnlyTeams(teams, enforced).filter(team => ids.has(team.team_id));
}

export function notMemberNotice(
  teams: readonly Pick<TeamInfoRecord, 'service_name' | 'team_name'>[],
): string {
  const names = teams.map(team => `${team.service_name} - ${team.team_name}`);
  return `You are not a member of the team(s): ${names.join(',')}`;
}

export function removalRequest(row: RowIdentity, userId: number): RemovePatientRequest {
  return {
    user_id: userId,
    person_id: row.person_id,
    encntr_id: row.encntr_id,
    team_id: row.team_id,
    sub_team_id: row.sub_team_id,
  };
}

/** The list's record of a provider chosen from the directory, or one made for somebody it does not know. */
export function signOutProvider(
  chosen: { person_id: number; full_name: string },
  providers: readonly PatientListProviderRecord[],
): PatientListProviderRecord {
  return (
    providers.find(provider => provider.parent_entity_id === chosen.person_id) ?? {
      parent_entity_id: chosen.person_id,
      person_id: chosen.person_id,
      parent_entity_name: 'PRSNL',
      full_name: chosen.full_name,
      pager: '',
      pager_verified: '',
      paging_enabled: '',
      addl_contact_info: '',
    }
  );
}

interface SignOut {
  /** One for each team and sub-team: who holds the role from now on. The row is one of the team's. */
  defaults: { row: PatientRowRecord; request: DefaultProviderRequest }[];
  /** One for each patient. */
  assignments: { row: PatientRowRecord; request: UpdateProviderRequest }[];
}

/** All the requests that hand one role of the given rows to a provider. Rows without that role are left out. */
export function signOutRequests(
  rows: readonly PatientRowRecord[],
  role: Pick<PatientRoleRecord, 'role_id'>,
  provider: PatientListProviderRecord,
  userId: number,
): SignOut {
  const signOut: SignOut = { defaults: [], assignments: [] };
  const teams = new Set<string>();
  for (const row of [...rows].reverse()) {
    const holders = row.roles.filter(other => other.role_id === role.role_id);
    const others = holders.filter(other => other.assign_parent_entity_id !== provider.parent_entity_id);
    // Who shares the role with a colleague signs out alone, or takes it over from them.
    const held =
      others.find(other => other.assign_parent_entity_id === userId) ?? others.at(-1) ?? holders.at(-1);
    if (!held) continue;
    const { service_cd, team_id, sub_team_id, person_id, encntr_id } = row;
    const team = `${team_id}-${sub_team_id}`;
    // A patient without a team has nobody but their own provider.
    if (team_id !== '' && !teams.has(team)) {
      teams.add(team);
      signOut.defaults.push({
        row,
        request: {
          user_id: userId,
          provider_id: provider.parent_entity_id,
          service_cd,
          team_id,
          sub_team_id,
          role_id: role.role_id,
        },
      });
    }
    signOut.assignments.push({
      row,
      request: {
        parent_entity_id: provider.parent_entity_id,
        parent_entity_name: provider.parent_entity_name,
        role_id: role.role_id,
        handoff_method: 'SIGNOUT',
        handoff_status: 'PENDINGCONFIRM',
        user_id: userId,
        service_cd,
        team_id,
        sub_team_id,
        person_id,
        encntr_id,
        provider_id: held.assign_parent_entity_id,
        assign_until_dt_tm: '',
        assign_shift_start_time: '',
        assign_shift_end_time: '',
        shift_id: '',
      },
    });
  }
  return signOut;
}
