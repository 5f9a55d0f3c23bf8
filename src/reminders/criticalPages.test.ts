import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../screens';
import { ask } from '../app/requests/ask';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { Session } from '../app/session/Session';
import { alertNamed } from '../testing/alertNamed';
import { pages } from '../ui';

const button = (name: string | RegExp) => page.getByRole('button', { name });
const box = (name: string) => page.getByRole('checkbox', { name });
const acknowledge = '/reminder/critical/acknowledge';
const reminderCreate = '/message_center/reminder/create';

/** A critical potassium is to be acknowledged, with a reminder in these words. */
async function writeReminder(text: string) {
  const alert = await alertNamed('Critical potassium');
  alert.actions.acknowledge();
  await box('Add Reminder to Message Center').click();
  const details = page.getByLabelText('Message Details:');
  await details.fill(text);
  return { ...alert, details };
}

test('the critical result is acknowledged, not the normal one before it, and its message-center reminder keeps its units', async () => {
  const { app, actions, hospital, reminder, inbox } = await alertNamed('White cells', {
    reminder_class: 'CRITICAL_RESULT',
  });
  const [whiteCells] = reminder.events;
  if (!whiteCells) throw new Error('No result');
  reminder.events.push({
    ...whiteCells,
    event_id: 77,
    desc: 'Platelets',
    value: '9',
    status_ind: 4,
  });
  actions.acknowledge();
  await expect.element(page.getByText('Platelets 9 10^9/L')).toBeVisible();
  await expect.element(button('Confirm')).toBeDisabled();
  await box('Add to Task List').click();
  await box('None').click();
  await expect.element(box('Add to Task List')).not.toBeChecked();
  await box('Add Reminder to Message Center').click();
  await expect.element(button('Confirm')).toBeDisabled();
  const details = page.getByLabelText('Message Details:');
  await details.fill('x'.repeat(250));
  const area = details.element() as HTMLTextAreaElement;
  area.setRangeText('!', 0, 0, 'end');
  area.dispatchEvent(new Event('input'));
  expect(area.value).toBe('x'.repeat(250)); // what has no room is refused, not the end of the text
  await details.fill('Repeat at 6^pm');
  await button('Confirm').click();
  await expect.element(page.getByText('Message-Center Reminder added')).toBeVisible();
  expect(pages.active).toBe(inbox);
  expect(reminder).toMatchObject({ acknowledged_ind: 1, dismissed_ind: 1 });
  expect(await hospital.received(acknowledge)).toMatchObject([{ event_id: 77, acknowledge_prsnl_id: 1001 }]);
  expect(await hospital.received(reminderCreate)).toMatchObject([
    { text: 'Repeat at 6&#94;pm', res_val: '9 10&#94;9/L', res_normalcy: 'Critical' },
  ]);
  const folder = { type: 'MESSAGES', mobile_message_center_lookback_days: 1 } as const;
  const { list } = await ask(app, '/message_center/folder/get', folder);
  expect(list[0]?.last_name).toBe(reminder.regarding.last_name);
});

test('who answers an alert of several critical results reads all of them: they leave the inbox together', async () => {
  const { actions, reminder } = await alertNamed('Critical potassium');
  for (const event of reminder.events) Object.assign(event, { status_ind: 4 });
  actions.acknowledge();
  await expect.element(page.getByText('Potassium 6.8 mmol/L')).toBeVisible();
  await expect.element(page.getByText('Sodium 139 mmol/L')).toBeVisible();
});

test.each([
  ['its name', 'Blood culture', 'Blood culture'],
  ["its alert's title, where it has no name,", '', 'Critical potassium'],
])(
  'of a critical report in words %s stands above what became of its acknowledgement',
  async (_what, desc, told) => {
    const { actions, hospital, reminder } = await alertNamed('Critical potassium');
    const value = 'Gram-positive cocci in clusters in both bottles. '.repeat(20);
    for (const event of reminder.events) Object.assign(event, { desc, value, units: '' });
    actions.acknowledge();
    await box('None').click();
    await hospital.fail(acknowledge, { status: 503 });
    await button('Confirm').click();
    await expect.element(page.getByText('Failed to acknowledge the reminder.')).toBeInViewport({ ratio: 1 });
    await expect.element(page.getByRole('alert').getByText(told)).toBeVisible();
  },
);

