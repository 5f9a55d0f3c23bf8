import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, registerSite } from './signingIn';
import { type App, checkPage, openApp } from './support';

/** Opens under the name of whom it is about. */
const conversation = /^CALDERWICK, IMOGEN/;
const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name, exact: true });
const address = (page: Page) => new URL(page.url()).hash.slice(1);
const pressBack = (page: Page) => page.evaluate(() => window.simulatedPhone?.pressBack());
const openRoute = (page: Page, hash: string) =>
  page.evaluate(hash => window.daxelMobile?.routeStart.open(hash), hash);

/** The user `demo` comes back to the page that the address named when the app ended. */
async function openAt(hash: string, options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const stored = { k7r_dm_site_code: 'DEMO', k7r_dm_username: 'demo' };
  const app = await openApp({ phone: 'android', stored, ...options });
  await app.page.evaluate(hash => {
    location.hash = hash;
  }, hash);
  return app;
}

async function signInAgain(page: Page, username?: string): Promise<void> {
  await enterCredentials(page, username);
  await closePinQuestion(page);
}

/** A link to the chart of one of the hospital's rows, on its own team or on another. */
function chartLink({ hospital }: App, teamId = 31): string {
  const row = hospital.data.rows.find(({ team_id }) => team_id === teamId);
  if (!row) throw new Error(`Team ${teamId} has no patient`);
  const { person_id, encntr_id, service_cd, team_id, sub_team_id, page_id } = row;
  return `handoff-data?${new URLSearchParams(
    Object.entries({ person_id, encntr_id, service_cd, team_id, sub_team_id, page_id }).map(
      ([name, value]): [string, string] => [name, String(value)],
    ),
  )}`;
}

test.each([
  ['', 'Patients', 'out of the app'],
  ['of-an-older-version', 'Patients', 'out of the app'],
  ['inbox-settings', 'Inbox', 'out of the app'],
  ['inbox/create', 'Create Conversation', 'Inbox'],
  ['conversation/601', conversation, 'Inbox'],
  ['conversation/none', 'Inbox', 'out of the app'],
  ['handoff-data?person_id=none', 'Patients', 'out of the app'],
])('after the sign-in "%s" opens %s; the back key leads %s', async (hash, expected, before) => {
  const { page } = await openAt(hash);
  await signInAgain(page);
  await heading(page, expected).waitFor();
  await checkPage(page, `route-${hash || 'none'}`);
  await pressBack(page);
  if (before === 'Inbox') await heading(page, before).waitFor();
  else expect(await page.evaluate(() => window.simulatedPhone?.isAppRunning)).toBe(false);
});

test('a link opens its page for the first user of a phone, too', async () => {
  const { page } = await openAt('conversation/601', { stored: {} });
  await registerSite(page);
  await signInAgain(page);
  await heading(page, conversation).waitFor();
});

test('who comes to another hospital does not begin with what had that number at the last one', async () => {
  const stored = { k7r_dm_site_code: 'DEMO', k7r_dm_username: 'demo' };
  const k7r_dm_values_owner = JSON.stringify(['demo', 'OTHER', null]);
  const { page } = await openAt('conversation/601', { stored: { ...stored, k7r_dm_values_owner } });
  await signInAgain(page);
  await heading(page, 'Patients').waitFor();
});

test('where there is no inbox, its pages give way to the patient list', async () => {
  const { page, hospital } = await openAt('conversation/601');
  hospital.site.features = [];
  await page.reload();
  await signInAgain(page);
  await heading(page, conversation).waitFor();
  await pressBack(page);
  await heading(page, 'Patients').waitFor();
  for (const hash of ['inbox', 'inbox/create']) {
    await openRoute(page, hash);
    await expect.poll(() => address(page)).toBe('patient-list');
  }
});

test("a patient's chart is there again after a restart, and the back key leads to the list", async () => {
  const { page } = await openAt('');
  await signInAgain(page);
  await page.locator('.k7r-dm-patient-name').first().click();
  await heading(page, /^Handoff: /).waitFor();
  const link = address(page);
  expect(link).toMatch(/^handoff-data\?person_id=\d+/);

  await page.reload();
  await signInAgain(page);
  await heading(page, /^Handoff: /).waitFor();
  expect(address(page)).toBe(link);
  await pressBack(page);
  await heading(page, 'Patients').waitFor();
  await pressBack(page);
  expect(await page.evaluate(() => window.simulatedPhone?.isAppRunning)).toBe(false);
});

test('after a restart the patient on screen is there again, and who wrote reads what is lost, nobody else', async () => {
  const { page } = await openAt('');
  await signInAgain(page);
  await page.locator('.k7r-dm-patient-name').first().click();
  const next = page.locator('.ui-active').getByRole('button', { name: 'Next patient' });
  const [name = ''] = (await next.innerText()).trim().split(',');
  await next.click();
  const shown = page.locator('.ui-active');
  await shown.locator('header h2').getByText(name).waitFor();
  await shown.getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  await shown.getByLabel('Code Word').fill('Heron');
  await shown.getByRole('button', { name: 'Save Changes' }).waitFor();
  const chart = address(page);

  const lost = page.getByRole('alert').filter({ hasText: 'It is lost:' });
  await page.reload();
  await signInAgain(page, 'busy');
  await heading(page, 'Patients').waitFor();
  await page.evaluate(() => window.daxelMobile?.logOut());
  await enterCredentials(page);
  await openRoute(page, chart);
  await closePinQuestion(page);
  await heading(page, /^Handoff: /).waitFor();
  await lost.getByText(name).waitFor();
  await checkPage(page, 'lost-edits');
  await lost.getByRole('button', { name: 'Close' }).click();
  await page.reload();
  await signInAgain(page);
  await heading(page, /^Handoff: /).waitFor();
  expect(await lost.count()).toBe(0);
});

