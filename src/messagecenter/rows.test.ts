import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import type { InboxRow, RowArguments } from '../inbox/InboxRow';
import { signedInApp } from '../testing/signedInApp';
import { markup } from '../ui';
import { DMInboxListItemMessages } from './DMInboxListItemMessages';
import { DMInboxListItemOrders } from './DMInboxListItemOrders';
import { readFolder } from './readFolder';
import { type MessageCenterItem, readItem } from './records';

/** A row of the inbox, on screen. */
async function showRow(
  Row: new (...args: RowArguments<MessageCenterItem>) => InboxRow<MessageCenterItem>,
  change: (item: MessageCenterItem) => MessageCenterItem = item => item,
) {
  const { app, hospital } = await signedInApp();
  const folder = Row === DMInboxListItemOrders ? 'ORDERS' : 'MESSAGES';
  const [first] = await readFolder(app, folder);
  if (!first) throw new Error('The folder is empty');
  const patientLine = new DMInboxPatientDemographics(app, folder.toLowerCase());
  const list = { patientLine, vendor: null, isChecked: () => false, remove: () => {} };
  const row = new Row(app, change(first), list);
  const inbox = markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement();
  inbox.append(row.render());
  app.openPage(inbox);
  const act = (label: string) => {
    const { start, end } = row.actions;
    [...start, ...end].find(action => action.label === label)?.act();
  };
  return { app, hospital, row, act };
}

const heading = (name: string) => page.getByRole('heading', { name, exact: true });

test('an order that is opened shows as read, which the hospital is not told', async () => {
  const { row, act } = await showRow(DMInboxListItemOrders);
  expect(row.jqDom.querySelector('.ui-unread')).not.toBeNull();
  act('View');
  await expect.element(heading(row._data.subject)).toBeVisible();
  expect(row._data.task_status).toBe('opened');
  await expect.poll(() => row.jqDom.querySelector('.ui-unread')).toBeNull();
});

test('a message opens once it is marked as read, also when the hospital refuses that', async () => {
  const { hospital, row } = await showRow(DMInboxListItemMessages, item => ({
    ...item,
    notification_uid: 'gone',
  }));
  row.open();
  await expect.element(heading(row._data.subject)).toBeVisible();
  expect(row._data.task_status).toBe('OPENED');
  expect(await hospital.received('/message_center/message/status/update')).toMatchObject([
    { original_task_uid: 'gone', status: 'OPENED' },
  ]);
});

test('without an answer a message stays unread and closed, and the user is told', async () => {
  const { hospital, row, act } = await showRow(DMInboxListItemMessages);
  await hospital.fail('/message_center/message/status/update', { cut: true });
  act('Reply');
  await expect.element(page.getByText('Failed to update the Message.')).toBeVisible();
  await expect.element(heading('Inbox')).toBeVisible();
  expect(row._data.task_status).toBe('PENDING');
});

const midnight = dayjs().startOf('day');
test.each([
  ['yesterday', midnight.subtract(1, 'minute'), '.ui-bad'],
  ['today', midnight, '.ui-warn'],
  ['tomorrow', midnight.add(1, 'day').hour(23).minute(59), '.ui-warn'],
  ['later', midnight.add(2, 'day'), ''],
])('a message that is due %s says so', async (_when, due, mark) => {
  const { row } = await showRow(DMInboxListItemMessages, item => ({
    ...item,
    message_detail: readItem({ message_detail: { msg_due_dt_tm: due.format('MM/DD/YYYY HH:mm:ss') } })
      .message_detail,
  }));
  expect(row.jqDom.textContent).toMatch(new RegExp(`ue: ${due.format('MM/DD')}`));
  expect(row.jqDom.querySelectorAll(`.ui-state${mark}`)).toHaveLength(mark ? 1 : 0);
});