test('when no answer tells whether it was acknowledged, the user reads so, and for whom', async () => {
  const { actions, hospital, reminder } = await alertNamed('Critical potassium');
  actions.acknowledge();
  await box('None').click();
  await hospital.fail(acknowledge, { lost: true });
  const lift = await hospital.fail('/inbox/read', { cut: true });
  await button('Confirm').click();
  const toast = page.getByRole('alert');
  await expect.element(toast.getByText('It may have been done all the same.')).toBeVisible();
  await expect.element(toast.getByText(reminder.regarding.display_name)).toBeVisible();
  await lift();
  const answer = await hospital.fail('/inbox/read', { silent: true });
  await button('Confirm').click();
  expect(toast.query()).toBeNull(); // it tells of the first try
  await answer();
  await expect.element(page.getByText('Reminder acknowledged.')).toBeVisible();
  expect(await hospital.received(acknowledge)).toHaveLength(1);
});

test('what has been stored is neither told as failed nor sent again, and what is not known is looked for', async () => {
  const { hospital, reminder, inbox } = await writeReminder('Repeat');
  // The first answer is lost, and the other request refused.
  const lift = await hospital.fail(acknowledge, { lost: true });
  await hospital.fail(reminderCreate, { lost: true, times: 1 });
  await hospital.fail(reminderCreate, { refused: 'Closed for the night', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Failed to create another reminder.')).toBeVisible();
  expect(page.getByText('Reminder acknowledged.').query()).not.toBeNull();
  expect(reminder.acknowledged_ind).toBe(1);
  await lift();
  await button('Confirm').click();
  await expect.poll(() => pages.active).toBe(inbox);
  expect(await hospital.received(acknowledge)).toHaveLength(1);
  expect(await hospital.received(reminderCreate)).toHaveLength(2);
});

test('a reminder can be due today, where the date picker begins', async () => {
  const { hospital } = await writeReminder('Repeat');
  await page.getByLabelText('Optional Due date:').click();
  const pick = async () => {
    await userEvent.keyboard('{Enter}');
    return page.getByText('Not chosen').query();
  };
  await expect.poll(pick).toBeNull();
  await button('Confirm').click();
  const due_dt_tm = dayjs().format('MM-DD-YYYY');
  await expect.poll(() => hospital.received(reminderCreate)).toMatchObject([{ due_dt_tm }]);
});

test('a reminder that is changed between two tries is stored as it was changed, and one that is not only once', async () => {
  const { hospital, inbox, details } = await writeReminder('Repeat');
  await hospital.fail(acknowledge, { refused: 'Locked', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Locked')).toBeVisible();
  await details.fill('Repeat!');
  await details.fill('Repeat');
  await hospital.fail(acknowledge, { refused: 'Still locked', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Still locked')).toBeVisible();
  await details.fill('Repeat at 8 pm');
  await button('Confirm').click();
  await expect.poll(() => pages.active).toBe(inbox);
  const texts = (await hospital.received(reminderCreate)).map(it => it.text);
  expect(texts).toEqual(['Repeat', 'Repeat at 8 pm']);
});

test('a reminder that has been stored is not taken for the changed one that never reached the hospital', async () => {
  const { hospital, inbox, details } = await writeReminder('Repeat at 6 pm');
  await hospital.fail(acknowledge, { refused: 'Locked', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Locked')).toBeVisible();
  await details.fill('Repeat at 6');
  const lift = await hospital.fail(reminderCreate, { cut: true });
  await button('Confirm').click();
  await expect.element(page.getByText('Failed to create another reminder.')).toBeVisible();
  await lift();
  await button('Confirm').click();
  await expect.poll(() => pages.active).toBe(inbox);
  expect(await hospital.received(reminderCreate)).toHaveLength(3);
});

test('who gives up a changed reminder reads that it has been added as it was', async () => {
  const { hospital, details } = await writeReminder('Repeat at 6 pm');
  await hospital.fail(acknowledge, { refused: 'Locked', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('Locked')).toBeVisible();
  await details.fill('Repeat at 8 pm');
  await hospital.fail(reminderCreate, { refused: 'Closed for the night' });
  await button('Confirm').click();
  await expect.element(page.getByText('Closed for the night')).toBeVisible();
  await button('Back').click();
  await expect.element(page.getByText('has been added to your message-center, but not as you')).toBeVisible();
});

test('who wants no reminder any more reads no warning about an alert that has been acknowledged', async () => {
  const { hospital } = await writeReminder('Repeat at 6 pm');
  await hospital.fail(reminderCreate, { refused: 'Folder is full' });
  await button('Confirm').click();
  const message = page.getByRole('alert');
  await expect.element(message.getByText('Folder is full')).toBeVisible();
  await message.getByRole('button', { name: 'Close' }).click();
  await box('Add Reminder to Message Center').click();
  await button('Back').click();
  await expect.poll(() => document.querySelectorAll('.ui-page')).toHaveLength(1);
  expect(message.elements()).toEqual([]);
});

test('a reminder that may have been stored is not taken for what it was changed to', async () => {
  const { hospital, inbox, details } = await writeReminder('Repeat at 6 pm');
  await hospital.fail(reminderCreate, { lost: true, times: 1 });
  const lift = await hospital.fail('/message_center/folder/get', { cut: true });
  await button('Confirm').click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  await lift();
  await details.fill('Repeat at 6');
  await button('Confirm').click();
  await expect.poll(() => pages.active).toBe(inbox);
  const texts = (await hospital.received(reminderCreate)).map(it => it.text);
  expect(texts).toEqual(['Repeat at 6 pm', 'Repeat at 6']);
});

test('an earlier reminder with the same words is not taken for one that never reached the hospital', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const { person_id, encntr_id } = reminder.regarding;
  const message = { user_id: 1001, person_id, encntr_id, text: 'Repeat at 6' };
  await ask(app, reminderCreate, message as never);
  actions.acknowledge();
  await expect.poll(() => hospital.received('/message_center/folder/get')).toHaveLength(1);
  await box('Add Reminder to Message Center').click();
  await page.getByLabelText('Message Details:').fill('Repeat');
  const cutOff = await hospital.fail(reminderCreate, { cut: true });
  await button('Confirm').click();
  await expect.element(page.getByText('Failed to create another reminder.')).toBeVisible();
  await cutOff();
  await hospital.fail(reminderCreate, { lost: true });
  await button('Confirm').click();
  await expect.element(page.getByText('Message-Center Reminder added')).toBeVisible();
  expect(await hospital.received(reminderCreate)).toHaveLength(3);
});

test('whether a reminder is new can not be told when nobody knows which were there before', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const { person_id, encntr_id } = reminder.regarding;
  await ask(app, reminderCreate, { user_id: 1001, person_id, encntr_id, text: 'Repeat' } as never);
  await hospital.fail('/message_center/folder/get', { status: 503, times: 1 });
  actions.acknowledge();
  await box('Add Reminder to Message Center').click();
  await page.getByLabelText('Message Details:').fill('Repeat');
  await hospital.fail(reminderCreate, { cut: true });
  await button('Confirm').click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
});

test.each(['acknowledge', 'reject'] as const)(
  'a refusal to %s is no success, also when the envelope says OK',
  async action => {
    const { actions, hospital, reminder } = await alertNamed('Critical potassium');
    const body = {
      status: 'OK',
      message: '',
      data: { k7r_data_out: { status_ind: 0, status_message: 'Taken over by Reed' } },
    };
    await hospital.fail(`/reminder/critical/${action}`, { status: 200, body });
    actions[action]();
    await (action === 'reject' ? page.getByRole('radio', { name: 'Not my patient' }) : box('None')).click();
    await button('Confirm').click();
    await expect.element(page.getByText(`Failed to ${action} the reminder.`)).toBeVisible();
    await expect.element(page.getByText('Taken over by Reed')).toBeVisible();
    expect(reminder).toMatchObject({ acknowledged_ind: 0, rejected_ind: 0, dismissed_ind: 0 });
    await expect.element(button('Confirm')).toBeEnabled();
    await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  },
);

test('who has acknowledged a result at a desktop is asked before the same result is rejected from an old list', async () => {
  const { app, actions, hospital, reminder, inbox } = await alertNamed('Critical potassium');
  app.config.const_date_format_us_ind = 0;
  const { reminder_id } = reminder;
  const common = { reminder_id, event_id: 1, dismissed_ind: 1, update_message_center_ind: 1 } as const;
  const reject = async (meanwhile?: () => Promise<unknown>) => {
    actions.reject();
    await meanwhile?.();
    await page.getByRole('radio', { name: 'Not my patient' }).click();
    await button('Confirm').click();
    const answer = page.getByText(/^Acknowledged by Demo/);
    await expect.element(answer).toHaveTextContent(dayjs().format('DD/MM/YYYY'));
  };
  await reject(() => ask(app, acknowledge, { ...common, acknowledge_prsnl_id: 1001 }));
  await button('No').click();
  await expect.poll(() => pages.active).toBe(inbox);
  expect(await hospital.received('/reminder/critical/reject')).toEqual([]);
  await reject();
  await button('Yes').click();
  await expect.element(page.getByText('Reminder rejected.')).toBeVisible();
});

test('who answers a result after a while reads what others have answered since, also when the clock was put back', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const { reminder_id } = reminder;
  const common = { reminder_id, event_id: 1, dismissed_ind: 1, update_message_center_ind: 1 } as const;
  actions.reject();
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  const looks = async () => (await hospital.received('/reminder/history/get')).length;
  await expect.poll(looks).toBe(1);
  await ask(app, acknowledge, { ...common, acknowledge_prsnl_id: 1001 });
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 8 * 3_600_000);
  onTestFinished(() => void vi.restoreAllMocks());
  await button('Confirm').click();
  await expect.element(page.getByText(/^Acknowledged by Demo/)).toBeVisible();
  expect(await looks()).toBe(2);
});

test('a result whose acknowledgement is still being sent is not rejected as well', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const fail = await hospital.fail(acknowledge, { silent: true, cut: true });
  actions.acknowledge();
  await box('None').click();
  await button('Confirm').click();
  await expect.poll(() => hospital.received(acknowledge)).toHaveLength(1);
  app.goBack();
  actions.reject();
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  await button('Confirm').click();
  const held = page.getByText('It is still being sent: Acknowledgement of a critical result.');
  await expect.element(held).toBeVisible();
  expect(await hospital.received('/reminder/critical/reject')).toEqual([]);

  await fail();
  await expect.element(page.getByText('Failed to acknowledge the reminder.')).toBeVisible();
  const looks = (await hospital.received('/reminder/history/get')).length;
  await button('Confirm').click();
  await expect.poll(() => reminder.rejected_ind).toBe(1);
  expect(await hospital.received('/reminder/history/get')).toHaveLength(looks + 1);
});

test('an answer goes out at once when nobody can tell whether there is another, also from a page that has been left', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const lift = await hospital.fail('/reminder/history/get', { silent: true, cut: true });
  actions.acknowledge();
  await box('Add Reminder to Message Center').click();
  await page.getByLabelText('Message Details:').fill('Repeat');
  await button('Confirm').click();
  app.goBack();
  expect(page.getByRole('alert').query()).toBeNull(); // nothing is lost
  await lift();
  await expect.element(page.getByText('Message-Center Reminder added')).toBeVisible();
  expect(reminder.acknowledged_ind).toBe(1);
});

test('an answer that comes over another page opens and closes nothing there, and names its patient', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  const answer = await hospital.fail(acknowledge, { silent: true });
  actions.acknowledge();
  await box('Add to Task List').click();
  await button('Confirm').click();
  const other = document.createElement('div');
  other.className = 'ui-page';
  other.textContent = 'Another chart';
  app.openPage(other, null, true);
  await answer();
  await expect.element(page.getByText('No task has been added.')).toBeVisible();
  await expect.element(page.getByText(reminder.regarding.display_name)).toBeVisible();
  expect(pages.active).toBe(other);
  expect(reminder.acknowledged_ind).toBe(1);
  app.goBack();
  await expect.element(page.getByText('Inbox', { exact: true })).toBeVisible();
});

test('a rejected result stays open until everybody chosen has it, and nobody gets it twice unasked', async () => {
  const { actions, hospital, reminder, inbox } = await alertNamed('Critical potassium');
  const forward = '/reminder/forward';
  actions.reject();
  await page.getByRole('radio', { name: 'Other' }).click();
  await expect.element(button('Confirm')).toBeDisabled();
  await page.getByLabelText('Other Reason:').fill('Wrong team');
  await button('Choose recipients').click();
  for (const name of ['Ashgrove', 'Kestrelby', "D'Orvelle"])
    await page.getByRole('checkbox', { name: new RegExp(name) }).click();
  await button('Save').click();

  await hospital.fail(forward, { lost: true, times: 1, when: { forward_prsnl_id: 2003 } });
  await hospital.fail(forward, { cut: true, times: 1, when: { forward_prsnl_id: 2001 } });
  await button('Confirm').click();
  const results = page.getByRole('dialog', { name: 'Forward result to:' });
  await expect.element(results.getByText('It may have been forwarded all the same.').nth(1)).toBeVisible();
  expect(reminder).toMatchObject({ rejected_ind: 1, dismissed_ind: 1 });
  await results.getByText('Close').click();
  expect(page.getByRole('button', { name: /^Remove/ }).elements()).toHaveLength(2);

  await button('Confirm').click();
  await expect.element(page.getByText(/It is not known whether .*Kestrelby/)).toBeVisible();
  expect(await hospital.received(forward)).toHaveLength(3);
  await button('Yes').click();
  await results.getByText('Close').click();
  await expect.poll(() => pages.active).toBe(inbox);
  const receivers = (await hospital.received(forward)).map(request => request.forward_prsnl_id);
  expect(receivers.toSorted()).toEqual([2001, 2001, 2002, 2003, 2003]);
  expect(await hospital.received('/reminder/critical/reject')).toMatchObject([
    { rejected_reason: 'OTHER', rejected_reason_text: 'Wrong team', event_id: 80_011 },
  ]);
});

test('when the app is locked between a rejection and its forwarding, the next sign-in tells whose result it was', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  app.session = new Session();
  actions.reject();
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
  await button('Save').click();
  const answer = await hospital.fail('/reminder/critical/reject', { silent: true });
  await button('Confirm').click();
  await expect.poll(() => hospital.received('/reminder/critical/reject')).toHaveLength(1);
  app.endSession();
  await tellUnfinished(app);
  const told = page.getByRole('alert');
  await expect.element(told).toHaveTextContent('Rejection of a critical result');
  await answer();
  await expect.element(told).toHaveTextContent('It has been stored:Rejection of a critical result');
  await expect
    .element(told)
    .toHaveTextContent(`It is lost:Forwarding of a critical result: ${reminder.regarding.display_name}`);
  expect(await hospital.received('/reminder/forward')).toEqual([]);
});

test('who may have got a result gets it again only when the user says so, also from a page opened anew', async () => {
  const { actions, hospital } = await alertNamed('Critical potassium');
  const send = async () => {
    actions.forward();
    await button('Choose recipients').click();
    await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
    await button('Save').click();
    await button('Confirm').click();
  };
  await hospital.fail('/reminder/forward', { lost: true });
  await send();
  await page.getByRole('dialog').getByText('Close').click();
  await button('Back').click();
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  await send();
  await expect.element(page.getByText(/once more\?/)).toBeVisible();
  expect(await hospital.received('/reminder/forward')).toHaveLength(1);
});

test('who may have got a result from the forward page is not sent it again by a rejection unasked', async () => {
  const { actions, hospital, reminder, inbox } = await alertNamed('Critical potassium');
  const choose = async () => {
    await button('Choose recipients').click();
    await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
    await button('Save').click();
  };
  await hospital.fail('/reminder/forward', { lost: true });
  actions.forward();
  await choose();
  await button('Confirm').click();
  await page.getByRole('dialog').getByText('Close').click();
  await button('Back').click();
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();

  actions.reject();
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  await choose();
  await button('Confirm').click();
  await expect.element(page.getByText(/once more\?/)).toBeVisible();
  await button('No').click();
  await expect.poll(() => pages.active).toBe(inbox);
  expect(reminder.rejected_ind).toBe(1);
  expect(await hospital.received('/reminder/forward')).toHaveLength(1);
  await expect
    .element(page.getByText('It is not known whether Ashgrove, Lena got this alert.'))
    .toBeVisible();
});

test('who leaves a result with others still waiting for it reads who has not got it, and forwards it from there', async () => {
  const { actions, hospital, reminder } = await alertNamed('Critical potassium');
  actions.forward();
  await expect.element(button('Confirm')).toBeDisabled();
  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
  await button('Save').click();
  await hospital.fail('/reminder/forward', { refused: 'On leave', times: 1 });
  await button('Confirm').click();
  await expect.element(page.getByText('On leave')).toBeVisible();
  await page.getByText('Close', { exact: true }).click();
  await button('Remove Ashgrove, Lena').click();
  await button('Back').click();
  await expect.element(page.getByText('has not been forwarded to Ashgrove, Lena.')).toBeVisible();
  expect(reminder.forwarded_ind).toBe(0);
  await button('Forward').click();
  await button('Confirm').click();
  await expect.poll(() => reminder.forwarded_ind).toBe(1);
});

test('who goes on without waiting reads for whom a result was forwarded, and to whom', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  actions.forward();
  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
  await button('Save').click();
  const answer = await hospital.fail('/reminder/forward', { silent: true });
  await button('Confirm').click();
  app.goBack();
  await answer();
  await expect.element(page.getByText('Forward result to:')).toBeVisible();
  await expect.element(page.getByText(reminder.regarding.display_name)).toBeVisible();
  await expect.element(page.getByText('Inbox', { exact: true })).toBeVisible();
  expect(reminder.forwarded_ind).toBe(1);
});

