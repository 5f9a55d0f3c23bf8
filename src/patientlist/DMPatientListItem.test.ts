import { expect, onTestFinished, test } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import type { PatientRowRecord } from '../records/records';
import type { RowOptions } from '../records/rowDisplay';
import { samplePatient } from '../testing/samples';
import { DMPatientListItem } from './DMPatientListItem';

const app = new DAXELMobile('', '4.10.0', '', '');

const all: RowOptions = {
  showsReason: true,
  showsAcuity: true,
  showsDischarge: true,
  showsFollowup: true,
  showsTasks: true,
  maxTasks: 2,
};

/** What a row shows, word by word, without the names of its controls. */
function draw(row: PatientRowRecord, options: Partial<RowOptions> = {}) {
  const surroundings = {
    options: () => ({ ...all, ...options }),
    tasks: { isTicked: (_row: unknown, taskId: number) => taskId === 2 },
    patients: { teamLabel: () => '' },
  };
  const item = new DMPatientListItem(app, row, surroundings);
  item.render();
  const text = () => (item.jqDom.textContent ?? '').replace(/\s+/g, ' ').trim();
  return { item, text };
}

const daysAgo = (days: number) => {
  const date = new Date();
  date.setDate(date.getDate() - days);
  return date.toLocaleDateString('en-US', { month: '2-digit', day: '2-digit', year: 'numeric' });
};

test.each<[what: string, row: Parameters<typeof samplePatient>[0], shown: string]>([
  ['admitted', { admit_ind: 1, admit_day: 3, one_liner: 'Fall' }, 'Day 3: Fall'],
  ['admitted for no known reason', { admit_ind: 1, admit_day: 3 }, 'Day 3: Unknown reason for admit'],
  ['discharged', { admit_ind: 1, disch_ind: 1, unit: '4E', room: '12' }, '--Day DC'],
  ['not yet admitted', { admit_ind: 0 }, 'Preadmit: -'],
  ['ten days old', { birth_date: daysAgo(10) }, '10d'],
  ['five months old', { birth_date: daysAgo(160) }, '5m'],
  ['of unreadable age', { birth_date: '?', age: '45 Years' }, '45 Years'],
  [
    'to leave today',
    { disch_plan: { disch_date_date: daysAgo(0), my_status_ind: 1 } },
    'Discharge TDY: green, medically cleared',
  ],
  [
    'to leave tomorrow',
    { disch_plan: { disch_date_date: daysAgo(-1), my_status_ind: 3 } },
    'Discharge TMR: red, barriers',
  ],
  [
    'long due to leave',
    { disch_plan: { disch_date_date: '05/24/2020', my_status_ind: 0 } },
    'Discharge 05/24: blue, not cleared',
  ],
  [
    'without a date',
    { disch_plan: { disch_date_date: '', my_status_ind: 2 } },
    'Discharge Not Set: gray, barriers',
  ],
  ['unstable', { acuity_ind: 3 }, 'Acuity: Unstable'],
])('a patient %s', (_, row, shown) => {
  expect(draw(samplePatient(row)).text()).toContain(shown);
});

test('the lines of a reason for admission do not run into one', () => {
  const { item } = draw(samplePatient({ admit_ind: 1, one_liner: 'COPD, day 2&#13;&#10;4 L of oxygen' }));
  document.body.append(item.jqDom);
  onTestFinished(() => item.jqDom.remove());
  const reason = item.jqDom.querySelector('.k7r-dm-patient-list-item-one-liner');
  expect(reason?.textContent).toBe('COPD, day 2\n4 L of oxygen');
  expect(reason && getComputedStyle(reason).whiteSpaceCollapse).toBe('preserve-breaks');
});

test('tasks beyond the limit wait behind a control; ticks show, and stored text is read', async () => {
  const row = samplePatient({
    tasks: [
      { task_id: 1, descr: 'Ask &#34;why&#34;', overdue_ind: 1 },
      { task_id: 2, descr: 'Call' },
      { task_id: 3, descr: '<b>Weigh</b>' },
    ],
  });
  const { item, text } = draw(row);
  const ticked = () =>
    [...item.jqDom.querySelectorAll<HTMLInputElement>('[data-task-id]')].map(box => box.checked);
  expect(text()).toContain('Overdue Ask "why"CallShow all 3 tasks');
  expect(ticked()).toEqual([false, true]);
  item.toggleTasks();
  item.flush();
  expect(text()).toContain('<b>Weigh</b>Show fewer');
  expect(ticked()).toEqual([false, true, false]);
});

test('the control tells when a task behind it is overdue', () => {
  const tasks = [{}, {}, { complete_ind: 1, overdue_ind: 1 }, { upcoming_ind: 1 }];
  expect(draw(samplePatient({ tasks })).text()).toContain('Show all 4 tasksDue soon');
  expect(draw(samplePatient({ tasks: [...tasks, { overdue_ind: 1 }] })).text()).toContain('tasksOverdue');
});

test('completed tasks push no open one out of reach', () => {
  const tasks = [{ complete_ind: 1 }, { descr: 'Call' }, { descr: 'Weigh' }];
  expect(draw(samplePatient({ tasks })).text()).toContain('Show all 3 tasks');
  expect(draw(samplePatient({ tasks: tasks.slice(0, 2) })).text()).not.toContain('Show all');
});

test('a discharge date stands day first where the site writes dates so', () => {
  const row = samplePatient({ disch_plan: { disch_date_date: '05/06/2020', my_status_ind: 0 } });
  app.config = { const_date_format_us_ind: 0 };
  onTestFinished(() => {
    app.config = {};
  });
  expect(draw(row).text()).toContain('Discharge 06/05: blue, not cleared');
});

test('where tasks have no lines their number shows, with the most urgent bell', () => {
  const row = samplePatient({
    tasks: [{ complete_ind: 1 }, { upcoming_ind: 1 }, { overdue_ind: 1, upcoming_ind: 1 }],
  });
  expect(draw(row, { showsTasks: false }).text()).toContain('2 open tasksOverdue');
  expect(draw(samplePatient(), { showsTasks: false }).text()).not.toContain('open tasks');
});
