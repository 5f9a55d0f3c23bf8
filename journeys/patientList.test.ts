import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import type { ListView } from '../src/patientlist/views';
import { closePinQuestion, enterCredentials, registerSite } from './signingIn';
import { type App, atRest, checkPage, openApp, receiveLate, swipe } from './support';

interface Options {
  view?: ListView;
  /** Makes the hospital ready before the user comes. */
  prepare?: (hospital: App['hospital']) => void;
}

/** Signs in to a list that keeps its view whatever the time. */
async function openList({ view = 'Day', prepare }: Options = {}): Promise<App> {
  const app = await openApp({
    stored: { k7r_dm_options_menu_auto_toggle_day_night: 'false', k7r_pt_list_view_selected: view },
  });
  prepare?.(app.hospital);
  await registerSite(app.page);
  await enterCredentials(app.page);
  await closePinQuestion(app.page);
  return app;
}

const row = (page: Page, name: string, team = '') =>
  page.getByRole('listitem').filter({ hasText: name }).filter({ hasText: team });
const names = (page: Page) => page.locator('.k7r-dm-patient-name').allTextContents();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** Waits for a message at the top of the screen, and taps it away. */
async function told(page: Page, text: string): Promise<void> {
  await page.locator('.ui-toast').getByText(text).click();
}

/** In the menu of the row's actions. */
async function choose(page: Page, name: string, entry: string): Promise<void> {
  await row(page, name).first().getByRole('button', { name: 'Actions for' }).click();
  await button(page, entry).click();
}

async function search(page: Page, text: string): Promise<void> {
  await page.getByPlaceholder('Search patient list...').fill(text);
}

async function changeView(page: Page, view: ListView): Promise<void> {
  await button(page, /^View/).click();
  await button(page, `${view} View`).click();
}

test('a list that cannot be reached offers another try, and keeps the user signed in', async () => {
  let mend = () => {};
  let failTeams = () => {};
  const { page, hospital } = await openList({
    prepare: hospital => {
      mend = hospital.fail('/pt_list/get', { cut: true });
      failTeams = hospital.fail('/team/info/get', { cut: true, silent: true });
    },
  });
  await page.getByRole('heading', { name: 'Unable to load the Patient list.' }).waitFor();
  // The first failure is the one on screen; its dialog answers for the other.
  failTeams();
  await expect.poll(() => page.evaluate(() => window.daxelMobile?.listNetworkErrorDialogs.length)).toBe(2);
  await page.getByText('Check your connection and try again or log out.').waitFor();
  await button(page, 'Go back').click();
  await page.getByText('Unable to load the patient list').waitFor();
  await checkPage(page, 'patient-list-failed');
  mend();
  await button(page, 'Try Again').click();
  await row(page, 'ABERNALD').waitFor();
  expect(hospital.received('/team/info/get')).toHaveLength(2);
});

test('a refused list says so in its place; missing team information comes with the next try', async () => {
  let mendTeams = () => {};
  const { page, hospital } = await openList({
    prepare: hospital => {
      hospital.fail('/pt_list/get', { refused: 'Too many patients', times: 1 });
      mendTeams = hospital.fail('/team/info/get', { refused: 'No answer' });
    },
  });
  await page.getByRole('heading', { name: 'Unable to get information of the team' }).waitFor();
  mendTeams();
  await button(page, 'Try Again').click();
  await page.getByText('Selecting a smaller set of patients may be helpful').waitFor();
  await button(page, 'Try Again').click();
  await row(page, 'ABERNALD').waitFor();
  expect(hospital.received('/pt_list/get')).toHaveLength(2);
});

test('a slow answer for the teams chosen before does not replace the new patients', async () => {
  let answerFirst = () => {};
  const { page, hospital } = await openList({
    prepare: hospital => {
      answerFirst = hospital.fail('/pt_list/get', { silent: true, times: 1 });
    },
  });
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  const { prefs } = hospital.user(1001);
  prefs.nav_history = hospital.user(1003).prefs.nav_history;
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('SetTeamFilter'));
  await row(page, 'ALDERWYNN, ANA').waitFor();
  await receiveLate(page, '/pt_list/get', answerFirst);
  expect(await names(page)).toHaveLength(500);
  expect(await row(page, 'ABERNALD').count()).toBe(0);
});

