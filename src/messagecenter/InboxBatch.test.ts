import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../screens';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import type { FolderType } from '../inbox/resources';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { anyInbox } from '../inboxitems/inboxRequest';
import { DMNavFooter } from '../navigation/DMNavFooter';
import { checkedReminder } from '../reminders/checkedReminder';
import { readReminder } from '../reminders/records';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup } from '../ui';
import { checkedTask } from './checkedTask';
import { describeOrder } from './describeOrder';
import { coSign } from './folderActions';
import { readFolder } from './readFolder';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog');

/** The footer of an inbox where these items are ticked, and what others hear of it. */
function showFooter(app: DAXELMobile, folder: string, items: CheckedInboxItem[]) {
  const heard = vi.fn();
  app.mediator.add('Test', {
    onRejectedOrCosignedBatchOrder: ids => heard(ids),
    onMessageCenterItemStatusUpdated: changes => heard(changes.map(({ id, status }) => ({ id, status }))),
    onMessageCenterListItemsDeleted: gone => heard(gone.map(({ id }) => id)),
    onNotifyItemsUpdatedInBatch: changes => heard(changes.map(({ reminder_id }) => reminder_id)),
    onRejectedDocumentsMessageCenterItemsInBatch: gone => heard(gone.map(({ event_id }) => event_id)),
  });
  onTestFinished(() => {
    app.mediator.del('Test');
    closeToast();
  });
  const uncheck = vi.fn();
  const footer = new DMNavFooter(
    app,
    { uncheck },
    {
      selected_page: 'INBOX',
      message_folder_selected: folder,
      checked_inbox_items: items,
      is_at_least_an_inbox_item_checked: true,
    },
  );
  const inbox = markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement();
  inbox.append(footer.render());
  app.openPage(inbox);
  return { footer, heard, uncheck };
}

async function ticked(app: DAXELMobile, type: FolderType, count: number): Promise<CheckedInboxItem[]> {
  return (await readFolder(app, type))
    .slice(0, count)
    .map(item => checkedTask(item, type === 'ORDERS' ? describeOrder(item) : item.subject));
}

test('of many orders those that are done leave, and the others stay ticked and say why', async () => {
  const { app, hospital } = await signedInApp();
  const [first, second, third] = await ticked(app, 'ORDERS', 3);
  if (!first || !second || !third) throw new Error('Too few orders');
  const signed = { ...second, order_id: 1, id: 1 };
  const { footer, heard, uncheck } = showFooter(app, 'orders', [first, signed]);
  await button('Co-sign').click();
  await expect.element(dialog).toHaveTextContent('You are about to co-sign 2 orders.');
  for (const { patient_name } of [first, signed])
    await expect.element(dialog).toHaveTextContent(patient_name);
  // Whatever is ticked by then.
  Object.assign(footer.data, { checked_inbox_items: [third], message_folder_selected: 'notify' });
  await button('Confirm').click();
  await expect.element(dialog).toHaveTextContent(/1 of 2 done:.*Not done.*no longer waits for you/);
  expect(uncheck.mock.calls).toEqual([[[first.id]]]);
  expect(heard.mock.calls).toEqual([[[first.order_id]]]);
  expect(await hospital.received('/message_center/order/cosign')).toHaveLength(1);
});