test('a tapped notification opens its message also from the page that has just forwarded a result', async () => {
  const { app, actions, inbox } = await alertNamed('Critical potassium');
  inbox.setAttribute('location_hash', 'inbox');
  app.loggedIn = true;
  actions.forward();
  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
  await button('Save').click();
  await button('Confirm').click();
  await expect.element(page.getByText('Forward result to:')).toBeVisible();
  app.routeStart.open('conversation/601', { conversation_id: 601 });
  await expect.poll(() => pages.active?.getAttribute('location_hash')).toBe('conversation/601');
  await expect.element(page.getByText('Forward result to:')).not.toBeInTheDocument();
});

test('why a result is not rejected stays to be read when colleagues can not be loaded meanwhile', async () => {
  const reported = vi.spyOn(console, 'error');
  onTestFinished(() => reported.mockRestore());
  const { actions, hospital } = await alertNamed('Critical potassium');
  await hospital.fail('/pt_list/sign_out/providers/get', { status: 503, delay: 3000 });
  await hospital.fail('/reminder/critical/reject', { refused: 'Locked' });
  actions.reject();
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  await button('Confirm').click();
  await expect.element(page.getByText('Locked')).toBeVisible();
  await vi.waitFor(() => expect(String(reported.mock.calls)).toContain('_fetchRecentProviders'), 6000);
  await expect.element(page.getByText('Locked')).toBeVisible();
});

