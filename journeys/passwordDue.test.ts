import type { Page } from 'playwright';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { SiteName } from '../demo/hospital/sites';
import { enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { type App, allAnswered, checkPage, openApp, receiveLate } from './support';

const passwordPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });
const box = (page: Page) => page.getByRole('checkbox', { name: /Troponin trend/ });
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true });

/** A user has ticked a task, and then the hospital takes the password, or what it gave for it, no more. */
async function openExpired(
  site: SiteName,
  expire: (app: App) => Promise<void> | void,
  phone?: 'android',
): Promise<App> {
  const app = await openApp({ site, phone, stored: { k7r_pt_list_view_selected: 'Task List' } });
  const { page } = app;
  await page.clock.install();
  await signIn(page, site);
  await box(page).check();
  await expire(app);
  return app;
}

function changePassword({ hospital }: App): void {
  hospital.user(1001).password = 'new';
}

/** By then a password that was encrypted for a site has lost its worth. */
async function passTwelveHours({ page }: App): Promise<void> {
  const later = Date.now() + 12 * 3_600_000 + 1000;
  vi.setSystemTime(later + 60_000); // the hospital's clock stands still from here
  onTestFinished(() => void vi.useRealTimers());
  await page.evaluate(() => {
    // Somebody has worked all the time.
    if (window.daxelMobile?.loginPage) window.daxelMobile.loginPage.maxIdleTime = 24 * 60;
  });
  await page.clock.setSystemTime(later);
}

test.each<[string, SiteName, (app: App) => Promise<void> | void]>([
  ['twelve hours after the sign-in', 'EXPIRE', passTwelveHours],
  ['after another password was set elsewhere', 'DEMO', changePassword],
  ['once the server has ended the session', 'NEWER', ({ hospital }) => hospital.endSessions()],
  ['once the token has ended', 'TOKEN', ({ hospital }) => hospital.endSessions()],
])('%s the password is asked for, and the work goes on', async (_when, site, expire) => {
  const { page, hospital } = await openExpired(site, expire);
  const refused = hospital.exchanges('/pt_data/task_list/update').length;
  await save(page).click();
  await passwordPage(page).waitFor();
  await checkPage(page, 'password-again');
  await enterCredentials(page, 'demo', hospital.user(1001).password);
  await passwordPage(page).waitFor({ state: 'hidden' });
  await box(page).waitFor({ state: 'detached' });
  expect(hospital.exchanges('/pt_data/task_list/update').length - refused).toBeLessThanOrEqual(2);
  expect(hospital.received('/config/get')).toHaveLength(1);
});

test('the question comes over the page that has just been tapped, which is there after the answer', async () => {
  const app = await openApp({ site: 'EXPIRE' });
  const { page } = app;
  await page.clock.install();
  await signIn(page, 'EXPIRE');
  const active = page.locator('.ui-active');
  const patient = active.getByRole('listitem').filter({ hasText: 'BIRCHLEY' }).first();
  const answer = async () => {
    await page.getByRole('heading', { name: 'Patients' }).waitFor({ state: 'hidden' });
    await enterCredentials(page);
  };
  await passTwelveHours(app);
  await patient.locator('.k7r-dm-patient-name').click();
  await answer();
  await active.getByRole('heading', { name: 'Quick View' }).waitFor();
  await active.getByRole('button', { name: 'Back', exact: true }).click();
  await active.getByRole('button', { name: 'Add Pt', exact: true }).waitFor();
  await allAnswered(page); // else the question comes before the next tap

  await passTwelveHours(app);
  await active.getByRole('button', { name: 'Add Pt', exact: true }).click();
  await answer();
  await active.getByLabel('Patient Name:').waitFor();
});

test('who puts the password off reads what was not done, and is asked again at the next try', async () => {
  const { page, hospital } = await openExpired('NEWER', ({ hospital }) => hospital.endSessions());
  const notNow = page.getByRole('button', { name: 'Not now' });
  await save(page).click();
  await page.getByLabel('Password:').fill('secret');
  await notNow.click();
  await page.getByText('may not have been saved').waitFor();
  expect(await box(page).isChecked()).toBe(true);
  expect(await page.locator('[type=password]').count()).toBe(0);
  const sent = hospital.exchanges('/pt_data/task_list/update').length;
  await page.getByRole('alert').click();
  await save(page).click();
  await passwordPage(page).waitFor();
  expect(hospital.exchanges('/pt_data/task_list/update')).toHaveLength(sent);
  await enterCredentials(page);
  await box(page).waitFor({ state: 'detached' });
});

