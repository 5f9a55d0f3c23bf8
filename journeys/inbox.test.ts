import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { countsFor } from '../demo/hospital/inbox';
import { inboxOf } from '../demo/hospital/inboxes';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { checkPage, openApp } from './support';

async function openInbox(phone?: 'android') {
  const app = await openApp({ phone });
  const { page } = app;
  await signIn(page);
  const shown = page.locator('.ui-active');
  await shown.getByRole('button', { name: 'Inbox', exact: true }).click();
  await shown.locator('.k7r-dm-inbox-row').first().waitFor();
  return { ...app, shown };
}

/** The number that a folder's button shows. */
async function unread(page: Page, folder: string): Promise<number> {
  const badge = page.locator(`#k7r-jq-ui-panel-selector-${folder} .ui-badge`);
  return Number.parseInt((await badge.textContent()) ?? '', 10);
}

test('an alert, a document and results are read and done with, and every badge counts what is left', async () => {
  const { page, shown } = await openInbox();
  await checkPage(page, 'inbox');
  const alerts = await unread(page, 'notify');
  await shown
    .getByRole('button', { name: /Lactate/ })
    .first()
    .click();
  await page.getByRole('dialog').getByText('Lactate').first().waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => unread(page, 'notify')).toBe(alerts - 1);
  const tab = shown.getByRole('button', { name: 'Inbox', exact: true });
  const description = `${alerts - 1} unread, critical results`;
  expect(await tab.getAttribute('aria-description')).toBe(description);
  await shown.getByRole('button', { name: 'Pt List' }).click();
  await shown.getByRole('heading', { name: 'Patients' }).waitFor();
  expect(await tab.getAttribute('aria-description')).toBe(description);
  await tab.click();

  await shown.getByRole('button', { name: /Documents/ }).click();
  const first = shown.locator('.k7r-dm-inbox-row').first();
  await first.getByText(/Operative Report/).waitFor();
  await checkPage(page, 'inbox-documents');
  const waiting = await unread(page, 'documents');
  const patient = shown.getByText('ABERNALD, ROSALIND').first();
  // Who has signed it must still review it.
  for (const [action, left] of [
    ['Sign', waiting - 1],
    ['Review', waiting - 1],
  ] as const) {
    await first.getByRole('button', { name: /Operative Report on/ }).click();
    await shown.getByText('Event Id:').waitFor();
    if (action === 'Sign') await checkPage(page, 'inbox-document');
    await shown.getByText('Event Id:').scrollIntoViewIfNeeded();
    await shown.getByRole('button', { name: action }).click();
    await page.getByText(/Successfully \w+ed document/).waitFor();
    await expect.poll(() => unread(page, 'documents')).toBe(left);
    if (action === 'Sign') await patient.waitFor();
  }
  await expect.poll(() => first.textContent()).toContain('BIRCHLEY');

  await shown.getByRole('button', { name: /Results/ }).click();
  await shown
    .getByText(/^Count:/)
    .first()
    .waitFor();
  await checkPage(page, 'inbox-results');
  const results = await unread(page, 'results');
  await shown
    .getByText(/^Count: 4/)
    .first()
    .click();
  await shown.getByRole('heading', { name: 'Result Table' }).waitFor();
  await checkPage(page, 'event-results');
  await shown.getByLabel('Select all').check();
  await shown.getByRole('button', { name: 'Endorse' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await page.getByText('All event results were endorsed correctly.').waitFor();
  await expect.poll(() => unread(page, 'results')).toBe(results - 1);
});

test('a notification on the locked phone leads to its alert, whatever the inbox shows by then', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  const shown = page.locator('.ui-active');
  const { reminders } = inboxOf(hospital.data, 1001);
  const alert = reminders[4];
  if (!alert) throw new Error('No alerts');
  const bySite = reminders.find(({ tpl_inbox_detail }) => tpl_inbox_detail);
  if (bySite) bySite.tpl_inbox_detail = btoa('<p>Why? <textarea>As charted</textarea></p>');
  const notify = (isLocked: boolean) =>
    page.evaluate(
      async ([payload, isLocked]) => {
        if (isLocked) window.daxelMobile?.lock();
        await window.simulatedPhone?.push(payload);
        await window.simulatedPhone?.tapNotification();
      },
      [
        {
          notification_id: alert.notifications[0]?.notification_id ?? 0,
          notification_type: 'NewReminder',
          contains_phi: 0 as const,
          reminder_id: alert.reminder_id,
        },
        isLocked,
      ] as const,
    );
  const row = shown.locator('.k7r-dm-inbox-tapped');

  for (const isClosedByPhone of [false, true]) {
    await notify(true);
    if (isClosedByPhone) await page.reload();
    await enterCredentials(page);
    await closePinQuestion(page);
    await row.waitFor();
    expect(await row.textContent()).toContain(alert.regarding.last_name);
  }

  await shown.getByRole('button', { name: /Documents/ }).click();
  await shown
    .getByText(/Operative Report/)
    .first()
    .waitFor();
  await row.waitFor({ state: 'detached' });
  await notify(false);
  await expect.poll(() => row.evaluate(it => it.getBoundingClientRect().top < innerHeight)).toBe(true);

  await shown
    .getByRole('button', { name: /Potassium/ })
    .first()
    .click();
  const alertBefore = page.getByRole('dialog').getByText('Potassium 6.8 mmol/L');
  await alertBefore.waitFor();
  await notify(false);
  await alertBefore.waitFor({ state: 'detached' });
  await shown.getByText('Penicillin and').click();
  const filledIn = page.getByRole('dialog').getByText('Why?');
  await filledIn.waitFor();
  await notify(false);
  await filledIn.waitFor({ state: 'detached' });

  const answer = hospital.fail('/pt_data/demographics/get', { silent: true });
  await shown
    .getByRole('button', { name: /Potassium/ })
    .first()
    .click();
  const loading = page.getByRole('dialog', { name: 'Loading' });
  await loading.waitFor();
  await notify(false);
  answer();
  await loading.waitFor({ state: 'detached' });
  expect(await alertBefore.count()).toBe(0);

  await shown.getByRole('button', { name: /Orders/ }).click();
  await shown.locator('.k7r-dm-inbox-row').first().getByRole('checkbox').click();
  await shown
    .getByRole('button', { name: /Refuse|Reject/ })
    .first()
    .click();
  const reason = page.getByRole('dialog').getByLabel('Comment');
  await reason.fill('Too much for these kidneys');
  await notify(false);
  await row.waitFor({ state: 'attached' });
  expect(await reason.inputValue({ timeout: 1000 })).toBe('Too much for these kidneys');
});

