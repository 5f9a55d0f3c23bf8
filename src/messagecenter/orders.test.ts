import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../screens';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { Session } from '../app/session/Session';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { markup } from '../ui';
import { DMInboxOrderViewer } from './DMInboxOrderViewer';
import { describeOrder } from './describeOrder';
import { coSign } from './folderActions';
import { readFolder } from './readFolder';
import type { MessageCenterItem } from './records';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const text = (words: string | RegExp) => page.getByText(words);
const inbox = page.getByRole('heading', { name: 'Inbox' });

/** The first order of the folder, opened from the inbox. */
async function openOrder(change: Partial<MessageCenterItem> = {}) {
  const { app, hospital } = await signedInApp();
  const [first] = await readFolder(app, 'ORDERS');
  if (!first) throw new Error('No orders');
  const order = { ...first, ...change };
  const finished = vi.fn();
  app.mediator.add('Test', { onRejectedOrCosignedOrder: id => finished(id) });
  onTestFinished(() => app.mediator.del('Test'));
  app.openPage(markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement());
  const viewer = new DMInboxOrderViewer(app, {
    ...order,
    encntr_id: order.encounter_id,
    order_title: order.subject,
    order_status: order.task_status,
    order_provider: order.sender_name,
    order_action: order.task_activity,
  });
  app.openPage(viewer.render(), null, true);
  await expect.element(page.getByRole('heading', { name: order.subject })).toBeVisible();
  return { app, hospital, order, finished };
}

test('an order is co-signed once its patient and its name have been confirmed', async () => {
  const { app, hospital, order, finished } = await openOrder();
  await button('Co-sign').click();
  const question = page.getByRole('dialog');
  await expect.element(question).toHaveTextContent(order.person_name);
  await expect.element(question).toHaveTextContent(`${order.subject}, ${order.order_detail.detail_display}`);
  await button('Confirm').click();
  await expect.element(text('Order co-signed.')).toBeVisible();
  await expect.element(inbox).toBeVisible();
  expect(finished.mock.calls).toEqual([[order.order_id]]);
  expect(await hospital.received('/message_center/order/cosign')).toMatchObject([
    { action: 'COSIGN', list: [{ order_id: order.order_id }] },
  ]);
  const left = (await readFolder(app, 'ORDERS')).map(({ order_id }) => order_id);
  expect(left).not.toContain(order.order_id);
});

test('the page of an order that is to be discontinued does not read as if it were to be given', async () => {
  const { order } = await openOrder({ task_activity: 'Discontinue' });
  const title = page.getByRole('heading', { name: `Discontinue: ${order.subject}` });
  await expect.element(title).toBeVisible();
});

test('who refuses an order of many lines sees the reason that goes with it', async () => {
  await openOrder({
    order_detail: { detail_display: 'Amino acids 10 %, 60 g per liter, '.repeat(40), creation_dt_tm: '' },
  });
  await button('Reject').click();
  await expect.element(page.getByLabelText('Reason')).toBeInViewport({ ratio: 1 });
});

test('a refusal needs a reason, and "Other" a comment', async () => {
  const { hospital, order, finished } = await openOrder();
  await button('Reject').click();
  await page.getByLabelText('Reason').selectOptions('Other');
  await expect.element(button('Confirm')).toBeDisabled();
  const colour = () => getComputedStyle(button('Confirm').element()).backgroundColor;
  const disabled = colour();
  await page.getByLabelText('Comment').fill('  Dose is ten times too high ');
  await expect.poll(colour).not.toBe(disabled);
  await button('Confirm').click();
  await expect.element(text('Order rejected.')).toBeVisible();
  expect(finished).toHaveBeenCalledOnce();
  const { order_id, order_notification_id } = order;
  expect(await hospital.received('/message_center/order/refuse')).toMatchObject([
    { list: [{ order_id, order_notification_id, reason_cd: 9103, comment: 'Dose is ten times too high' }] },
  ]);
});