test('ticks outlast search, order, filter and views, and Save completes exactly these tasks', async () => {
  const { page, hospital } = await openList({ view: 'Night' });
  const box = (name: string) => page.getByRole('checkbox', { name });
  await box('Wean oxygen').check();
  await row(page, 'BIRCHLEY', 'Medicine Gold').getByRole('checkbox', { name: 'Mark the edge' }).check();
  await checkPage(page, 'patient-list-night');

  await button(page, 'Search').click();
  await search(page, 'calderwick');
  await expect.poll(() => names(page)).toEqual(['CALDERWICK, IMOGEN', 'CALDERWICK, IMOGEN']);
  await button(page, 'Close search').click();
  await row(page, 'ABERNALD').waitFor();
  await button(page, /^Sort/).click();
  await page.getByRole('radio', { name: 'Location' }).check();
  await button(page, 'Descending').click();
  await changeView(page, 'Day');
  await changeView(page, 'Night');
  expect(await box('Wean oxygen').isChecked()).toBe(true);

  // What a colleague completes meanwhile stays completed.
  const tasks = () =>
    hospital.data.rows.find(it => it.patient_name.startsWith('ABERNALD'))?.handoff_fields[0]?.tasks ?? [];
  for (const task of tasks()) if (task.descr === 'Repeat chest film') task.complete_ind = 1;

  hospital.fail('/pt_data/task_list/update', { refused: 'Locked', times: 1, when: { team_id: 32 } });
  await button(page, 'Save Changes').click();
  await told(page, 'An error occurred. Your changes may not have been saved.');
  await expect.poll(() => row(page, 'ABERNALD').getByRole('checkbox').count()).toBe(1);
  await button(page, 'Save Changes').click();
  await told(page, 'All changes saved successfully.');
  await button(page, 'Save Changes').waitFor({ state: 'hidden' });

  const sent = hospital.received('/pt_data/task_list/update').sort((a, b) => a.team_id - b.team_id);
  expect(
    sent.map(({ team_id, tasks }) => [team_id, tasks.map(task => [task.descr, task.complete_ind])]),
  ).toEqual([
    [31, [['Wean oxygen, goal SpO2 &#61; 92%', 1]]],
    [32, [['Mark the edge of the redness', 1]]],
    [32, [['Mark the edge of the redness', 1]]],
  ]);
  expect(tasks().flatMap(task => (task.complete_ind === 0 ? task.descr : []))).toEqual([
    'Call daughter&#13;&#10;after 5 pm, home number',
  ]);
});

