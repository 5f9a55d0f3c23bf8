import { expect, test } from 'vitest';
import { enterCredentials, registerSite, startPage } from './signingIn';
import { checkPage, openApp } from './support';

test('a sign-in that the proxy lets down is offered again, and then opens the patient list', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page, 'demo');
  await checkPage(page, 'sign-in');
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await enterCredentials(page, 'Demo');
  await page.getByRole('button', { name: 'Try Again' }).waitFor();
  await checkPage(page, 'network-error');

  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await startPage(page);
  expect(hospital.received('/user/get/me')).toHaveLength(2);
  expect(page.url()).toMatch(/#patient-list$/);
});

test('the user name is kept in lower case, and the sign-in waits for both fields', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page);
  const [username, password] = [page.getByLabel('Username'), page.getByLabel('Password:')];
  const button = page.getByRole('button', { name: 'Secure Login' });
  await expect.poll(() => username.evaluate(it => it === document.activeElement)).toBe(true);
  await page.keyboard.type('DMO');
  await username.press('ArrowLeft');
  await username.press('ArrowLeft');
  await username.press('E');
  expect(await username.inputValue()).toBe('demo');
  await password.fill('  ');
  expect(await button.isDisabled()).toBe(true);
  await password.press('Enter');
  await page.getByText('This field is required.').filter({ visible: true }).waitFor();
  await checkPage(page, 'required');

  await password.fill(' demo ');
  await page.getByRole('button', { name: 'Show password' }).click();
  expect(await password.getAttribute('type')).toBe('text');
  await page.getByRole('button', { name: 'Show password' }).click();
  await password.press('Enter');
  await startPage(page);
  expect(hospital.received('/user/get/me')).toMatchObject([{ username: 'demo' }]);
});

test("a user name that the phone's keyboard composes stands there once", async () => {
  const { page } = await openApp();
  await registerSite(page);
  const username = page.getByLabel('Username');
  await username.focus();
  const keyboard = await page.context().newCDPSession(page);
  for (const text of ['D', 'De', 'Dem', 'Demo'])
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: 4, selectionEnd: 4 });
  await page.getByLabel('Password:').focus();
  expect(await username.inputValue()).toBe('demo');
});

test("the phone's keyboard does not cover the sign-in button", async () => {
  const { page } = await openApp();
  await registerSite(page);
  await page.getByLabel('Password:').focus();
  const isSeen = () =>
    page.getByRole('button', { name: 'Secure Login' }).evaluate(button => {
      const { left, bottom } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(left + 20, bottom - 2));
    });
  await page.setViewportSize({ width: 390, height: 380 });
  await expect.poll(isSeen).toBe(true);
});

test('a password that was typed before the phone was put away lets nobody in', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await registerSite(page);
  const putAway = () =>
    page.evaluate(() => {
      window.simulatedPhone?.pause();
      window.simulatedPhone?.resume();
    });
  await page.getByLabel('Username').fill('demo');
  await page.getByLabel('Password:').fill('demo');
  await putAway();
  await page.getByRole('button', { name: 'Secure Login' }).click();
  await page.getByText('This field is required.').filter({ visible: true }).waitFor();
  expect(hospital.received('/user/get/me')).toEqual([]);

  await putAway(); // for the password manager, which fills in the field
  await page.getByLabel('Password:').fill('demo');
  await page.getByRole('button', { name: 'Secure Login' }).click();
  await startPage(page);
});

test('who has to authenticate again finds their own name, though another has come in another tab', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page);
  await enterCredentials(page);
  await startPage(page);
  const tab = await page.context().newPage();
  await tab.goto(page.url());
  await enterCredentials(tab, 'nurse');
  await startPage(tab);
  hospital.user(1001).password = 'new';
  await page.bringToFront();
  await page.locator('.k7r-dm-patient-name').first().click();
  await page.getByText('Please enter your password again.').waitFor();
  expect(await page.getByLabel('Username').inputValue()).toBe('demo');
});

test('what a user has not read waits for them, though somebody else has signed in in another tab', async () => {
  const { page } = await openApp();
  await registerSite(page);
  await enterCredentials(page);
  await page.getByLabel('Unlock PIN').waitFor();
  const tab = await page.context().newPage();
  await tab.goto(page.url());
  await enterCredentials(tab, 'nurse');
  await startPage(tab);

  await startPage(page);
  await page.evaluate(() => {
    window.daxelMobile?.showNotification('For the doctor alone', { untilRead: true });
    window.daxelMobile?.lock();
  });
  await enterCredentials(page, 'nurse');
  await startPage(page);
  expect(await page.getByText('For the doctor alone').count()).toBe(0);
  await page.evaluate(() => window.daxelMobile?.lock());
  await enterCredentials(page);
  await startPage(page);
  await page.getByText('For the doctor alone').waitFor();
});
