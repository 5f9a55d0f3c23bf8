import dayjs from 'dayjs';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import type { FolderType } from '../inbox/resources';
import type { InboxRow, RowArguments } from '../inboxitems/InboxRow';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { markup } from '../ui';
import { DMInboxListItem } from './DMInboxListItem';
import { DMInboxListItemDocument } from './DMInboxListItemDocument';
import { DMInboxListItemMessages } from './DMInboxListItemMessages';
import { DMInboxListItemOrders } from './DMInboxListItemOrders';
import { DMInboxListItemResults } from './DMInboxListItemResults';
import { readFolder } from './readFolder';
import { type MessageCenterItem, readItem } from './records';

const folders = new Map<unknown, FolderType>([
  [DMInboxListItem, 'ORDERS'],
  [DMInboxListItemOrders, 'ORDERS'],
  [DMInboxListItemDocument, 'DOCUMENTS'],
  [DMInboxListItemResults, 'RESULTS'],
]);

/** A row of the inbox, on screen. */
async function showRow(
  Row: new (...args: RowArguments<MessageCenterItem>) => InboxRow<MessageCenterItem>,
  change: (item: MessageCenterItem) => MessageCenterItem = item => item,
) {
  const { app, hospital } = await signedInApp();
  const folder = folders.get(Row) ?? 'MESSAGES';
  const [first] = await readFolder(app, folder);
  if (!first) throw new Error('The folder is empty');
  const patientLine = new DMInboxPatientDemographics(app, folder.toLowerCase());
  const remove = vi.fn();
  const list = { patientLine, vendor: null, isChecked: () => false, remove };
  const row = new Row(app, change(first), list);
  const inbox = markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement();
  inbox.append(row.render());
  app.openPage(inbox);
  const act = (label: string) => {
    const { start, end } = row.actions;
    [...start, ...end].find(action => action.label === label)?.act();
  };
  return { app, hospital, row, act, remove };
}

test.each([
  ['Potassium chloride', DMInboxListItemOrders],
  ['Operative Report', DMInboxListItemDocument],
  ['Question about ABERNALD, ROSALIND', DMInboxListItemMessages],
] as const)('the box and the menu of a row say which item of the patient it is: %s', async (name, Row) => {
  await showRow(Row);
  await expect.element(page.getByRole('checkbox')).toHaveAccessibleName(`Select ABERNALD, ROSALIND: ${name}`);
  await expect
    .element(page.getByRole('button', { name: `Actions for ABERNALD, ROSALIND: ${name}` }))
    .toBeVisible();
});

test.each([
  ['and by whom', {}, /Operative Report on \S.* by \S/],
  ['where nobody knows by whom', { performed_prsnl_name: '' }, /Operative Report on \S+( \d+)?$/],
])('a document says when it was written, %s, also where many are asked about', async (_, detail, end) => {
  const { row } = await showRow(DMInboxListItemDocument, item => ({
    ...item,
    document_detail: { ...item.document_detail, event_title_text: '', ...detail },
  }));
  for (const text of [row.jqDom.textContent.trim(), row.checkedItem?.().subject]) expect(text).toMatch(end);
});

const heading = (name: string) => page.getByRole('heading', { name, exact: true });

test('an order that is opened shows as read, which the hospital is not told', async () => {
  const { row, act } = await showRow(DMInboxListItemOrders);
  expect(row.jqDom.querySelector('.ui-unread')).not.toBeNull();
  act('View');
  await expect.element(heading(row._data.subject)).toBeVisible();
  expect(row._data.task_status).toBe('opened');
  await expect.poll(() => row.jqDom.querySelector('.ui-unread')).toBeNull();
});

test('the chart that a row opens is that of the team which its patient has by now', async () => {
  const { app, row, act } = await showRow(DMInboxListItemOrders);
  let team_id = 31;
  const asked = answerBy(app, {
    '/patient/team_assignments/get': () => ({ assignments: [{ team_id }] }),
  });
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
  row.prepareChart();
  clock.mockRestore();
  await expect.poll(() => asked.length).toBe(2);
  team_id = 32;
  act('QuickView');
  await expect.poll(() => location.hash).toContain('team_id=32');
});