test('a removal that fails in part takes out the removed, and keeps the others selected', async () => {
  const { page, hospital } = await openList();
  await row(page, 'ABERNALD').waitFor();
  await swipe(page, row(page, 'ABERNALD').first(), 'right');
  for (const name of ['ABERNALD', 'GARROWBY', 'HADDARANI'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check();
  await page.getByText('3 Selected').waitFor();
  await checkPage(page, 'patient-list-selection');

  // What a search hides is no longer selected.
  await button(page, 'Search').click();
  await search(page, 'ar');
  await page.getByText('2 Selected').waitFor();
  await search(page, '');
  await row(page, 'ABERNALD').waitFor();

  const lift = hospital.fail('/pt_list/pt/remove', { refused: 'Locked', when: { person_id: 5108 } });
  await button(page, 'Remove').click();
  await page.getByRole('heading', { name: 'Do you want to remove these 2 patients ?' }).waitFor();
  await checkPage(page, 'remove-patients');
  await button(page, 'Remove').click();
  await page.getByRole('heading', { name: 'Failed to remove patients.' }).waitFor();
  await page.getByText('HADDARANI, YUSUF').last().waitFor();
  await button(page, 'OK').click();
  await row(page, 'GARROWBY').waitFor({ state: 'detached' });
  await page.getByText('1 Selected').waitFor();
  expect(await page.getByRole('checkbox', { name: 'Select HADDARANI' }).isChecked()).toBe(true);
  const asked = hospital.received('/pt_list/pt/remove').map(({ person_id }) => person_id);
  expect(asked.sort()).toEqual([5107, 5108]);

  lift();
  await button(page, 'Remove').click();
  await page.getByRole('heading', { name: 'Do you want to remove this patient ?' }).waitFor();
  await button(page, 'Remove').click();
  await row(page, 'HADDARANI').waitFor({ state: 'detached' });
  await button(page, 'Cancel').waitFor({ state: 'hidden' });
  await page.getByText('Select All').waitFor({ state: 'hidden' });
});

test('a sign-out that fails in part hands over the rest, and keeps the others selected', async () => {
  const { page, hospital } = await openList();
  await choose(page, 'ABERNALD', 'Select patients');
  for (const name of ['ABERNALD', 'GARROWBY', 'DELAVECHIA'])
    await page.getByRole('checkbox', { name: `Select ${name}` }).check();
  hospital.fail('/pt_list/pt/update_provider', { refused: 'Locked', when: { person_id: 5107 } });
  await page.evaluate(() => {
    const { mediator } = window.daxelMobile ?? {};
    const [role] = mediator?.broadcast('GetPatientList')?.[0]?.roles ?? [];
    if (role)
      mediator?.broadcast('HandoffSelectedPatients', [role, { person_id: 2005, full_name: 'Somebody' }]);
  });
  await page.getByRole('heading', { name: 'Failed to sign-out patients.' }).waitFor();
  await button(page, 'OK').click();
  await page.getByText('1 Selected').waitFor();
  expect(await page.getByRole('checkbox', { name: 'Select GARROWBY' }).isChecked()).toBe(true);

  const holder = (name: string) =>
    hospital.data.rows.find(it => it.patient_name.startsWith(name))?.roles[0]?.assign_parent_entity_id;
  expect([holder('ABERNALD'), holder('DELAVECHIA')]).toEqual([2005, 2005]);
  expect(holder('GARROWBY')).not.toBe(2005);
  // One for each sub-team.
  expect(hospital.received('/team/role/default_provider/update')).toHaveLength(2);
  await button(page, 'Cancel').click();
  await page.getByRole('checkbox', { name: 'Select GARROWBY' }).waitFor({ state: 'hidden' });
});

test('who was locked out while nine patients were removed reads which ones are still listed', async () => {
  const { page, hospital } = await openList();
  await choose(page, 'ABERNALD', 'Select patients');
  const boxes = page.getByRole('checkbox', { name: /^Select [A-Z]{3}/, disabled: false });
  for (let index = 0; index < 9; index++) await boxes.nth(index).check();
  await button(page, 'Remove').click();
  const answer = hospital.fail('/pt_list/pt/remove', { silent: true });
  await button(page, 'Remove').click();
  await expect.poll(() => hospital.received('/pt_list/pt/remove')).toHaveLength(5);
  await page.evaluate(() => window.daxelMobile?.lock());
  answer();
  await enterCredentials(page);
  await closePinQuestion(page);
  const lost = await page.getByRole('alert').filter({ hasText: 'Removal from a list' }).innerText();
  expect(lost.match(/[A-Z]+(?=, )/g)?.sort()).toEqual(['ABERNALD', 'BIRCHLEY', 'CALDERWICK']);
  expect(hospital.received('/pt_list/pt/remove')).toHaveLength(5);
});

test('with large text, too, a long name breaks at its hyphen alone, and is whole before its removal', async () => {
  const { page } = await openList();
  await page.evaluate(() => document.documentElement.style.setProperty('font-size', '200%'));
  const lines = (name: Locator) =>
    name.evaluate(element => {
      const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      const text = texts.nextNode() ?? element;
      const range = document.createRange();
      range.setStart(text, 0);
      range.setEnd(text, 'MONTGOMERSHIRE-'.length);
      return [...range.getClientRects()].filter(({ right }) => right <= innerWidth).length;
    });
  const name = page.locator('.ui-active').locator('b', { hasText: 'MONTGOMERSHIRE' });
  expect(await lines(name)).toBe(1);
  await choose(page, 'MONTGOMERSHIRE', 'Remove patient');
  await page.getByRole('heading', { name: 'Do you want to remove this patient ?' }).waitFor();
  expect(await lines(name)).toBe(1);
  await button(page, 'Cancel').click();
  await name.click();
  const heading = page.getByRole('heading', { name: 'MONTGOMERSHIRE', level: 2 });
  await heading.waitFor();
  await atRest(page); // until then the chart is still sliding in
  expect(await lines(heading)).toBe(1);
});

test('patients of a secured team are removed by its members alone', async () => {
  const { page, hospital } = await openList({
    prepare: hospital => {
      const team = hospital.data.teams.find(it => it.code === 31);
      if (team) Object.assign(team, { closed: 'list', members: new Set() });
    },
  });
  await choose(page, 'ABERNALD', 'Remove patient');
  await told(page, 'You are not a member of the team(s): Medicine - Medicine Blue');
  await choose(page, 'LARKHURST', 'Remove patient');
  await page.getByRole('heading', { name: 'Do you want to remove this patient ?' }).waitFor();
  await button(page, 'Remove').click();
  await row(page, 'LARKHURST').waitFor({ state: 'detached' });
  expect(hospital.received('/pt_list/pt/remove')).toHaveLength(1);
});

test('a row opens its handoff page, unless its buttons are out, its team is closed or ticks wait', async () => {
  const { page } = await openList({ view: 'Night' });
  const opened = page.getByRole('heading', { name: 'Handoff' });
  await swipe(page, row(page, 'BIRCHLEY').first(), 'left');
  await checkPage(page, 'patient-list-row-actions');
  await row(page, 'ABERNALD').getByText('ABERNALD').click();
  await button(page, 'DC Plan, BIRCHLEY, TOMAS, Medicine Blue').waitFor({ state: 'hidden' });
  expect(await opened.count()).toBe(0);

  await row(page, 'ABERNALD').getByText('ABERNALD').click();
  await opened.waitFor();
  expect(page.url()).toMatch(
    /#handoff-data\?person_id=5101&encntr_id=6101&service_cd=21&team_id=31&sub_team_id=&page_id=831$/,
  );
  await button(page, 'Back').click();

  await row(page, 'PENNYWICK').getByText('PENNYWICK').click();
  await told(page, 'You are not a member of the team: Surgery - Trauma');
  await page.getByRole('checkbox', { name: 'Wean oxygen' }).check();
  await row(page, 'ABERNALD').getByText('ABERNALD').click();
  await told(page, 'There are pending Changes.');
  await choose(page, 'BIRCHLEY', 'Open Task List');
  await told(page, 'There are pending Changes.');
  await button(page, 'Discard').click();
  expect(await page.getByRole('checkbox', { name: 'Wean oxygen' }).isChecked()).toBe(false);
  await choose(page, 'BIRCHLEY', 'Open Task List');
  await page.getByRole('heading', { name: 'Task List' }).waitFor();
});
