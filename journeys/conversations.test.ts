import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { openPhones } from './openPhones';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { allAnswered, atRest, checkPage, openApp } from './support';

const openConversation = async (phone: Page, id: number) => {
  await phone.evaluate(id => window.daxelMobile?.routeStart.open(`conversation/${id}`), id);
  await phone.getByRole('textbox', { name: 'Message' }).waitFor();
};
const shown = (phone: Page) => phone.locator('.ui-active');
const button = (phone: Page, name: string) => shown(phone).getByRole('button', { name, exact: true });
const write = async (phone: Page, text: string) => {
  await allAnswered(phone); // while a message is being sent, nothing can be typed
  await phone.getByRole('textbox', { name: 'Message' }).fill(text);
  await button(phone, 'Send').click();
};
/** In the simulated phone's own drawer and questions. */
const answer = (phone: Page, name: string) =>
  phone.locator('simulated-phone').getByRole('button', { name, exact: true }).click();

/** Not beneath the composer. */
const isInSight = (text: Locator) =>
  text.evaluate(element => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });

test('two phones talk: what one sends the other sees, reads and answers, with a photo and a video', async () => {
  const { page, nurse, hospital } = await openPhones();
  await openConversation(page, 601);
  await openConversation(nurse, 601);
  await checkPage(page, 'conversation');

  await button(nurse, 'Take a photo').click();
  await answer(nurse, 'Take a picture');
  await nurse.getByAltText('Attached photo').waitFor();
  const last = shown(nurse).getByText('Potassium tomorrow at 6, please.');
  await expect.poll(() => isInSight(last)).toBe(true);
  await checkPage(nurse, 'conversation-photo-attached');
  await write(nurse, 'The left leg now.');
  await shown(page).getByText('The left leg now.').waitFor();
  await shown(nurse).getByText('Seen by Robin').waitFor();
  await button(page, 'Open the photo').locator('img').waitFor();
  await atRest(page);
  await button(page, 'Open the photo').click();
  await page.getByRole('dialog', { name: 'Photo' }).waitFor();
  await checkPage(page, 'conversation-photo');
  const close = page.getByRole('dialog', { name: 'Photo' }).locator('[data-close]'); // a toast has one, too
  await close.click();

  await button(page, 'Record a video').click();
  await answer(page, 'Record a second');
  await button(page, 'Remove video').waitFor();
  await write(page, 'Move the foot like this.');
  await shown(nurse).getByText('Move the foot like this.').waitFor();
  await button(nurse, 'Play the video').click();
  await expect
    .poll(() =>
      nurse
        .locator('video')
        .last()
        .evaluate((it: HTMLVideoElement) => it.currentTime),
    )
    .toBeGreaterThan(0);
  expect(await isInSight(nurse.locator('video').last())).toBe(true);
  expect(hospital.received('/message/create').map(({ message_type }) => message_type)).toEqual([
    'PHOTO',
    'VIDEO',
  ]);
  expect(await page.evaluate(() => window.simulatedPhone?.videos.files)).toEqual([]);
  await checkPage(nurse, 'conversation-video');

  await button(page, 'Play the video').click();
  const enlarge = () =>
    page
      .locator('video')
      .last()
      .evaluate(video => video.requestFullscreen());
  const isEnlarged = () => page.evaluate(() => document.fullscreenElement !== null);
  await enlarge();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await expect.poll(isEnlarged).toBe(false);
  await atRest(page);
  await button(page, 'Record a video').waitFor(); // the conversation is still open
  await enlarge();
  await openConversation(page, 602); // from a notification
  await expect.poll(isEnlarged).toBe(false);
});

test('a phone in a pocket has read nothing; taken out again, it has what no notification has brought', async () => {
  const { page, nurse, hospital } = await openPhones();
  for (const phone of [page, nurse]) await openConversation(phone, 601);
  await nurse.evaluate(() => window.simulatedPhone?.pause());
  await write(page, 'Is she awake?');
  await shown(nurse).getByText('Is she awake?').waitFor();
  await shown(page).getByText('Seen by Lena').last().waitFor(); // a colleague reads it later
  const newest = () => hospital.data.conversations[0]?.messages.at(-1)?.response_action ?? [];
  expect(newest().map(({ prsnl_id }) => prsnl_id)).not.toContain(1002);

  const { carry } = hospital;
  hospital.carry = () => {};
  await write(page, 'Then I come at six.');
  await expect.poll(() => hospital.received('/message/create').length).toBe(2);
  hospital.carry = carry;
  await nurse.evaluate(() => window.simulatedPhone?.resume());
  await shown(nurse).getByText('Then I come at six.').waitFor();
  await expect.poll(() => newest().map(({ prsnl_id }) => prsnl_id)).toContain(1002);
});

test('a conversation is opened from the inbox, and has been read when its user comes back', async () => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await button(page, 'Inbox').click();
  const row = shown(page).getByRole('listitem').filter({ hasText: 'Potassium tomorrow at 6' });
  await row.scrollIntoViewIfNeeded();
  await expect.poll(() => row.locator('.ui-unread').count()).toBe(1);
  await checkPage(page, 'inbox-conversations');
  await row.getByText('Potassium tomorrow at 6').click();
  await page.getByRole('textbox', { name: 'Message' }).waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await row.waitFor();
  await expect.poll(() => row.locator('.ui-unread').count()).toBe(0);
});

test('a lock leaves no picture of a patient on the phone, and tells whose message was not sent', async () => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await openConversation(page, 601);
  await page.getByRole('textbox', { name: 'Message' }).fill('See the left leg');
  await button(page, 'Record a video').click();
  await answer(page, 'Record a second');
  await button(page, 'Remove video').waitFor();
  const files = () => page.evaluate(() => window.simulatedPhone?.videos.files.length);
  expect(await files()).toBe(1);
  await page.evaluate(() => window.daxelMobile?.lock());
  await enterCredentials(page);
  await closePinQuestion(page);
  const lost = page.getByRole('alert').filter({ hasText: 'It is lost:' });
  await lost.getByText('Message: CALDERWICK, IMOGEN').waitFor();
  expect(await files()).toBe(0);
});
