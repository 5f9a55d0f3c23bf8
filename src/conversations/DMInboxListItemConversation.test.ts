import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMInboxListItemConversation } from './DMInboxListItemConversation';
import { readConversation } from './records';

const person = (parent_entity_id: number, display_name_full: string) => ({
  parent_entity_name: 'PROVIDER',
  parent_entity_id,
  display_name_full,
  display_name_short: display_name_full.replace(/.*, /, ''),
});
const last_message = {
  message_id: 7001,
  message: 'K &#60; 3.0\\rPlease\\ncall',
  sender_display_name: 'Reed, Jo',
};
const patient = {
  parent_entity_name: 'ENCOUNTER',
  parent_entity_id: 6103,
  display_name: 'CALDERWICK, IMOGEN',
  gender: 'Female',
  birth_date: '01/01/1960',
  unit: '4E',
};

async function open(record: object) {
  const { app, hospital } = await signedInApp();
  const list = {
    patientLine: new DMInboxPatientDemographics(app, 'notify'),
    vendor: null,
    isChecked: () => false,
    remove: () => {},
  };
  const conversation = readConversation({ conversation_id: 601, last_message, ...record });
  const row = await show(new DMInboxListItemConversation(app, conversation, list));
  const act = (label: string) =>
    [...row.actions.start, ...row.actions.end].find(it => it.label === label)?.act();
  return { row, hospital, act };
}

test('a row says whom a conversation is about, who takes part but its user, and what was said last', async () => {
  const participants = [person(1001, 'Demo, Robin'), person(2001, 'Reed, Jo')];
  const { row } = await open({ participants, regarding: [patient], private_ind: 1 });
  const text = row.jqDom.textContent?.replace(/\s+/g, ' ');
  expect(text).toContain(`CALDERWICK, IMOGEN F ${dayjs().year() - 1960}Y 4E`);
  expect(text).toContain('Reed, Jo');
  expect(text).not.toContain('Demo, Robin');
  expect(text).toContain('K < 3.0 Please call');
  expect(row.field('[name=lock]').ariaLabel).toBe('Private');
  expect(row.field('[data-action=more]').ariaLabel).toBe('Actions for CALDERWICK, IMOGEN: Reed, Jo');

  const others = await open({
    participants: [
      ...participants,
      person(2002, 'Dorr, Al'),
      { ...person(2003, 'Ng, Bo'), display_name_short: undefined },
    ],
  });
  expect(others.row.field('b').textContent?.trim()).toBe('Jo, Al and Ng, Bo');

  const team = { parent_entity_name: 'TEAM', parent_entity_id: 7, display_name: 'General Surgery' };
  const ofTeam = await open({ participants, regarding: [team] });
  expect(ofTeam.row.field('.ui-what').textContent).toContain('General Surgery');
});

test('it is marked read and unread, dismissed and restored, once the hospital has stored that', async () => {
  const { row, hospital, act } = await open({ unread_messages: 3, regarding: [patient] });
  const refuse = await hospital.fail('/message/action/create', { status: 503, times: 1 });
  act('Read');
  await expect.poll(async () => (await hospital.received('/message/action/create')).length).toBe(1);
  expect(row.data.unread_messages).toBe(3);
  await refuse();
  act('Read');
  await expect.poll(() => row.data.unread_messages).toBe(0);
  act('Unread');
  await expect.poll(() => row.data.unread_messages).toBe(1);
  act('Dismiss');
  await expect.poll(() => row.actions.end.map(({ label }) => label)).toEqual(['Read', 'Restore']);
  expect(await hospital.received('/conversation/user/update')).toMatchObject([{ dismissed_ind: 1 }]);
});

test('a task for a message holds the whole of it, with its lines and the dose at its end', async () => {
  const message = 'Insulin now: 10\\n5 at night, and increase the heparin rate to 1250 units/h';
  const { act } = await open({ last_message: { ...last_message, message }, regarding: [patient] });
  act('Task');
  await expect
    .element(page.getByLabelText('Description:'))
    .toHaveValue('F/U Reed: Insulin now: 10\n5 at night, and increase the heparin rate to 1250 units/h');
});
