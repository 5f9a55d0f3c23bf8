import { expect, test } from 'vitest';
import type { PatientRoleRecord, TeamInfoRecord } from '../records/records';
import { readProviders, readTeams } from '../records/records';
import { samplePatient } from '../testing/samples';
import {
  notMemberNotice,
  readOnlyTeamsOf,
  selectAgain,
  selectedRows,
  signOutProvider,
  signOutRequests,
} from './selection';

const role = (role_id: number, holder: number): PatientRoleRecord => ({
  role_id,
  role_type: 'PRIMARY_CONTACT',
  role_name: 'Primary Contact',
  assign_parent_entity_id: holder,
  team_role_reltn_id: 1,
});

test('a selected row that a filter hides is left alone', () => {
  const rows = [
    samplePatient({ person_id: 1, selected: true }),
    samplePatient({ person_id: 2, selected: true, filtered: true }),
    samplePatient({ person_id: 3 }),
  ];
  expect(selectedRows(rows).map(row => row.person_id)).toEqual([1]);
});

test('after a reload the rows that failed are selected again, and only those', () => {
  const failed = [samplePatient({ person_id: 1, team_id: 32 })];
  const rows = [
    samplePatient({ person_id: 1, team_id: 31, selected: true }),
    samplePatient({ person_id: 1, team_id: 32 }),
  ];
  selectAgain(rows, failed);
  expect(rows.map(row => row.selected)).toEqual([false, true]);
});

test('a sign-out hands over the chosen role, not another of its type, and once for each team there is', () => {
  const rows = [
    samplePatient({ person_id: 1, roles: [role(5, 70), role(6, 71)] }),
    samplePatient({ person_id: 2, roles: [role(5, 72)] }),
    samplePatient({ person_id: 3, roles: [role(6, 73)] }),
    samplePatient({ person_id: 4, team_id: 32, sub_team_id: '', roles: [role(5, 0)] }),
    samplePatient({ person_id: 5, team_id: '', sub_team_id: '', roles: [role(5, 74)] }),
  ];
  const provider = signOutProvider(
    { person_id: 90, full_name: 'Elm, Kay' },
    readProviders({ providers: [] }),
  );
  const { defaults, assignments } = signOutRequests(rows, { role_id: 5 }, provider, 1001);

  expect(defaults.map(({ request: it }) => [it.team_id, it.provider_id, it.role_id])).toEqual([
    [32, 90, 5],
    [31, 90, 5],
  ]);
  expect(assignments.map(({ request }) => [request.person_id, request.role_id, request.provider_id])).toEqual(
    [
      [5, 5, 74],
      [4, 5, 0],
      [2, 5, 72],
      [1, 5, 70],
    ],
  );
  expect(assignments[0]?.request).toMatchObject({ parent_entity_id: 90, parent_entity_name: 'PRSNL' });
});

const [me, colleague, another] = [1001, 2002, 2003];

test.each<[who: string, holders: number[], receiver: number, leaves: number]>([
  ['who shares a role signs out alone', [me, colleague], another, me],
  ['who takes a shared role over signs the colleague out', [colleague, me], me, colleague],
  ['who has a role alone can be its next holder, too', [me], me, me],
  ['of two others the last one is signed out', [colleague, another], me, another],
  ['who takes over what others share is not the one who leaves', [colleague, another], another, colleague],
])('%s', (_who, holders, receiver, leaves) => {
  const row = samplePatient({ roles: holders.map(holder => role(5, holder)) });
  const provider = signOutProvider({ person_id: receiver, full_name: 'Elm, Kay' }, []);
  const { assignments } = signOutRequests([row], { role_id: 5 }, provider, me);
  expect(assignments.map(({ request }) => request.provider_id)).toEqual([leaves]);
});

test('only outsiders of a secured team are refused, and only where the user is bound to it', () => {
  const team = (
    team_id: number,
    user_is_member: number,
    team_sec_pt_list: number,
  ): Partial<TeamInfoRecord> => ({
    team_id,
    user_is_member,
    team_sec_pt_list,
    service_name: 'Surgery',
    team_name: `Team ${team_id}`,
  });
  const teams = readTeams({ team_list: [team(31, 0, 1), team(32, 1, 1), team(33, 0, 0), team(34, 0, 1)] });
  const rows = [31, 32, 33].map(team_id => samplePatient({ team_id }));
  const refused = readOnlyTeamsOf(rows, teams, true);
  expect(notMemberNotice(refused)).toBe('You are not a member of the team(s): Surgery - Team 31');
  expect(readOnlyTeamsOf(rows, teams, false)).toEqual([]);
});
