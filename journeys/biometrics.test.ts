import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { enterCredentials, registerSite, signIn } from './signingIn';
import { checkPage, openApp } from './support';

const biometrics = (page: Page) => page.getByLabel('Use biometric authentication to unlock the app');
const backup = (page: Page) => page.getByLabel('Use phone PIN/Password as backup when biometric fails');

const openSettings = (page: Page) =>
  page.evaluate(`{
    const Settings = DAXEL.start.screenClass('DMBiometricAuthenticationSettings');
    daxelMobile.openPage(new Settings(daxelMobile, {}).render(), null, true);
  }`);

test('biometrics chosen at the first sign-in open the app from then on', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  Object.assign(hospital.data.config, { const_allow_user_auth_using_bio: true }); // as some servers say it
  await registerSite(page);
  await enterCredentials(page);
  await biometrics(page).check();
  await page.getByRole('button', { name: 'About biometric authentication' }).click();
  await page.getByText('only if your phone supports it').waitFor();
  await checkPage(page, 'biometrics-first');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();
  await page.getByLabel('Unlock PIN:').fill('1234');
  await page.getByRole('button', { name: 'Save and Continue' }).click();

  await page.getByRole('button', { name: 'Recognised', exact: true }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  expect(hospital.user(1001).prefs).toMatchObject({
    mobile_auth_use_biometrics_to_authenticate: 1,
    mobile_auth_use_biometric_backup_to_authenticate: 0,
  });
  const granted = 'k7r_dm_user_granted_biometric_auth_os_permission';
  expect(await page.evaluate(key => localStorage.getItem(key), granted)).toBe('true');

  // The phone ends an app that it needs no more.
  await page.evaluate(() => window.simulatedPhone?.pause());
  await page.reload();
  await page.getByRole('button', { name: 'Recognised', exact: true }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test('the choice can be changed; one that the server did not get is not kept', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  await openSettings(page);
  await backup(page).check();
  await checkPage(page, 'biometric-settings');
  const stored = () =>
    page.evaluate(() => localStorage.getItem('k7r_dm_user_enable_biometric_backup_authentication'));

  const lift = hospital.fail('/user/prefs/update', { status: 503 });
  await page.getByRole('button', { name: 'Save Settings' }).click();
  await page.getByText('Failed to save biometric settings.').waitFor();
  expect(await stored()).toBe('0');

  lift();
  await page.getByRole('button', { name: 'Save Settings' }).click();
  await page.getByText('Biometric settings saved.').waitFor();
  expect(await stored()).toBe('1');
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await openSettings(page);
  expect(await backup(page).isChecked()).toBe(true);
});

test('where the site does not allow biometrics, nobody has them', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  hospital.data.config.const_allow_user_auth_using_bio = 0;
  Object.assign(hospital.user(1001).prefs, { mobile_auth_use_biometrics_to_authenticate: 1 });
  await signIn(page);
  await openSettings(page);
  for (const choice of [biometrics(page), backup(page)]) {
    expect(await choice.isDisabled()).toBe(true);
    expect(await choice.isChecked()).toBe(false);
  }
  await page.getByRole('button', { name: 'Save Settings' }).click();
  await page.getByText('Biometric settings saved.').waitFor();
  expect(hospital.received('/user/prefs/update').at(-1)).toMatchObject({
    mobile_auth_use_biometrics_to_authenticate: 0,
    mobile_auth_use_biometric_backup_to_authenticate: 0,
  });
});
