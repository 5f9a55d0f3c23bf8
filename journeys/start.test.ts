import { expect, test } from 'vitest';
import { checkPage, openApp } from './support';

test('the app opens with its first page', async () => {
  const { page } = await openApp();
  await page.getByRole('heading', { name: 'DAXEL Mobile' }).waitFor();
  expect(await page.title()).toBe('DAXEL Mobile');
  await checkPage(page, 'first-page');
});

test('a missing setting shows its message and nothing else', async () => {
  const { page } = await openApp({ settings: { googleAppId: undefined } });
  await page.getByText('Configuration file has not been loaded.').waitFor();
  expect(await page.getByRole('button').count()).toBe(0);
  await checkPage(page, 'missing-setting');
});
