import type { Page } from 'playwright';
import { allAnswered, atRest } from './support';

/** From a fresh installation to the full sign-in page. */
export async function registerSite(page: Page, siteCode = 'DEMO'): Promise<void> {
  await page.getByLabel('Site code').fill(siteCode);
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
}

export async function enterCredentials(page: Page, username = 'demo', password = 'demo'): Promise<void> {
  await page.getByLabel('Username').fill(username);
  await page.getByLabel('Password:').fill(password);
  await page.getByRole('button', { name: 'Secure Login' }).click();
}

/** Has the phone's scanner read a QR code, or close without one. */
export async function scan(page: Page, code: object | string | null): Promise<void> {
  const text = typeof code === 'string' || code === null ? code : JSON.stringify(code);
  await page.getByRole('button', { name: 'Scan the QR code' }).click();
  await page.evaluate(text => window.simulatedPhone?.scanner.answer(text), text);
}

/** It comes at the first sign-in. */
export async function closePinQuestion(page: Page): Promise<void> {
  await page
    .getByRole('dialog', { name: 'Security Settings' })
    .getByRole('button', { name: 'Close' })
    .click();
}

/** Past the question for a PIN. */
export async function startPage(page: Page): Promise<void> {
  await closePinQuestion(page);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await atRest(page);
}

/** Gives the phone, or the browser, the second factor of the user `demo`. */
async function enroll(page: Page): Promise<void> {
  const secret = 'JBSWY3DPEHPK3PXP';
  await page.getByRole('button', { name: 'Start Enrollment' }).click();
  if (await page.evaluate(() => window.simulatedPhone !== undefined)) {
    await scan(page, { mfa_secret: secret, user_id: 1001 });
  } else {
    await page.getByLabel('Secret:').fill(secret);
    await page.getByRole('button', { name: 'Save' }).click();
  }
}

/** From a fresh installation to the start page of the site that `openApp` was given, with all it shows. */
export async function signIn(page: Page, siteCode = 'DEMO', username = 'demo'): Promise<void> {
  await registerSite(page, siteCode);
  await enterCredentials(page, username);
  if (siteCode === 'TOKEN') await enroll(page);
  await startPage(page);
  await allAnswered(page);
}
