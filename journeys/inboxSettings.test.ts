import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { checkPage, openApp } from './support';

async function openInbox(page: Page) {
  const shown = page.locator('.ui-active');
  const button = (name: string | RegExp) => shown.getByRole('button', { name, exact: true });
  await button('Inbox').click();
  await shown.locator('.k7r-dm-inbox-row').first().waitFor();
  return { shown, button, folders: shown.locator('[data-folder]') };
}

test('who is new to the inbox reads how it works, and once is enough', async () => {
  const { page } = await openApp({ stored: { show_inbox_educational_overlay: 'true' } });
  await signIn(page);
  const { shown, button } = await openInbox(page);
  const help = page.getByRole('dialog', { name: 'How to use the inbox' });
  for (const [words, look] of [
    ['SWIPE LEFT', 'first'],
    ['TAP "Top"', 'second'],
    ['TAP "Sort"', 'third'],
  ]) {
    await help.getByText(words ?? '').waitFor();
    await checkPage(page, `inbox-introduction-${look}`);
    if (look !== 'third') await button('Next').click();
  }
  const enough = page.getByLabel("Don't show this message again");
  await enough.check();
  await button('Prior').click();
  expect(await enough.isChecked()).toBe(false); // it is asked on each screen
  await enough.check();
  await button('OK').click();
  await help.waitFor({ state: 'detached' });
  await button('Settings').click();
  await shown.getByRole('heading', { name: 'Inbox Settings' }).waitFor();
  expect(await page.evaluate(() => localStorage.getItem('show_inbox_educational_overlay'))).toBe('false');
});

test('the inbox follows its settings at once, and after the next start', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  const { shown, button, folders } = await openInbox(page);
  await expect.poll(() => folders.count()).toBe(5);
  const dismissed = shown.locator('.k7r-dm-inbox-dismissed');
  expect(await dismissed.count()).toBe(0);

  await button('Settings').click();
  const open = (group: string) => shown.locator('summary', { hasText: group }).click();
  await open('Inbox Folder');
  await checkPage(page, 'settings-folders');
  await shown.getByLabel('documents').uncheck();
  await open('Inbox Folder');
  await open('Notify Settings');
  await checkPage(page, 'settings-notify');
  await shown.getByLabel('Dismissed items.').check();
  await button(/^Choose a sound for Critical/).click();
  await checkPage(page, 'settings-sounds');
  await shown.getByRole('option', { name: 'Triple bell alert' }).click();
  const sound = page.waitForResponse(/sounds/);
  await button('Play the sound for critical notifications').click();
  expect((await sound).url()).toContain('/sounds/triple_bell_alert.wav');
  await button('Open "Do Not Disturb" Settings').click();
  await page.getByText('Opening phone settings').click();
  await open('Notify Settings');
  await open('Secure Messaging/Calling');
  await shown.getByLabel('Send message').check();
  await checkPage(page, 'settings-vendors');
  await button('Save Settings').click();
  await page.getByText('Settings saved.').waitFor();

  const isFollowed = async () => {
    await expect.poll(() => folders.count()).toBe(4);
    await dismissed.first().waitFor();
  };
  await isFollowed();
  expect(hospital.received('/inbox/read').at(-1)).toMatchObject({ inbox_show_dismissed: 1 });
  await page.reload();
  await enterCredentials(page);
  await closePinQuestion(page);
  await shown.locator('.k7r-dm-inbox-row').first().waitFor();
  await isFollowed();
  await button('Settings').click();
  await open('Notify Settings');
  await button(/^Choose a sound for Critical.*Triple bell alert$/).waitFor();
});
