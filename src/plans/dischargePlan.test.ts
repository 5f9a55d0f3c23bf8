import { expect, test } from 'vitest';
import { halfOfDay, plannedDate, statusColour } from './dischargePlan';

const now = new Date(2024, 2, 9, 15);
const service = {
  service_cd: 21,
  service_name: 'Medicine',
  data_patient_id: 1,
  status_ind: 0,
  barriers: [],
  value: '',
  updt_prsnl: '',
  updt_dt_tm: '',
  my_service_ind: 1,
  edit_ind: 1,
};

test.for([
  ['03/09/2024', 1, 'green'],
  ['03/10/24', 0, 'green'],
  ['03\\/08\\/2024', 1, 'blue'],
  ['03/08/2024', 3, 'red'],
  ['03/09/2024', 2, 'red'],
  ['03/11/2024', 3, 'gray'],
  ['', 1, 'gray'],
  ['03/09/2024', 7, 'gray'],
] as const)('a discharge on "%s" with status %i is %s', ([date, status, colour]) => {
  expect(statusColour(service, status, plannedDate(date), now)).toBe(colour);
  expect(statusColour({ ...service, edit_ind: 0 }, status, plannedDate(date), now)).toBe('gray');
});

test('noon is in the morning, and what is no time is not set', () => {
  expect(['10:00', '12:00', '12:01', '14:00', '', '25:00'].map(halfOfDay)).toEqual([
    'AM',
    'AM',
    'PM',
    'PM',
    '',
    '',
  ]);
});
