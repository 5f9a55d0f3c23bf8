import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { type App, checkPage, openApp } from './support';

const patients = (page: Page) => page.getByRole('heading', { name: 'Patients' });
const pinPage = (page: Page) => page.getByRole('button', { name: 'Forgot PIN' });
const passwordPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });
const storedSecrets = (page: Page) => page.evaluate(() => window.DAXELShell?.secrets.readAll());

async function setPin(page: Page): Promise<void> {
  await page.evaluate(() => window.daxelMobile?.openSetPin());
  await page.getByLabel('Unlock PIN:').fill('1234');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await patients(page).waitFor();
}

async function openSignedIn(options: Parameters<typeof openApp>[0] = { phone: 'android' }): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page);
  return app;
}

test('About tells what support needs to know, and copies it', async () => {
  const { page } = await openSignedIn();
  await page.evaluate(() => {
    localStorage.setItem('k7r_dm_last_login', '12/02/2026 09:30:00');
    localStorage.setItem('k7r_dm_last_unlock', '12/01/2026 08:00:00');
    window.daxelMobile?.openAboutPage();
  });
  const value = (label: string) =>
    page.getByText(label, { exact: true }).locator('xpath=following-sibling::*');
  expect(await value('Last Unlock').innerText()).toBe('12/02/2026 09:30:00');
  expect(await value('OS Version').innerText()).toBe('Simulated Android phone, v14');
  expect(await page.getByText('Code Bundle Version').count()).toBe(0);
  await checkPage(page, 'about');

  await page.getByRole('button', { name: 'Copy Details' }).click();
  await page.getByText('Details Copied.').waitFor();
  const copied = await page.evaluate(() => window.simulatedPhone?.copiedText);
  expect(copied).toMatch(/^App Version: v4\.10\.0\nUsername: DEMO\nAPI Version: SIM_DAXEL_MOBILE\n/);
  expect(copied).toMatch(/\nAuth Type: LEGACY\nOS Version: Simulated Android phone, v14\nSite Code: DEMO\n$/);

  await page.getByRole('link').click();
  expect(await page.evaluate(() => window.simulatedPhone?.openedUrls)).toEqual([
    'https://www.example.org/privacy',
  ]);
  await page.getByRole('button', { name: 'Close' }).first().click();
  await patients(page).waitFor();
});

test('a locked app shows nothing of its user, and only the PIN opens it', async () => {
  const { page } = await openSignedIn();
  await page.evaluate(() => window.daxelMobile?.openLogout());
  await page.getByRole('button', { name: 'Cancel' }).waitFor();
  expect(await page.getByRole('button', { name: 'Lock' }).count()).toBe(0);
  await page.getByRole('button', { name: 'Cancel' }).click();
  await setPin(page);

  await page.evaluate(() => window.daxelMobile?.openLogout());
  await checkPage(page, 'logout');
  await page.evaluate(() => window.daxelMobile?.showNotification('Alpha, Sample has left'));
  await page.getByRole('button', { name: 'Lock' }).click();
  await pinPage(page).waitFor();
  expect(await page.locator('.ui-page').count()).toBe(1);
  expect(await page.getByText('Alpha, Sample').count()).toBe(0);

  await page.evaluate(() => window.simulatedPhone?.pressBack());
  expect(await page.evaluate(() => window.simulatedPhone?.isAppRunning)).toBe(false);
  await page.reload();
  await pinPage(page).waitFor();
  await page.getByLabel('four digit PIN').pressSequentially('1234');
  await patients(page).waitFor();
});

