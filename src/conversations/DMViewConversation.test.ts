import dayjs from 'dayjs';
import { expect, inject, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPicture, recordVideo } from '../../demo/phone/pictures';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { Session } from '../app/session/Session';
import '../screens';
import type { PushNotificationPayload } from '../inbox/events';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup, pages } from '../ui';
import { DMViewConversation } from './DMViewConversation';
import { recordActions } from './recordActions';

/** Seeded: 601 has 12 messages about CALDERWICK, 602 has 40, 603 has 41, 604 has 500, 605 is about no patient. */
async function open(id: number, site?: 'NEWER', pageSize = 40) {
  const { app, hospital } = await signedInApp(site);
  const apiCall = app.apiCall.bind(app) as (...args: unknown[]) => object;
  const askForLess = (async: boolean, resource: string, request: object, ...others: unknown[]) => {
    const isThread = resource === '/conversation/read' && pageSize < 40;
    return apiCall(
      async,
      resource,
      { ...request, ...(isThread && { max_num_messages: pageSize }) },
      ...others,
    );
  };
  Object.assign(app, { apiCall: askForLess });
  const below = document.createElement('div');
  below.className = 'ui-page';
  app.openPage(below);
  const show = async (id: number) => {
    const thread = new DMViewConversation(app, id);
    onTestFinished(() => thread.destroy()); // what was begun in it is not another test's
    app.openPage(thread.render(), null, true);
    await thread.whenReady();
    return thread;
  };
  const push = (message: Partial<PushNotificationPayload>) =>
    app.mediator.broadcast('NewMessage', [
      {
        notification_id: 1,
        notification_type: 'NewMessage',
        contains_phi: 0,
        sender_prsnl_id: 1002,
        ...message,
      },
      true,
    ]);
  /** Colleagues write in 601, and no notification tells of it. */
  const say = (message: string) =>
    fetch(`${inject('hospitals')}/hospital/${hospital.siteCode}/messages`, {
      method: 'POST',
      body: JSON.stringify({ message }),
    });
  return { app, hospital, show, push, say, below, thread: await show(id) };
}

/** From the files of this computer. */
async function choosePhoto(width: number): Promise<void> {
  const pick = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const files = new DataTransfer();
    const bytes = Uint8Array.from(atob(drawPicture({ width, height: 40 })), sign => sign.charCodeAt(0));
    files.items.add(new File([bytes], 'leg.jpg', { type: 'image/jpeg' }));
    this.files = files.files;
    this.dispatchEvent(new Event('change'));
  });
  await page.getByRole('button', { name: 'Choose a photo' }).click();
  const attached = page.getByAltText('Attached photo');
  await expect.poll(() => (attached.query() as HTMLImageElement | null)?.naturalWidth).toBe(width);
  pick.mockRestore();
}

const bubbles = () => [...document.querySelectorAll<HTMLElement>('.ui-active .k7r-dm-convo-message')];
const field = () => page.getByRole('textbox', { name: 'Message' });
const send = () => page.getByRole('button', { name: 'Send' });
/** The end of a short thread is known once no older messages have come. */
const openToItsStart = async (id: number) => {
  const opened = await open(id);
  await expect.poll(async () => (await asked(opened.hospital)).length).toBe(2);
  return opened;
};
const asked = async (hospital: Awaited<ReturnType<typeof open>>['hospital']) =>
  (await hospital.received('/conversation/read')).map(({ last_message_id }) => last_message_id);

test('a long conversation opens at its end, and older messages come without moving the text that is read', async () => {
  const { thread, hospital } = await open(604);
  await expect.poll(() => scrollY + innerHeight).toBe(document.documentElement.scrollHeight);
  expect(bubbles().at(-1)?.textContent).toContain('Haemoglobin 8.1');

  for (let step = 0; step < 4; step++) {
    const count = bubbles().length;
    scrollTo(0, 0);
    const [first] = bubbles();
    const before = first?.getBoundingClientRect().top;
    await expect.poll(() => bubbles().length).toBeGreaterThan(count);
    expect(Math.abs((first?.getBoundingClientRect().top ?? 0) - (before ?? 0))).toBeLessThanOrEqual(1);
  }
  const shown = bubbles().map(({ textContent }) => Number(/\((\d+)\)/.exec(textContent ?? '')?.[1] ?? 500));
  expect(shown).toEqual(Array.from(shown, (_, index) => 501 - shown.length + index));
  expect(thread.messageList.length % 40).toBe(0);
  expect(new Set(await asked(hospital)).size).toBe(thread.messageList.length / 40);
});