test('a page that is open already is shown again, with what it holds', async () => {
  const { page } = await openAt('conversation/601');
  await signInAgain(page);
  await heading(page, conversation).waitFor();
  await page.evaluate(() => document.querySelector('[location_hash="conversation/601"]')?.append('A draft'));
  await openRoute(page, 'patient-list');
  await heading(page, 'Patients').waitFor();
  await openRoute(page, 'conversation/601');
  await page.getByText('A draft').waitFor();
  expect(address(page)).toBe('conversation/601');
});

test("a link to a chart is judged by the chart's own team, listed or not, and by nobody else's lists", async () => {
  const app = await openAt('');
  const { page, hospital } = app;
  const unlisted = hospital.data.teams.find(({ code }) => code === 36);
  if (!unlisted) throw new Error('No team 36');
  unlisted.closed = 'charts';
  unlisted.members = new Set([1003]);
  const refusal = (team: string) => page.getByText(`You are not a member of the team: ${team}`);
  await signInAgain(page);
  await page.locator('.k7r-dm-patient-name').first().waitFor();

  await openRoute(page, chartLink(app, 33));
  await refusal('Surgery - Trauma').waitFor();
  await openRoute(page, chartLink(app, 36));
  await refusal('Pediatrics - Pediatrics').waitFor();
  await heading(page, 'Patients').waitFor();
  expect(address(page)).toBe('patient-list');

  await page.evaluate(() => window.daxelMobile?.logOut());
  await enterCredentials(page, 'busy');
  await openRoute(page, chartLink(app, 36));
  await closePinQuestion(page);
  await heading(page, /^Handoff: /).waitFor();
  await page.locator('.ui-active').getByText('Show more').waitFor();
  expect(await page.getByText('This content is read-only.').count()).toBe(0);
  await expect(page.evaluate(() => window.daxelMobile?.routeStart.ptList?.length)).resolves.toBe(500);
});

test.each([31, 36])(
  "a link that names one patient and another's visit, of team %i, opens nobody's chart",
  async team => {
    const app = await openAt('');
    const { page, hospital } = app;
    await signInAgain(page);
    await page.locator('.k7r-dm-patient-name').first().waitFor();
    const link = chartLink(app, team);
    await openRoute(page, link.replace(/person_id=\d+/, 'person_id=5108'));
    await page.getByText("Failed to open the patient's page.").waitFor();
    await heading(page, 'Patients').waitFor();
    expect(address(page)).toBe('patient-list');
    expect(hospital.received('/pt_data/demographics/get')).toEqual([]);

    await openRoute(page, link);
    await heading(page, /^Handoff: /).waitFor();
  },
);

test('a chart of another team than the listed one is named for its patient, too', async () => {
  const app = await openAt('');
  const { page, hospital } = app;
  await signInAgain(page);
  await page.locator('.k7r-dm-patient-name').first().waitFor();
  await openRoute(page, chartLink(app).replace(/team_id=31&/, 'team_id=32&'));
  const name = hospital.data.rows.find(({ team_id }) => team_id === 31)?.patient_name;
  await heading(page, `Handoff: ${name}`).waitFor();
});

test('a chart waits for the lists; another wish takes its place, and in the end it gives up', async () => {
  const app = await openAt('');
  const { page, hospital } = app;
  const link = chartLink(app);
  await openRoute(page, link);
  const answer = hospital.fail('/pt_list/get', { silent: true });
  await page.clock.install();
  await signInAgain(page);
  const mask = page.getByRole('dialog', { name: 'Loading' });
  await mask.waitFor();
  expect(address(page)).toBe(link);

  await openRoute(page, 'inbox');
  await heading(page, 'Inbox').waitFor();
  await openRoute(page, 'patient-list');
  await mask.waitFor({ state: 'detached' });
  await openRoute(page, link);
  await mask.waitFor();
  await page.clock.fastForward(61_000);
  await page.getByText("Failed to open the patient's page.").waitFor();
  await mask.waitFor({ state: 'detached' });

  await openRoute(page, link);
  await mask.waitFor();
  answer();
  await heading(page, /^Handoff: /).waitFor();
});

test.each(['the list fails to load', 'the user goes on without waiting'])(
  'a link to a chart comes to nothing when %s',
  async reason => {
    const app = await openAt('');
    const { page, hospital } = app;
    await openRoute(page, chartLink(app));
    const isRefused = reason === 'the list fails to load';
    const lift = hospital.fail('/pt_list/get', isRefused ? { refused: 'No such luck' } : { silent: true });
    await page.clock.install();
    await signInAgain(page);
    if (!isRefused) {
      await page.getByRole('dialog', { name: 'Loading' }).waitFor();
      await page.clock.fastForward(15_000);
      await page.getByRole('button', { name: 'Tap to go on without waiting' }).click();
    }
    await expect.poll(() => address(page)).toBe('patient-list');
    lift();
    if (isRefused) await page.getByRole('button', { name: 'Try Again' }).click();
    await page.locator('.k7r-dm-patient-name').nth(3).click(); // below the message
    await heading(page, /^Handoff: /).waitFor();
  },
);
