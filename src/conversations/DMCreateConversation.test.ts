import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPicture } from '../../demo/phone/pictures';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
import { loadMask, pages } from '../ui';
import { DMCreateConversation } from './DMCreateConversation';
import type { NewConversationPageData } from './NewConversationPageData';

async function open(entered?: Partial<NewConversationPageData>) {
  const { app, hospital } = await signedInApp();
  const caller = document.createElement('div');
  caller.className = 'ui-page';
  app.openPage(caller);
  const started = vi.fn();
  const conversation = new DMCreateConversation(app, caller, started, entered);
  app.openPage(conversation.render(), null, true);
  return { app, hospital, started, conversation, caller };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

const abernald = {
  parent_entity_name: 'ENCOUNTER',
  parent_entity_id: 6101,
  display_name: 'ABERNALD, ROSALIND',
};
const lena = { parent_entity_name: 'PROVIDER', parent_entity_id: 2001, display_name: 'Ashgrove, Lena' };

async function changePatient(from: string, to: RegExp): Promise<void> {
  await button(`Remove ${from}`).click();
  await button('Choose patient').click();
  await page.getByRole('button', { name: to }).first().click();
}

test('when it is about another patient, its recipients stay only if the user says so', async () => {
  const { conversation } = await open({ regarding_list: [abernald], participant_list: [lena] });
  await changePatient('ABERNALD, ROSALIND', /BIRCHLEY/);
  await button('Yes').click();
  expect(conversation.data.participant_list).toEqual([lena]);

  await changePatient('BIRCHLEY, TOMAS', /ABERNALD/);
  await expect.element(page.getByText('Shall it still go to Ashgrove, Lena?')).toBeVisible();
  await button('No').click();
  await expect.element(button('Remove Ashgrove, Lena')).not.toBeInTheDocument();
  expect(conversation.data).toMatchObject({ regarding_list: [abernald], participant_list: [] });
});

test('patients and recipients are on their way before anybody asks for them', async () => {
  const { hospital } = await open();
  for (const resource of ['/pt_list/get', '/pt_list/sign_out/providers/get'] as const)
    await expect.poll(() => hospital.received(resource)).toHaveLength(1);
  await button('Choose patient').click();
  await page.getByRole('button', { name: /ABERNALD/ }).click();
  await expect.poll(() => hospital.received('/team/coverage/get')).toMatchObject([{ encntr_id: 6101 }]);
  expect(await hospital.received('/pt_list/get')).toHaveLength(1);
});

test('patients who could not be loaded in advance are there when one is chosen', async () => {
  const { app, caller, hospital } = await open({ regarding_list: [abernald] });
  await hospital.fail('/pt_list/get', { status: 503, times: 1 });
  app.openPage(new DMCreateConversation(app, caller, vi.fn()).render(), null, true);
  await expect.element(page.getByText('Failed to open patient search.')).toBeVisible();
  await button('Choose patient').click();
  await expect.element(page.getByRole('button', { name: /BIRCHLEY/ }).first()).toBeVisible();
});

test('a chosen patient is told from one of the same name', async () => {
  await open();
  await button('Choose patient').click();
  await page
    .getByRole('button', { name: /BIRCHLEY/ })
    .first()
    .click();
  await expect.element(button('Remove BIRCHLEY, TOMAS')).toBeVisible();
  await expect.element(page.getByText(/^4400137\s+Male\s+\d+y$/)).toBeVisible();
});

test('who cares for the patient of before is not offered for the next one, however late it is known', async () => {
  const { hospital } = await open({ regarding_list: [abernald] });
  const answer = await hospital.fail('/team/coverage/get', { silent: true, when: { encntr_id: 6101 } });
  await button('Choose recipients').click();
  await button('Coverage').click();
  await button('Back').click();
  await changePatient('ABERNALD, ROSALIND', /BIRCHLEY/);
  await button('Choose recipients').click();
  await answer();
  await button('Coverage').click();
  await expect.element(page.getByText('Coverage for BIRCHLEY, TOMAS:')).toBeVisible();
  expect(page.getByText(/Coverage for ABERNALD/).elements()).toEqual([]);
});

const coverage = '/team/coverage/get';
const recent = '/pt_list/sign_out/providers/get';
test.each([{ failing: [coverage, recent] as const }, { failing: [recent] as const }])(
  'who could not be loaded as recipients is there when they are chosen: $failing',
  async ({ failing }) => {
    const { hospital } = await open();
    await expect.poll(() => hospital.received(recent)).toHaveLength(1);
    for (const resource of failing) await hospital.fail(resource, { status: 503, times: 1 });
    await button('Choose patient').click();
    await page.getByRole('button', { name: /ABERNALD/ }).click();
    await expect.element(page.getByText(/^Failed to retrieve/).first()).toBeVisible();
    await button('Choose recipients').click();
    await expect.element(page.getByRole('checkbox', { name: /Kestrelby/ })).toBeVisible();
    await button('Coverage').click();
    await expect.element(page.getByText('Coverage for ABERNALD, ROSALIND:')).toBeVisible();
  },
);

test('services and teams that could not be loaded in advance are there when recipients are chosen', async () => {
  const reported = vi.spyOn(console, 'error');
  onTestFinished(() => reported.mockRestore());
  const { app, caller, hospital } = await open();
  const summary = '/team_service/summary/get';
  await expect.poll(() => hospital.received(summary)).toHaveLength(1);
  sessionStorage.clear();
  await hospital.fail(summary, { status: 503, times: 1 });
  app.openPage(new DMCreateConversation(app, caller, vi.fn()).render(), null, true);
  await vi.waitFor(() => expect(String(reported.mock.calls)).toContain('_fetchFullCoverage'));
  await button('Choose recipients').click();
  await button('Coverage').click();
  await expect.element(page.getByLabelText('Search services')).toBeVisible();
});

test('who cares for the patient is asked again whenever recipients are chosen much later', async () => {
  const { hospital } = await open({ regarding_list: [abernald] });
  const loads = () => hospital.received(coverage);
  await expect.poll(loads).toHaveLength(1);
  for (const count of [2, 3]) {
    vi.setSystemTime(Date.now() + 3_600_000);
    await button('Choose recipients').click();
    await expect.poll(loads).toHaveLength(count);
    await button('Back').click();
  }
  vi.useRealTimers();
});

test('a message that has been begun is not lost by a step back', async () => {
  const { caller } = await open();
  await page.getByRole('textbox', { name: 'Message' }).fill('Potassium 6.1');
  await button('Back').click();
  await button('No').click();
  await expect.element(page.getByRole('textbox', { name: 'Message' })).toHaveValue('Potassium 6.1');
  document.querySelector('.ui-active')?.dispatchEvent(new Event('backkey', { cancelable: true }));
  await button('Yes').click();
  await expect.poll(() => caller.matches('.ui-active')).toBe(true);
});

async function sendPhoto() {
  const image_data = drawPicture({ width: 40, height: 30 });
  const opened = await open({ regarding_list: [abernald], participant_list: [lena], image_data });
  const answer = await opened.hospital.fail('POST /photo', { silent: true, times: 1 });
  await page.getByRole('textbox', { name: 'Message' }).fill('Her wound today');
  await button('Send').click();
  if (pages.active) loadMask.hide(pages.active); // who goes on without waiting
  return { ...opened, answer };
}

test('a photo goes to nobody whose name was changed while it was being uploaded', async () => {
  const { hospital, started, answer } = await sendPhoto();
  await button('Remove Ashgrove, Lena').click();
  await answer();
  await expect.element(page.getByText('The message was not sent.')).toBeVisible();
  expect(await hospital.received('/conversation/create')).toEqual([]);

  await button('Choose recipients').click();
  await page.getByRole('checkbox', { name: /Kestrelby/ }).click();
  await button('Save').click();
  await button('Send').click();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  const [sent, ...others] = await hospital.received('/conversation/create');
  expect(sent?.participants).toMatchObject([{ display_name: 'Kestrelby, Jun' }, { parent_entity_id: 1001 }]);
  expect(others).toEqual([]);
});

test('who looks at the recipients as the message goes comes back to the page before', async () => {
  const { started, answer, caller } = await sendPhoto();
  await button('Choose recipients').click();
  await answer();
  await vi.waitFor(() => expect(started).toHaveBeenCalled());
  await expect.poll(() => caller.matches('.ui-active')).toBe(true);
});
