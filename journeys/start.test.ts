import { expect, test } from 'vitest';
import { enterCredentials, registerSite, startPage } from './signingIn';
import { checkPage, openApp } from './support';

test('the app opens with its first page', async () => {
  const { page } = await openApp();
  await page.getByRole('heading', { name: 'DAXEL Mobile' }).waitFor();
  expect(await page.title()).toBe('DAXEL Mobile');
  // What a browser has translated, such as the choices of a chart, would be saved so.
  expect(await page.evaluate(() => document.body.translate)).toBe(false);
  await checkPage(page, 'first-page');
});

test('a missing setting shows its message and nothing else', async () => {
  const { page } = await openApp({ settings: { googleAppId: undefined } });
  await page.getByText('Configuration file has not been loaded.').waitFor();
  expect(await page.getByRole('button').count()).toBe(0);
  await checkPage(page, 'missing-setting');
});

test('the sign-in page is there before the screens; the start page waits for them, and asks again for missing ones', async () => {
  const { page } = await openApp();
  const screens = '**/screens.js';
  await page.route(screens, route => route.abort());
  await page.reload();
  await registerSite(page);
  await enterCredentials(page);
  await page.getByRole('heading', { name: 'Failed to load DAXEL config.' }).waitFor();

  let deliver = () => {};
  const delivery = new Promise<void>(resolve => {
    deliver = resolve;
  });
  await page.route(screens, async route => {
    await delivery;
    await route.continue();
  });
  const asked = page.waitForRequest(screens);
  await page.getByRole('button', { name: 'Try Again' }).click();
  await asked;
  await page.getByRole('dialog', { name: 'Loading' }).waitFor();
  deliver();
  await startPage(page);
});
