import type { Page, Route } from 'playwright';
import { expect, test } from 'vitest';
import { readNavFilter } from '../src/app/navFilter';
import { enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { type App, checkPage, openApp, swipe } from './support';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const panel = (page: Page) => page.getByRole('dialog', { name: 'Menu' });
const list = (page: Page, label: string) =>
  page.getByRole('button', { name: new RegExp(`^${label}( \\(filter\\))?:`) });
/** Lists of the panel that are still on the way. */
const busy = (page: Page) => panel(page).locator('[aria-busy="true"]');
const names = (page: Page) => page.locator('.k7r-dm-patient-name').allTextContents();
const toast = (page: Page, text: string) => page.locator('.ui-toast').filter({ hasText: text });

async function openPanel(options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page, options.site);
  await button(app.page, 'Menu').click();
  await button(app.page, 'Refresh List').waitFor();
  return app;
}

/** Opens one of the panel's lists and chooses these alone, each under its heading if it has one. */
async function choose(page: Page, label: string, ...entries: (string | [heading: string, name: string])[]) {
  await list(page, label).click();
  const options = page.locator('.ui-options');
  for (const box of await options.getByRole('checkbox', { checked: true }).all()) await box.uncheck();
  for (const entry of entries) {
    const [heading, name] = typeof entry === 'string' ? [null, entry] : entry;
    const group = heading === null ? options : options.getByRole('group', { name: heading, exact: true });
    await group.getByRole('checkbox', { name, exact: true }).check();
  }
  await page.keyboard.press('Escape');
  await options.waitFor({ state: 'detached' });
}

/** The patients that the hospital lists for these teams. */
function patientsOf({ hospital }: App, isMeant: (team: number | '', subTeam: number | '') => boolean) {
  return hospital.data.rows
    .filter(row => isMeant(row.team_id, row.sub_team_id))
    .map(row => row.patient_name)
    .sort();
}

test('a new user chooses teams, from the facility down to the sub-team, and finds them again at the next start', async () => {
  const app = await openApp();
  const { page, hospital } = app;
  await signIn(page, 'DEMO', 'nurse');
  await panel(page).waitFor();
  await button(page, 'Set My Team').click();
  await toast(page, 'Please select one or more services before loading the patient list.').waitFor();

  await choose(page, 'Facility', 'Main Campus', "St. Brigid's");
  await choose(page, 'Service', ['Main Campus', 'Medicine'], ["St. Brigid's", 'Medicine']);
  await panel(page).getByText("Medicine (Main Campus), Medicine (St. Brigid's)").waitFor();
  await choose(page, 'Team', 'Medicine Blue', 'Medicine Gold');
  // A tap on a name chooses that entry alone, though another team has one of the same name.
  await choose(page, 'Sub-Team', ['Medicine Blue', 'All'], ['Medicine Gold', 'All']);
  await list(page, 'Sub-Team').click();
  await page.getByRole('group', { name: 'Medicine Gold' }).getByText('All', { exact: true }).click();
  await page.keyboard.press('Escape');
  await panel(page).getByText('All (Medicine Gold)', { exact: true }).waitFor();
  await choose(page, 'Sub-Team', ['Medicine Blue', 'All'], ['Medicine Gold', 'Nights']);
  await checkPage(page, 'teams-chosen');
  await button(page, 'Set My Team').click();
  await panel(page).waitFor({ state: 'hidden' });

  // With the patients of the service whom no team has yet.
  const wanted = patientsOf(app, (team, subTeam) => !team || team === 31 || (team === 32 && subTeam === 44));
  await expect.poll(async () => (await names(page)).sort()).toEqual(wanted);
  expect(hospital.received('/service/list/get').map(request => request.facility_name_list)).toEqual([
    "'St. Brigid''s','Main Campus'",
  ]);
  expect(readNavFilter(hospital.received('/user/nav_filter/update')[0]?.nav_filter)).toEqual({
    facility: [
      { name: 'Main Campus', code: '101,102' },
      { name: "St. Brigid's", code: '103' },
    ],
    service: [
      { name: 'Medicine', code: 21 },
      { name: 'Medicine', code: 24 },
    ],
    team: [
      { name: 'Medicine Blue', code: 31 },
      { name: 'Medicine Gold', code: 32 },
    ],
    subteam: [
      { name: 'All', code: 31 },
      { name: 'Nights', code: 44 },
    ],
  });

  await page.reload();
  await enterCredentials(page, 'nurse');
  await startPage(page);
  await expect.poll(async () => (await names(page)).sort()).toEqual(wanted);
  await button(page, 'Menu').click();
  await button(page, 'Refresh List').waitFor();
  await panel(page).getByText('Medicine Blue, Medicine Gold', { exact: true }).waitFor();
  await panel(page).getByText('All (Medicine Blue), Nights').waitFor();
});