test.each([
  [601, 12, 2, 40],
  [602, 40, 2, 40],
  [603, 41, 3, 40],
  [603, 41, 4, 15],
])('of conversation %i all %i messages can be reached, in %i pages of %i', async (id, count, reads, size) => {
  const { hospital } = await open(id, undefined, size);
  await expect
    .poll(() => {
      scrollTo(0, 0);
      return bubbles().length;
    })
    .toBe(count);
  await expect.poll(async () => (await asked(hospital)).length).toBe(reads);
});

test('a message lands in its own conversation only, whatever is open above it, and once', async () => {
  const { app, show, push, thread: below } = await open(601);
  const above = await show(602);
  const count = [below, above].map(({ messageList }) => messageList.length);
  push({ conversation_id: 601, message_id: 90_001, message: 'For the lower one' });
  push({ conversation_id: '601', message_id: 90_001, message: 'For the lower one' });
  push({ conversation_id: 700, message_id: 90_002, message: 'For nobody here' });
  expect([below, above].map(({ messageList }, index) => messageList.length - (count[index] ?? 0))).toEqual([
    1, 0,
  ]);
  app.goBack();
  await expect.element(page.getByText('For the lower one')).toBeVisible();
});

test('a reply sent from a page that has been left lands nowhere else', async () => {
  const { app, hospital, show, thread } = await open(601);
  const answer = await hospital.fail('/message/create', { silent: true });
  await field().fill('Stop heparin');
  await send().click();
  await vi.waitFor(async () => expect(await hospital.received('/message/create')).toHaveLength(1));
  app.closePage(thread.jqDom);
  const other = await show(602);
  await answer();
  await vi.waitFor(async () => expect((await other).messageList).toHaveLength(40));
  expect(document.body.textContent).not.toContain('Stop heparin');
  expect((await show(601)).messageList.at(-1)?.message).toBe('Stop heparin');
});

test('what may have been stored is looked for before it is sent again', async () => {
  const { hospital, thread } = await open(601);
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await hospital.fail('/message/create', { lost: true, times: 1 });
  await field().fill('Gave 5 mg morphine');
  await send().click();
  await expect.element(page.getByText('Failed to send message.')).toBeVisible();
  await expect.element(field()).toHaveValue('Gave 5 mg morphine');

  await send().click(); // nobody can tell: nothing is sent
  await vi.waitFor(async () => expect((await asked(hospital)).length).toBeGreaterThan(2));
  expect(await hospital.received('/message/create')).toHaveLength(1);
  await cut();
  await expect.element(send()).toHaveClass('ui-primary');
  await send().click();
  await expect.element(field()).toHaveValue('');
  await expect.element(send()).not.toHaveClass('ui-primary');
  expect(page.getByText('Failed to send message.').elements()).toEqual([]);
  await expect.poll(() => thread.messageList.at(-1)?.message).toBe('Gave 5 mg morphine');
  expect(await hospital.received('/message/create')).toHaveLength(1);
});

test.each([
  ['a message', '/message/create'],
  ['its photo', 'POST /photo'],
] as const)(
  'who reads another conversation when %s fails is told so until they have read it, or sent it',
  async (_what, resource) => {
    const { app, hospital, show } = await open(601);
    await choosePhoto(80);
    const answer = await hospital.fail(resource, { status: 503, silent: true, times: 1 });
    await field().fill('Stop heparin');
    await send().click();
    await show(602); // from a notification
    await answer();
    const told = page.getByText(/^CALDERWICK, IMOGEN\s*Failed to send message/);
    await expect.element(told).toBeVisible();
    closeToast(); // as the next deed does
    expect(told.elements()).toHaveLength(1);
    app.goBack();
    await send().click();
    await expect.poll(() => bubbles().at(-1)?.textContent).toContain('Stop heparin');
    expect(page.getByRole('alert').elements()).toEqual([]); // or it would be sent once more
  },
);

