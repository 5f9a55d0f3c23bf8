import { describe, expect, test } from 'vitest';
import type { PatientRowRecord } from '../records/records';
import { samplePatient } from '../testing/samples';
import { applyFilter, filterByRoleProviders, matchesText } from './filters';

describe('the text filter', () => {
  const gable: Partial<PatientRowRecord> = { patient_name: 'GABLE, ROSE' };
  test.each<[search: string, row: Partial<PatientRowRecord>, shows: boolean]>([
    ['x', gable, true],
    ['ab', gable, true],
    ['ab', { patient_name: 'ROSE, ABRA' }, true],
    ['ab', { unit: 'AB' }, true],
    ['ab', { unit: 'ABC' }, false],
    ['ab', { location: 'ab' }, true],
    ['ab', { one_liner: 'Abdominal pain' }, true],
    ['ab', { one_liner: 'Stable' }, false],
    ['100', { mrn: '1000', fin: '1000', room: '1000' }, false],
    ['e, r', gable, true],
    [', r', gable, false],
    ['1000', { mrn: '100012' }, true],
    ['1000', { mrn: '121000' }, false],
    ['1000', { room: '1000A' }, true],
    ['east', { location: 'East' }, false],
    ['pain', { one_liner: 'Abdominal Pain' }, true],
    ['ışıl', { patient_name: 'İNCE, IŞIL' }, true],
    ['ince', { patient_name: 'İNCE, IŞIL' }, true],
    ['m\u00fcll', { patient_name: 'MU\u0308LLER, ZOE' }, true],
  ])('%s: %j', (search, row, shows) => {
    expect(matchesText(search)(samplePatient(row))).toBe(shows);
  });

  test('finds a task by the words on screen', () => {
    const row = samplePatient({ tasks: [{ descr: 'Call patient&#39;s family' }] });
    expect(matchesText("patient's")(row)).toBe(true);
    expect(matchesText('patient’s')(row)).toBe(true);
    expect(matchesText('FAMILY')(row)).toBe(true);
    expect(matchesText('fam')(row)).toBe(false);
  });
});

test('a hidden row loses its selection; the next filter decides afresh', () => {
  const rows = ['ASH, IDA', 'ELM, TOM'].map(patient_name => samplePatient({ patient_name, selected: true }));
  applyFilter(rows, matchesText('ash'));
  expect(rows.map(row => [row.filtered, row.selected])).toEqual([
    [false, true],
    [true, false],
  ]);
  applyFilter(rows, matchesText(''));
  expect(rows.map(row => [row.filtered, row.selected])).toEqual([
    [false, true],
    [false, false],
  ]);
});

describe('the role filter', () => {
  const role = (role_type: string, assign_parent_entity_id: number) => ({
    role_id: 1,
    role_type,
    role_name: role_type,
    assign_parent_entity_id,
    team_role_reltn_id: 1,
  });
  const rows = [
    [role('PRIMARY_CONTACT', 7), role('TEAM_ATTENDING', 8)],
    [role('PRIMARY_CONTACT', 8), role('TEAM_ATTENDING', 7)],
    [role('PRIMARY_CONTACT', 7)],
    [],
  ].map((roles, index) => samplePatient({ person_id: index, roles }));

  test.each([
    [[], [], [0, 1, 2, 3]],
    [[7], [], [0, 2]],
    [[], [7], [1]],
    [
      [7, 8],
      [7, 8],
      [0, 1],
    ],
  ])('contacts %j and attendings %j keep %j', (contacts, attendings, kept) => {
    const providers = (ids: number[]) => ids.map(parent_entity_id => ({ parent_entity_id }));
    const found = filterByRoleProviders(rows, providers(contacts), providers(attendings));
    expect(found.map(row => row.person_id)).toEqual(kept);
  });
});
