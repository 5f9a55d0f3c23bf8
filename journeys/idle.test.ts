import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { Hospital } from '../demo/hospital/Hospital';
import { enterCredentials, signIn, startPage } from './signingIn';
import { allAnswered, openApp } from './support';

/** A restart forgets the title. */
const mark = (page: Page) => page.evaluate(() => (document.title = 'Still running'));
const isRunning = async (page: Page) => (await page.title()) === 'Still running';
const restarted = (page: Page) => page.getByRole('button', { name: 'Secure Login' }).waitFor();

/** What the application server was told of the user: activity or only a connection. */
const reports = (hospital: Hospital) =>
  hospital
    .received('POST /user/:id')
    .map(({ last_activity_dt_tm }) => (last_activity_dt_tm ? 'active' : 'connected'));

test('sixteen minutes without a key or a tap restart the app', async () => {
  const { page, hospital } = await openApp();
  hospital.fail('POST /user/:id', { lost: true, times: 1 }); // no answer is no error
  await page.clock.install();
  await signIn(page);
  await mark(page);
  await expect.poll(() => reports(hospital)).toEqual(['active']);

  await page.clock.fastForward('15:30');
  await expect.poll(() => reports(hospital)).toEqual(['active', 'connected']);
  await page.keyboard.press('Shift');
  await expect.poll(() => reports(hospital)).toEqual(['active', 'connected', 'active']);
  const { last_activity_dt_tm: start = 0 } = hospital.received('POST /user/:id')[0] ?? {};
  const { last_activity_dt_tm: later = 0 } = hospital.received('POST /user/:id')[2] ?? {};
  expect(later - start).toBeGreaterThanOrEqual(15.5 * 60);

  await page.clock.fastForward('15:30');
  await expect.poll(() => reports(hospital).slice(3)).toEqual(['connected']);
  await page.mouse.click(1, 1);
  await expect.poll(() => reports(hospital).slice(4)).toEqual(['active']);
  expect(await isRunning(page)).toBe(true);

  await page.clock.fastForward('16:46');
  await restarted(page);
});

test("a new site doesn't take over the idle time of the one before", async () => {
  const { page } = await openApp({ stored: { k7r_dm_time_threshold_app_inactivity_time_allowed: '600' } });
  await page.clock.install();
  await signIn(page);
  await page.clock.fastForward('16:46');
  await restarted(page);
});

test('who comes back to the app after a long time finds it locked', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await page.clock.install();
  await signIn(page);
  await mark(page);
  const returnAfter = async (minutes: number) => {
    await page.evaluate(() => window.simulatedPhone?.pause());
    await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + minutes * 60_000);
    await page.evaluate(() => window.simulatedPhone?.resume());
  };
  await returnAfter(15);
  await returnAfter(15);
  await page.keyboard.press('Shift');
  await expect.poll(() => reports(hospital)).toEqual(['active', 'active']);
  expect(await isRunning(page)).toBe(true);
  await returnAfter(16);
  await restarted(page);
});

test.each([
  ['an hour', -60],
  ['to the minutes after the sign-in, in which the app needs no unlock', 5],
])('who sets the clock back %s finds the app locked, too', async (_howFar, minutes) => {
  const { page, hospital } = await openApp({ phone: 'android' });
  hospital.data.config.const_mobile_app_time_threshold_user_auth = 10;
  await page.clock.install();
  await signIn(page);
  const start = await page.evaluate(() => Date.now());
  await page.clock.setSystemTime(start + 14 * 60_000);
  await page.keyboard.press('Shift');
  await page.evaluate(() => window.simulatedPhone?.pause());
  await page.clock.setSystemTime(start + minutes * 60_000);
  await page.evaluate(() => window.simulatedPhone?.resume());
  await restarted(page);
});

test('an idle time below zero counts as none given', async () => {
  const { page, hospital } = await openApp();
  hospital.data.config.const_mobile_app_inactivity_time = -1;
  await page.clock.install();
  await signIn(page);
  await mark(page);
  await page.clock.fastForward('14:00');
  await page.mouse.click(1, 1);
  await expect.poll(() => reports(hospital).filter(it => it === 'active')).toHaveLength(2);
  expect(await isRunning(page)).toBe(true);
});

test('the next sign-in is watched alone', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await signIn(page);
  await page.evaluate(() => window.daxelMobile?.lock());
  await enterCredentials(page);
  await startPage(page);
  await page.clock.fastForward(46_000);
  await expect.poll(() => reports(hospital)).toEqual(['active', 'active', 'connected']);
  await page.keyboard.press('Shift');
  await expect.poll(() => reports(hospital)).toEqual(['active', 'active', 'connected', 'active']);
});

test('a computer that wakes after a long time shows no patients', async () => {
  const { page } = await openApp();
  await page.clock.install();
  await signIn(page);
  await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 8 * 3_600_000);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await restarted(page);
});

test('a click after the computer has slept does not bring an expired session back', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await signIn(page);
  await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 8 * 3_600_000);
  await page.mouse.click(1, 1);
  await restarted(page);
  expect(reports(hospital)).toEqual(['active']);
});

test('who is away is not reported with a password that has expired', async () => {
  const { page } = await openApp();
  await page.clock.install();
  await signIn(page);
  await page.evaluate(() => localStorage.setItem('k7r_dm_password_expires', '0'));
  const asked: string[] = [];
  page.on('request', request => asked.push(request.url()));
  await page.clock.fastForward(46_000);
  await page.evaluate(async () => void (await fetch('?last')));
  expect(asked.filter(url => /user\/1001\?|\?last/.test(url))).toEqual([expect.stringContaining('?last')]);
});

test.each(['TOKEN', 'NEWER'] as const)(
  'at %s nobody who reads is asked for the password when the server has ended the session',
  async site => {
    const { page, hospital } = await openApp({ site });
    await page.clock.install();
    await signIn(page, site);
    hospital.endSessions();
    const refused = page.waitForResponse(response => response.status() === 401);
    await page.clock.fastForward(46_000);
    await (await refused).finished();
    await allAnswered(page);
    expect(await page.getByRole('heading', { name: 'Patients' }).isVisible()).toBe(true);
  },
);

test('a password that was changed elsewhere is tried once while the phone lies there, then asked for', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await signIn(page);
  const before = hospital.exchanges('/user/get/me').length;
  hospital.user(1001).password = 'new';
  hospital.endSessions();
  await page.clock.fastForward(46_000);
  await page.getByText('Please enter your password again.').waitFor();
  await page.clock.fastForward(46_000);
  await enterCredentials(page, 'demo', 'new');
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  const withOldPassword = [
    ...hospital.exchanges('/user/get/me').slice(before),
    ...hospital.exchanges('/mobile/authorize').slice(1),
  ].filter(({ body }) => !body.includes('"password":"new"'));
  expect(withOldPassword.length).toBeLessThanOrEqual(1);
});