test('"Set My Team" waits for the lists below a change, and is refused when they do not come', async () => {
  const app = await openPanel();
  const { page, hospital } = app;
  const before = await names(page);

  const liftSilence = hospital.fail('/service/list/get', { silent: true });
  await choose(page, 'Facility', "St. Brigid's");
  expect(await list(page, 'Team').isDisabled()).toBe(true);
  await busy(page).filter({ hasText: 'Team:' }).first().waitFor();
  await button(page, 'Set My Team').click();
  await page.getByRole('dialog', { name: 'Loading' }).waitFor();
  expect(hospital.received('/user/nav_filter/update')).toEqual([]);
  liftSilence();
  // None of the services belongs to the new facility.
  await toast(page, 'Please select one or more services before loading the patient list.').waitFor();

  await choose(page, 'Service', 'Pediatrics');
  const liftFailure = hospital.fail('/sub_team/list/get', { status: 503 });
  await choose(page, 'Team', 'Pediatrics');
  await toast(page, 'Failed to retrieve subteams list.').waitFor();
  expect(await busy(page).count()).toBe(0);
  await button(page, 'Set My Team').click();
  await toast(page, 'Failed to retrieve subteams list.').waitFor();
  expect(hospital.received('/user/nav_filter/update')).toEqual([]);
  await panel(page).getByText('Not applied yet. The list shows Medicine Blue').waitFor();
  expect(await names(page)).toEqual(before);
  await checkPage(page, 'teams-not-applied');

  liftFailure();
  await button(page, 'Set My Team').click();
  await toast(page, 'could not be loaded').waitFor();
  await button(page, 'Set My Team').click();
  await panel(page).waitFor({ state: 'hidden' });
  const wanted = patientsOf(app, team => team === 36);
  await expect.poll(async () => (await names(page)).sort()).toEqual(wanted);
});

test('the answers for an earlier choice are dropped, and a save that fails changes nothing', async () => {
  const { page, hospital } = await openPanel();
  const lift = hospital.fail('/service/list/get', { silent: true, times: 1 });
  await choose(page, 'Facility', "St. Brigid's");
  await choose(page, 'Facility', 'Riverside Clinic');
  await choose(page, 'Service', 'Hospital Medicine');
  lift();
  await choose(page, 'Team', 'Whole House');
  await list(page, 'Service').click();
  expect(await page.locator('.ui-options').getByRole('checkbox').count()).toBe(1);
  await page.keyboard.press('Escape');

  hospital.fail('/user/nav_filter/update', { refused: 'No' });
  await button(page, 'Set My Team').click();
  await toast(page, 'Failed to apply team selections.').waitFor();
  await panel(page).getByText('Not applied yet. The list shows Medicine Blue').waitFor();
  expect(hospital.received('/pt_list/get')).toHaveLength(1);
});

test.each<[string, (route: Route) => Promise<void>]>([
  ['the answer got lost', route => route.abort()],
  ['a gateway answered', route => route.fulfill({ status: 504, body: '<html>Gateway Timeout</html>' })],
])('teams that were saved though %s are known as those of the next patients', async (_what, answer) => {
  const app = await openPanel();
  const { page } = app;
  await page.route(/nav_filter.update/, async route => {
    await route.fetch();
    await answer(route);
  });
  await list(page, 'Team').click();
  await page.locator('.ui-options').getByText('Heart Failure', { exact: true }).click();
  await page.keyboard.press('Escape');
  await button(page, 'Set My Team').click();
  await toast(page, 'Failed to apply team selections.').waitFor();
  await page.keyboard.press('Escape');
  await panel(page).waitFor({ state: 'hidden' });

  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  const wanted = patientsOf(app, team => team === 34);
  await expect
    .poll(async () => (await names(page)).filter(name => wanted.includes(name)))
    .toHaveLength(wanted.length);
  await expect
    .poll(() => page.evaluate(() => window.daxelMobile?.userPrefs.team_list?.map(({ code }) => code)))
    .toEqual([34]);
  await button(page, 'Menu').click();
  await button(page, 'Refresh List').waitFor();
  expect(await panel(page).getByText('Not applied yet.').isVisible()).toBe(false);
});

