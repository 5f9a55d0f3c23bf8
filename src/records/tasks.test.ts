import { describe, expect, test } from 'vitest';
import { completeTasksRequest, PendingTicks } from '../patientlist/PendingTicks';
import { samplePatient, sampleTasks } from '../testing/samples';
import { _convertAsciiToChar } from './storedText';
import {
  distinctTaskLists,
  optionDueDate,
  optionLabel,
  replaceTasks,
  taskBell,
  tasksOf,
  writtenDueDate,
} from './tasks';

test.each([
  ['12-31-2100 23:59:59', '31-Dec-2100 23:59:59'],
  ['03-05-2024 14:30:00', '05-Mar-2024 14:30:00'],
  ['05.03.2024', ''],
  ['02-30-2024 10:00:00', ''],
])('the due date %s is written as "%s"', (read, written) => {
  expect(writtenDueDate(read)).toBe(written);
});

test('a due option counts from the start of the day', () => {
  const option = { descr: 'Tomorrow noon', due_days: 1, due_hours: 12, due_minutes: 5 };
  const now = new Date(2026, 11, 31, 22, 15);
  expect(optionDueDate(option, now)).toBe('01-01-2027 12:05:00');
  expect(optionLabel(option, now)).toBe('Tomorrow noon (12:05)');
});

test('a stored text is decoded once, and what is no code stays', () => {
  const stored = 'Dose &#61; &#36;5&#13;&#10;&#34;Ada&#39;s&#34; &#94;&#92; &#60;b&#62; &amp;#36;';
  expect(_convertAsciiToChar(stored)).toBe('Dose = $5\n"Ada\'s" ^\\ &#60;b&#62; &amp;#36;');
});

test.each([
  [0, 0, null],
  [1, 0, 'upcoming'],
  [1, 1, 'overdue'],
  [0, 1, 'overdue'],
  [undefined, undefined, null],
])('upcoming %s and overdue %s ring %s', (upcoming_ind, overdue_ind, bell) => {
  expect(taskBell({ upcoming_ind, overdue_ind })).toBe(bell);
});

test('new tasks reach the rows of the same task list and no other team', () => {
  const rows = [
    samplePatient({ sub_team_id: 41 }),
    samplePatient({ sub_team_id: 42 }),
    samplePatient({ team_id: 32, tasks: [{ task_id: 5 }] }),
  ];
  const [first, other] = distinctTaskLists(rows);
  expect([first, other]).toEqual([rows[0], rows[2]]);
  replaceTasks(rows, samplePatient(), { tasks: sampleTasks({ task_id: 8 }), data_patient_id: 0 });
  expect(rows.map(row => tasksOf(row).map(task => task.task_id))).toEqual([[8], [8], [5]]);
});

describe('pending ticks', () => {
  const tasks = [
    { task_id: 1, descr: 'Check&#10;labs', due_date: '03-05-2024 14:30:00', sequence: 3, day_night_ind: 2 },
    { task_id: 2, descr: 'Call family' },
    { task_id: 3 },
  ];

  test('a save completes the ticked tasks, names no others and sends texts back as stored', () => {
    const row = samplePatient({ team_id: '', tasks });
    const ticks = new PendingTicks();
    ticks.set(row, 3, true);
    ticks.set(row, 1, true);
    ticks.set(row, 3, false);
    const requests = ticks.lists().map(list => completeTasksRequest(list, 1001));
    expect(requests).toEqual([
      {
        person_id: 1,
        encntr_id: 11,
        user_id: 1001,
        service_cd: 21,
        team_id: 0,
        element_type_id: 313,
        storage_level: 'TEAM',
        data_patient_id: 9,
        value: '',
        tasks: [
          {
            task_id: 1,
            descr: 'Check&#10;labs',
            due_date: '05-Mar-2024 14:30:00',
            sequence: 3,
            complete_ind: 1,
            delete_ind: 0,
            day_night_ind: 2,
          },
        ],
      },
    ]);
  });

  test('a reload keeps them, but for tasks that are no longer open', () => {
    const ticks = new PendingTicks();
    const elsewhere = samplePatient({ person_id: 2, tasks });
    for (const row of [samplePatient({ tasks }), elsewhere]) {
      ticks.set(row, 1, true);
      ticks.set(row, 2, true);
    }
    const reloaded = samplePatient({
      tasks: [
        { task_id: 1, complete_ind: 1 },
        { task_id: 2, descr: 'Edited' },
      ],
    });
    ticks.update([reloaded]);
    expect([1, 2].map(id => ticks.has(reloaded, id))).toEqual([false, true]);
    expect([1, 2].map(id => ticks.has(elsewhere, id))).toEqual([true, true]);
    expect(
      ticks.lists().flatMap(list => completeTasksRequest(list, 1).tasks.map(task => task.descr)),
    ).toEqual(['Edited', 'Check&#10;labs', 'Call family']);
    ticks.update([samplePatient({ tasks: [] })]);
    expect(ticks.lists().map(list => list.row.person_id)).toEqual([2]);
  });

  test('a tick made while saving stays', () => {
    const row = samplePatient({ tasks });
    const ticks = new PendingTicks();
    ticks.set(row, 1, true);
    const [sent] = ticks.lists();
    ticks.set(row, 2, true);
    if (sent) ticks.saved(sent);
    expect(ticks.lists()).toMatchObject([{ row, taskIds: [2] }]);
    ticks.set(row, 2, false);
    expect(ticks.isEmpty).toBe(true);
  });
});
