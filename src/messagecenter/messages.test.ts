import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup, showToast } from '../ui';
import { messageOf, openMessageCenterReply, openMessageCenterViewer } from './messages';
import { plainText } from './noteText';
import { readFolder } from './readFolder';
import { type MessageCenterItem, readItem } from './records';
import { everybodyOn } from './replyRecipients';
import { replyText } from './replyText';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const text = (words: string | RegExp) => page.getByText(words);
const inbox = page.getByRole('heading', { name: 'Inbox' });
const area = page.getByRole('textbox', { name: 'Message' });

/** The first message of the folder, on one of its two pages, which was opened from the inbox. */
async function openMessage(open: typeof openMessageCenterViewer, change: Partial<MessageCenterItem> = {}) {
  const { app, hospital } = await signedInApp();
  const [first] = await readFolder(app, 'MESSAGES');
  if (!first) throw new Error('No messages');
  const item = { ...first, ...change };
  const heard = vi.fn();
  app.mediator.add('Test', {
    onMessageCenterItemDeleted: (...args) => heard('deleted', ...args),
    onMessageCenterItemUpdated: () => heard('answered'),
  });
  onTestFinished(() => app.mediator.del('Test'));
  app.openPage(markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement());
  open(app, messageOf(item));
  return { app, hospital, item, heard };
}

test('a message is read, also what a colleague has formatted, and answered from there', async () => {
  const { message_detail } = readItem({
    message_detail: {
      msg_text:
        '<table><tr><td>K 6.1</td></tr></table><img src="x" onerror="x()"><a href="https://a.org">Link</a>',
      msg_due_dt_tm: '04/20/2024 10:00:00',
    },
  });
  const { hospital, item, heard } = await openMessage(openMessageCenterViewer, { message_detail });
  await expect.element(page.getByRole('cell', { name: 'K 6.1' })).toBeVisible();
  expect(document.querySelector('.k7r-dm-note-text')?.innerHTML).not.toContain('onerror');
  await expect
    .element(page.getByRole('link', { name: 'Link' }))
    .toHaveAttribute('rel', 'noopener noreferrer');
  await expect.element(text('Remind on: Not-Set')).toBeVisible();
  await expect.element(text('Due on: 04/20/24 10:00')).toBeVisible();
  await button('Reply').click();
  await expect.element(button('Send')).toBeDisabled();
  await area.fill('K<normal & 10^9\nCall me');
  await button('Send').click();
  await expect.element(text('Message reply successfully sent.')).toBeVisible();
  await expect.element(inbox).toBeVisible();
  expect(heard.mock.calls).toEqual([['answered']]);
  expect(await hospital.received('/message_center/message/reply')).toMatchObject([
    {
      delete_ind: 0,
      original_task_uid: item.notification_uid,
      msg_subject: `Re: ${item.subject}`,
      msg_text: 'K&lt;normal &amp; 10&#94;9<br>Call me',
      reminder_dt_tm: '',
      due_dt_tm: '',
      recipients: [{ person_id: item.sender_id, cc_ind: 0 }],
      action_request_list: [],
    },
  ]);
});

test('a reply to all reaches its sender too, with what is asked of them and until when', async () => {
  const { hospital, item } = await openMessage(openMessageCenterReply);
  await page.getByRole('radio', { name: new RegExp(`^All .*${item.sender_name}`) }).click();
  await area.fill('Yes');
  await text('Advanced').click();
  await page.getByRole('checkbox', { name: 'Call me' }).click();
  await page.getByRole('checkbox', { name: 'Remind On' }).click();
  await page.getByRole('checkbox', { name: 'Due On' }).click();
  await page.getByLabelText('Remind On, day').fill('2031-03-05');
  const fault = text("The 'Remind On' value has to be set before");
  await expect.element(fault).toBeVisible();
  await text('Advanced').click();
  await expect.element(fault).not.toBeVisible();
  await button('Send').click();
  await expect.element(fault).toBeVisible();
  await page.getByLabelText('Due On, day').fill('2031-03-05');
  await page.getByLabelText('Due On, time').selectOptions('PM');
  await expect.element(fault).not.toBeInTheDocument();
  await button('Send').click();
  await expect.element(inbox).toBeVisible();
  const [request] = await hospital.received('/message_center/message/reply');
  expect(request).toMatchObject({
    reminder_dt_tm: '03/05/2031 00:00:00',
    due_dt_tm: '03/05/2031 14:00:00',
    action_request_list: [{ action_request_cd: 9201 }],
  });
  expect(request?.recipients).toEqual([
    { person_id: 1001, cc_ind: 0 },
    { person_id: 2004, cc_ind: 1 },
    { person_id: item.sender_id, cc_ind: 0 },
  ]);
});