test('a photo that fails while its user signs in again is told once, and not when the message has been sent', async () => {
  const { app, hospital, thread } = await open(601);
  app.loggedIn = true;
  await choosePhoto(80);
  const answer = await hospital.fail('POST /photo', { status: 503, silent: true, times: 1 });
  await field().fill('Stop heparin');
  await send().click();
  app.openPage(markup`<div class="ui-page" data-outside></div>`.toElement(), null, true);
  app.showNotification('The fingerprint was not recognised.', { atSignIn: true });
  await expect.poll(() => hospital.received('POST /photo')).toHaveLength(1);
  await answer();
  await expect.poll(() => thread.jqDom.querySelector('.ui-primary[data-action=send]')).not.toBeNull();
  await expect.element(page.getByText('The fingerprint was not recognised.')).toBeVisible();
  app.goBack();
  await expect.element(page.getByText('Failed to send message.')).toBeVisible();
  await send().click();
  await expect.poll(() => bubbles().at(-1)?.textContent).toContain('Stop heparin');
  expect(page.getByRole('alert').elements()).toEqual([]);
});

test('another photo with the same words is another message', async () => {
  const { hospital } = await open(601);
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await hospital.fail('/message/create', { lost: true, times: 1 });
  await choosePhoto(50);
  await field().fill('The leg');
  await send().click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  await choosePhoto(60);
  await cut();
  await send().click();
  await expect.element(field()).toHaveValue('');
  const sent = await hospital.received('/message/create');
  expect(new Set(sent.map(({ attachments }) => attachments?.[0]?.media_uuid)).size).toBe(2);
});

test('what is marked as important for its second try is sent as such', async () => {
  const { hospital } = await open(601);
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await hospital.fail('/message/create', { lost: true, times: 1 });
  await field().fill('Please come now');
  await send().click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Important' }).click();
  await cut();
  await send().click();
  await expect.element(field()).toHaveValue('');
  const sent = await hospital.received('/message/create');
  expect(sent.map(({ priority_ind }) => priority_ind)).toEqual([1, 2]);
});

/** The load mask offers it when an answer is late. */
function goOnWith(thread: DMViewConversation, text: string): void {
  const area = thread.jqDom.querySelector('textarea');
  if (area) area.value = text;
  area?.dispatchEvent(new Event('input'));
}

test('who goes on without waiting loses nothing of the next message, and sends none twice', async () => {
  const { hospital, thread } = await open(601);
  const answer = await hospital.fail('/message/create', { silent: true, times: 1 });
  await choosePhoto(60);
  await field().fill('Stop heparin');
  await send().click();
  goOnWith(thread, 'Start aspirin');
  thread.jqDom.querySelector<HTMLElement>('[data-action=send]')?.click();
  await answer();
  await expect.element(page.getByText('Stop heparin')).toBeVisible();
  await expect.element(field()).toHaveValue('Start aspirin');
  await expect.element(page.getByAltText('Attached photo')).not.toBeInTheDocument();
  expect(await hospital.received('/message/create')).toHaveLength(1);
});

test('a photo that is taken away while it is uploaded is not sent, and its words stay', async () => {
  const { hospital, thread } = await open(601);
  const answer = await hospital.fail('POST /photo', { silent: true, times: 1 });
  await choosePhoto(60);
  await field().fill('The wound today');
  await send().click();
  thread.jqDom.querySelector<HTMLElement>('[data-action=removePhoto]')?.click();
  await expect.element(page.getByText('The message was not sent.')).toBeVisible();
  await answer();
  await expect.element(page.getByAltText('Attached photo')).not.toBeInTheDocument();
  await expect.element(field()).toHaveValue('The wound today');
  await field().fill('Please look at the wound');
  await send().click();
  await expect.element(field()).toHaveValue('');
  const sent = await hospital.received('/message/create');
  expect(sent).toMatchObject([{ message_type: 'TEXT', message: 'Please look at the wound' }]);
});

test('a message that may be there is looked for, whatever has been sent since', async () => {
  const { app, hospital, thread } = await open(601);
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await hospital.fail('/message/create', { lost: true, delay: 500, times: 1 });
  await field().fill('Gave 5 mg morphine');
  await send().click();
  goOnWith(thread, 'Pulse 80');
  await page.getByRole('button', { name: 'Open message' }).click();
  const retry = page.getByRole('button', { name: 'Try Again' });
  await expect.element(retry).toBeVisible();
  await page.getByRole('button', { name: 'Go Back' }).click(); // nor is it lost then
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  await cut();
  app.openPage(thread.jqDom); // as from a notification
  await expect.element(field()).toHaveValue('Pulse 80');
  await send().click();
  await expect.element(field()).toHaveValue('');
  app.goBack();
  await page.getByRole('button', { name: 'Open message' }).click();
  await expect.element(field()).toHaveValue('Gave 5 mg morphine');
  await send().click();
  await expect.element(field()).toHaveValue('');
  const sent = await hospital.received('/message/create');
  expect(sent.map(({ message }) => message)).toEqual(['Gave 5 mg morphine', 'Pulse 80']);
});

