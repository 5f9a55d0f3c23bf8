import { beforeEach, expect, test } from 'vitest';
import { writeNavFilter } from '../../src/app/navFilter';
import type { ReplyOf, RequestOf, Resource } from '../../src/app/requests/Resources';
import { completeTasksRequest } from '../../src/patientlist/PendingTicks';
import { removalRequest, signOutProvider, signOutRequests } from '../../src/patientlist/selection';
import { type PatientRowRecord, readPatients, readProviders, readTeams } from '../../src/records/records';
import { taskListRequest, tasksOf } from '../../src/records/tasks';
import { Hospital } from './Hospital';
import { answerClinical } from './proxy';

let hospital: Hospital;
beforeEach(() => {
  hospital = new Hospital();
});

const overTheWire = (value: object) => JSON.parse(JSON.stringify(value));

function ask<R extends Resource>(resource: R, request: RequestOf<R>, user_id = 1001): ReplyOf<R> {
  return overTheWire(answerClinical(resource, overTheWire({ ...request, user_id }), hospital));
}

const list = (user?: number) => ask('/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 }, user);

function rowOf(name: string, team: number): PatientRowRecord {
  const row = readPatients(list()).find(it => it.patient_name.startsWith(name) && it.team_id === team);
  if (!row) throw new Error(`${name} is not on team ${team}`);
  return row;
}

test('the rows are complete, and each is there once', () => {
  const reply = list();
  const rows = readPatients(reply);
  expect(rows).toEqual(reply.patients);
  expect(rows.length).toBeGreaterThan(20);
  expect(new Set(rows.map(row => row.acuity_ind))).toEqual(new Set([0, 1, 2, 3, 4]));
  expect(readPatients(list(1003))).toHaveLength(500);
  expect(readPatients(list(1002))).toEqual([]);
});

test('a completed task leaves the list of its team only', () => {
  const row = rowOf('CALDERWICK', 31);
  const [done, ...open] = tasksOf(row).map(task => task.task_id);
  if (!done) throw new Error('No task');
  const others = tasksOf(rowOf('CALDERWICK', 34)).length;
  ask('/pt_data/task_list/update', completeTasksRequest({ row, taskIds: [done] }, 1001));
  expect(tasksOf(rowOf('CALDERWICK', 31)).map(task => task.task_id)).toEqual(open);
  expect(tasksOf(rowOf('CALDERWICK', 34))).toHaveLength(others);

  const { tasks } = ask('/pt_data/task_list/get', taskListRequest(row));
  const before = tasksOf(row).find(task => task.task_id === done);
  expect(tasks.find(task => task.task_id === done)).toEqual({ ...before, complete_ind: 1 });
});

test('removals, sign-outs, follow-ups and acuities show in the next list', () => {
  const birchley = rowOf('BIRCHLEY', 31);
  const { defaults, assignments } = signOutRequests(
    [birchley],
    { role_id: 51 },
    signOutProvider({ person_id: 2020, full_name: 'Fenwright, Kira' }, readProviders(list())),
    1001,
  );
  for (const { request } of defaults) ask('/team/role/default_provider/update', request);
  for (const { request } of assignments) ask('/pt_list/pt/update_provider', request);
  expect(rowOf('BIRCHLEY', 31).roles[0]).toMatchObject({ role_id: 51, assign_parent_entity_id: 2020 });
  expect(readProviders(list()).map(provider => provider.person_id)).toContain(2020);

  const { overnight_followup: followup } = birchley;
  const element = { object_index: 1, storage_level: '', data_meaning: '', data_patient_id: 0 };
  const value = { eventdate: '', eventtime: '', sequence: 0, action: '' } as const;
  ask('/pt_data/input/update', {
    ...taskListRequest(birchley),
    elements: [
      { ...element, ...followup, values: { ...value, value: 'checked' } },
      { ...element, element_type_id: 311, element_type: 'ACUITY', values: [{ ...value, value: '3' }] },
    ],
  });
  expect(rowOf('BIRCHLEY', 31)).toMatchObject({ acuity_ind: 3, overnight_followup: { checked_ind: 1 } });
  expect(rowOf('BIRCHLEY', 32)).toMatchObject({ acuity_ind: 1, overnight_followup: { checked_ind: 1 } });

  ask('/pt_list/pt/remove', removalRequest(birchley, 1001));
  expect(() => rowOf('BIRCHLEY', 31)).toThrow();
  expect(rowOf('BIRCHLEY', 32).team).toBe('Medicine Gold');
});

test('the way from a facility to its patients', () => {
  const [facility] = ask('/facility/list/get', {}).facility_list.filter(({ name }) => name.includes("'"));
  const names = `'${facility?.name.replaceAll("'", "''")}'`;
  const { service_list } = ask('/service/list/get', { facility_name_list: names });
  expect(service_list.map(({ name }) => name)).toEqual(['Medicine', 'Pediatrics']);
  const { team_list } = ask('/team/list/get', { service_list: service_list.map(({ code }) => code).join() });
  const filter = writeNavFilter({
    facility: [{ name: facility?.name ?? '', code: facility?.code ?? '' }],
    service: service_list,
    team: team_list,
    subteam: [],
  });
  // As the request layer writes it: every integer with two decimals, also inside this text.
  const nav_filter = filter.replace(/:(\d+)(?=[,}])/g, ':$1.00');
  const preview = readPatients(ask('/pt_list/get', { mobile_ind: 1, nav_filter }));
  expect(new Set(preview.map(row => row.team_id))).toEqual(new Set([35, 36]));

  ask('/user/nav_filter/update', { nav_filter });
  expect(readPatients(list())).toEqual(preview);
  const teams = ask('/user/prefs/get', {}).team_list?.map(({ code }) => ({ team_id: code }));
  expect(readTeams(ask('/team/info/get', { team_list: teams }))).toMatchObject([
    { team_id: 35, team_sec_pt_list: 1, user_is_member: 0 },
    { team_id: 36, team_sec_pt_list: 0, user_is_member: 1 },
  ]);
});

test('a team can be narrowed to a sub-team; the sub-team "None" is the whole team', () => {
  const { sub_team_list } = ask('/sub_team/list/get', { team_list: '31,33' });
  const count = (name: string) => {
    const subteam = sub_team_list.filter(entry => entry.name === name);
    const filter = { facility: [], service: [], team: [{ name: '', code: 31 }], subteam };
    return ask('/pt_list/get', { mobile_ind: 1, nav_filter: writeNavFilter(filter) }).patients.length;
  };
  expect(count('Interns')).toBe(2);
  expect(count('None')).toBe(count(''));
  expect(count('None')).toBeGreaterThan(10);
});

test('the directory finds people by the beginning of their names, the last name first', () => {
  const search = (...terms: string[]) =>
    ask('/provider/search', {
      terms: terms.map(term => ({ term })),
      physicians_only: 0,
      inhouse_only: 0,
      search_devices_ind: 0,
      limit_device_search_service: 0,
    }).providers.map(provider => provider.full_name);
  expect(search('FENWRIGHT')).toHaveLength(25);
  expect(search('FENW', 'X')).toEqual(['Fenwright, Xenia']);
  expect(search('DORVELLE')).toEqual(["D'Orvelle, Marc"]);
  expect(search('X', 'FENW')).toEqual([]);
});