/** The critical result is rejected, and does not reach the colleague who shall have it. */
async function rejectInVain(hospital: Awaited<ReturnType<typeof alertNamed>>['hospital']): Promise<void> {
  await page.getByRole('radio', { name: 'Not my patient' }).click();
  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Ashgrove/ }).click();
  await button('Save').click();
  await hospital.fail('/reminder/forward', { refused: 'On leave', times: 1 });
  await button('Confirm').click();
  await page.getByRole('dialog').getByText('Close').click();
}

test('a rejected result that has reached nobody is forwarded from the message that says so: it has left the inbox', async () => {
  const { actions, hospital, reminder, inbox } = await alertNamed('Critical potassium');
  actions.reject();
  await rejectInVain(hospital);
  const message = page.getByRole('alert').filter({ hasText: 'has not been forwarded to Ashgrove, Lena.' });
  for (const _way of ['left', 'left again']) {
    await button('Back').click();
    await expect.poll(() => pages.active).toBe(inbox);
    await message.getByRole('button', { name: 'Forward' }).click();
    await expect.element(button('Remove Ashgrove, Lena')).toBeVisible();
  }
  await expect.element(page.getByText(reminder.regarding.display_name)).toBeVisible();
  await button('Confirm').click();
  await page.getByRole('dialog').getByText('Close').click();
  await expect.poll(() => pages.active).toBe(inbox);
  const sent = await hospital.received('/reminder/forward');
  expect(sent.map(({ forward_prsnl_id, event_id }) => [forward_prsnl_id, event_id])).toEqual(
    Array(2).fill([2001, 80_011]),
  );
  expect(message.elements()).toEqual([]);
});