test('the end of a long comment is seen while it is typed', async () => {
  const { innerWidth: width, innerHeight: height } = window;
  onTestFinished(() => page.viewport(width, height));
  await openOrder();
  await button('Reject').click();
  await page.viewport(width, 430); // above the keyboard
  const comment = page.getByLabelText('Comment');
  await comment.click();
  await userEvent.keyboard(`Dose{Enter}${'is{Enter}'.repeat(6)}wrong`);
  const edge = (side: 'top' | 'bottom', it: typeof comment) => it.element().getBoundingClientRect()[side];
  await expect.poll(() => edge('bottom', comment)).toBeLessThan(edge('top', button('Confirm')));
});

test('without reasons nothing can be refused, and closing the question sends nothing', async () => {
  const { hospital, finished } = await openOrder();
  await hospital.fail('/message_center/refuse/reason/get', { status: 503 });
  await button('Reject').click();
  await expect.element(text('Failed to retrieve the list of reject reasons.')).toBeVisible();
  await expect.element(text('Loading reasons...')).toBeInTheDocument();
  await expect.element(button('Confirm')).toBeDisabled();
  const cancel = page.getByRole('dialog').getByRole('button', { name: 'Cancel' });
  await cancel.click();
  await button('Co-sign').click();
  await cancel.click();
  expect(finished).not.toHaveBeenCalled();
  expect(await hospital.received('/message_center/order/cosign')).toEqual([]);
});

test('what the hospital refuses is told with its reason, and the order stays', async () => {
  const { app, hospital, order, finished } = await openOrder({ order_id: 1 });
  const refreshed = vi.fn();
  app.mediator.add('List', { onRefreshInboxList: refreshed });
  await button('Co-sign').click();
  await button('Confirm').click();
  const failure = page.getByRole('dialog');
  await expect.element(failure).toHaveTextContent('Failed to co-sign the order');
  await expect.element(failure).toHaveTextContent(order.person_name);
  await expect.element(failure).toHaveTextContent('This item no longer waits for you.');
  await button('OK').click();
  await expect.element(button('Co-sign')).toBeEnabled();
  expect(finished).not.toHaveBeenCalled();
  expect(refreshed).toHaveBeenCalledOnce(); // a colleague may have signed it
  expect(await hospital.received('/message_center/order/cosign')).toHaveLength(1);
});

test('when only the answer is lost, the order is signed once, and nobody claims who has done it', async () => {
  const { hospital, finished } = await openOrder();
  await hospital.fail('/message_center/order/cosign', { lost: true });
  await button('Co-sign').click();
  await button('Confirm').click();
  await expect.element(text('The order no longer waits for you.')).toBeVisible();
  expect(finished).toHaveBeenCalledOnce();
  expect(await hospital.received('/message_center/order/cosign')).toHaveLength(1);
});

test('who has left the order meanwhile stays where he is, and reads which one was signed', async () => {
  const { app, hospital, order, finished } = await openOrder();
  const answer = await hospital.fail('/message_center/order/cosign', { silent: true });
  await button('Co-sign').click();
  await button('Confirm').click();
  app.goBack();
  await expect.element(inbox).toBeVisible();
  app.openPage(markup`<div class="ui-page"><h1>Another chart</h1></div>`.toElement(), null, true);
  await answer();
  await expect.poll(() => finished.mock.calls).toEqual([[order.order_id]]);
  await expect.element(text(`${order.person_name}: ${order.subject}`)).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Another chart' })).toBeVisible();
});

test('who is locked out while an order is looked at once more reads whose was not signed', async () => {
  const { app, hospital, order } = await openOrder();
  app.session = new Session();
  const looks = async () => (await hospital.received('/message_center/folder/get')).length;
  const before = await looks();
  await hospital.fail('/message_center/folder/get', { silent: true });
  await button('Co-sign').click();
  await button('Confirm').click();
  await expect.poll(looks).toBe(before + 1);
  app.endSession();
  await tellUnfinished(app);
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(`It is lost:Co-signing of an order: ${order.person_name}`);
  expect(await hospital.received('/message_center/order/cosign')).toEqual([]);
});