test('messages stand in the order in which they were sent, whichever notification comes first', async () => {
  const { hospital, push, say, thread } = await open(601);
  const last = () => thread.messageList.slice(12).map(({ message }) => message);
  const cut = await hospital.fail('/conversation/read', { cut: true });
  const sent = dayjs().add(1, 'minute');
  const sent_dt_tm = sent.format('MM/DD/YYYY HH:mm:ss');
  const withZone = sent.format();
  push({ conversation_id: 601, message_id: 90_002, message: 'No, hold it.', sent_dt_tm: withZone });
  push({ conversation_id: 601, message_id: 90_001, message: 'Give the heparin.', sent_dt_tm });
  expect(last()).toEqual(['Give the heparin.', 'No, hold it.']);
  await expect.element(page.getByText('No, hold it.')).toBeInViewport({ ratio: 0.9 });
  await cut();
  // The user's own from a desktop, of which nobody tells this phone.
  await say('Shall I double the dose?');
  push({ conversation_id: 601, message_id: 90_003, message: 'Yes', sent_dt_tm });
  await expect.poll(last).toContain('Shall I double the dose?');
});

test('between what was read and what has just come nothing is missing', async () => {
  const { push, say, thread } = await open(601);
  for (let count = 1; count <= 45; count++) await say(`Missed ${count}`);
  const { message_list } = await new Promise<{ message_list: object[] }>(resolve => {
    const request = { conversation_id: 601, max_num_messages: 1 };
    thread.parent.apiCall(true, '/conversation/read', request, resolve);
  });
  push({ ...message_list[0], conversation_id: 601 });
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => thread.messageList.length).toBe(12 + 45);
});

test('who comes back to an open thread reads what no notification has brought', async () => {
  const { app, say, thread } = await open(601);
  app.openPage(document.createElement('div'), null, true);
  await say('Pressure 70/40');
  app.goBack();
  await expect.element(page.getByText('Pressure 70/40')).toBeVisible();
  app.openPage(document.createElement('div'), null, true);
  await say('Pressure 60/30');
  app.openPage(thread.jqDom); // as from the inbox
  await expect.element(page.getByText('Pressure 60/30')).toBeVisible();
  await say('Pressure 50/20');
  window.dispatchEvent(new Event('focus')); // at a desktop the thread has stood beside other windows
  await expect.element(page.getByText('Pressure 50/20')).toBeVisible();
});

test('who comes back to a thread without a network is not left to believe that nobody has answered', async () => {
  const { hospital, say } = await open(601);
  const mend = await hospital.fail('/conversation/read', { cut: true });
  await say('No, stop the heparin');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  document.dispatchEvent(new Event('visibilitychange'));
  const note = page.getByText('Failed to load new messages.');
  await expect.element(note).toBeInViewport({ ratio: 0.9 });
  await mend();
  vi.advanceTimersByTime(20_000);
  await expect.element(page.getByText('No, stop the heparin')).toBeVisible();
  await expect.element(note).not.toBeVisible();
});

test('an open thread says who takes part by now', async () => {
  const { app, show } = await open(601);
  const thread = await show(605);
  const gone = thread.conversationData.participants.find(it => it.parent_entity_id !== app.userId);
  const [surname = ''] = gone?.display_name_full.split(',') ?? [];
  const title = () => thread.jqDom.querySelector('h1')?.textContent;
  await expect.poll(title).toContain(surname);
  const request = {
    conversation_id: 605,
    parent_entity_name: 'PROVIDER',
    parent_entity_id: gone?.parent_entity_id ?? 0,
  };
  await new Promise(resolve => app.apiCall(true, '/conversation/participant/delete', request, resolve));
  const alone = page.getByRole('status').filter({ hasText: 'Nobody else takes part' });
  expect(alone.elements()).toEqual([]);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(title).not.toContain(surname);
  await expect.element(alone).toBeInViewport({ ratio: 0.9 });
});

test('who reads further up is told what comes, and who opens the thread again sees it', async () => {
  const { app, push, thread } = await open(604);
  scrollTo(0, 300);
  await new Promise(requestAnimationFrame);
  push({
    conversation_id: 604,
    message_id: 99_000,
    sender_full_name: 'Reed, Jo',
    message: 'Pressure 70/40',
  });
  await expect.element(page.getByRole('status').getByText('Pressure 70/40')).toBeVisible();
  expect(scrollY).toBeLessThan(1000);
  app.openPage(document.createElement('div'), null, true);
  app.openPage(thread.jqDom);
  const message = page.elementLocator(thread.jqDom).getByText('Pressure 70/40');
  await expect.element(message).toBeInViewport();
});

