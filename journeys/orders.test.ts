import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { inboxOf } from '../demo/hospital/inboxes';
import { reminderFor } from '../demo/hospital/reminders';
import { isPending, type MessageCenterItem } from '../src/messagecenter/records';
import { signIn } from './signingIn';
import { atRest, checkPage, openApp, receiveLate, swipe } from './support';

const shown = (page: Page) => page.locator('.ui-active');

/** Waits until the badge of a folder tells how many of its items are unread. */
const unread = (page: Page, name: string, items: MessageCenterItem[]) =>
  shown(page)
    .getByRole('button', { name: new RegExp(`^${items.filter(isPending).length} unread ${name}$`) })
    .waitFor();

async function openFolder(name: string) {
  const app = await openApp();
  const { page, hospital } = app;
  await signIn(page);
  await shown(page).getByRole('button', { name: 'Inbox', exact: true }).click();
  await shown(page)
    .getByRole('button', { name: new RegExp(name) })
    .click();
  const { folders } = inboxOf(hospital.data, 1001);
  const rows = shown(page).locator('.k7r-dm-inbox-row');
  await rows.first().waitFor();
  await atRest(page);
  return { ...app, folders, rows };
}

test('of twenty orders three are refused and one is not known: the others go, and these stay ticked', async () => {
  const { page, hospital, folders, rows } = await openFolder('Orders');
  const all = folders.ORDERS.slice(0, 20);
  const names = all.map(({ person_name }) => person_name);
  for (const { order_id } of all.slice(2, 5))
    hospital.data.locks.set(order_id, 'Discontinued by the pharmacy');
  hospital.data.locks.set(all[7]?.order_id ?? 0, '');
  for (let index = 0; index < 20; index++) await rows.nth(index).getByRole('checkbox').click();
  await checkPage(page, 'orders-ticked');

  await shown(page).getByRole('button', { name: 'Co-sign' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByText('You are about to co-sign 20 orders.').waitFor();
  expect(await dialog.getByRole('listitem').locator('b').allTextContents()).toEqual(names);
  await checkPage(page, 'orders-question');
  await dialog.getByRole('button', { name: 'Confirm' }).click();

  await dialog.getByText('16 of 20 done').waitFor();
  expect(await dialog.getByText('Discontinued by the pharmacy').count()).toBe(3);
  expect(await dialog.getByText('No answer says whether it was done.').count()).toBe(1);
  await checkPage(page, 'orders-result');
  await dialog.getByRole('button', { name: 'Close' }).click();

  await expect.poll(() => rows.count()).toBe(6);
  expect(await rows.getByRole('checkbox', { checked: true }).count()).toBe(4);
  await shown(page).getByRole('button', { name: 'Close' }).click();
  await unread(page, 'Orders', folders.ORDERS);
  expect(hospital.received('/message_center/order/cosign')).toHaveLength(1);
});

test('one order is co-signed from its row, another is read and refused with a reason', async () => {
  const { page, hospital, folders, rows } = await openFolder('Orders');
  const [signed, refused] = folders.ORDERS;
  const dialog = page.getByRole('dialog');
  await swipe(page, rows.first(), 'right');
  await rows.first().getByRole('button', { name: 'Co-sign' }).click();
  await dialog.getByText(signed?.person_name ?? '').waitFor();
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await page.getByText('Order co-signed.').click();

  await rows
    .first()
    .getByText(refused?.subject ?? '')
    .click();
  await shown(page).getByText('Ordering Provider:').waitFor();
  await checkPage(page, 'order');
  await shown(page).getByRole('button', { name: 'Reject' }).click();
  await dialog.getByLabel('Reason').selectOption('Other');
  await dialog.getByLabel('Comment').fill('Given already');
  await checkPage(page, 'order-refused');
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await page.getByText('Order rejected.').waitFor();
  await expect.poll(() => rows.count()).toBe(20);
  expect(folders.ORDERS).toHaveLength(20);
  await unread(page, 'Orders', folders.ORDERS);
  expect(hospital.received('/message_center/order/refuse')).toHaveLength(1);
});

test('a question is read and answered, marked as unread again, and deleted', async () => {
  const { page, hospital, folders, rows } = await openFolder('Messages');
  const [question, other] = folders.MESSAGES;
  if (!question || !other) throw new Error('No messages');
  await unread(page, 'Messages', folders.MESSAGES);
  await checkPage(page, 'messages');
  await rows.first().getByText('Subject:').click();
  await shown(page).getByText('K <normal range, 6.1 at 06:00.').waitFor();
  await checkPage(page, 'message');
  await shown(page).getByRole('button', { name: 'Reply' }).click();
  await shown(page).getByLabel('Message', { exact: true }).fill('Yes, if her O2 is >92');
  await shown(page).getByText('Advanced').click();
  await shown(page).getByLabel('Due On', { exact: true }).check();
  await checkPage(page, 'reply');
  await shown(page).getByRole('button', { name: 'Send' }).click();
  await page.getByText('Message reply successfully sent.').click();
  const [answer] = inboxOf(hospital.data, question.sender_id).folders.MESSAGES;
  expect(answer?.message_detail.msg_text).toBe('Yes, if her O2 is &gt;92');
  await unread(page, 'Messages', folders.MESSAGES);

  await rows.first().getByRole('checkbox').check();
  await shown(page).getByRole('button', { name: 'Unread', exact: true }).click();
  await page.getByText('Batch action was successful').click();
  expect(question.task_status).toBe('PENDING');
  await unread(page, 'Messages', folders.MESSAGES);

  await page.evaluate(() => scrollTo(0, 0)); // the click in the footer has moved the page
  await swipe(page, rows.nth(1), 'left');
  await rows.nth(1).getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByText(other.subject).waitFor();
  await checkPage(page, 'message-delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => rows.count()).toBe(11);
  expect(folders.MESSAGES).toHaveLength(11);
  await unread(page, 'Messages', folders.MESSAGES);
});

test('who goes back while a message opens is not taken there, and it is opened once', async () => {
  const { page, hospital, rows } = await openFolder('Messages');
  const answer = hospital.fail('/message_center/message/status/update', { silent: true });
  await rows.first().getByText('Subject:').click();
  await page.locator('.ui-load').waitFor();
  hospital.push('NewReminder', reminderFor({ hoursAgo: 0, reminder_title: 'New' }, 9001));
  await page.evaluate(() => window.daxelMobile?.goBack());
  await shown(page).locator('.k7r-dm-patient-name').first().waitFor();
  await receiveLate(page, '/message_center/message/status/update', answer);
  await shown(page).getByRole('button', { name: 'Inbox', exact: true }).click();
  await expect.poll(() => rows.first().locator('.ui-unread').count()).toBe(0);
  expect(await shown(page).locator('.k7r-dm-message-viewer').count()).toBe(0);
  expect(await page.locator('.ui-load').count()).toBe(0);
  expect(hospital.received('/message_center/message/status/update')).toHaveLength(1);
});
