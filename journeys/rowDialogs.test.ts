import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

async function openAction(page: Page, patient: string, action: string): Promise<void> {
  await page
    .getByRole('button', { name: `Actions for ${patient}` })
    .first()
    .click();
  await page.getByRole('button', { name: action }).click();
}

const shown = (page: Page) => page.locator('.ui-active');

async function openList() {
  const app = await openApp();
  await signIn(app.page);
  const row = app.page.locator('.k7r-jq-dm-patient-list-item').filter({ hasText: 'ABERNALD' });
  await row.waitFor();
  return { ...app, row };
}

test('acuity is set from a row, and the list shows it at once', async () => {
  const { page, hospital, row } = await openList();

  const answer = hospital.fail('/pt_data/demographics/get', { status: 503 });
  await openAction(page, 'ABERNALD, ROSALIND', 'Set Acuity');
  await page.locator('h1:focus', { hasText: 'Set Acuity ABERNALD, ROSALIND' }).waitFor();
  const banner = shown(page).getByRole('button', { name: 'ABERNALD, ROSALIND Unable to load patient data' });
  await banner.waitFor();
  answer();
  await banner.click();
  await shown(page).getByLabel('Acuity', { exact: true }).selectOption('Unstable');
  await shown(page).getByLabel('Comments:').fill('Needs <b>two</b> people');
  await checkPage(page, 'acuity-dialog');
  const lift = hospital.fail('/pt_data/input/update', { cut: true });
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Your changes may not have been saved').waitFor();
  lift();
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('All changes saved successfully.').waitFor();
  await shown(page).getByRole('button', { name: 'Close' }).click();
  await row.getByLabel('Unstable').or(row.getByText('Unstable')).waitFor();
});

test('who follows a notification out of the dialog sees only the other patient, and reads in the list what is lost', async () => {
  const { page } = await openList();
  await openAction(page, 'ABERNALD, ROSALIND', 'Set Acuity');
  const acuity = page.getByLabel('Acuity', { exact: true });
  await acuity.selectOption('Unstable');
  await page.evaluate(() => window.daxelMobile?.routeStart.open('conversation/601'));
  await shown(page).getByRole('textbox', { name: 'Message' }).waitFor();
  expect(await acuity.isVisible()).toBe(false);
  await shown(page).getByRole('button', { name: 'Back' }).click();
  await shown(page).getByRole('button', { name: 'Pt List' }).click();
  await page.getByText('You left "Set Acuity" before it was saved.').waitFor();
});

test('tasks and the discharge plan are changed from a row', async () => {
  const { page, hospital, row } = await openList();
  await openAction(page, 'ABERNALD, ROSALIND', 'Task List');
  await shown(page).getByPlaceholder(/add/i).fill('Ring the ward');
  await checkPage(page, 'tasks-dialog');
  await shown(page).getByRole('button', { name: 'Close' }).click();
  const told = page.getByRole('alert').filter({ hasText: 'You left "Task List" before it was saved.' });
  await told.getByText('ABERNALD, ROSALIND').waitFor();

  const answer = hospital.fail('/data_page/config/get', { silent: true });
  await openAction(page, 'ABERNALD, ROSALIND', 'DC Plan');
  await shown(page).getByRole('heading', { name: 'ABERNALD, ROSALIND' }).waitFor();
  answer();
  await shown(page).getByText('Barriers').first().click();
  await checkPage(page, 'discharge-dialog');
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Changes saved successfully.').waitFor();
  await row.waitFor();
  expect(await page.getByText('You left').count()).toBe(0);
  expect(hospital.received('/pt_data/disch_plan/update')).toMatchObject([
    { service: [{ service_cd: 21, value: '3' }] },
  ]);
});

test('who is not on the team can say that a patient may go home, as far as the hospital lets them', async () => {
  const { page, hospital } = await openApp();
  for (const team of hospital.data.teams) team.members.clear();
  await signIn(page);
  await openAction(page, 'ABERNALD, ROSALIND', 'DC Plan');
  await shown(page).getByText('Barriers').first().click();
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Changes saved successfully.').waitFor();
});

test('what a colleague has made of a task comes into sight before it is written over', async () => {
  const { page, hospital } = await openList();
  const lists = hospital.data.rows.flatMap(({ handoff_fields }) => handoff_fields);
  for (const { tasks } of lists)
    for (let id = 1; id < 13; id++) if (tasks[0]) tasks.push({ ...tasks[0], task_id: 90_000 + id });
  await openAction(page, 'ABERNALD, ROSALIND', 'Task List');
  await shown(page).locator('li textarea').first().fill('Oxygen off');
  for (const task of lists.flatMap(({ tasks }) => tasks)) task.descr = `KEEP THE OXYGEN ${task.task_id}`;
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Somebody else has changed this meanwhile.').waitFor();
  const theirs = shown(page).locator('.k7r-dm-unseen').getByText('KEEP THE OXYGEN');
  const isInSight = (element: Element) => {
    const { left, top, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(left + 8, top + height / 2));
  };
  await expect.poll(() => theirs.evaluate(isInSight)).toBe(true);
});

test.each([
  [
    { refused: 'Not on this team' },
    /^Failed to load the discharge-plan\. The patient is not assigned to this team\. Error/,
  ],
  [{ cut: true }, /^Failed to load the discharge-plan\. Error/],
] as const)(
  'a discharge plan without a layout leads back to the list, and only an answer speaks of the team: %j',
  async (failure, told) => {
    const { page, hospital } = await openList();
    hospital.fail('/data_page/config/get', failure);
    await openAction(page, 'ABERNALD, ROSALIND', 'DC Plan');
    await page.getByText(told).waitFor();
    await shown(page).getByRole('heading', { name: 'Patients' }).waitFor();
  },
);

test('a part that fails to load can be loaded again, and what was not saved is told when the dialog has been left', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  let lift = hospital.fail('/pt_data/disch_plan/get', { status: 503 });
  await openAction(page, 'ABERNALD, ROSALIND', 'DC Plan');
  const failure = shown(page).getByRole('button', { name: 'Unable to load some patient data' });
  await failure.waitFor();
  await checkPage(page, 'discharge-dialog-failed');
  lift();
  await failure.click();
  await shown(page).getByText('Barriers').first().click();

  lift = hospital.fail('/pt_data/disch_plan/update', { silent: true, status: 503 });
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await expect.poll(() => hospital.received('/pt_data/disch_plan/update')).toHaveLength(1);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await shown(page).getByRole('button', { name: 'Actions for ABERNALD, ROSALIND' }).first().waitFor();
  lift();
  const told = page.getByRole('alert').filter({ hasText: 'Your changes may not have been saved.' });
  await told.getByText('ABERNALD, ROSALIND').waitFor();
});