test('a reply that fails after its page was left comes back with all that was entered', async () => {
  const { app, hospital, thread, below } = await open(601);
  const lift = await hospital.fail('/message/create', { status: 400, delay: 300 });
  await field().fill('Call the family');
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Important' }).click();
  await send().click();
  await vi.waitFor(async () => expect(await hospital.received('/message/create')).toHaveLength(1));
  app.closePage(thread.jqDom);
  expect(pages.active).toBe(below);
  await expect.element(page.getByText('CALDERWICK, IMOGEN')).toBeVisible();
  await lift();
  await page.getByRole('button', { name: 'Discard' }).click(); // meant for what was there before
  await page.getByRole('button', { name: 'No' }).click();
  await expect.element(field()).toHaveValue('Call the family');
  await send().click();
  await expect.element(field()).toHaveValue('');
  expect((await hospital.received('/message/create')).at(-1)).toMatchObject({ priority_ind: 2 });
});

test('after a lock its user reads that a message may have been sent, and about whom', async () => {
  const { app, hospital, show } = await openToItsStart(605);
  app.session = new Session();
  await show(601);
  const answer = await hospital.fail('/message/create', { silent: true, lost: true });
  await field().fill('Gave 5 mg morphine');
  await send().click();
  await vi.waitFor(async () => expect(await hospital.received('/message/create')).toHaveLength(1));
  app.endSession();
  await answer();
  app.session = new Session();
  await tellUnfinished(app);
  const alert = page.getByRole('alert').filter({ hasText: 'It may have been stored.' });
  await expect.element(alert.getByText('CALDERWICK, IMOGEN')).toBeVisible();
  expect(alert.element().textContent).not.toContain('It is lost');
  await alert.getByRole('button').click();
});

test('what was begun in one thread is told as lost, though another about the same patient was answered', async () => {
  const { app, show } = await openToItsStart(605);
  app.session = new Session();
  await show(601);
  await field().fill('Gave 5 mg morphine');
  const above = await show(601);
  const upper = page.elementLocator(above.jqDom);
  await upper.getByRole('textbox', { name: 'Message' }).fill('Coming now');
  await upper.getByRole('button', { name: 'Send' }).click();
  await expect.element(upper.getByText('Coming now')).toBeVisible();
  await expect.element(upper.getByRole('textbox', { name: 'Message' })).toHaveValue('');
  app.endSession();
  app.session = new Session();
  await tellUnfinished(app);
  const alert = page.getByRole('alert').filter({ hasText: 'It is lost' });
  await expect.element(alert.getByText('CALDERWICK, IMOGEN')).toBeVisible();
  await alert.getByRole('button').click();
});

test('only what is before the eyes of its reader counts as read', async () => {
  const { app, hospital, push, thread } = await open(601);
  const receipts = async () =>
    (await hospital.received('/message/action/create')).map(({ action_list }) => action_list[0]?.message_id);
  const newest = thread.messageList.at(-1)?.message_id;
  await expect.poll(receipts).toEqual([newest]);

  const above = document.createElement('div');
  app.openPage(above, null, true);
  push({ conversation_id: 601, message_id: 95_000, message: 'While another page is open' });
  expect(await receipts()).toEqual([newest]);
  app.goBack();
  await expect.poll(receipts).toEqual([newest, 95_000]);
});

test('a conversation that its user has marked as unread is read when it is opened again', async () => {
  const { app, hospital, show, thread } = await open(602);
  const message_id = thread.messageList.at(-1)?.message_id ?? 0;
  await vi.waitFor(async () => expect(await hospital.received('/message/action/create')).toHaveLength(1));
  await recordActions({ parent: app, className: 'Test' }, 'mark', message_id, ['UNREAD']);
  app.closePage(thread.jqDom);
  await show(602);
  const actions = async () =>
    (await hospital.received('/message/action/create')).map(it => it.action_list.map(it => it.action_type));
  await expect.poll(actions).toEqual([['READ', 'SEEN'], ['UNREAD'], ['READ']]);
});

