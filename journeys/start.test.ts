import { expect, test } from 'vitest';
import { checkPage, openApp } from './support';

test('a missing setting shows its message and nothing else', async () => {
  const { page } = await openApp({ settings: { googleAppId: undefined } });
  await expect
    .poll(() => page.locator('body').innerText())
    .toContain('Configuration file has not been loaded.');
  await checkPage(page, 'missing-setting');
});
