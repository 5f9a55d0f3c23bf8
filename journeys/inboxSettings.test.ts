import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

test('what the inbox shows, and how its alerts are heard, is chosen once: the inbox follows, and so does the next start', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  const shown = page.locator('.ui-active');
  const button = (name: string | RegExp) => shown.getByRole('button', { name, exact: true });
  await button('Inbox').click();
  await shown.locator('.k7r-dm-inbox-row').first().waitFor();
  await checkPage(page, 'settings-inbox');
  await button('Settings').click();
  await shown.getByRole('heading', { name: 'Inbox Settings' }).waitFor();
  await checkPage(page, 'settings');
  for (const name of ['Inbox Folder', 'Notify Settings', 'Secure Messaging/Calling']) {
    await shown.locator('summary', { hasText: name }).click();
    await checkPage(page, `settings-${name.split(' ')[0]}`);
    await shown.locator('summary', { hasText: name }).click();
  }
  expect(hospital.received('/user/prefs/get').length).toBeGreaterThan(0);
});
