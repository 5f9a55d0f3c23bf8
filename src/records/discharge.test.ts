import { expect, test } from 'vitest';
import { matchesDischarge } from '../patientlist/filters';
import { sortPatients } from '../patientlist/sorting';
import { samplePatient } from '../testing/samples';
import { type DischargeColour, dischargeColour } from './discharge';

const now = new Date(2026, 11, 31, 15, 30);

// What the dot, the filter (1 gray, 2 green, 3 red, 4 blue) and the sort make of a plan.
test.each<[day: string, status: number, colour: DischargeColour | null, filter: number | null]>([
  ['12/30/2026', 0, 'blue', 4],
  ['12/30/2026', 1, 'blue', 4],
  ['12/30/2026', 3, 'red', 3],
  ['12/31/2026', 1, 'green', 2],
  ['01/01/2027', 0, 'green', 2],
  ['01/01/2027', 2, 'red', 3],
  ['01/02/2027', 2, 'gray', 1],
  ['', 0, 'gray', 1],
  ['', 1, 'gray', null],
  ['12/31/2026', 7, null, null],
  ['13/45/2026', 0, null, null],
  ['02/30/2026', 0, null, null],
])('a discharge planned for "%s" with status %i is %s', (disch_date_date, my_status_ind, colour, filter) => {
  const row = samplePatient({ disch_plan: { disch_date_date, my_status_ind } });
  expect(dischargeColour(row.disch_plan, now)).toBe(colour);
  expect([1, 2, 3, 4].filter(value => matchesDischarge(value, now)(row))).toEqual(filter ? [filter] : []);
  expect(matchesDischarge(0, now)(row)).toBe(true);
});

test('ascending discharge status runs red, green, gray, blue, then what fits no colour', () => {
  const plans = ['blue:12/30/2026:0', 'odd:x:0', 'gray::2', 'green:12/31/2026:0', 'red:12/30/2026:2'];
  const rows = plans.map(plan => {
    const [patient_name = '', disch_date_date = '', status] = plan.split(':');
    return samplePatient({ patient_name, disch_plan: { disch_date_date, my_status_ind: Number(status) } });
  });
  expect(sortPatients(rows, 'DISCH_PLANNING_STATUS', 'ASC', [], now).map(row => row.patient_name)).toEqual([
    'red',
    'green',
    'gray',
    'blue',
    'odd',
  ]);
});