test('a refusal of many orders shows its reason, and names the notification of each', async () => {
  const { app, hospital } = await signedInApp();
  const orders = await ticked(app, 'ORDERS', 12);
  const { heard } = showFooter(app, 'orders', orders);
  await button('Reject').click();
  await expect.element(page.getByLabelText('Reason')).toBeInViewport({ ratio: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Batch action was successful')).toBeVisible();
  const [request] = await hospital.received('/message_center/order/refuse');
  expect(request?.list).toMatchObject(
    orders.map(({ order_id, order_notification_id }) => ({ order_id, order_notification_id })),
  );
  expect(heard.mock.calls).toEqual([[orders.map(({ order_id }) => order_id)]]);
});

test('who rejects orders whose co-signature was not answered reads that these wait no longer, and of that', async () => {
  const { app, hospital } = await signedInApp();
  const orders = await ticked(app, 'ORDERS', 2);
  const answer = await hospital.fail('/message_center/order/cosign', { silent: true, lost: true });
  const signing = coSign({ parent: app, className: 'Test' }, orders);
  await expect.poll(() => hospital.received('/message_center/order/cosign')).toHaveLength(1);
  const cutOff = await hospital.fail('/message_center/folder/get', { cut: true });
  await answer();
  expect((await signing).map(({ outcome }) => outcome)).toEqual(['unknown', 'unknown']);
  await cutOff();

  const { heard } = showFooter(app, 'orders', orders);
  await button('Reject').click();
  await button('Confirm').click();
  await expect
    .element(dialog)
    .toHaveTextContent(
      /0 of 2 done:.*No longer waits for you.*not known whether it was rejected. No answer has come to this: Co-signing of an order/,
    );
  expect(heard.mock.calls).toEqual([[orders.map(({ order_id }) => order_id)]]);
  expect(await hospital.received('/message_center/order/refuse')).toEqual([]);
});

test('who goes on without waiting reads later what was done, and with which orders', async () => {
  const { app, hospital } = await signedInApp();
  const orders = await ticked(app, 'ORDERS', 2);
  showFooter(app, 'orders', orders);
  const answer = await hospital.fail('/message_center/order/cosign', { silent: true });
  await button('Co-sign').click();
  await button('Confirm').click();
  await expect.poll(() => hospital.received('/message_center/order/cosign')).toHaveLength(1);
  app.hideLoad();
  await button('Reject').click();
  await button('Confirm').click();
  await expect.element(dialog).toHaveTextContent(/0 of 2 done:.*Not done.*still being sent: Co-signing/);
  await dialog.getByRole('button', { name: 'Close' }).click();
  await answer();
  for (const { patient_name, subject } of orders)
    await expect.element(page.getByText(`${patient_name}: ${subject}`)).toBeVisible();
});

test('without any answer nothing is unticked, and the user reads of whom nobody knows', async () => {
  const { app, hospital } = await signedInApp();
  const messages = await ticked(app, 'MESSAGES', 2);
  const { heard, uncheck } = showFooter(app, 'messages', messages);
  await hospital.fail('/message_center/status/update', { cut: true });
  await hospital.fail('/message_center/folder/get', { cut: true });
  await button('Delete').click();
  await button('Confirm').click();
  await expect.element(dialog).toHaveTextContent(/0 of 2 done:.*Not known/);
  for (const { patient_name } of messages) await expect.element(dialog).toHaveTextContent(patient_name);
  expect(heard).not.toHaveBeenCalled();
  expect(uncheck).not.toHaveBeenCalled();
});

test('documents are rejected with a reason of some length', async () => {
  const { app, hospital } = await signedInApp();
  const documents = await ticked(app, 'DOCUMENTS', 12);
  const { heard } = showFooter(app, 'documents', documents);
  await button('Reject').click();
  await expect.element(page.getByLabelText('Why are you rejecting?')).toBeInViewport({ ratio: 1 });
  const reject = dialog.getByRole('button', { name: 'Reject' });
  await page.getByLabelText('Why are you rejecting?').fill('Wrong');
  await userEvent.keyboard('{Enter}'); // no sixth character
  await expect.element(reject).toBeDisabled();
  await page.getByLabelText('Why are you rejecting?').fill('Wrong patient');
  await reject.click();
  const ids = documents.map(({ event_id }) => event_id);
  await expect.poll(() => heard.mock.calls).toEqual([[ids]]);
  expect(await hospital.received('/message_center/document/update')).toMatchObject([
    { action: 'REJECT', reject_reason: 'Wrong patient', list: ids.map(event_id => ({ event_id })) },
  ]);
});

test('a document that stays unread says why, by whichever id the answer names it', async () => {
  const { app } = await signedInApp();
  const [first, second] = await ticked(app, 'DOCUMENTS', 2);
  if (!first || !second) throw new Error('Too few documents');
  const locked = { status_ind: 0, status_message: 'Open at a desktop' };
  const list = [
    { notification_uid: first.notification_uid, status_ind: 1 },
    { original_task_uid: second.notification_uid, ...locked },
  ];
  answerBy(app, { '/message_center/status/update': () => ({ status_ind: 0, list }) });
  const { heard } = showFooter(app, 'documents', [first, second]);
  await button('Read').click();
  await expect.element(dialog).toHaveTextContent(/1 of 2 done:.*Not done.*Open at a desktop/);
  expect(heard.mock.calls).toEqual([[[{ id: first.id, status: 'OPENED' }]]]);
});

test('a critical result that nobody has answered is not dismissed with the others', async () => {
  const { app, hospital } = await signedInApp();
  const { reminders } = await ask(app, '/inbox/read', {
    max_num_conversations: 0,
    max_num_reminders: 3,
    ...anyInbox,
  });
  const alerts = reminders.map(reminder => checkedReminder(app, readReminder(reminder)));
  const { heard, uncheck } = showFooter(app, 'notify', alerts);
  const removeNotificationFromOStray = vi.fn();
  Object.assign(app, { pushNotificationPluginListener: { removeNotificationFromOStray } });
  await button('Dismiss').click();
  await expect.element(dialog).toHaveTextContent('must be acknowledged or rejected first');
  const [, , lactate] = alerts;
  const [notification] = lactate?.item.notifications ?? [];
  expect(removeNotificationFromOStray.mock.calls).toEqual([[notification?.notification_id]]);
  expect(await hospital.received('/reminder/update')).toMatchObject([
    { list: [{ reminder_id: lactate?.id, dismissed_ind: 1 }] },
  ]);
  expect(heard.mock.calls).toEqual([[[lactate?.id]]]);
  expect(uncheck.mock.calls).toEqual([[[lactate?.id]]]);
});

test.each([
  ['ORDERS', 'orders', ['PENDING', 'OPENED'], 'Read/Unread', 'OPENED'],
  ['MESSAGES', 'messages', ['Opened', 'OPENED'], 'Unread', 'PENDING'],
  ['RESULTS', 'results', ['PENDING'], 'Read', 'OPENED'],
] as const)(
  '%s that are read and unread become one or the other',
  async (type, folder, before, label, after) => {
    const { app } = await signedInApp();
    const items = (await ticked(app, type, before.length)).map((item, n) => ({
      ...item,
      status: before[n] ?? '',
    }));
    const { heard, uncheck } = showFooter(app, folder, items);
    await button(label).click();
    await expect.poll(() => heard.mock.calls).toEqual([[items.map(({ id }) => ({ id, status: after }))]]);
    expect(uncheck).toHaveBeenCalledOnce();
  },
);