test('what does not fit into a full reply is refused, and its end stays', async () => {
  const { thread } = await open(601);
  const end = 'Max per day 200 mg';
  await field().fill('<'.repeat(575) + end.slice(0, 18));
  const area = thread.jqDom.querySelector('textarea');
  area?.setSelectionRange(0, 0);
  document.execCommand('insertText', false, 'Careful: ');
  expect(area?.value.startsWith('Careful<')).toBe(true);
  expect(area?.value.endsWith(end)).toBe(true);
});

test('a conversation that can not be read offers another try, and nobody writes into it meanwhile', async () => {
  const { app, hospital, show } = await openToItsStart(605);
  await expect.element(page.getByRole('heading', { name: 'Demo and Nurse' })).toBeVisible();
  const lift = await hospital.fail('/conversation/read', { status: 503 });
  const opening = show(601);
  const retry = page.getByRole('button', { name: 'Try Again' });
  await expect.element(retry).toBeVisible();
  expect(document.querySelectorAll('textarea')).toHaveLength(1);
  await lift();
  await retry.click();
  await opening;
  await expect.element(page.getByRole('heading', { name: 'CALDERWICK, IMOGEN' })).toBeVisible();
  expect(app.pageHistory).toHaveLength(3);
});

test('the answer about another conversation is none', async () => {
  const { hospital, show } = await openToItsStart(605);
  const k7r_data_out = { conversation_id: 602, message_list: [{ message_id: 1, message: 'Stop heparin' }] };
  const body = { status: 'OK', data: { k7r_data_out } };
  await hospital.fail('/conversation/read', { status: 200, body, times: 1 });
  const opening = show(601);
  await page.getByRole('button', { name: 'Try Again' }).click();
  expect((await opening).messageList).toHaveLength(12);
});

test('what a conversation is about stands in its header, also when it is no patient', async () => {
  const { hospital, show } = await openToItsStart(605);
  const regarding = [{ parent_entity_name: 'TEAM', parent_entity_id: 31, display_name: 'Medicine Blue' }];
  const k7r_data_out = { regarding, message_list: [] };
  await hospital.fail('/conversation/read', { status: 200, body: { status: 'OK', data: { k7r_data_out } } });
  await show(601);
  await expect.element(page.getByRole('heading', { name: 'Medicine Blue' })).toBeVisible();
  expect(await hospital.received('/encounter/info/get')).toEqual([]);
  await page.getByRole('button', { name: 'Conversation Details' }).click();
  await expect.element(page.getByText('Medicine Blue').last()).toBeVisible();
  await page.getByRole('switch', { name: 'Notify me of replies' }).click();
  const changed = () => hospital.received('/conversation/user/update');
  await expect.poll(changed).toMatchObject([{ conversation_id: 601 }]); // the record doesn't say it
});

test('the header names the service, however little else is known of the stay', async () => {
  const { hospital, show } = await openToItsStart(605);
  const answer = (k7r_data_out: object) => ({ status: 200, body: { status: 'OK', data: { k7r_data_out } } });
  await hospital.fail('/encounter/info/get', answer({ person_id: 5103 }));
  await hospital.fail('/pt_data/demographics/get', answer({ service: 'Cardiology' }));
  await show(601);
  await expect.element(page.getByText('4E 15 -\u00a0Cardiology')).toBeVisible();
});

test('what is missing or odd in the record of a conversation costs only itself', async () => {
  const { app, hospital, show } = await openToItsStart(605);
  const k7r_data_out = {
    regarding: [
      {
        parent_entity_name: 'ENCOUNTER',
        parent_entity_id: 6103,
        display_name: 'DOE, JANE',
        birth_date: 'soon',
      },
    ],
    message_list: [
      { message_id: 2, message_type: 'PHOTO', message: 'No photo', response_action: null },
      { message_id: 1, message_type: 'VIDEO', message: 'No video', attachments: [{}], sent_dt_tm: 'never' },
    ],
  };
  await hospital.fail('/encounter/info/get', { status: 503 });
  await hospital.fail('/conversation/read', {
    status: 200,
    body: { status: 'OK', data: { k7r_data_out } },
    times: 1,
  });
  const opening = show(700);
  app.mediator.broadcast('NewMessage', [
    {
      notification_id: 1,
      notification_type: 'NewMessage',
      contains_phi: 0,
      conversation_id: 700,
      message_id: 3,
      message: 'Early',
    },
    true,
  ]);
  await opening;
  await expect.element(page.getByRole('heading', { name: 'DOE, JANE' })).toBeVisible();
  expect(bubbles().map(it => it.querySelector('.k7r-dm-convo-message-content')?.textContent)).toEqual([
    'No video',
    'No photo',
    'Early',
  ]);
  await hospital.fail('/conversation/read', {
    status: 200,
    body: { status: 'OK', data: { k7r_data_out: { message_list: [] } } },
  });
  await show(701);
  await expect.element(field()).toBeVisible();
});