test('who puts the password off reads on, and nothing that loads by itself asks for it again', async () => {
  const { page, hospital } = await openApp({ site: 'NEWER' });
  await page.clock.install();
  await signIn(page, 'NEWER');
  const active = page.locator('.ui-active');
  await active.getByRole('button', { name: /^Inbox/ }).click();
  await active.locator('li', { hasText: 'CALDERWICK' }).first().click();
  await active.getByRole('textbox', { name: 'Message' }).waitFor();
  hospital.endSessions();
  await page.evaluate(() => {
    const message = { notification_id: 12, notification_type: 'NewMessage', contains_phi: 0 } as const;
    const words = { conversation_id: 601, message_id: 90_001, message: 'Hello' }; // to be confirmed as read
    window.daxelMobile?.mediator.broadcast('NewMessage', [{ ...message, ...words }, true]);
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await page.getByRole('button', { name: 'Not now' }).click();
  await active.getByText('Failed to load new messages.').waitFor();
  for (let minute = 0; minute < 3; minute++) {
    await page.clock.runFor(60_000);
    await allAnswered(page);
    expect(await passwordPage(page).count()).toBe(0);
  }
});

test.each([
  ['an old inbox', 'inbox', 'It is as of'],
  ['an old patient list', 'patient-list', 'It is as of'],
  ['an old choice of patients', 'inbox/create', 'Who is this conversation about?'],
])(
  'who puts the password off over %s reads on there, and is not asked again at once',
  async (_what, hash, text) => {
    const { page, hospital } = await openApp({ site: 'NEWER' });
    await page.clock.install();
    await signIn(page, 'NEWER');
    const active = page.locator('.ui-active');
    await page.evaluate(hash => window.daxelMobile?.routeStart.open(hash), hash);
    if (hash === 'inbox/create') await active.getByRole('button', { name: 'Choose patient' }).click();
    await active.getByText('ABERNALD').first().waitFor();
    await allAnswered(page);
    await page.clock.runFor(6 * 60_000);
    hospital.endSessions();
    // As any deed on the page does.
    await page.evaluate(() => {
      const ignore = () => {};
      window.daxelMobile?.apiCall(true, '/user/prefs/get', { user_id: 1001 }, ignore, ignore);
    });
    await page.getByRole('button', { name: 'Not now' }).click();
    await active.getByText(text).waitFor();
    await page.clock.runFor(1000);
    expect(await passwordPage(page).count()).toBe(0);
  },
);

test('who puts the phone away while the password is checked is asked again, and loses nothing', async () => {
  const { page, hospital } = await openExpired('DEMO', changePassword, 'android');
  await save(page).click();
  const answer = hospital.fail('/user/get/me', { silent: true });
  await enterCredentials(page, 'demo', 'new');
  await expect.poll(() => hospital.received('/user/get/me')).toHaveLength(2);
  await page.evaluate(() => window.simulatedPhone?.pause());
  await receiveLate(page, '/user/get/me', answer);
  await page.evaluate(() => window.simulatedPhone?.resume());
  await page.getByText('Then you go on where you left off').waitFor();
  await enterCredentials(page, 'demo', 'new');
  await box(page).waitFor({ state: 'detached' });
});

/** The next try asks for the site's profile anew, which names newer screens by then. */
async function tryInVain({ page, hospital }: App): Promise<void> {
  await save(page).click();
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await enterCredentials(page, 'demo', 'new');
  await page.getByRole('button', { name: 'Go back' }).click();
  lift();
  hospital.site.bundle = 'sound';
}

test("a site's newer screens wait until the work under the question is done", async () => {
  const app = await openExpired('DEMO', changePassword, 'android');
  const { page } = app;
  await tryInVain(app);
  await enterCredentials(page, 'demo', 'new');
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await box(page).waitFor({ state: 'detached' });
});

test("who sets the app up anew under the question gets the site's newer screens", async () => {
  const app = await openExpired('DEMO', changePassword, 'android');
  const { page, hospital } = app;
  await tryInVain(app);
  const lift = hospital.fail('GET /site_code/:code', { cut: true });
  await enterCredentials(page, 'demo', 'new');
  await page.getByRole('button', { name: 'Setup App' }).click();
  lift();
  await registerSite(page);
  await page.getByText(/^4\.11\.0-/).waitFor();
});

test('over the question stands nothing of a patient: it is told afterwards', async () => {
  const { page } = await openExpired('NEWER', ({ hospital }) => hospital.endSessions());
  await save(page).click();
  await passwordPage(page).waitFor();
  const news = page.getByText('BIRCHLEY, TOMAS: order rejected');
  await page.evaluate(() => window.daxelMobile?.showNotification('BIRCHLEY, TOMAS: order rejected'));
  await enterCredentials(page, 'demo', 'wrong');
  await page.getByText('Invalid username or password').waitFor();
  expect(await news.count()).toBe(0);
  await enterCredentials(page);
  await news.waitFor();
});

test('words that are being typed when the question comes are not sent as a password', async () => {
  const { page, hospital } = await openExpired('NEWER', ({ hospital }) => hospital.endSessions());
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await page.getByRole('searchbox', { name: 'Search task list' }).focus();
  const signIns = hospital.received('POST /auth').length;
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await passwordPage(page).waitFor();
  await page.keyboard.type('aber');
  await page.keyboard.press('Enter');
  expect(await page.getByLabel('Password:').inputValue()).toBe('');
  expect(hospital.received('POST /auth')).toHaveLength(signIns);
});

test('a page that opens over the question does not hide it for long', async () => {
  const { page } = await openExpired('NEWER', ({ hospital }) => hospital.endSessions());
  await save(page).click();
  await passwordPage(page).waitFor();
  const opened = await page.evaluate(() => {
    window.daxelMobile?.mediator.broadcast('OpenInbox');
    return document.querySelector('.ui-active')?.getAttribute('location_hash');
  });
  expect(opened).toBe('inbox'); // what it asks for may bring the question back at once
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await enterCredentials(page);
  await passwordPage(page).waitFor({ state: 'hidden' });
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('OpenPatientList'));
  await page.getByRole('checkbox', { name: 'Done: Daily weight' }).first().waitFor();
  await box(page).waitFor({ state: 'detached' });
});

test('what is refused after a new password, too, has failed for good', async () => {
  const { page, hospital } = await openExpired('NEWER', ({ hospital }) => {
    hospital.fail('/pt_data/task_list/update', { status: 401, body: 'Not for you' });
  });
  await save(page).click();
  await passwordPage(page).waitFor();
  await enterCredentials(page);
  for (const tries of [2, 3]) {
    await page.getByText('may not have been saved').click();
    expect(hospital.received('/pt_data/task_list/update')).toHaveLength(tries);
    await save(page).click();
  }
});

test('another user who signs in there gets nothing of the session before', async () => {
  const { page, hospital } = await openExpired('NEWER', ({ hospital }) => hospital.endSessions());
  await save(page).click();
  await passwordPage(page).waitFor();
  const sent = hospital.exchanges('/pt_data/task_list/update').length;
  await enterCredentials(page, 'nurse');
  await startPage(page);
  expect(hospital.exchanges('/pt_data/task_list/update')).toHaveLength(sent);
});

test('a locked app sends a password that was refused no more, whatever notifications arrive', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  await page.evaluate(() => window.daxelMobile?.lock());
  hospital.user(1001).password = 'new';
  const before = hospital.exchanges('/inbox/count/get').length;
  const push = (notification_id: number) =>
    page.evaluate(async notification_id => {
      const payload = { notification_id, notification_type: 'NewMessage', contains_phi: 0 } as const;
      await window.simulatedPhone?.push(payload);
    }, notification_id);
  const answer = hospital.fail('/inbox/count/get', { silent: true });
  await push(1);
  await receiveLate(page, '/inbox/count/get', answer);
  await push(2);
  await push(3);
  await enterCredentials(page, 'demo', 'new');
  await startPage(page);
  const withOldPassword = hospital
    .exchanges('/inbox/count/get')
    .slice(before)
    .filter(({ body }) => body.includes('"password":"demo"'));
  expect(withOldPassword).toHaveLength(1);
});