test('lists that do not load at the start are offered again, and keep the patient list out of use meanwhile', async () => {
  const { page, hospital } = await openApp();
  const lift = hospital.fail('/team/list/get', { cut: true });
  await registerSite(page);
  await enterCredentials(page);
  await button(page, 'Close').click(); // the question for a PIN
  await page.getByRole('heading', { name: 'Unable to load the Navigation Panel.' }).waitFor();
  lift();
  await button(page, 'Try Again').click();
  await button(page, 'Menu').click();
  await button(page, 'Refresh List').waitFor();
  expect(await page.locator('main[inert]').count()).toBe(0);
});

test('availability and the boxes for critical results show what the hospital has', async () => {
  const { page, hospital } = await openPanel();
  const menu = panel(page);
  const prefs = hospital.user(1001).prefs;
  const available = menu.getByLabel('Available');
  const alerts = menu.getByLabel('Continue to Receive Notification Alerts for Critical Results');
  const copies = menu.getByLabel('Continue to Receive a Silent Copy of Critical Results to your inbox');

  const lift = hospital.fail('/user/prefs/update', { status: 500 });
  await menu.getByLabel("Don't Disturb").click();
  await toast(page, 'Failed to save user preferences.').waitFor();
  await expect.poll(() => available.isChecked()).toBe(true);
  await menu.getByText('Alert me to new inbox notifications').waitFor();
  lift();

  await menu.getByLabel("Don't Disturb").check();
  await menu.getByText('Mute inbox notifications.').waitFor();
  expect(prefs.availability_status).toBe('DO_NOT_DISTURB');
  expect(await alerts.isChecked()).toBe(true);
  expect(await copies.isVisible()).toBe(false);
  await alerts.uncheck();
  await menu.getByText('Escalate Critical Results to the next available Provider.').waitFor();
  await copies.uncheck();
  await expect.poll(() => prefs).toMatchObject({ notify_send_cr_when_dnd: 0, notify_receive_silent_cr: 0 });
  await checkPage(page, 'do-not-disturb');

  // The last of several quick taps counts, whichever answer comes first.
  hospital.fail('/user/prefs/update', { delay: 300, times: 1 });
  await available.check();
  await menu.getByLabel("Don't Disturb").check();
  await available.check();
  await menu.getByText('Alert me to new inbox notifications').waitFor();
  expect(prefs.availability_status).toBe('AVAILABLE');
});

test('role filters narrow the list to the patients of chosen providers, for this user alone, and lift again', async () => {
  const app = await openPanel();
  const { page, hospital } = app;
  const all = await names(page);
  const of = (roleType: string, providerId: number) =>
    hospital.data.rows
      .filter(({ team_id, service_cd }) => (team_id ? team_id <= 34 : service_cd === 21))
      .filter(({ roles }) =>
        roles.some(role => role.role_type === roleType && role.assign_parent_entity_id === providerId),
      )
      .map(row => row.patient_name)
      .sort();

  await choose(page, 'Primary Contact', "D'Orvelle, Marc");
  await checkPage(page, 'role-filter');
  await button(page, 'Apply Filter').click();
  const contacts = of('PRIMARY_CONTACT', 2002);
  expect(contacts.length).toBeGreaterThan(0);
  await expect.poll(async () => (await names(page)).sort()).toEqual(contacts);
  await button(page, "Filtered by Primary Contact: D'Orvelle, Marc").waitFor();

  // The choice outlives the session, but not for the phone's next user.
  await page.reload();
  await enterCredentials(page, 'busy');
  await startPage(page);
  await expect
    .poll(() => page.evaluate(() => window.daxelMobile?.mediator.broadcast('GetPatientList')?.length))
    .toBe(500);
  await page.reload();
  await enterCredentials(page);
  await startPage(page);
  await expect.poll(async () => (await names(page)).sort()).toEqual(contacts);

  await button(page, 'Filtered by').click();
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect.poll(() => names(page)).toEqual(all);
  expect(await button(page, 'Filtered by').count()).toBe(0);
});

