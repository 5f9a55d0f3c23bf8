import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { checkPage, openApp } from './support';

const patients = (page: Page) => page.getByRole('heading', { name: 'Patients' });
const storedSecrets = (page: Page) => page.evaluate(() => window.DAXELShell?.secrets.readAll());

async function paste(page: Page, text: string): Promise<void> {
  await page.getByLabel('Unlock PIN').focus();
  await page.keyboard.insertText(text);
}

test('the first sign-in asks for a PIN, which opens the app from then on', async () => {
  const { page } = await openApp({ phone: 'ios' });
  await registerSite(page);
  await enterCredentials(page);
  const pin = page.getByLabel('Unlock PIN');
  await pin.waitFor();
  await checkPage(page, 'set-first-pin');
  await paste(page, 'a1b2');
  expect(await pin.inputValue()).toBe('12');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await page.getByText('Your unlock PIN must be 4 characters in length.').waitFor();
  await page.keyboard.type('1278');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await patients(page).waitFor();

  expect(await storedSecrets(page)).toEqual({ k7r_dm_password: 'demo', k7r_dm_pin_demo: '1278' });
  await page.reload();
  await page.getByLabel('four digit PIN').pressSequentially('1278');
  await patients(page).waitFor();
});

test('the back key leaves the first PIN for later', async () => {
  const { page } = await openApp({ phone: 'android' });
  await registerSite(page);
  await enterCredentials(page);
  await page.getByLabel('Unlock PIN').waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await patients(page).waitFor();
  expect(await storedSecrets(page)).toEqual({ k7r_dm_password: 'demo' });
});

test('a PIN can be changed and cleared', async () => {
  const { page } = await openApp({ phone: 'android' });
  const open = () => page.evaluate(() => window.daxelMobile?.openSetPin(null, { show_clear_pin: true }));
  await signIn(page);
  await open();
  await page.getByLabel('Unlock PIN').fill('1234');
  await page.keyboard.press('Enter');
  await patients(page).waitFor();
  await open();
  await checkPage(page, 'change-pin');
  await page.getByLabel('Unlock PIN').fill('4321');
  await page.getByRole('button', { name: 'Set PIN' }).click();
  await patients(page).waitFor();
  expect(await storedSecrets(page)).toMatchObject({ k7r_dm_pin_demo: '4321' });

  await open();
  await page.getByRole('button', { name: 'Clear PIN' }).click();
  await page.getByText('Your unlock PIN has been cleared.').waitFor();
  await patients(page).waitFor();
  expect(await storedSecrets(page)).toEqual({ k7r_dm_password: 'demo' });
});

test('a PIN lets its own user in, also when somebody else has signed in in another tab', async () => {
  const { page } = await openApp();
  await registerSite(page);
  await enterCredentials(page);
  await paste(page, '1234');
  await page.getByRole('button', { name: 'Save and Continue' }).click();
  await patients(page).waitFor();
  await page.evaluate(() => window.daxelMobile?.lock());
  const tab = await page.context().newPage();
  await tab.goto(page.url());
  await enterCredentials(tab, 'nurse');
  await startPage(tab);

  await page.getByLabel('four digit PIN').fill('1234');
  await page.getByText('Please enter your password again to go on.').waitFor();
  expect(await page.getByLabel('Username').inputValue()).toBe('demo');
  await page.getByLabel('Password:').fill('demo');
  await page.getByRole('button', { name: 'Secure Login' }).click();
  await patients(page).waitFor();
  // By this the phone tells whose the unfinished work is.
  const owner = await page.evaluate(() => localStorage.getItem('k7r_dm_values_owner'));
  expect(owner).toContain('demo');
});