test('everybody on a message is written to once', () => {
  const on = (...recipients: [to_prsnl_id: number, cc_ind: number][]) =>
    everybodyOn({
      sender_id: 7,
      sender_name: 'Ash',
      recipients: recipients.map(([to_prsnl_id, cc_ind]) => ({
        reason: 'SENDTO',
        to_prsnl_id,
        to_prsnl_name: '',
        cc_ind,
      })),
    }).map(({ person_id, cc_ind }) => [person_id, cc_ind]);
  expect(on([1, 0], [2, 1])).toEqual([
    [1, 0],
    [2, 1],
    [7, 0],
  ]);
  expect(on([7, 0], [1, 0], [1, 1])).toEqual([
    [7, 1],
    [1, 0],
  ]);
  expect(on([0, 0], [7, 1]), 'a pool is not named as one who gets it').toEqual([[7, 1]]);
});

test('what is typed arrives as typed; only a break may be written out', () => {
  expect(replyText('a<b>c</b> &lt; x\ny<br>z')).toBe('a&lt;b&gt;c&lt;/b&gt; &amp;lt; x<br>y<br>z');
});

test.each([
  ['K <normal range, 6.1 at 06:00.', 'K <normal range, 6.1 at 06:00.'],
  ['K <normal, Na >145<br>Call', 'K <normal, Na >145 Call'],
  ['<o:p></o:p><b class="x">5 < 6</b> &lt;x&gt;', '5 < 6 <x>'],
  ['<script>x()</script><!-- x -->Yes', 'Yes'],
  ['<p>1<b>0</b> mg</p><s>40 mg</s> twice<br>a day', '10 mg twice a day'],
  ['Platelets 10<sup>9</sup>/L<table><tr><td>K</td><td>6.1</td></tr></table>', 'Platelets 10^9/L K 6.1'],
])('of a formatted text one line tells the same: %s', (html, shown) => {
  expect(plainText(html)).toBe(shown);
});

test('a full text takes no more, wherever it is typed', async () => {
  await openMessage(openMessageCenterReply);
  await area.fill(`${'x'.repeat(246)}mg`);
  const field = area.element() as HTMLTextAreaElement;
  field.focus();
  field.setSelectionRange(0, 0);
  document.execCommand('insertText', false, '$ 2');
  expect(field.value).toBe(`${'x'.repeat(246)}mg`);
  document.execCommand('insertText', false, '<'); // sent as four signs
  expect(field.value).toBe(`${'x'.repeat(246)}mg`);
  document.execCommand('insertText', false, '123');
  expect(field.value).toBe(`12${'x'.repeat(246)}mg`);
});

test('a message is deleted once that is confirmed; what fails is told, and for whom', async () => {
  const { app, hospital, item, heard } = await openMessage(openMessageCenterViewer);
  const lift = await hospital.fail('/message_center/message/status/update', { refused: 'Locked' });
  const question = page.getByRole('dialog');
  await button('Delete').click();
  await expect.element(question).toHaveTextContent(item.person_name);
  await button('Confirm').click();
  await expect.element(text('Failed to delete message. Locked')).toBeVisible();
  await lift();
  await hospital.fail('/message_center/message/status/update', { lost: true });
  await button('Delete').click();
  await button('Confirm').click();
  await expect.element(inbox).toBeVisible();
  expect(heard.mock.calls).toEqual([['deleted', item.task_id, true]]);
  expect((await readFolder(app, 'MESSAGES')).map(({ task_id }) => task_id)).not.toContain(item.task_id);
});

test('a hospital that says no more than "OK" to a deletion has deleted the message', async () => {
  const { app, item, heard } = await openMessage(openMessageCenterViewer);
  answerBy(app, { '/message_center/message/status/update': () => ({}) });
  await button('Delete').click();
  await button('Confirm').click();
  await expect.element(inbox).toBeVisible();
  expect(heard.mock.calls).toEqual([['deleted', item.task_id, true]]);
});

