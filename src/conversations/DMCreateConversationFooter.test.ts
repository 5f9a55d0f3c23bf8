import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
import { DMCreateConversationFooter } from './DMCreateConversationFooter';
import type { NewConversationPageData } from './NewConversationPageData';

const nurse = { parent_entity_name: 'PROVIDER', parent_entity_id: 1002, display_name: 'Nurse, Sample' };

async function open(entered: Partial<NewConversationPageData> = {}, canReadInbox = true) {
  const { app, hospital } = await signedInApp();
  if (!canReadInbox) await hospital.fail('/inbox/read', { silent: true });
  const pageOf = (...content: Node[]) => {
    const element = document.createElement('div');
    element.className = 'ui-page';
    element.append(...content);
    return element;
  };
  app.openPage(pageOf());
  const started = vi.fn();
  const composer = new DMCreateConversationFooter(app, entered, null, started);
  app.openPage(pageOf(composer.render()), null, true);
  if (canReadInbox) await vi.waitFor(() => expect(composer.data.known_before).toBeDefined());
  const message = page.getByRole('textbox', { name: 'Message' });
  const send = page.getByRole('button', { name: 'Send' });
  return { app, hospital, composer, started, message, send };
}

test('a first message goes to whom it is for, about whom it is, and to its writer', async () => {
  const patient = {
    parent_entity_name: 'ENCOUNTER',
    parent_entity_id: 6103,
    display_name: 'CALDERWICK, IMOGEN',
  };
  const { hospital, started, message, send } = await open({
    participant_list: [nurse],
    regarding_list: [patient],
  });
  await message.fill(' K < 3.0 & falling ');
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Important' }).click();
  await send.click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  await expect.element(page.getByText('The message has been sent.')).toBeVisible();
  expect(await hospital.received('/conversation/create')).toMatchObject([
    {
      private_ind: 0,
      regarding: [{ parent_entity_name: 'ENCOUNTER', parent_entity_id: 6103 }],
      first_message: { priority_ind: 2, message: 'K &#60; 3.0 & falling', message_type: 'TEXT' },
      participants: [nurse, { parent_entity_name: 'PROVIDER', parent_entity_id: 1001 }],
    },
  ]);
  expect(started).toHaveBeenCalledWith(
    expect.objectContaining({ last_message: expect.objectContaining({ message: 'K < 3.0 & falling' }) }),
  );
});

test('what is missing is marked, and nothing is sent', async () => {
  const { composer, hospital, message, send } = await open();
  await message.fill('   ');
  await send.click();
  expect(composer.data).toMatchObject({
    show_required_particpant_legend: true,
    show_required_regarding_legend: true,
  });
  const legend = page.getByText('Please enter your message.');
  await expect.element(legend).toBeVisible();
  await message.fill('Hello');
  await expect.element(legend).not.toBeVisible();
  expect(await hospital.received('/conversation/create')).toEqual([]);
});

test.each([
  ['is refused', { status: 400, times: 1 }, 2],
  ['gets no answer', { lost: true, times: 1 }, 1],
])('a first message that %s is not lost, and not there twice', async (_what, failure, sent) => {
  const entered = { participant_list: [nurse], not_patient_specific: true };
  const { hospital, started, message, send } = await open(entered);
  await hospital.fail('/conversation/create', failure);
  const cut = 'lost' in failure ? await hospital.fail('/conversation/read', { cut: true }) : () => {};
  await message.fill('Can you take my pager?');
  await send.click();
  await page.getByRole('button', { name: 'Open message' }).click();
  await cut();
  await expect.element(message).toHaveValue('Can you take my pager?');
  await expect.element(page.getByRole('button', { name: 'Remove Nurse, Sample' })).toBeVisible();
  await send.click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  expect(await hospital.received('/conversation/create')).toHaveLength(sent);
});

test('a first message that may have been sent from an earlier page is not sent again', async () => {
  const entered = () => ({ participant_list: [nurse], not_patient_specific: true });
  const { app, hospital, message, send } = await open(entered());
  await hospital.fail('/conversation/create', { lost: true, times: 1 });
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await message.fill('Can you take my pager?');
  await send.click();
  const doubt = page.getByText('It may have been done all the same.');
  await expect.element(doubt).toBeVisible();
  await page.getByRole('button', { name: 'Discard' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect.element(doubt).not.toBeInTheDocument();
  await cut();
  const composer = new DMCreateConversationFooter(app, entered(), null, vi.fn());
  const another = document.createElement('div');
  another.className = 'ui-page';
  another.append(composer.render());
  app.openPage(another, null, true);
  await vi.waitFor(() => expect(composer.data.known_before).toBeDefined());
  await message.fill('Can you take my pager?');
  await send.click();
  await expect.element(doubt).toBeVisible();
  expect(await hospital.received('/conversation/create')).toHaveLength(1);
});

test('a first message does not wait for the inbox', async () => {
  const entered = { participant_list: [nurse], not_patient_specific: true };
  const { hospital, started, message, send } = await open(entered, false);
  await message.fill('He is in pain');
  await send.click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  expect(await hospital.received('/conversation/create')).toHaveLength(1);
});

test('what may have reached one colleague is still sent to another', async () => {
  const entered = { participant_list: [nurse], not_patient_specific: true };
  const { hospital, started, composer, message, send } = await open(entered);
  await hospital.fail('/conversation/create', { lost: true, times: 1 });
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await message.fill('Please call me');
  await send.click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  composer.data.participant_list = [{ ...nurse, parent_entity_id: 2001, display_name: 'Ashgrove, Lena' }];
  await page.getByRole('button', { name: 'Open message' }).click();
  await cut();
  await send.click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  expect((await hospital.received('/conversation/create')).map(it => it.participants[0])).toMatchObject([
    { parent_entity_id: 1002 },
    { parent_entity_id: 2001 },
  ]);
});

test('what may have reached two colleagues is not sent again to the same two, the other way round', async () => {
  const lena = { ...nurse, parent_entity_id: 2001, display_name: 'Ashgrove, Lena' };
  const entered = { participant_list: [nurse, lena], not_patient_specific: true };
  const { hospital, started, composer, message, send } = await open(entered);
  await hospital.fail('/conversation/create', { lost: true, times: 1 });
  const cut = await hospital.fail('/conversation/read', { cut: true });
  await message.fill('Please call me');
  await send.click();
  await expect.element(page.getByText('It may have been done all the same.')).toBeVisible();
  composer.data.participant_list.reverse();
  await page.getByRole('button', { name: 'Open message' }).click();
  await cut();
  await send.click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  expect(await hospital.received('/conversation/create')).toHaveLength(1);
});