test('a video goes on while others see its message, and is fetched without a copy that stays', async () => {
  const { app, push } = await open(601);
  push({
    conversation_id: 601,
    message_id: 95_001,
    message_type: 'VIDEO',
    message: 'Look',
    attachments: [{ media_type: 'VIDEO', media_uuid: 'none' }],
  });
  const fetched = vi.spyOn(window, 'fetch');
  await page.getByRole('button', { name: 'Play the video' }).click();
  expect(fetched.mock.lastCall).toMatchObject([
    expect.stringContaining('/video/none'),
    { cache: 'no-store' },
  ]);
  const video = document.querySelector('.ui-active video');
  app.mediator.broadcast('MessageSeen', [
    {
      notification_id: 2,
      notification_type: 'MessageSeen',
      contains_phi: 0,
      message_id: 95_001,
      response_action: [
        { prsnl_id: 2001, prsnl_first_name: 'Lena', action_type: 'SEEN', action_value_ind: 1 },
      ],
    },
    true,
  ]);
  await expect.element(page.getByText('Seen by Lena').last()).toBeVisible();
  expect(document.querySelector('.ui-active video')).toBe(video);
  fetched.mockRestore();
});

test('who has seen a message stays named, whichever notification or answer comes first', async () => {
  const { app, say, thread } = await open(601);
  const { message_id } = thread.messageList.at(-2) ?? {};
  const seen = (...people: string[]) => ({
    notification_id: people.length,
    notification_type: 'MessageSeen' as const,
    contains_phi: 0,
    message_id,
    response_action: people.map((prsnl_first_name, index) => ({
      prsnl_id: 3000 + index,
      prsnl_first_name,
      action_type: 'SEEN',
      action_value_ind: 1,
    })),
  });
  const people = ['Ana', 'Ben', 'Cem', 'Dan', 'Eva', 'Fay', 'Gus'];
  for (const payload of [seen(...people), seen('Ana')])
    app.mediator.broadcast('MessageSeen', [payload, true]);
  const names = page.getByText('Seen by Ana, Ben, Cem, and 4 others.');
  await expect.element(names).toBeVisible();

  // The answer to a question from before tells of none of them.
  await say('Pressure 80/50');
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByText('Pressure 80/50')).toBeVisible();
  await expect.element(names).toBeVisible();
});

test('a sender without a first name is named above those who have seen the message', async () => {
  const { push } = await open(601);
  const seen = { prsnl_id: 3000, prsnl_first_name: 'Ana', action_type: 'SEEN', action_value_ind: 1 };
  push({
    conversation_id: 601,
    message_id: 95_003,
    sender_full_name: 'Pharmacy',
    message: 'It is ready',
    response_action: [seen],
  });
  await page.getByRole('button', { name: 'Seen by Ana' }).click();
  await expect.element(page.getByRole('heading', { name: 'Pharmacy’s message' })).toBeVisible();
});

test('who is there shows beside their messages; who can not be looked up counts as offline', async () => {
  const { app, hospital, show } = await openToItsStart(605);
  const status = { availability_status: 'BUSY' } as const;
  await new Promise(done => void app.webApiCall(true, 'POST', '/user/1002', status, done));
  await expect.poll(async () => (await hospital.received('GET /user/:id')).length).toBe(2);
  await hospital.fail('GET /user/:id', { status: 503, times: 1 }); // one of the three
  const thread = await show(601);
  const signs = () =>
    new Set(
      [...thread.jqDom.querySelectorAll('.k7r-dm-convo-message')].map(message =>
        [
          message.querySelector('b')?.textContent,
          message.querySelector('ui-icon[aria-label]')?.ariaLabel,
        ].join(),
      ),
    );
  const known = ['Demo, Robin,Available', 'Nurse, Sample,Busy', 'Ashgrove, Lena,Available'];
  await expect
    .poll(() => [...signs()].filter(sign => !known.includes(sign)))
    .toEqual([expect.stringContaining('Offline')]);
});

