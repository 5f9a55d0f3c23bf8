import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { enterCredentials, registerSite, scan, startPage } from './signingIn';
import { type App, checkPage, openApp, swipe } from './support';

const secret = 'JBSWY3DPEHPK3PXP';
const storedSecret = (page: Page) =>
  page.evaluate(async () => (await window.DAXELShell?.secrets.readAll())?.['mfa_totp_secret_sim-token_1001']);

/** A site with multi-factor authentication asks the new user to enroll. */
async function openEnrollment(phone?: 'android' | 'ios'): Promise<App> {
  const app = await openApp({ site: 'TOKEN', phone });
  await registerSite(app.page, 'TOKEN');
  await enterCredentials(app.page);
  await app.page.getByRole('heading', { name: 'MFA Enrollment' }).waitFor();
  return app;
}

/** The app tells what is wrong with the code, and stays on the page. */
async function scanInVain(page: Page, code: object | string | null): Promise<void> {
  await scan(page, code);
  await page.getByRole('button', { name: 'Scan the QR code' }).waitFor();
}

test('the tutorial leads through the steps by buttons, dots and swipes', async () => {
  const { page } = await openEnrollment();
  expect(await page.getByRole('button', { name: 'Reset Enrollment' }).isDisabled()).toBe(true);
  await checkPage(page, 'enrollment');
  await page.getByRole('button', { name: 'See How to Enroll' }).click();
  expect(await page.getByRole('button', { name: 'Prior' }).isDisabled()).toBe(true);
  await checkPage(page, 'enrollment-tutorial-1');

  const lastStep = page.getByText('5. Tap "Start Enrollment"');
  await page.getByRole('button', { name: 'Next' }).click();
  await lastStep.waitFor();
  await checkPage(page, 'enrollment-tutorial-2');
  await page.getByRole('button', { name: 'Page 1' }).click();
  await page.getByText('1. In PowerChart').waitFor();
  await swipe(page, page.getByText('1. In PowerChart'), 'left');
  await lastStep.waitFor();

  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'See How to Enroll' }).click();
  await page.getByText('1. In PowerChart').waitFor();
});

test("the phone's back key leads from the tutorial to where it was opened, not out of the sign-in", async () => {
  const { page } = await openEnrollment('android');
  await page.getByRole('button', { name: 'See How to Enroll' }).click();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await page.getByRole('button', { name: 'Start Enrollment' }).waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
});

test('a typed secret enrolls, and one that can not be a secret is refused', async () => {
  const { page, hospital } = await openEnrollment();
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  await checkPage(page, 'enrollment-start-typed');
  await page.getByLabel('Secret:').fill('not a secret!');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Invalid secret.').waitFor();
  expect(hospital.received('/mobile/authorize')).toHaveLength(1);

  await page.getByLabel('Secret:').fill(secret.toLowerCase());
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('MFA has been successfully activated.').waitFor();
  await startPage(page);
  expect(hospital.received('/mobile/authorize').at(-1)?.otp_code).toMatch(/^\d{6}$/);
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain(secret);
});

test.each(['android', 'ios'] as const)("on %s the user's own code enrolls, and no other", async phone => {
  const { page } = await openEnrollment(phone);
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  await checkPage(page, 'enrollment-start-scan');
  await scanInVain(page, null);
  for (const unreadable of [
    'https://example.org',
    { mfa_secret: secret, user_id: '' },
    { mfa_secret: '1!', user_id: 1001 },
    { mfa_secret: '', user_id: 1001 },
  ]) {
    await scanInVain(page, unreadable);
    await page.getByText('Please refresh the page and try scanning').waitFor();
    await page.getByRole('alert').click();
  }
  await scanInVain(page, { mfa_secret: secret, user_id: 1002 });
  await page.getByText('belongs to a different user').waitFor();
  expect(await storedSecret(page)).toBeUndefined();

  await page.getByRole('button', { name: 'Scan the QR code' }).click();
  await page.getByText('Opening camera, please wait.').waitFor();
  await page.evaluate(
    text => window.simulatedPhone?.scanner.answer(text),
    JSON.stringify({ mfa_secret: secret, user_id: '1001.00' }), // as the health record writes ids
  );
  await startPage(page);
  expect(await storedSecret(page)).toBe(secret);
});

test('a reset gives this phone the new secret at once; one that fails changes nothing', async () => {
  const { page, hospital } = await openEnrollment('android');
  hospital.data.config.const_daxel_application_name = ''; // as servers write what nobody has set
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  await scan(page, { mfa_secret: secret, user_id: '1001' });
  await startPage(page);

  const body = { status: 'OK', data: { k7r_data_out: {} } };
  const lift = hospital.fail('/user/mfa/activate', { status: 200, body });
  await page.evaluate(() => window.daxelMobile?.showMFAenrollmentPage(false, true));
  expect(await page.getByRole('button', { name: 'Start Enrollment' }).isDisabled()).toBe(true);
  await page.getByRole('button', { name: 'Reset Enrollment' }).click();
  await checkPage(page, 'enrollment-reset');
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('MFA reset failed.').waitFor();
  expect(await storedSecret(page)).toBe(secret);

  lift();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('MFA reset completed.').waitFor();
  await page.getByText('page in DAXEL in PowerChart').waitFor();
  const user = hospital.user(1001);
  expect(user.multiFactorSecret).not.toBe(secret);
  expect(await storedSecret(page)).toBe(user.multiFactorSecret);
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test('where sign-in gives a token, pictures are fetched with it', async () => {
  const { page, hospital } = await openEnrollment();
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  await page.getByLabel('Secret:').fill(secret);
  await page.getByRole('button', { name: 'Save' }).click();
  await startPage(page);
  await page.evaluate(() => {
    // Not in a page: that may still be drawn afresh.
    document.body.insertAdjacentHTML('beforeend', '<img data-media="/user/1001/avatar" alt="Me">');
    window.daxelMobile?._jqmEnhance(document.body);
  });
  const picture = page.getByAltText('Me');
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(144);
  const [sent] = hospital.exchanges('GET /user/:id/avatar').slice(-1);
  expect(sent?.headers.authorization).toMatch(/^Bearer /);
  expect(sent?.address).not.toContain('session');
});
