import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp, receiveLate } from './support';

async function openTaskList(viewport?: { width: number; height: number }) {
  const app = await openApp({ viewport, stored: { k7r_pt_list_view_selected: 'Task List' } });
  await signIn(app.page);
  const tasks = app.page.getByRole('list', { name: 'Tasks' }).getByRole('listitem');
  await tasks.first().waitFor();
  const row = (text: string) => tasks.filter({ hasText: text }).first();
  return { ...app, tasks, row, box: (text: string) => row(text).getByRole('checkbox') };
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function search(page: Page, text: string): Promise<void> {
  await button(page, 'Search').click();
  await page.getByRole('searchbox', { name: 'Search task list' }).fill(text);
}

async function showView(page: Page, view: string): Promise<void> {
  await button(page, /^View/).click();
  await button(page, view).click();
}

test('ticks outlast search, sort and filter, and Save sends exactly them', async () => {
  const { page, hospital, tasks, box, row } = await openTaskList();
  const all = await tasks.count();
  await page.getByRole('navigation').getByText(`Tasks (${all})`).waitFor();
  const names = await tasks
    .getByRole('checkbox')
    .evaluateAll(boxes => boxes.map(({ ariaLabel }) => ariaLabel));
  expect(new Set(names).size).toBe(all); // also those of a patient on two teams
  await box('Troponin trend').check();
  await box('Daily weight').check();
  await box('Daily weight').uncheck();
  await checkPage(page, 'task-list');

  await search(page, 'oxygen');
  await expect.poll(() => tasks.count()).toBe(2);
  await box('Walk test without oxygen').check();
  await page.getByRole('searchbox').fill('nobody does this');
  await page.getByText(`Tasks hidden by your search or filter: ${all}`).waitFor();
  await button(page, 'Close search').click();
  await expect.poll(() => tasks.count()).toBe(all);

  await button(page, /^Sort/).click();
  await page.getByRole('radio', { name: 'Description' }).check();
  await button(page, 'Descending').click();
  await expect.poll(() => tasks.first().innerText()).toContain('Withdrawal score');
  await button(page, 'Filter: All').click();
  await expect.poll(() => tasks.filter({ hasText: 'Troponin trend' }).count()).toBe(0);
  expect(await box('Walk test without oxygen').isChecked()).toBe(true);

  await button(page, 'Save').click();
  await row('Walk test without oxygen').waitFor({ state: 'detached' });
  const sent = hospital.received('/pt_data/task_list/update').flatMap(request => request.tasks);
  expect(sent.map(task => [task.descr, task.complete_ind]).sort()).toEqual([
    ['Troponin trend', 1],
    ['Walk test without oxygen', 1],
  ]);
});

test('all views show the same ticks, and none a task that was completed here', async () => {
  const { page, box, row } = await openTaskList();
  await box('Troponin trend').check();
  await showView(page, 'Night View');
  const task = page.getByRole('checkbox', { name: 'Troponin trend' });
  await expect.poll(() => task.isChecked()).toBe(true);
  await button(page, 'Save Changes').waitFor();

  await showView(page, 'Task List View');
  await button(page, 'Save').click();
  await row('Troponin trend').waitFor({ state: 'detached' });
  await showView(page, 'Night View');
  await page.getByRole('checkbox', { name: 'Repeat chest film' }).waitFor();
  expect(await task.count()).toBe(0);
  await button(page, /^Pt List/).waitFor();
});

test('an order chosen while the saved tasks are read again holds for the new ones', async () => {
  const { page, hospital, tasks, box, row } = await openTaskList();
  const store = hospital.fail('/pt_data/task_list/update', { silent: true });
  await box('Troponin trend').check();
  await button(page, 'Save').click();
  await expect.poll(() => hospital.received('/pt_data/task_list/update')).toHaveLength(1);
  const answer = hospital.fail('/pt_data/task_list/get', { silent: true });
  store();
  await expect.poll(() => box('Troponin trend').isDisabled()).toBe(true);
  await button(page, /^Sort/).click();
  await page.getByRole('radio', { name: 'Description' }).check();
  answer();
  await row('Troponin trend').waitFor({ state: 'detached' });
  await button(page, 'Descending').click();
  await expect.poll(() => tasks.first().innerText()).toContain('Withdrawal score');
});

test('a filter chosen while the list loads holds for the tasks that come', async () => {
  const { page, hospital, row } = await openTaskList();
  const answer = hospital.fail('/pt_list/get', { silent: true });
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await button(page, 'Filter: All').click();
  await button(page, 'Filter: Day').waitFor();
  await receiveLate(page, '/pt_list/get', answer);
  await page.getByText('Loading the patients again').waitFor({ state: 'detached' });
  await row('Daily weight').waitFor();
  expect(await row('Troponin trend').count()).toBe(0);
});

test('when a part of the tasks cannot be saved, exactly that part stays ticked', async () => {
  const { page, hospital, box, row } = await openTaskList();
  const takemori = hospital.data.rows.find(({ patient_name }) => patient_name.startsWith('TAKEMORI'));
  const lift = hospital.fail('/pt_data/task_list/update', {
    refused: 'Locked',
    when: { person_id: takemori?.person_id },
  });
  await box('Troponin trend').check();
  await box('Steroid taper').check();
  await button(page, 'Save').click();
  await page.getByText('Your changes may not have been saved').waitFor();
  await row('Steroid taper').waitFor({ state: 'detached' });
  expect(await box('Troponin trend').isChecked()).toBe(true);

  lift();
  await button(page, 'Save').click();
  await row('Troponin trend').waitFor({ state: 'detached' });

  await box('Daily weight').check();
  await button(page, 'Cancel').click();
  expect(await box('Daily weight').isChecked()).toBe(false);
  expect(hospital.received('/pt_data/task_list/update')).toHaveLength(3);
});

test('a follow-up that cannot be ended stands again; one that can is gone from all views', async () => {
  const { page, hospital, tasks, box } = await openTaskList();
  const followups = tasks.filter({ hasText: 'Overnight Follow-up' });
  const before = await followups.count();
  const lift = hospital.fail('/pt_data/input/update', { status: 500 });
  await box('Overnight Follow-up').click();
  const told = page.getByRole('alert').filter({ hasText: 'Failed to update Overnight Followup.' });
  const whose = await followups.first().locator('b').innerText();
  await told.getByText(whose).waitFor();
  expect(await box('Overnight Follow-up').isChecked()).toBe(false);

  lift();
  const slow = followups.filter({ hasText: 'DELAVECHIA' });
  const answer = hospital.fail('/pt_data/input/update', { silent: true, lost: true, times: 1 });
  await slow.getByRole('checkbox').click();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(2);
  expect(await told.count(), "another patient's try takes no message away").toBe(1);
  hospital.fail('/pt_data/input/update', { lost: true, times: 1 });
  await followups.filter({ hasText: 'ABERNALD' }).getByRole('checkbox').click();
  expect(await told.count()).toBe(0);
  await expect.poll(() => followups.count()).toBe(before - 1);
  await slow.getByText('Saving').waitFor();
  answer();
  await slow.waitFor({ state: 'detached' });
  const [update] = hospital.received('/pt_data/input/update').slice(-1);
  expect(update?.elements).toMatchObject([{ element_type: 'CHECKBOX', values: { value: '' } }]);
});

test('who is no longer followed up leaves no other patient under the finger', async () => {
  const { page, hospital, tasks } = await openTaskList();
  const followups = tasks.filter({ hasText: 'Overnight Follow-up' });
  const answer = hospital.fail('/pt_data/input/update', { silent: true });
  await followups.first().getByRole('checkbox').click();
  const next = await followups.nth(1).getByRole('checkbox').boundingBox();
  const before = await followups.count();
  if (!next) throw new Error('Only one is followed up');
  answer();
  await page.waitForFunction(
    count => document.querySelectorAll('.k7r-dm-patient-list-follow-up-icon').length < count,
    before,
  );
  await page.touchscreen.tap(next.x + next.width / 2, next.y + next.height / 2);
  await page.waitForTimeout(500);
  expect(await tasks.getByRole('checkbox', { checked: true }).count()).toBe(0);
  expect(hospital.received('/pt_data/input/update')).toHaveLength(1);
  await followups.first().getByRole('checkbox').click();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(2);
});

test('a task leads to its patient, and the search is still there on the way back', async () => {
  const { page, tasks, row } = await openTaskList({ width: 844, height: 390 });
  await search(page, 'troponin');
  await expect.poll(() => tasks.count()).toBe(1);
  await row('Troponin trend').getByRole('button').click();
  await page.getByRole('heading', { name: 'Handoff' }).waitFor();
  expect(page.url()).toContain('#handoff-data?person_id=');
  await button(page, 'Back').click();
  await row('Troponin trend').waitFor();
  expect(await page.getByRole('searchbox').inputValue()).toBe('troponin');
  expect(await tasks.count()).toBe(1);
});
