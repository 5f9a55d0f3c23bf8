import { expect, test } from 'vitest';
import { checkPage, openApp } from './support';

// Version 4.10.0 is installed.

test('a newer version is offered once', async () => {
  const { page, hospital } = await openApp();
  const offer = page.getByRole('heading', { name: 'Upgrade available.' });
  const signInPage = page.getByRole('button', { name: 'Secure Login' });
  hospital.site.profile = { minimum_app_version: '4.9.12', current_app_version: '4.10.1' };
  await page.getByLabel('Site code').fill('DEMO');
  await page.getByRole('button', { name: 'Next' }).click();
  await offer.waitFor();
  await checkPage(page, 'upgrade-available');
  await page.getByRole('button', { name: 'Later' }).click();
  await signInPage.waitFor();
  expect(await page.evaluate(() => localStorage.getItem('k7r_dm_ignore_version'))).toBe('4101');

  await page.reload();
  await signInPage.waitFor();
  hospital.site.profile.current_app_version = '4.11.0';
  await page.reload();
  await offer.waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await signInPage.waitFor();
});

test.each([
  ['android', 'market://details?id=org.example.daxelmobile'],
  ['ios', 'itms-apps://itunes.apple.com/app/id000000000'],
] as const)('on %s a version that is too old leads to the store', async (phone, store) => {
  const { page, hospital } = await openApp({ phone });
  hospital.site.profile = { minimum_app_version: '4.10.1', current_app_version: '4.11.0' };
  await page.getByLabel('Site code').fill('DEMO');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Upgrade Now' }).click();
  await checkPage(page, 'upgrade-required');
  expect(await page.evaluate(() => window.simulatedPhone?.openedUrls)).toEqual([store]);

  await page.reload();
  await page.getByRole('heading', { name: 'Upgrade required.' }).waitFor();
  if (phone === 'ios') return;
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await page.getByLabel('Site code').fill('OTHER');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByText('Failed to register site code.').waitFor();
});

test('where the hospital installs the app, an old version is told and goes on', async () => {
  const { page, hospital } = await openApp({ site: 'EXPIRE' });
  hospital.site.profile = { minimum_app_version: '4.10.1', current_app_version: '4.11.0' };
  await page.getByLabel('Site code').fill('EXPIRE');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('heading', { name: 'Your app is out of date.' }).waitFor();
  await checkPage(page, 'upgrade-no-store');
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
});
