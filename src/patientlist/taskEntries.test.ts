import { expect, test } from 'vitest';
import { samplePatient } from '../testing/samples';
import type { SortDirection } from './sorting';
import {
  filterTaskEntries,
  matchesDayNight,
  matchesTaskText,
  sortTaskEntries,
  type TaskSortKey,
  taskEntries,
} from './taskEntries';

const followup = { checked_ind: 1, element_type_id: 320, element_type: 'CHECKBOX', data_patient_id: 77 };

const rows = [
  samplePatient({
    person_id: 1,
    patient_name: 'ELM, TOM',
    unit: '4E',
    disch_ind: 1,
    overnight_followup: followup,
    tasks: [
      { task_id: 1, descr: 'January', due_date: '01-02-2027 08:00:00', day_night_ind: 2 },
      { task_id: 2, descr: 'Never', due_date: '12-31-2100 23:59:59' },
    ],
  }),
  samplePatient({
    person_id: 2,
    patient_name: 'ASH, IDA',
    unit: '5W',
    tasks: [
      { task_id: 3, descr: 'Unreadable', due_date: 'soon' },
      { task_id: 4, descr: 'December &#36;', due_date: '12-20-2026 08:00:00', day_night_ind: 1 },
      { task_id: 5, descr: 'Also January', due_date: '01-02-2027 08:00:00', day_night_ind: 2 },
    ],
  }),
];
const entries = taskEntries(rows, new Date(2026, 11, 20, 23, 50));
const ids = (list = entries) => list.map(entry => entry.task_id ?? 'followup').join(' ');

test('a patient begins with the follow-up, due tomorrow at seven; the tasks of a discharged one have no unit', () => {
  expect(ids()).toBe('followup 1 2 3 4 5');
  expect(entries[0]).toMatchObject({ due_date: '12-21-26 07:00:00', unit: '4E', day_night_ind: 1 });
  expect(entries[1]).toMatchObject({ unit: '-', patient: { person_id: 1, unit: '4E' } });
});

test.each<[TaskSortKey, SortDirection, string]>([
  // As dates, so December comes before January of next year; what is due at no time comes last both ways.
  ['DUE_DATE', 'ASC', '4 followup 5 1 2 3'],
  ['DUE_DATE', 'DSC', '1 5 followup 4 2 3'],
  ['PATIENT_NAME', 'ASC', '4 5 3 followup 1 2'],
  ['PATIENT_NAME', 'DSC', '2 1 followup 3 5 4'],
  ['DAY_NIGHT', 'ASC', '2 3 4 followup 1 5'],
])('by %s %s', (key, direction, expected) => {
  expect(ids(sortTaskEntries(entries, key, direction))).toBe(expected);
});

test('blanks behind "at no time" put no task before those that are due', () => {
  const tasks = [
    { task_id: 1, due_date: '01-02-2027 08:00:00' },
    { task_id: 2, due_date: '12-31-2100 23:59:59  ' },
  ];
  const list = taskEntries([samplePatient({ tasks })], new Date(2026, 11, 20));
  expect(ids(sortTaskEntries(list, 'DUE_DATE', 'DSC'))).toBe('1 2');
});

test.each([
  ['day', matchesDayNight(2), '1 5'],
  ['night', matchesDayNight(1), 'followup 4'],
  ['not set', matchesDayNight(0), '2 3'],
  ['all', matchesDayNight(3), 'followup 1 2 3 4 5'],
  ['"ash, i"', matchesTaskText('ash, i'), '3 4 5'],
  ['"ber $"', matchesTaskText('ber $'), '4'],
  ['"12-20"', matchesTaskText('12-20'), '4'],
  ['an empty text', matchesTaskText(''), 'followup 1 2 3 4 5'],
])('the filter for %s', (_name, shows, expected) => {
  const list = entries.map(entry => ({ ...entry }));
  filterTaskEntries(list, shows);
  expect(ids(list.filter(entry => !entry.filtered))).toBe(expected);
});