test('whether replies are told is what the hospital has stored, whatever was tapped', async () => {
  const { hospital } = await open(601);
  await page.getByRole('button', { name: 'Conversation Details' }).click();
  const notify = page.getByRole('switch', { name: 'Notify me of replies' });
  const lift = await hospital.fail('/conversation/user/update', { status: 503 });
  await notify.click();
  await expect.element(page.getByText('Failed to update settings.')).toBeVisible();
  await expect.element(notify).toBeChecked();
  await lift();
  const answer = await hospital.fail('/conversation/user/update', { silent: true, times: 1 });
  await notify.click();
  await notify.click();
  await notify.click();
  await answer();
  const stored = async () => (await hospital.received('/conversation/user/update')).length;
  await expect.poll(stored).toBe(2);
  await expect.element(notify).not.toBeChecked();
  await hospital.fail('/conversation/user/update', { lost: true, times: 1 });
  await notify.click();
  await expect.poll(stored).toBe(3);
  await expect.element(notify).toBeChecked();

  await hospital.fail('/conversation/participant/delete', { lost: true });
  await page.getByRole('button', { name: 'Leave conversation' }).click();
  await expect.element(page.getByText('You have been removed from the conversation.')).toBeVisible();
  expect(document.querySelectorAll('.k7r-dm-messaging-view-convo-page')).toHaveLength(0);
});

test('who leaves a conversation is back on the page over which it was opened', async () => {
  const { app, show, below } = await open(601);
  app.jqInboxPage = below;
  const chart = document.createElement('div');
  app.openPage(chart, null, true);
  await show(602);
  await page.getByRole('button', { name: 'Conversation Details' }).click();
  await page.getByRole('button', { name: 'Leave conversation' }).click();
  await expect.poll(() => pages.active).toBe(chart);
});

test.each([undefined, 'NEWER'] as const)(
  'a photo is sent and shown again, at a site of kind %s',
  async site => {
    const { thread } = await open(601, site);
    await choosePhoto(60);
    await field().fill('The leg');
    await send().click();
    await expect.element(page.getByText('The leg')).toBeVisible();
    const shown = () => thread.jqDom.querySelector<HTMLImageElement>('.k7r-dm-convo-message-photo-box > img');
    await expect.poll(() => shown()?.naturalWidth).toBe(60);
    expect(shown()?.offsetHeight).toBe(shown()?.parentElement?.clientHeight); // all of it
    const isAtEnd = () => scrollY + innerHeight >= document.documentElement.scrollHeight - 1;
    await expect.poll(isAtEnd).toBe(true); // although the composer has become smaller
  },
);

test('the photos further up wait until somebody reads there: they would keep the newest and the answer to it waiting', async () => {
  const { hospital, show } = await openToItsStart(605);
  const message_list = Array.from({ length: 20 }, (_, age) => ({
    message_id: 20 - age,
    message_type: 'PHOTO',
    attachments: [{ media_type: 'PHOTO', media_uuid: `wound-${20 - age}` }],
  }));
  const body = { status: 'OK', data: { k7r_data_out: { message_list } } };
  await hospital.fail('/conversation/read', { status: 200, body });
  const fetched = vi.spyOn(window, 'fetch');
  onTestFinished(() => fetched.mockRestore());
  const isAskedFor = (photo: string) =>
    fetched.mock.calls.some(([address]) => String(address).includes(`/photo/${photo}?`));
  await show(700);
  await expect.poll(() => isAskedFor('wound-20')).toBe(true);
  expect(isAskedFor('wound-1')).toBe(false);
  scrollTo(0, 0);
  await expect.poll(() => isAskedFor('wound-1')).toBe(true);
});

test('a video plays on every phone, falls silent when another page opens over it, and does not begin there', async () => {
  const { app, push, thread } = await open(601);
  const attachments = [{ media_type: 'VIDEO', media_uuid: 'gait' }];
  push({ conversation_id: 601, message_id: 90_001, message: 'Her gait', message_type: 'VIDEO', attachments });
  await expect.element(page.getByRole('button', { name: 'Play the video' })).toBeVisible();
  const video = thread.jqDom.querySelector('video') ?? document.createElement('video');
  // An iPhone reads nothing of a video before it is to play.
  thread.jqDom.addEventListener('loadeddata', event => event.stopPropagation(), { capture: true });
  Object.assign(video, { loop: true, muted: true }); // browsers let nothing sound that nobody has tapped
  video.src = URL.createObjectURL(await recordVideo());
  await expect.poll(() => video.paused).toBe(false);
  app.openPage(document.createElement('div'), null, true);
  expect(video.paused).toBe(true);

  const arrived = new Promise(resolve => video.addEventListener('loadstart', resolve, { once: true }));
  video.load();
  await arrived;
  expect(video.paused).toBe(true);
});