test('what comes while a row is pressed, or a search is typed, takes nothing from under the finger', async () => {
  const { page, shown, hospital } = await openInbox('android');
  const icon = () => page.evaluate(() => window.simulatedPhone?.kept?.badge);
  await expect.poll(icon).toBe(countsFor(hospital, 1001).count);
  const alert = { reminder_type: 'ORDER', read_ind: 0, regarding: { display_name: 'BIRCHLEY, TOMAS' } };
  await shown.getByRole('button', { name: 'Search' }).click();
  await page.keyboard.type('wal');
  hospital.push('NewReminder', { ...alert, reminder_id: 9001, reminder_title: 'Walker wanted' });
  await shown.getByText('Walker wanted').waitFor();
  await page.keyboard.type('ker');
  expect(await shown.getByRole('searchbox').inputValue()).toBe('walker');
  await shown.locator('.k7r-dm-inbox-row', { hasText: 'Potassium' }).first().waitFor({ state: 'detached' });
  await shown.getByText('Walker wanted').waitFor();

  await shown.getByRole('button', { name: /Orders/ }).click();
  const rows = shown.locator('.k7r-dm-inbox-row');
  const box = await rows.first().boundingBox();
  if (!box) throw new Error('No orders');
  await page.mouse.move(box.x + 100, box.y + 20);
  await page.mouse.down();
  const changes = inboxOf(hospital.data, 1001).folders.ORDERS.map(it => ({
    id: it.order_id,
    status: 'OPENED',
  }));
  await page.evaluate(
    changes => window.daxelMobile?.mediator.broadcast('MessageCenterItemStatusUpdated', [changes]),
    changes,
  );
  await expect.poll(() => rows.nth(1).locator('.ui-unread').count()).toBe(0);
  await page.mouse.up();
  await shown.getByText('Ordering Provider:').waitFor();
});
