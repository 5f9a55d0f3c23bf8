import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp, swipe } from './support';

async function openInbox(page: Page, username = 'demo') {
  await signIn(page, 'DEMO', username);
  await page.locator('.ui-active').getByRole('button', { name: 'Inbox', exact: true }).click();
  const shown = page.locator('.ui-active');
  const row = (text: string) => shown.locator('li', { hasText: text }).first();
  const button = (name: string | RegExp) => shown.getByRole('button', { name, exact: true });
  return { shown, row, button, popup: page.locator('dialog .ui-popup') };
}

test('a critical potassium is opened, acknowledged with a task, and its history tells so', async () => {
  const { page, hospital } = await openApp();
  const { shown, row, button, popup } = await openInbox(page);
  await row('Potassium')
    .getByRole('button', { name: /Potassium/ })
    .click();
  await popup.getByText('Potassium 6.8 mmol/L').waitFor();
  await checkPage(page, 'alert-popup');
  await popup.getByRole('button', { name: 'Acknowledge' }).click();
  await shown.getByText('Potassium 6.8 mmol/L').waitFor();
  await shown.getByLabel('Add to Task List').check();
  await shown.getByLabel('Add Reminder to Message Center').check();
  await shown.getByLabel('Message Details:').fill('Repeat at 6 pm');
  await checkPage(page, 'alert-acknowledge');
  await button('Confirm').click();
  await shown.getByRole('heading', { name: 'Create a New Task' }).waitFor();
  expect(await shown.getByLabel('Description:').inputValue()).toBe('F/U Potassium 6.8 mmol/L Okafemi, Tunde');
  expect(hospital.received('/reminder/critical/acknowledge')).toMatchObject([{ event_id: 80_011 }]);
});

test('a site writes a page of its own about an alert, with all that can be done', async () => {
  const { page } = await openApp();
  const { shown, row, button } = await openInbox(page);
  await row('5.9 g/dL')
    .getByRole('button', { name: /Hemoglobin/ })
    .click();
  await shown.getByText('Transfuse below 7 g/dL.').waitFor();
  await checkPage(page, 'alert-rich');
  await button('Reject').click();
  await shown.getByRole('radio', { name: 'Other' }).check();
  await checkPage(page, 'alert-reject');
  await button('Back').click();
  await button('History').click();
  await shown.getByText('Sent.').waitFor();
  await checkPage(page, 'alert-history');
});

test('an alert row', async () => {
  const { page } = await openApp();
  const { row, popup } = await openInbox(page);
  await swipe(page, row('Vancomycin'), 'left');
  await checkPage(page, 'alert-row');
  await row('Vancomycin').getByRole('button', { name: /^Mute/ }).click();
  await popup.getByText('Mute for how long?').waitFor();
  await checkPage(page, 'alert-mute');
});
