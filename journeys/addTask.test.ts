import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { ListView } from '../src/patientlist/views';
import { signIn } from './signingIn';
import { checkPage, openApp, receiveLate } from './support';

async function openList(view: ListView = 'Night') {
  const app = await openApp({
    stored: { k7r_dm_options_menu_auto_toggle_day_night: 'false', k7r_pt_list_view_selected: view },
  });
  await signIn(app.page);
  return app;
}

const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name }).first();
const button = (page: Page, name: string | RegExp) =>
  page.locator('.ui-active').getByRole('button', { name, exact: true });

async function openNewTask(page: Page, name: string): Promise<void> {
  await row(page, name).getByRole('button', { name: 'Actions for' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Add Task' }).click();
}

async function choose(page: Page, list: string, entry: string | RegExp): Promise<void> {
  await page.locator('.ui-active').getByRole('button', { name: list }).click();
  await page.getByRole('option', { name: entry }).click();
}

test('a new task stands in the list at once, and says what was typed', async () => {
  const { page, hospital } = await openList();
  await openNewTask(page, 'ABERNALD');
  await button(page, /^Service: Main Campus - Medicine/).waitFor();
  expect(await button(page, 'Add Task').isDisabled()).toBe(true);
  await page.getByLabel('Description:').fill('Goal "SpO2" = 92%, ask O\'Brien');
  await choose(page, 'Due date:', /^In a week/);
  await button(page, 'Day or night').click();
  await button(page, 'Day').click();
  await checkPage(page, 'add-task');
  await button(page, 'Add Task').click();
  await page.getByText('New task added successfully.').waitFor();
  await row(page, 'ABERNALD').getByRole('checkbox', { name: 'Goal "SpO2" = 92%, ask O\'Brien' }).waitFor();
  const [request] = hospital.received('/pt_data/task_list/update');
  expect(request).toMatchObject({
    person_id: 5101,
    encntr_id: 6101,
    service_cd: 21,
    team_id: 0,
    storage_level: 'SERVICE',
    data_patient_id: 40_000,
    tasks: [
      {
        task_id: 0,
        descr: 'Goal &#34;SpO2&#34; &#61; 92%, ask O&#39;Brien',
        day_night_ind: 1,
        complete_ind: 0,
      },
    ],
  });
  expect(request?.tasks[0]?.due_date).toMatch(/^\d\d-[A-Z][a-z]{2}-\d{4} 08:00:00$/);
});

/** On the user's own list. */
async function pick(page: Page, name: string): Promise<void> {
  await button(page, 'Select patient').click();
  await page.getByText('Who is this conversation about?').waitFor();
  await page.getByRole('button', { name: 'BIRCHLEY, TOMAS' }).getByText('Medicine Gold').waitFor();
  await page.locator('.ui-active').getByRole('button', { name }).first().click();
  await button(page, `Remove ${name}`).waitFor();
}

test('nothing of one patient reaches the task of the next, whatever order the answers come in', async () => {
  const { page, hospital } = await openList();
  await openNewTask(page, 'CALDERWICK');
  await page.getByLabel('Description:').fill('Call the family');
  await choose(page, 'Service:', /Cardiology/);
  expect(await button(page, 'Add Task').isDisabled()).toBe(false);
  await button(page, 'Remove CALDERWICK, IMOGEN').press('Enter');
  await page.getByText('Please select a patient.').waitFor();
  expect(await button(page, 'Select patient').evaluate(it => it === document.activeElement)).toBe(true);
  expect(await button(page, 'Add Task').isDisabled()).toBe(true);

  const answer = hospital.fail('/encounter/info/get', { silent: true, times: 1 });
  await pick(page, 'ELVERSON, GRETE');
  await button(page, 'Remove ELVERSON, GRETE').click();
  await pick(page, 'ABERNALD, ROSALIND');
  await button(page, /^Service: Main Campus - Medicine/).waitFor();
  await receiveLate(page, '/encounter/info/get', answer);
  await button(page, 'Remove ABERNALD, ROSALIND').waitFor();
  await page.getByText(/^4400100\s+4E$/).waitFor(); // she may have a namesake
  await button(page, 'Add Task').click();
  await page.getByText('New task added successfully.').waitFor();
  expect(hospital.received('/pt_data/task_list/update')).toMatchObject([
    { person_id: 5101, encntr_id: 6101, service_cd: 21, data_patient_id: 40_000 },
  ]);
});

test('a page that cannot load leads back or tries again; a task that is not stored stays', async () => {
  const { page, hospital } = await openList();
  hospital.fail('/team/coverage/get', { cut: true, times: 2 });
  await openNewTask(page, 'ABERNALD');
  await page.getByText("Unable to load the patient's services.").waitFor();
  await button(page, 'Go back').click();
  await openNewTask(page, 'ABERNALD');
  const lift = hospital.fail('/pt_data/task_list/get', { refused: 'Locked' });
  await button(page, 'Try Again').click();
  await page.getByLabel('Description:').fill('Call the family');
  await button(page, 'Add Task').click();
  await page.getByText('Your changes may not have been saved').click();
  expect(hospital.received('/pt_data/task_list/update')).toEqual([]);
  expect(await page.getByLabel('Description:').inputValue()).toBe('Call the family');
  lift();

  const answer = hospital.fail('/pt_data/task_list/update', { refused: 'Locked', silent: true });
  await button(page, 'Add Task').click();
  await expect.poll(() => hospital.received('/pt_data/task_list/update')).toHaveLength(1);
  // Who goes on without waiting can't store the task a second time.
  await page.evaluate(() => window.daxelMobile?.hideLoad());
  expect(await button(page, 'Add Task').isDisabled()).toBe(true);
  await page.evaluate(() => window.daxelMobile?.goBack());
  await row(page, 'ABERNALD').waitFor();
  answer();
  await page.getByText('New task for ABERNALD, ROSALIND: Call the family').waitFor();
});

test('a task that was typed and not added is told when its page is left, but not after Cancel', async () => {
  const { page } = await openList();
  const told = page.getByText(/You left the task/);
  for (const way of ['Cancel', 'Back']) {
    await openNewTask(page, 'ABERNALD');
    await page.getByLabel('Description:').fill('Call the family');
    expect(await told.count()).toBe(0);
    await button(page, way).click();
    await row(page, 'ABERNALD').waitFor();
  }
  await told.getByText('"Call the family"').waitFor();
});

test('another date than those of the list is shown, and stored, only once it has been chosen', async () => {
  const { page, hospital } = await openList();
  await openNewTask(page, 'ABERNALD');
  await page.getByLabel('Description:').fill('= '.repeat(60));
  await page.getByText('Too long.').waitFor();
  expect(await button(page, 'Add Task').isDisabled()).toBe(true);
  await page.getByLabel('Description:').fill('Clinic');
  await choose(page, 'Due date:', 'Other...');
  await page.getByText('(not chosen yet)').waitFor();
  await checkPage(page, 'add-task-date');
  const date = page.getByRole('textbox', { name: 'Due date:' });
  await date.fill('2001-03-05');
  await page.getByText('Please choose a date within a year from today.').waitFor();
  const soon = new Date(Date.now() + 40 * 24 * 3600 * 1000).toISOString().slice(0, 10);
  const [year, month, day] = soon.split('-');
  await date.fill(soon);
  await page.getByLabel('Description:').focus();
  await button(page, new RegExp(`^Due date: ${month}-${day}-${year}`)).waitFor();
  await button(page, 'Add Task').click();
  await page.getByText('New task added successfully.').waitFor();
  const [request] = hospital.received('/pt_data/task_list/update');
  expect(request?.tasks[0]?.due_date).toMatch(new RegExp(`^${day}-\\w{3}-${year} 00:00:00$`));
});
