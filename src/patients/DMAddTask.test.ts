import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ask } from '../app/requests/ask';
import { signedInApp } from '../testing/signedInApp';
import { type AddTaskOptions, DMAddTask, type NewTask } from './DMAddTask';

const today = dayjs();
const nextWeek = today.add(7, 'day');

test.each<[string, NewTask, AddTaskOptions, shown: string, saved: object]>([
  [
    'a spoken time that the site offers, also when it has passed today',
    { task_desc: 'Call', task_due_date: today.format('YYYY-MM-DD'), task_due_time: '12:00:00' },
    { task_team: '34' },
    'Noon (12:00)',
    { descr: 'Call', due_date: today.format('DD-MMM-YYYY 12:00:00'), day_night_ind: 0 },
  ],
  [
    'what a reminder proposes',
    { task_desc: 'Call' },
    { task_team: 34, task_desc: 'F/U 1', task_date: nextWeek.format('MM-DD-YYYY'), task_day_night: '2' },
    nextWeek.format('MM-DD-YYYY'),
    { descr: 'F/U 1', due_date: nextWeek.format('DD-MMM-YYYY 00:00:00'), day_night_ind: 2 },
  ],
])('%s is chosen from the start', async (_, data, options, shown, saved) => {
  const { app, hospital } = await signedInApp();
  app.config = await ask(app, '/config/get', {});
  const task = new DMAddTask(app, { encntr_id: 6103, ...data }, options); // with two services to choose from
  app.openPage(document.createElement('div'));
  app.openPage(task.render(), null, true);
  await task.whenReady();
  await expect.poll(() => task.jqDom.textContent).toContain(shown);
  expect(task.jqDom.textContent).toContain('Cardiology');
  task.jqDom.querySelector<HTMLButtonElement>('[data-action="save"]')?.click();
  await expect
    .poll(() => hospital.received('/pt_data/task_list/update'))
    .toMatchObject([{ service_cd: 23, tasks: [saved] }]);
});

/** A new task is to be due on a day that the list does not offer. */
async function askForOtherDay(): Promise<DMAddTask> {
  const { app } = await signedInApp();
  const task = new DMAddTask(app, { encntr_id: 6103, task_desc: 'Call' });
  app.openPage(task.render(), null, true);
  await task.whenReady();
  await page.getByRole('button', { name: /^Due date:/ }).click();
  await page.getByText('Other...').click();
  return task;
}

test('a day that the list does not offer can be today, where the date picker begins', async () => {
  await askForOtherDay();
  await page.getByRole('textbox', { name: 'Due date:' }).click();
  const pick = async () => {
    await userEvent.keyboard('{Enter}');
    return page.getByText('(not chosen yet)').query();
  };
  await expect.poll(pick).toBeNull();
});

test('a due date can be typed: its year is judged once it is there', async () => {
  const task = await askForOtherDay();
  const day = dayjs().add(3, 'day');
  await userEvent.keyboard(day.format('MMDDYYYY'));
  expect(task._data.due_date).toBe(day.format('MM-DD-YYYY 00:00:00'));
  await expect.element(page.getByText('Please choose a date')).not.toBeInTheDocument();
});

test('a task whose answer was lost is looked for, and not stored twice', async () => {
  const { app, hospital } = await signedInApp();
  app.config = await ask(app, '/config/get', {});
  const task = new DMAddTask(app, { encntr_id: 6103, task_desc: 'Call = 1' }, { task_team: 34 });
  app.openPage(document.createElement('div'));
  app.openPage(task.render(), null, true);
  await task.whenReady();
  const save = () => task.jqDom.querySelector<HTMLButtonElement>('[data-action="save"]')?.click();
  const sent = () => hospital.received('/pt_data/task_list/update');

  await hospital.fail('/pt_data/task_list/update', { lost: true });
  const offline = await hospital.fail('/pt_data/task_list/get', { cut: true });
  save();
  await expect.element(page.getByText('Your changes may not have been saved.')).toBeVisible();
  expect(task.jqDom.querySelector('main')?.inert).toBe(false);
  await offline();
  save();
  expect(page.getByText('Your changes may not have been saved.').elements()).toEqual([]);
  await expect.element(page.getByText('New task added successfully.')).toBeVisible();
  expect(await sent()).toHaveLength(1);
});

test('who can not add a task, as the patient is on no team, reads so', async () => {
  const { app, hospital } = await signedInApp();
  const nobody = {
    status: 200,
    body: { status: 'OK', data: { k7r_data_out: { patient_name: '', teams: [] } } },
  };
  const lift = await hospital.fail('/team/coverage/get', nobody);
  const task = new DMAddTask(app, { encntr_id: 6103, task_desc: 'Call' });
  app.openPage(task.render(), null, true);
  const reason = page.getByText('This patient is on no team.');
  await expect.element(reason).toBeVisible();
  await lift();
  await task._addRegarding(6101, 'ABERNALD, ROSALIND');
  await expect.element(reason).not.toBeInTheDocument();
});

test('who waits for the page reads what it is for', async () => {
  const { app, hospital } = await signedInApp();
  await hospital.fail('/encounter/info/get', { silent: true });
  app.openPage(document.createElement('div'));
  app.openPage(new DMAddTask(app, { encntr_id: 6103 }).render(), null, true);
  await expect.element(page.getByRole('heading', { name: 'Create a New Task' })).toBeVisible();
});
