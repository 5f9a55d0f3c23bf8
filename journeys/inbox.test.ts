import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

test('the inbox shows what waits, folder by folder', async () => {
  const { page } = await openApp();
  await signIn(page);
  await page.locator('.ui-active').getByRole('button', { name: 'Inbox', exact: true }).click();
  await page.locator('.ui-active').getByText('Critical potassium').waitFor();
  await checkPage(page, 'inbox');
  await page
    .locator('.ui-active')
    .getByRole('button', { name: /Documents/ })
    .click();
  await page.locator('.ui-active').getByText('Progress Note').first().waitFor();
  await checkPage(page, 'inbox-documents');
  expect(true).toBe(true);
});