test('a reply whose page has been left comes back when it was not sent', async () => {
  const { app, hospital } = await openMessage(openMessageCenterReply);
  const lift = await hospital.fail('/message_center/message/reply', { silent: true, cut: true });
  await area.fill('Call the family');
  await button('Send').click();
  app.goBack();
  await expect.element(inbox).toBeVisible();
  await expect.poll(() => hospital.received('/message_center/message/reply')).toHaveLength(1);
  await lift();
  await expect.element(text('it may have been sent all the same')).toBeVisible();
  await button('Open message').click();
  await expect.element(area).toHaveValue('Call the family');
  await expect.element(button('Send')).toBeEnabled();
});

test('a reply that was typed and not sent is told when its page is left, but not after Cancel', async () => {
  const { app, item } = await openMessage(openMessageCenterReply);
  const told = text('You left the reply "Call the family"');
  await area.fill('Call the family');
  await button('Cancel').click();
  await expect.element(inbox).toBeVisible();
  expect(told.elements()).toEqual([]);
  openMessageCenterReply(app, messageOf(item));
  await area.fill('Call the family');
  app.goBack();
  await expect.element(told).toBeVisible();
});

test('a reply that a lock has cost is told after the next sign-in', async () => {
  const { app, item } = await openMessage(openMessageCenterReply);
  await area.fill('Call the family');
  app.endSession();
  await tellUnfinished(app);
  const told = page.getByText('It is lost:');
  await expect.element(told).toBeVisible();
  await expect.element(text(item.person_name).last()).toBeVisible();
});

test('nobody answers a message that names no sender, but all others on it can be written to', async () => {
  const { hospital } = await openMessage(openMessageCenterReply, { sender_id: 0 });
  await area.fill('Yes');
  await expect.element(button('Send')).toBeDisabled();
  await page.getByRole('radio', { name: /^All/ }).click();
  await button('Send').click();
  await expect.element(inbox).toBeVisible();
  const [request] = await hospital.received('/message_center/message/reply');
  expect(request?.recipients.map(({ person_id }) => person_id)).toEqual([1001, 2004]);
});

test('a reply that may have arrived is sent once more only when that is wanted', async () => {
  const { hospital } = await openMessage(openMessageCenterReply);
  await hospital.fail('/message_center/message/reply', { lost: true, times: 1 });
  await area.fill('40 mg now');
  await button('Send').click();
  await expect.element(text('Failed to reply message.')).toBeVisible();
  closeToast();
  await area.fill('40 mg now, please');
  await button('Send').click();
  await expect.element(text('It is not known whether')).toBeVisible();
  await button('No').click();
  expect(await hospital.received('/message_center/message/reply')).toHaveLength(1);
  showToast('Failed to reply message.', { kind: 'error' });
  const answer = await hospital.fail('/message_center/message/reply', { silent: true });
  await button('Send').click();
  await button('Yes').click();
  expect(text('Failed to reply message.').query()).toBeNull();
  await answer();
  await expect.element(inbox).toBeVisible();
  expect(await hospital.received('/message_center/message/reply')).toHaveLength(2);
});

test('who answers a message again while the first reply is still under way is asked first', async () => {
  const { app, hospital, item } = await openMessage(openMessageCenterReply);
  await hospital.fail('/message_center/message/reply', { silent: true });
  await area.fill('Yes');
  await button('Send').click();
  app.goBack();
  await expect.element(inbox).toBeVisible();
  openMessageCenterReply(app, messageOf(item));
  await area.fill('Yes');
  await button('Send').click();
  await expect.element(text('It is not known whether')).toBeVisible();
  expect(await hospital.received('/message_center/message/reply')).toHaveLength(1);
});

test('a message about no patient says so', async () => {
  await openMessage(openMessageCenterViewer, { person_id: 0 });
  await expect.element(text('This message is not patient specific')).toBeVisible();
});

test('where charts differ by the kind of visit, a message opens the general one', async () => {
  const { app, hospital, item } = await openMessage(openMessageCenterViewer);
  Object.assign(app.config, { const_mobile_venue_flexing: 1 });
  await page.getByRole('heading', { name: item.last_name }).getByRole('button').click();
  await expect
    .poll(() => hospital.received('/data_page/config/get'))
    .toMatchObject([{ mobile_content_flexing_ind: 1 }]);
});
