import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { openPhones } from './openPhones';
import { signIn } from './signingIn';
import { checkPage, openApp, swipe } from './support';

async function openInbox(page: Page) {
  await page.locator('.ui-active').getByRole('button', { name: 'Inbox', exact: true }).click();
  const shown = page.locator('.ui-active');
  const row = (text: string) => shown.locator('li', { hasText: text }).first();
  const button = (name: string | RegExp) => shown.getByRole('button', { name, exact: true });
  return { shown, row, button, popup: page.locator('dialog .ui-popup') };
}

test('a critical potassium is opened, acknowledged with a task, and its history tells so', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  const { shown, row, button, popup } = await openInbox(page);
  await row('Potassium')
    .getByRole('button', { name: /Potassium/ })
    .first()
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
  await signIn(page);
  const { shown, row, button } = await openInbox(page);
  await row('5.9 g/dL')
    .getByRole('button', { name: /Hemoglobin/ })
    .first()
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

test('one phone forwards an alert, the other one gets it and answers; the first one reads so in its history', async () => {
  const { page, nurse, hospital } = await openPhones();
  await nurse.getByRole('dialog', { name: 'Menu' }).waitFor(); // it opens by itself for who has no patients
  await nurse.keyboard.press('Escape');
  const colleague = await openInbox(nurse);
  const doctor = await openInbox(page);
  await swipe(page, doctor.row('Sodium'), 'right');
  await doctor
    .row('Sodium')
    .getByRole('button', { name: /^Forward/ })
    .click();
  await doctor.shown.getByRole('button', { name: 'Choose recipients' }).click();
  await doctor.shown.getByLabel('Physicians Only').uncheck();
  await doctor.shown.getByLabel('Search for Provider:').fill('Nurse');
  await doctor.button('Search').click();
  await doctor.shown.getByRole('checkbox', { name: /Nurse, Sample/ }).click();
  await doctor.button('Save').click();
  await checkPage(page, 'alert-forward');
  await doctor.button('Confirm').click();
  await doctor.popup.getByText('Nurse, Sample').waitFor();
  await checkPage(page, 'alert-forwarded');
  await doctor.popup.getByText('Close', { exact: true }).click();
  await doctor.row('Sodium').getByText('Forwarded').waitFor();

  await nurse.getByText('New Result:').waitFor();
  const alert = colleague.row('Forwarded to you');
  await alert
    .getByRole('button', { name: /Potassium/ })
    .first()
    .click();
  await colleague.popup.getByRole('button', { name: 'Acknowledge' }).click();
  await colleague.shown.getByLabel('None').check();
  await colleague.button('Confirm').click();
  await alert.waitFor({ state: 'detached' });

  await swipe(page, doctor.row('Sodium'), 'right');
  await doctor
    .row('Sodium')
    .getByRole('button', { name: /^History/ })
    .click();
  await doctor.shown.getByText('Acknowledged by Nurse, Sample.').waitFor();
  expect(hospital.received('/reminder/forward')).toMatchObject([
    { forward_prsnl_id: 1002, event_id: 80_011 },
  ]);
});

test('an answer reaches its alert, whatever the list shows by then', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  const { shown, row, button, popup } = await openInbox(page);
  await row('Sodium')
    .getByRole('button', { name: /Potassium/ })
    .first()
    .click();
  await popup.getByRole('button', { name: 'Acknowledge' }).click();
  await shown.getByLabel('None').check();
  const reads = hospital.received('/inbox/read').length;
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('RefreshInboxList'));
  await expect.poll(() => hospital.received('/inbox/read').length).toBeGreaterThan(reads);
  await button('Confirm').click();
  await row('CT Head').waitFor();
  await expect.poll(() => shown.locator('#reminder-id-8001').count()).toBe(0);
  expect(hospital.received('/reminder/critical/acknowledge')).toMatchObject([{ reminder_id: 8001 }]);
});

test('alerts are muted by their rule, flagged, held to be read, and dismissed from their rows', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  const { shown, row, popup } = await openInbox(page);
  const act = async (text: string, name: RegExp, side: 'left' | 'right' = 'left') => {
    const message = page.locator('.ui-toast').getByRole('button', { name: 'Close' });
    if (await message.isVisible()) await message.click();
    await swipe(page, row(text), side);
    await checkPage(page, 'alert-row');
    await row(text).getByRole('button', { name }).click();
  };
  // Both alerts of the muted rule.
  const muted = shown.locator('.ui-state', { hasText: 'Muted' });
  await expect.poll(() => muted.count()).toBe(2);
  await act('Lactate', /^Unmute/);
  await expect.poll(() => muted.count()).toBe(0);

  await act('Vancomycin', /^Mute/);
  await popup.getByText('Mute for how long?').waitFor();
  await checkPage(page, 'alert-mute');
  await popup.getByRole('button', { name: '1 hour' }).click();
  await expect.poll(() => muted.count()).toBe(1);
  await act('Vancomycin', /^Flag/);
  await row('Vancomycin').getByText('Follow-up').waitFor();

  const text = row('Vancomycin').getByRole('button', { name: /Vancomycin/ });
  const box = await text.boundingBox();
  if (!box) throw new Error('The row is out of sight');
  await page.mouse.move(box.x + 40, box.y + 20);
  await page.mouse.down();
  await expect.poll(() => hospital.received('/reminder/update').at(-1)).toMatchObject({ read_ind: 1 });
  await page.mouse.up();
  await row('Vancomycin').getByText('Unread:').waitFor({ state: 'detached' }); // until then the list feels no finger
  await act('Vancomycin', /^Dismiss/);
  await row('Vancomycin').waitFor({ state: 'detached' });
});
