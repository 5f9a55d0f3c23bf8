import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, atRest, checkPage, openApp } from './support';

const bypass = 'k7r_dm_bypass_team_config_open_quickview_inbox';
const unasked = 'k7r_dm_bypass_team_open_quickview_confirm_popup_dont_show_again';

const button = (page: Page, name: string | RegExp) =>
  page.locator('.ui-active').getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

async function openList(options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page);
  await app.page.locator('.k7r-jq-dm-patient-list-item').first().waitFor();
  return app;
}

/** What a row of the inbox does, which only knows the encounter. Those rows are still to come. */
async function openChart({ page, hospital }: App, name: string, visit: object = { disch_dt_tm: '' }) {
  const encounter = hospital.data.encounters.find(({ full_name }) => full_name.startsWith(name));
  await page.evaluate(
    data => {
      const { start } = Reflect.get(window, 'DAXEL');
      const Opener = start.screenClass('DMOpenHandoffUtility');
      void new Opener(window.daxelMobile, data).openHandoffPage();
    },
    { encntr_id: encounter?.encntr_id, ...visit },
  );
}

/** Which chart is on screen, by its address. */
async function shownChart(page: Page) {
  await page.waitForURL(/#handoff-data/);
  await atRest(page);
  const query = new URLSearchParams(new URL(page.url()).hash.split('?')[1]);
  return { team: query.get('team_id'), subTeam: query.get('sub_team_id'), page: query.get('page_id') };
}

/** From the chart there is one step back to where it was asked for. */
async function goBackToList(page: Page): Promise<void> {
  await button(page, 'Back').click();
  await button(page, 'Add Pt').waitFor();
}

test('a patient of one team has their chart at once, one of several as the team that is chosen', async () => {
  const app = await openList();
  const { page, hospital } = app;
  await openChart(app, 'ABERNALD');
  expect(await shownChart(page)).toEqual({ team: '31', subTeam: '31', page: '731' });
  await goBackToList(page);

  await openChart(app, 'RAMACHANDEL');
  await heading(page, 'Select a Team').waitFor();
  await checkPage(page, 'select-team');
  // When the team can't be asked for, the choice is still there.
  const lift = hospital.fail('/team/info/get', { status: 503 });
  await button(page, 'Medicine Gold').click();
  await page.getByText('Failed to get Page ID.').waitFor();
  lift();
  await button(page, 'Medicine Gold').click();
  expect(await shownChart(page)).toMatchObject({ team: '32' });
  await goBackToList(page);

  // Who goes on without waiting gets the chart of the team that was chosen last.
  await openChart(app, 'RAMACHANDEL');
  const answer = hospital.fail('/team/info/get', { silent: true });
  await button(page, 'Medicine Gold').click();
  await page.evaluate(() => window.daxelMobile?.hideLoad());
  await button(page, 'Medicine Blue').click();
  answer();
  expect(await shownChart(page)).toMatchObject({ team: '31' });
  await goBackToList(page);

  // A team outside the user's list can keep its charts to its members.
  await openChart(app, 'PENNYWICK');
  await page.getByText('You are not a member of the team: Surgery - Trauma').waitFor();
  expect(await button(page, 'Add Pt').isVisible()).toBe(true);

  // Of who may have been discharged there is a chart without a team.
  await openChart(app, 'RAMACHANDEL', {});
  expect(await shownChart(page)).toEqual({ team: '0', subTeam: '0', page: '0' });
});

test('a chart that is open already comes back as it was left, and loads the rest again', async () => {
  const app = await openList();
  const { page, hospital } = app;
  const shown = page.locator('.ui-active');
  const openFields = async () => {
    await shown.getByRole('button', { name: 'Select a section' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  };
  await openChart(app, 'ABERNALD');
  await shownChart(page);
  await openFields();
  await shown.getByLabel('Code Word').fill('Heron');
  await openChart(app, 'GARROWBY');
  await shown.locator('header h2').getByText('GARROWBY').waitFor();
  await openFields();
  await shown.getByLabel('Code Word').fill('Egret');

  const loads = () => hospital.received('/pt_data/demographics/get').length;
  const before = loads();
  await openChart(app, 'ABERNALD');
  await shown.locator('header h2').getByText('ABERNALD').waitFor();
  expect(await shown.getByLabel('Code Word').inputValue()).toBe('Heron');
  await expect.poll(loads).toBeGreaterThan(before);
  await button(page, 'Back').click(); // to what it opens with
  await button(page, 'Back').click();
  await shown.locator('header h2').getByText('GARROWBY').waitFor();
  expect(await shown.getByLabel('Code Word').inputValue()).toBe('Egret');
  await button(page, 'Back').click();
  await goBackToList(page);
});

test('the choice of a team can be passed by, once or from now on', async () => {
  const app = await openList();
  const { page } = app;
  await openChart(app, 'RAMACHANDEL');
  await button(page, 'Bypass Team Selection').click();
  const popup = page.getByRole('dialog', { name: /^Are you sure you want to open/ });
  await checkPage(page, 'bypass-team');
  await popup.getByRole('button', { name: 'Cancel' }).click();
  await popup.waitFor({ state: 'detached' });
  await button(page, 'Bypass Team Selection').click();
  await popup.getByLabel("Don't show this warning again").check();
  await popup.getByLabel(/^Automatically Bypass/).check();
  await popup.getByRole('button', { name: 'Confirm' }).click();
  expect(await shownChart(page)).toMatchObject({ team: '0' });
  const stored = await page.evaluate(
    names => names.map(name => localStorage.getItem(name)),
    [bypass, unasked],
  );
  expect(stored).toEqual(['true', 'true']);
  await goBackToList(page);

  await openChart(app, 'RAMACHANDEL');
  expect(await shownChart(page)).toMatchObject({ team: '0' });
});

test('who is on no team is added to one first, and then stands in the list', async () => {
  const app = await openList();
  const { page, hospital } = app;
  await openChart(app, 'QUENNERLEY');
  await heading(page, 'Add patient to team').waitFor();
  await button(page, 'Facility: Main Campus').waitFor();
  const choose = async (list: string, entry: string) => {
    await button(page, new RegExp(`^${list}`)).click();
    await page.getByRole('option', { name: entry, exact: true }).click();
    await atRest(page);
  };
  await choose('Service', 'Main Campus - Medicine');
  await choose('Team', 'Medicine - Medicine Gold');
  await choose('Sub-Team', 'Medicine Gold - All');
  expect(await button(page, 'Add Patient to Team').isDisabled()).toBe(true);
  await page.getByRole('group', { name: 'Set team as Primary' }).getByLabel('Yes').check();
  await page.getByRole('group', { name: 'Set team as Consult' }).getByLabel('No').check();
  await checkPage(page, 'add-to-team');

  const lift = hospital.fail('/add_pt/add', { cut: true });
  await button(page, 'Add Patient to Team').click();
  await page.getByText('Failed to add the patient to the team.').waitFor();
  await page.getByText('QUENNERLEY, THORA may not be on Medicine - Medicine Gold.').waitFor();
  lift();
  await button(page, 'Add Patient to Team').click();
  expect(await shownChart(page)).toMatchObject({ team: '32', subTeam: '32' });
  await goBackToList(page);
  await page.locator('.k7r-jq-dm-patient-list-item').filter({ hasText: 'QUENNERLEY' }).waitFor();
  expect(await page.getByText('Failed to add').count()).toBe(0);
});

test('a team that is not on the list is asked about, and one that has the patient opens the chart', async () => {
  const app = await openList();
  const { page, hospital } = app;
  await openChart(app, 'RAMACHANDEL');
  await button(page, 'Add Patient to a New Team').click();
  await heading(page, 'Add patient to team').waitFor();
  await atRest(page);
  await button(page, 'Back').click();
  await button(page, 'Add Patient to a New Team').click();
  await heading(page, 'Add patient to team').waitFor();

  const choose = async (list: string, entry: string) => {
    await button(page, new RegExp(`^${list}`)).click();
    await page.getByRole('option', { name: entry, exact: true }).click();
    await atRest(page);
  };
  await choose('Facility', 'Riverside Clinic');
  // One service, one team, one sub-team: nothing else is left to choose.
  await button(page, 'Sub-Team: Whole House - All').waitFor();
  await page.getByRole('group', { name: 'Set team as Primary' }).getByLabel('No').check();
  await page.getByRole('group', { name: 'Set team as Consult' }).getByLabel('Yes').check();
  await button(page, 'Add Patient to Team').click();
  const popup = page.getByRole('dialog').filter({ hasText: 'This patient will not appear in your list.' });
  await checkPage(page, 'add-to-other-team');
  await popup.getByRole('button', { name: 'Confirm' }).click();
  expect(await shownChart(page)).toMatchObject({ team: '37' });
  expect(hospital.received('/add_pt/add')).toEqual([
    expect.objectContaining({ team_id: 37, primary_team_ind: 0, consult_ind: 1 }),
  ]);
  await goBackToList(page);
});

test('there is no chart of nobody, and teams that did not come are asked for again', async () => {
  const app = await openList();
  const { page, hospital } = app;
  const nobody = hospital.data.encounters.find(({ full_name }) => full_name.startsWith('BIRCHLEY'));
  if (nobody) Reflect.deleteProperty(nobody, 'person_id');
  await openChart(app, 'BIRCHLEY');
  await page.getByText('Failed to retrieve encounter info.').waitFor();
  expect(await button(page, 'Add Pt').isVisible()).toBe(true);

  const encounter = hospital.data.encounters.find(({ full_name }) => full_name.startsWith('ABERNALD'));
  hospital.fail('/patient/team_assignments/get', { status: 503, times: 1 });
  await page.evaluate(encntr_id => {
    const { start } = Reflect.get(window, 'DAXEL');
    const Opener = start.screenClass('DMOpenHandoffUtility');
    Reflect.set(window, 'opener', new Opener(window.daxelMobile, { encntr_id, disch_dt_tm: '' }));
  }, encounter?.encntr_id);
  await expect.poll(() => hospital.received('/patient/team_assignments/get')).toHaveLength(1);
  await atRest(page);
  await page.evaluate(() => Reflect.get(window, 'opener').openHandoffPage());
  expect(await shownChart(page)).toMatchObject({ team: '31' });
});

test('who goes on from such a chart reads whom not to resuscitate', async () => {
  const app = await openList();
  const { page } = app;
  await openChart(app, 'ABERNALD');
  await page
    .locator('.ui-active')
    .getByRole('button', { name: /^Next patient: BIRCHLEY/ })
    .click();
  await button(page, 'DO NOT ATTEMPT RESUSCITATION Start: 05/03/24 10:15').waitFor();
});

test('no chart opens over a page to which the user has turned meanwhile', async () => {
  const app = await openList();
  const { page, hospital } = app;
  const answer = hospital.fail('/encounter/info/get', { silent: true });
  await openChart(app, 'ABERNALD');
  await page.evaluate(() => window.daxelMobile?.openAboutPage());
  const replied = page.waitForResponse(response => response.url().includes('/team_assignments/get'));
  answer();
  await replied;
  await atRest(page);
  await button(page, 'Copy Details').waitFor();
  expect(hospital.received('/pt_data/demographics/get')).toEqual([]);
  await button(page, 'Close').first().click();
  await button(page, 'Add Pt').click(); // nothing covers the page any longer
  await heading(page, 'Add Patient').waitFor();
});
