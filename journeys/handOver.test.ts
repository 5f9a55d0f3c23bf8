// One phone, several people: nothing that one of them has begun reaches the next.
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { Resource } from '../src/app/requests/Resources';
import { closePinQuestion, enterCredentials, registerSite, scan, signIn, startPage } from './signingIn';
import { type App, openApp, receiveLate } from './support';

const passwordPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });
const pinQuestion = (page: Page) => page.getByRole('dialog', { name: 'Security Settings' });

/** The first user signs in and, while the hospital does not answer a request, goes on without waiting. */
async function giveUpWaiting(resource: Resource): Promise<App & { answer: () => void }> {
  const app = await openApp();
  const { page, hospital } = app;
  await page.clock.install();
  await registerSite(page);
  const answer = hospital.fail(resource, { silent: true });
  await enterCredentials(page);
  await expect.poll(() => hospital.received(resource)).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  return { ...app, answer };
}

test('a sign-in that is given up for another site asks for nothing more', async () => {
  const { page, hospital, answer } = await giveUpWaiting('/mobile/authorize');
  await page.getByRole('button', { name: 'Change site code' }).click();
  await receiveLate(page, '/mobile/authorize', answer);
  await page.clock.runFor(1000);
  expect(hospital.received('/config/get')).toEqual([]);
});

test.each([
  ['begins to type', (page: Page) => page.getByLabel('Username').fill('n')],
  [
    'fails to sign in',
    async (page: Page) => {
      await enterCredentials(page, 'nurse', 'wrong');
      await page.getByText('Invalid password').waitFor();
    },
  ],
])('who %s while the first user is still being let in does not get their patients', async (_, act) => {
  const { page, answer } = await giveUpWaiting('/config/get');
  await act(page);
  await receiveLate(page, '/config/get', answer);
  await page.clock.runFor(1000);
  await passwordPage(page).waitFor();
  expect(await pinQuestion(page).count()).toBe(0);
});

test('nobody counts as active before they are let in', async () => {
  const { page, hospital } = await giveUpWaiting('/config/get');
  hospital.fail('/mobile/authorize', { silent: true });
  await enterCredentials(page, 'nurse');
  await expect.poll(() => hospital.received('/mobile/authorize')).toHaveLength(2);
  await page.clock.fastForward(46_000);
  await page.keyboard.press('Shift');
  await page.waitForTimeout(300);
  const reports = hospital.exchanges('POST /user/:id').map(({ address }) => address);
  expect(reports.filter(address => !address.includes('/user/1001?'))).toEqual([]);
});

/** The first user has locked the app, and hands the phone to the next. */
async function handOver(): Promise<App> {
  const app = await openApp({ phone: 'android' });
  const { page, hospital } = app;
  hospital.data.config.const_mobile_app_time_threshold_user_auth = 60;
  hospital.user(1002).password = 'other';
  await signIn(page);
  await page.evaluate(() => window.daxelMobile?.lock());
  await passwordPage(page).waitFor();
  return app;
}

test('a new password that the phone has not stored leaves the old one to nobody', async () => {
  const { page, hospital } = await handOver();
  await page.evaluate(() => {
    if (window.DAXELShell) window.DAXELShell.secrets.set = () => new Promise(() => {});
  });
  await enterCredentials(page, 'nurse', 'other');
  await startPage(page);
  await page.reload();
  await passwordPage(page).waitFor();
  expect(hospital.received('/user/get/me')).toHaveLength(2);
});

test("the next user is not let in by the first one's settings", async () => {
  const { page, hospital } = await handOver();
  hospital.fail('/config/get', { status: 503 });
  await enterCredentials(page, 'nurse', 'other');
  await page.getByRole('button', { name: 'Go back' }).click();
  await page.reload();
  await passwordPage(page).waitFor();
  expect(hospital.received('/user/get/me')).toHaveLength(2);
});

test("the next user is authorised without the first one's token", async () => {
  const { page, hospital } = await openApp({ site: 'TOKEN' });
  await signIn(page, 'TOKEN');
  const token = hospital.exchanges('/config/get').at(-1)?.headers.authorization;
  expect(token).toMatch(/^Bearer .{36}$/);
  const before = hospital.received('/mobile/authorize').length;
  await page.evaluate(() => window.daxelMobile?.logOut());
  await enterCredentials(page, 'nurse');
  await expect.poll(() => hospital.received('/mobile/authorize')).toHaveLength(before + 1);
  expect(hospital.exchanges('/mobile/authorize').at(-1)?.headers.authorization).not.toBe(token);
});

test.each(['before the next user', 'after the next user'])(
  "stored %s has signed in, the first one's choice of biometrics is not the phone's",
  async when => {
    const { page, hospital } = await openApp({ phone: 'android' });
    await registerSite(page);
    await enterCredentials(page);
    await pinQuestion(page).waitFor();
    const lift = hospital.fail('/user/prefs/update', { silent: true });
    await page.getByLabel('Use biometric authentication to unlock the app').check();
    await page.getByLabel('Unlock PIN:').fill('1234');
    await page.getByRole('button', { name: 'Save and Continue' }).click();
    await page.getByRole('heading', { name: 'Patients' }).waitFor();
    await expect.poll(() => hospital.received('/user/prefs/update').length).toBe(2);
    await page.evaluate(() => window.daxelMobile?.logOut());

    hospital.fail('/user/prefs/update', { times: 1 });
    if (when.startsWith('before')) await receiveLate(page, 'prefs/update', lift);
    await enterCredentials(page, 'nurse');
    await startPage(page);
    if (when.startsWith('after')) await receiveLate(page, 'prefs/update', lift);
    await page.reload();
    await passwordPage(page).waitFor();
    expect(await page.evaluate(() => window.simulatedPhone?.biometricPrompt.asked)).toBeUndefined();
  },
);

test('a namesake at another site has a PIN of their own', async () => {
  const { page } = await openApp({ phone: 'android' });
  await registerSite(page);
  await enterCredentials(page);
  await page.getByLabel('Unlock PIN:').fill('1234');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  const { siteCode } = await page.evaluate(async () => {
    const other = await fetch('/hospital', { method: 'POST', body: '{"site":"DEMO"}' });
    return other.json();
  });
  await page.evaluate(() => window.daxelMobile?.logOut());
  await page.getByRole('button', { name: 'Change site code' }).click();
  await page.getByLabel('Enter site code:').fill(siteCode);
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByText(`Site Code: ${siteCode}`).waitFor();
  await enterCredentials(page);
  await closePinQuestion(page);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await page.evaluate(() => window.daxelMobile?.lock());
  await passwordPage(page).waitFor();
});

test('who leaves the enrollment is not let in later', async () => {
  const { page, hospital } = await openApp({ site: 'TOKEN', phone: 'android' });
  await registerSite(page, 'TOKEN');
  await enterCredentials(page);
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  const lift = hospital.fail('/mobile/authorize', { silent: true });
  await scan(page, { mfa_secret: 'JBSWY3DPEHPK3PXP', user_id: 1001 });
  await expect.poll(() => hospital.received('/mobile/authorize')).toHaveLength(2);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await passwordPage(page).waitFor();
  await receiveLate(page, 'authorize', lift);
  await page.waitForTimeout(1000);
  expect(await pinQuestion(page).count()).toBe(0);
});