test('a result that is forwarded from a message closes nothing but its own page', async () => {
  const { app, actions, hospital } = await alertNamed('Critical potassium');
  const openPage = (text: string) => {
    const other = document.createElement('div');
    other.className = 'ui-page';
    other.textContent = text;
    app.openPage(other, null, true);
    return other;
  };
  const note = openPage('Note');
  actions.reject('CLINICAL-VIEWER');
  await rejectInVain(hospital);
  await button('Back').click();
  await expect.poll(() => pages.active).toBe(note);
  const chart = openPage('Another chart');
  await button('Forward').click();
  await button('Confirm').click();
  await page.getByRole('dialog').getByText('Close').click();
  await expect.poll(() => pages.active).toBe(chart);
});

test('who goes back after an acknowledgement reads which reminder and which task do not follow', async () => {
  const { actions, hospital, inbox } = await alertNamed('Critical potassium');
  actions.acknowledge();
  await box('Add to Task List').click();
  await box('Add Reminder to Message Center').click();
  await page.getByLabelText('Message Details:').fill('Repeat at 6pm');
  const lift = await hospital.fail(reminderCreate, { refused: 'Folder is full' });
  await button('Confirm').click();
  await expect.element(page.getByText('Folder is full')).toBeVisible();
  await button('Back').click();
  const message = page.getByRole('alert');
  await expect.element(message.getByText('No reminder has been added to your message-center.')).toBeVisible();
  await expect.element(message.getByText('No task has been added.')).toBeVisible();
  await message.getByRole('button', { name: 'Close' }).click();
  await lift();

  // The page of the task opens in the place of that of the acknowledgement.
  actions.acknowledge();
  await box('Add to Task List').click();
  await button('Confirm').click();
  await button('Yes').click();
  await expect.element(page.getByRole('textbox', { name: 'Description:' })).toBeVisible();
  await button('Back').click();
  await expect.poll(() => pages.active).toBe(inbox);
  await expect.element(message.getByText(/You left the task "F\/U Potassium 6.8/)).toBeVisible();
});

test('when the app is locked over an acknowledgement, the next sign-in tells which reminder and task do not follow', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  app.session = new Session();
  actions.acknowledge();
  await box('Add to Task List').click();
  await box('Add Reminder to Message Center').click();
  await page.getByLabelText('Message Details:').fill('Repeat at 6pm');
  await hospital.fail(reminderCreate, { refused: 'Folder is full' });
  await button('Confirm').click();
  await expect.element(page.getByText('Folder is full')).toBeVisible();
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  app.endSession();
  await tellUnfinished(app);
  const lost = page.getByRole('alert').filter({ hasText: 'It is lost' });
  const { display_name } = reminder.regarding;
  await expect.element(lost).toHaveTextContent(`Reminder: ${display_name}Task: ${display_name}`);
});

test('an answer that a lock has cut off before it was sent is told as lost', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium');
  app.session = new Session();
  await hospital.fail('/reminder/history/get', { silent: true });
  actions.acknowledge();
  await box('None').click();
  await button('Confirm').click();
  app.endSession();
  await tellUnfinished(app);
  const lost = page.getByRole('alert').filter({ hasText: 'It is lost' });
  await expect
    .element(lost)
    .toHaveTextContent(`Acknowledgement of a critical result: ${reminder.regarding.display_name}`);
  expect(await hospital.received(acknowledge)).toEqual([]);
});
