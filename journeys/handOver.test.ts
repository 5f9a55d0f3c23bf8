// One phone, several people: nothing that one of them has begun reaches the next.
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, registerSite, scan, startPage } from './signingIn';
import { openApp, receiveLate } from './support';

const passwordPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });
const pinQuestion = (page: Page) => page.getByRole('dialog', { name: 'Security Settings' });

test('a sign-in that is given up for another site asks for nothing more', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await registerSite(page);
  const lift = hospital.fail('/user/prefs/update', { silent: true });
  await enterCredentials(page);
  await expect.poll(() => hospital.received('/user/prefs/update')).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  await page.getByRole('button', { name: 'Change site code' }).click();
  await receiveLate(page, '/user/prefs/update', lift);
  await page.clock.runFor(1000);
  expect(hospital.received('/config/get')).toEqual([]);
});

test('who begins to type while the first user is still being let in does not get their patients', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await registerSite(page);
  const lift = hospital.fail('/config/get', { silent: true });
  await enterCredentials(page);
  await expect.poll(() => hospital.received('/config/get')).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  await page.getByLabel('Username').fill('n');
  await receiveLate(page, '/config/get', lift);
  await page.clock.runFor(1000);
  expect(await pinQuestion(page).count()).toBe(0);
});

test('nobody counts as active before they are let in', async () => {
  const { page, hospital } = await openApp();
  await page.clock.install();
  await registerSite(page);
  hospital.fail('/config/get', { silent: true });
  await enterCredentials(page);
  await expect.poll(() => hospital.received('/config/get')).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  hospital.fail('/mobile/authorize', { silent: true });
  await enterCredentials(page, 'nurse');
  await expect.poll(() => hospital.received('/mobile/authorize')).toHaveLength(2);
  await page.clock.fastForward(46_000);
  await page.keyboard.press('Shift');
  await page.waitForTimeout(300);
  const reports = hospital.exchanges('POST /user/:id').map(({ address }) => address);
  expect(reports.filter(address => !address.includes('/user/1001?'))).toEqual([]);
});

test("the next user's app opens by no biometrics that only the first one chose", async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await registerSite(page);
  await enterCredentials(page);
  await pinQuestion(page).waitFor();
  const lift = hospital.fail('/user/prefs/update', { silent: true });
  await page.getByLabel('Use biometric authentication to unlock the app').check();
  await page.getByLabel('Unlock PIN:').fill('1234');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await page.evaluate(() => window.daxelMobile?.logOut());

  hospital.fail('/user/prefs/update', { times: 1 });
  await enterCredentials(page, 'nurse');
  await startPage(page);
  await receiveLate(page, 'prefs/update', lift);
  await page.reload();
  await passwordPage(page).waitFor();
  expect(await page.evaluate(() => window.simulatedPhone?.biometricPrompt.asked)).toBeUndefined();
});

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