test('after a lock the same user goes on where they were, and another one at the start', async () => {
  const { page } = await openSignedIn();
  const openInbox = () => page.evaluate(() => window.daxelMobile?.mediator.broadcast('OpenInbox'));
  await openInbox();
  await page.waitForURL(/#inbox/);
  for (const [user, place] of [
    ['demo', /#inbox/],
    ['nurse', /#patient-list/],
  ] as const) {
    await page.evaluate(() => window.daxelMobile?.lock());
    await enterCredentials(page, user);
    await closePinQuestion(page);
    await page.waitForURL(place);
  }
});

test('who logs out while a chart is not saved reads so before', async () => {
  const { page, hospital } = await openSignedIn();
  await page.locator('.k7r-dm-patient-name').first().click();
  const chart = page.locator('.ui-active');
  await chart.getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  await chart.getByLabel('Code Word').fill('Heron');
  await chart.getByRole('button', { name: 'Save Changes' }).waitFor();
  const askToLogOut = async () => {
    await page.evaluate(() => window.daxelMobile?.openLogout());
    await page.getByText('Log Out of DAXEL?').waitFor();
  };
  const warning = page.getByText('There are pending Changes in a chart. They will be lost.');
  await askToLogOut();
  expect(await warning.isVisible()).toBe(true);
  await page.getByRole('button', { name: 'Cancel' }).click();

  hospital.fail('/pt_data/input/update', { cut: true });
  await chart.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Your changes may not have been saved.').waitFor();
  await askToLogOut();
  expect(await warning.isVisible()).toBe(true);
  await page.getByRole('button', { name: 'Cancel' }).click();

  await chart.getByRole('button', { name: 'Discard' }).click();
  await chart.getByRole('button', { name: 'Save Changes' }).waitFor({ state: 'hidden' });
  await askToLogOut();
  expect(await warning.count()).toBe(0);
});

test('after a log-out only the password opens the app, also after a restart', async () => {
  const { page, hospital } = await openSignedIn();
  await setPin(page);
  await page.evaluate(() => window.daxelMobile?.openLogout());
  await page.getByRole('button', { name: 'Log Out' }).click();
  await passwordPage(page).waitFor();
  expect(await storedSecrets(page)).toEqual({ k7r_dm_pin_demo: '1234' });
  expect(await page.evaluate(() => [sessionStorage.length, location.hash])).toEqual([0, '']);

  await page.reload();
  await passwordPage(page).waitFor();
  expect(hospital.received('/user/get/me')).toHaveLength(1);
  await enterCredentials(page);
  await patients(page).waitFor();
});

test('a reset leaves nothing on the phone and starts with the site code', async () => {
  const { page } = await openSignedIn();
  await setPin(page);
  await page.evaluate(() => window.daxelMobile?.openResetApp());
  await checkPage(page, 'reset-app');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await patients(page).waitFor();
  expect(await storedSecrets(page)).toMatchObject({ k7r_dm_password: 'demo' });

  await page.evaluate(() => window.daxelMobile?.openResetApp());
  await page.getByRole('button', { name: 'Reset', exact: true }).click();
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect(await storedSecrets(page)).toEqual({});
  expect(await page.evaluate(() => [{ ...localStorage }, { ...sessionStorage }, location.hash])).toEqual([
    {},
    {},
    '',
  ]);
});

test('a reset that the phone did not carry out says so, and is offered again', async () => {
  const { page } = await openSignedIn();
  await page.evaluate(() => {
    const secrets = window.DAXELShell?.secrets;
    if (!secrets) return;
    const { clear } = secrets;
    secrets.clear = () => {
      secrets.clear = clear;
      return Promise.reject({ code: 7, message: 'Keystore locked' });
    };
    window.daxelMobile?.openResetApp();
  });
  await page.getByRole('button', { name: 'Reset', exact: true }).click();
  await page.getByText('could not be deleted from this phone').waitFor();
  await checkPage(page, 'reset-failed');
  expect(await storedSecrets(page)).toEqual({ k7r_dm_password: 'demo' });
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect(await storedSecrets(page)).toEqual({});
});

test('a cleared PIN is gone, and Lock with it', async () => {
  const { page } = await openSignedIn();
  await setPin(page);
  await page.evaluate(() => window.daxelMobile?.clearPin());
  await page.getByText('Your unlock PIN has been cleared.').waitFor();
  expect(await storedSecrets(page)).toEqual({ k7r_dm_password: 'demo' });
  await page.evaluate(() => window.daxelMobile?.openLogout());
  await page.getByRole('button', { name: 'Log Out' }).waitFor();
  expect(await page.getByRole('button', { name: 'Lock' }).count()).toBe(0);
});

test.each([
  ['android', 'market://details?id=org.example.daxelmobile'],
  ['ios', 'itms-apps://itunes.apple.com/app/id000000000'],
] as const)('on %s a newer version is offered from its store', async (phone, store) => {
  const { page } = await openSignedIn({ phone });
  const check = (version: string) =>
    page.evaluate(version => {
      if (!window.daxelMobile) return;
      window.daxelMobile.currentAppVersion = version;
      window.daxelMobile.checkForUpgrade();
    }, version);
  for (const version of ['4.10.0', '4.9.12']) {
    await check(version);
    await page.getByText('Your installed version (4.10.0) is the latest').click();
  }
  await check('4.11.0');
  await page.getByText('(version 4.11.0)').waitFor();
  await checkPage(page, 'upgrade');
  await page.getByRole('button', { name: 'Upgrade' }).click();
  expect(await page.evaluate(() => window.simulatedPhone?.openedUrls)).toEqual([store]);
  await page.getByRole('button', { name: 'Later' }).click();
  await patients(page).waitFor();
});