test('of many orders the next try sends only what is still open', async () => {
  const { app, hospital } = await signedInApp();
  const asker = { parent: app, className: 'Test' };
  const orders = (await readFolder(app, 'ORDERS')).slice(0, 4).map(item => ({
    order_id: item.order_id,
    order_notification_id: item.order_notification_id,
    subject: describeOrder(item),
    patient_name: item.person_name,
  }));
  const sign = async (asked: typeof orders) => (await coSign(asker, asked)).map(({ outcome }) => outcome);
  const slowly = await hospital.fail('/message_center/order/cosign', { delay: 100 });
  const last = orders.slice(3);
  expect(await Promise.all([sign(last), sign(last)])).toEqual([['done'], ['unknown']]);
  await slowly();

  const loseAnswer = await hospital.fail('/message_center/order/cosign', { silent: true, lost: true });
  const signing = sign(orders.slice(0, 2));
  await expect.poll(() => hospital.received('/message_center/order/cosign')).toHaveLength(2);
  const liftReading = await hospital.fail('/message_center/folder/get', { cut: true });
  await loseAnswer();
  expect(await signing).toEqual(['unknown', 'unknown']);
  // As long as nobody can tell, nothing is sent again.
  expect(await sign(orders.slice(0, 2))).toEqual(['unknown', 'unknown']);
  // Nor is what may have been changed.
  expect(await sign(orders.slice(2, 3))).toEqual(['refused']);
  await liftReading();
  expect(await sign(orders.slice(0, 3))).toEqual(['done', 'done', 'done']);
  const [first, second, third, fourth] = orders.map(({ order_id }) => order_id);
  const sent = await hospital.received('/message_center/order/cosign');
  expect(sent.map(({ list }) => list.map(({ order_id }) => order_id))).toEqual([
    [fourth],
    [first, second],
    [third],
  ]);
});

test('an order whose dose a colleague has changed since it was read is neither signed nor refused', async () => {
  const order_detail = { detail_display: '2 mg oral, once', creation_dt_tm: '' };
  const { hospital, order, finished } = await openOrder({ order_detail });
  const failure = page.getByRole('dialog');
  for (const action of ['Co-sign', 'Reject']) {
    await button(action).click();
    await expect.element(failure).toHaveTextContent(`${order.subject}, 2 mg oral, once`);
    await button('Confirm').click();
    await expect.element(failure).toHaveTextContent('It has been changed meanwhile.');
    await button('OK').click();
  }
  expect(finished).not.toHaveBeenCalled();
  expect(await hospital.received('/message_center/order/cosign')).toEqual([]);
  expect(await hospital.received('/message_center/order/refuse')).toEqual([]);
});

test('an order that waits twice is decided on one by one, and only as it was read', async () => {
  const { app, hospital } = await signedInApp();
  let waiting = [
    { order_id: 1, order_notification_id: 11, subject: 'Heparin', task_activity: 'New order' },
    { order_id: 1, order_notification_id: 12, subject: 'Heparin', task_activity: 'Discontinue' },
  ];
  answerBy(app, { '/message_center/folder/get': () => ({ list: waiting }) });
  const asker = { parent: app, className: 'Test' };
  const orders = (await readFolder(app, 'ORDERS')).map(item => ({
    ...item,
    patient_name: 'BIRCHLEY, TOMAS',
    subject: describeOrder(item),
  }));
  const sign = async (asked: typeof orders) => (await coSign(asker, asked)).map(({ words }) => words);
  await hospital.fail('/message_center/order/cosign', { refused: 'Locked' });
  expect(await sign(orders)).toEqual([
    'Locked',
    'This order waits for you twice. Please decide on each by itself.',
  ]);
  waiting = waiting.slice(1);
  expect(await sign(orders.slice(0, 1))).toEqual([
    'It has been changed meanwhile. Please read it again in the list.',
  ]);
  expect(await hospital.received('/message_center/order/cosign')).toHaveLength(1);
});
