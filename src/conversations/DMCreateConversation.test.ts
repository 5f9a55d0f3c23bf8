import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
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