test('an order in a folder that only this site has is looked for there', async () => {
  const { app, hospital, row, act } = await showRow(DMInboxListItem, item => ({
    ...item,
    folder: 'REFERRALS',
  }));
  answerBy(app, {
    '/message_center/folder/get': ({ type }) => ({ list: type === 'REFERRALS' ? [row._data] : [] }),
  });
  const heard = vi.fn();
  app.mediator.add('Test', { onRejectedOrCosignedOrder: heard });
  await hospital.fail('/message_center/order/cosign', { cut: true });
  act('Co-sign');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('It is not known whether the order was co-signed');
  expect(heard).not.toHaveBeenCalled();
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

test('a document that is signed when its page has been left leaves the list all the same', async () => {
  const { app, hospital, row, remove } = await showRow(DMInboxListItemDocument);
  await hospital.fail('/pt_data/demographics/get', { refused: 'DOWN' });
  const endorse_actions = [{ prsnl_id: 1001, display: 'Sign', action: 'SIGN' }];
  answerBy(app, { '/pt_data/document/get': () => ({ note: 'Clear lungs', endorse_actions }) });
  row.open();
  await expect.element(page.getByRole('banner')).toHaveTextContent(row._data.person_name);
  const answer = await hospital.fail('/message_center/document/update', { silent: true });
  await page.getByRole('button', { name: 'Sign' }).click();
  app.goBack();
  await expect.element(heading('Inbox')).toBeVisible();
  await answer();
  await expect.poll(() => remove.mock.calls).toEqual([[row._data]]);
});

test('results are asked for and marked as opened by all that the hospital has written of them', async () => {
  const events = [{ event_id: 1, parent_event_id: 7 }];
  const { app, row } = await showRow(DMInboxListItemResults, ({ folder }) => readItem({ events }, folder));
  row._data.task_status = 'PENDING';
  const asked = answerBy(app, {
    '/pt_data/clinical_event/get': () => ({ events: [{ results: [{ event_id: 1, result_val: '6.1' }] }] }),
  });
  row.open();
  const sent = (name: string) => asked.find(([resource]) => resource === name)?.[1];
  await expect.poll(() => sent('/message_center/result/status/update')).toMatchObject({ list: events });
  expect(sent('/pt_data/clinical_event/get')).toMatchObject({ event_ids: events });
});

test('results that are endorsed when their page has been left are counted anew', async () => {
  const { app, hospital, row } = await showRow(DMInboxListItemResults);
  const heard = vi.fn();
  app.mediator.add('Test', { onRefreshInboxList: heard });
  row.open();
  await page.getByLabelText('Select all').click();
  const answer = await hospital.fail('/message_center/results_fyi/endorse', { silent: true });
  await page.getByRole('button', { name: 'Endorse', exact: true }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  app.goBack();
  await expect.element(heading('Inbox')).toBeVisible();
  await answer();
  await expect.poll(() => heard.mock.calls).toHaveLength(1);
});

test('a result that has come to a single one since the list was read does not leave with it', async () => {
  const { app, row, remove } = await showRow(DMInboxListItemResults, item => ({
    ...item,
    events: item.events.slice(0, 1),
  }));
  const heard = vi.fn();
  app.mediator.add('Test', { onRefreshInboxList: heard });
  row.open();
  await page.getByLabelText('Select all').click();
  await page.getByRole('button', { name: 'Endorse', exact: true }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => heard.mock.calls).toHaveLength(1);
  expect(remove).toHaveBeenCalledOnce();
  const waiting = (await readFolder(app, 'RESULTS')).map(({ task_id }) => task_id);
  expect(waiting).toContain(row._data.task_id);
});

test('a result that comes while its item is read keeps that in the list when the others are endorsed', async () => {
  const { row, remove } = await showRow(DMInboxListItemResults);
  row.open();
  await page.getByLabelText('Select all').click();
  row.data.events = [...row._data.events, { event_id: 7 }];
  await page.getByRole('button', { name: 'Endorse', exact: true }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.element(page.getByText('All event results were endorsed correctly.')).toBeVisible();
  expect(remove).not.toHaveBeenCalled();
});

test('results leave the list with the last one that is endorsed, before the hospital has counted them', async () => {
  const { row, remove } = await showRow(DMInboxListItemResults);
  row.open();
  for (const [box, told, removed] of [
    ['Sodium', '1 out of 1 results were endorsed.', 0],
    ['Select all', 'All event results were endorsed correctly.', 1],
  ] as const) {
    await page.getByRole('checkbox', { name: box }).click();
    await page.getByRole('button', { name: 'Endorse', exact: true }).click();
    await page.getByRole('button', { name: 'Confirm' }).click();
    await expect.element(page.getByText(told)).toBeVisible();
    expect(remove).toHaveBeenCalledTimes(removed);
  }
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