test('who narrows a long list begins with its first patient; who only closes the panel reads on', async () => {
  const { page } = await openApp();
  await signIn(page, 'DEMO', 'busy');
  await page.evaluate(() => scrollTo(0, 5000));
  await button(page, 'Menu').click();
  await choose(page, 'Primary Contact', 'Ashgrove, Lena');
  await button(page, 'Apply Filter').click();
  await button(page, 'Filtered by').waitFor();
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(0);

  await page.evaluate(() => scrollTo(0, 2000));
  await button(page, 'Menu').click();
  await page.keyboard.press('Escape');
  await panel(page).waitFor({ state: 'hidden' });
  expect(await page.evaluate(() => scrollY)).toBe(2000);
});

test('a long list is a page; the back key and a swipe lead back to the panel, the key then closes that', async () => {
  const { page } = await openPanel({ phone: 'android' });
  const pressBack = () => page.evaluate(() => window.simulatedPhone?.pressBack());
  const historyLength = () => page.evaluate(() => window.daxelMobile?.pageHistory.length);

  // What is not applied yet waits for the panel to close by itself.
  const listed = await names(page);
  await choose(page, 'Primary Contact', 'Ashgrove, Lena');
  await list(page, 'Service').click();
  await page.getByRole('dialog', { name: 'Service' }).waitFor();
  await page.keyboard.press('Escape');
  await panel(page).waitFor();
  expect(await names(page)).toEqual(listed);
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await panel(page).waitFor({ state: 'hidden' });
  await button(page, 'Menu').click();

  await list(page, 'Service').click();
  await page.getByRole('dialog', { name: 'Service' }).waitFor();
  await pressBack();
  await page.getByRole('dialog', { name: 'Service' }).waitFor({ state: 'detached' });
  expect(await panel(page).isVisible()).toBe(true);

  await choose(page, 'Facility', 'Main Campus', "St. Brigid's", 'Riverside Clinic');
  await list(page, 'Service').click();
  for (const box of await page.locator('.ui-options').getByRole('checkbox').all()) await box.check();
  await page.keyboard.press('Escape');
  await list(page, 'Team').click();
  await page.getByRole('heading', { name: 'Team', exact: true }).waitFor();
  await checkPage(page, 'long-team-list');
  await page.getByText('Pediatrics', { exact: true }).last().click();
  await swipe(page, page.locator('.ui-options'), 'left');
  await panel(page).waitFor();
  await list(page, 'Team').filter({ hasText: 'Pediatrics' }).waitFor();
  expect(await historyLength()).toBe(1);

  await list(page, 'Team').click();
  await pressBack();
  await panel(page).waitFor();
  await pressBack();
  await panel(page).waitFor({ state: 'hidden' });
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test('the menu opens each of its pages, and all lead back', async () => {
  const { page } = await openApp({ site: 'TOKEN', phone: 'android' });
  await signIn(page, 'TOKEN');
  // The picture comes with the site's token.
  await button(page, 'Menu').click();
  await panel(page).locator('.k7r-dm-nav-avatar img[src^="blob:"]').waitFor();

  for (const [entry, heading] of Object.entries({
    'Change your picture': 'User Avatar',
    'Biometric Settings': 'Biometric Settings',
    'Set Unlock PIN': 'Security Settings',
    About: 'About',
    'MFA Enrollment': 'MFA Enrollment',
    'Reset App': 'Reset App',
    'Log Out': 'Secure Logout',
  })) {
    await panel(page).getByRole('button', { name: entry, exact: true }).click();
    await page.getByRole('heading', { name: heading, exact: true }).waitFor();
    await page.evaluate(() => window.simulatedPhone?.pressBack());
    await page.getByRole('heading', { name: 'Patients' }).waitFor();
    await button(page, 'Menu').click();
  }
  await panel(page).getByRole('button', { name: 'Check for Update' }).click();
  await toast(page, 'No update available.').waitFor();
});
