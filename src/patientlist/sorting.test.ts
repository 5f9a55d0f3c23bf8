import { expect, test } from 'vitest';
import { readProviders } from '../records/records';
import { samplePatient } from '../testing/samples';
import { type PatientSortKey, sortPatients } from './sorting';

const now = new Date(2026, 11, 30);
const { providers } = {
  providers: readProviders({
    providers: [
      { person_id: 7, full_name: 'Zeller, Amy' },
      { person_id: 8, full_name: 'abbott, Joe' },
    ],
  }),
};

const attending = (assign_parent_entity_id: number) => ({
  role_id: 1,
  role_type: 'TEAM_ATTENDING',
  role_name: 'Attending',
  assign_parent_entity_id,
  team_role_reltn_id: 1,
});

const rows = [
  samplePatient({
    person_id: 1,
    patient_name: 'birch, Ada',
    disch_plan: { disch_date_date: '01/05/2027', my_status_ind: 0 },
    roles: [attending(8), attending(7)],
  }),
  samplePatient({
    person_id: 2,
    patient_name: 'ASH, IDA',
    disch_plan: { disch_date_date: '12/30/2026', my_status_ind: 0 },
    roles: [attending(8)],
  }),
  samplePatient({ person_id: 3, patient_name: 'BIRCH, ADA', roles: [attending(99)] }),
  samplePatient({ person_id: 4, patient_name: 'CEDAR, BO', roles: [attending(0)] }),
];

test.each<[PatientSortKey, ascending: number[], descending: number[]]>([
  ['PATIENT_NAME', [2, 1, 3, 4], [4, 1, 3, 2]],
  // The December date comes before the January of next year; no date comes first.
  ['DISCH_PLANNING_DATE', [3, 4, 2, 1], [1, 2, 3, 4]],
  // By the last such role; nobody known comes first.
  ['TEAM_ATTENDING', [3, 4, 2, 1], [1, 2, 3, 4]],
])('by %s; equal rows keep their order both ways', (key, ascending, descending) => {
  const ids = (direction: 'ASC' | 'DSC') =>
    sortPatients(rows, key, direction, providers, now).map(row => row.person_id);
  expect(ids('ASC')).toEqual(ascending);
  expect(ids('DSC')).toEqual(descending);
});
