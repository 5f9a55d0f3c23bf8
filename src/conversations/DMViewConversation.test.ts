import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import type { PushNotificationPayload } from '../inbox/events';
import { signedInApp } from '../testing/signedInApp';
import { pages } from '../ui';
import { DMViewConversation } from './DMViewConversation';

/** Seeded: 601 has 12 messages about CALDERWICK, 602 has 40, 603 has 41, 604 has 500, 605 is about no patient. */
async function open(id: number) {
  const { app, hospital } = await signedInApp();
  const below = document.createElement('div');
  below.className = 'ui-page';
  app.openPage(below);
  const show = async (id: number) => {
    const thread = new DMViewConversation(app, id);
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
  return { app, hospital, show, push, below, thread: await show(id) };
}

const bubbles = () => [...document.querySelectorAll<HTMLElement>('.ui-active .k7r-dm-convo-message')];
const field = () => page.getByRole('textbox', { name: 'Message' });
const send = () => page.getByRole('button', { name: 'Send' });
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
  [601, 12, 1],
  [602, 40, 2],
  [603, 41, 2],
])('of conversation %i all %i messages can be reached', async (id, count, reads) => {
  const { hospital } = await open(id);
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
  await send().click();
  await expect.element(field()).toHaveValue('');
  await expect.poll(() => thread.messageList.at(-1)?.message).toBe('Gave 5 mg morphine');
  expect(await hospital.received('/message/create')).toHaveLength(1);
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
  await page.getByRole('button', { name: 'Open message' }).click();
  await expect.element(field()).toHaveValue('Call the family');
  await send().click();
  await expect.element(field()).toHaveValue('');
  expect((await hospital.received('/message/create')).at(-1)).toMatchObject({ priority_ind: 2 });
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
  const { app, hospital, show } = await open(605);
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
