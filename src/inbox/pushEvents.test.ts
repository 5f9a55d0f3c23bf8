import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import '../screens';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';
import { answerBy } from '../testing/answerBy';
import { alert, conversation, minutes, shown } from '../testing/inboxSamples';
import { signedInApp } from '../testing/signedInApp';
import { DMInboxPage } from './DMInboxPage';

let app: DAXELMobile;
let list: DMInboxPage['inboxList'];
let reminders: object[];

beforeEach(async () => {
  localStorage.clear();
  ({ app } = await signedInApp());
  reminders = [alert(9)];
  answerBy(app, {
    '/inbox/read': () => ({ conversations: [conversation(601, 5)], reminders }),
    '/reminder/seen': () => ({ status: 'OK' }),
  });
  const inbox = new DMInboxPage(app, { show_overlay: false });
  list = inbox.inboxList;
  app.openPage(inbox.render());
  await expect.poll(shown).toEqual(['Message 601', 'Alert 9']);
});

const toast = (text: string) => page.getByRole('status').getByText(text);

/** So many minutes before noon. The one that the list knows is 6010, of five before. */
type Pushed = [message_id: number, ago: number, sender?: number];
function pushMessage(...[message_id, ago, sender_prsnl_id = 2001]: Pushed): void {
  const payload = { notification_id: message_id, notification_type: 'NewMessage', contains_phi: 0 } as const;
  const message = { conversation_id: 601, message_id, sender_prsnl_id, sent_dt_tm: minutes(ago) };
  const words = { sender_full_name: 'Reed, Jo', message: `Dose ${message_id}`, notification_silent: false };
  app.mediator.broadcast('NewMessage', [{ ...payload, ...message, ...words }, true]);
}

function pushAlert(id: number, more: object = {}): void {
  const payload = { notification_id: id, notification_type: 'NewReminder', contains_phi: 0 } as const;
  app.mediator.broadcast('NewReminder', [{ ...payload, ...alert(id, more) }, true]);
}

const unread = () => list.items.find(item => 'conversation_id' in item);

const later: Pushed = [6030, 1];
const own: Pushed = [6030, 1, 1001];
test.each<[string, Pushed[], string, number]>([
  ['that a reload has brought before', [[6010, 5]], 'Dose 6010', 1],
  ['that comes after a later one', [later, [6020, 2]], 'Dose 6020', 3],
  ["that comes after the user's own", [own, [6020, 2]], 'Dose 6020', 2],
])("a colleague's message %s is announced, and counts once", async (_, pushes, text, unread_messages) => {
  for (const push of pushes) pushMessage(...push);
  await expect.element(toast(text)).toBeVisible();
  expect(unread()).toMatchObject({ unread_messages });
  await toast(text).click();
  for (const push of pushes) pushMessage(...push);
  await list.whenReady();
  expect(toast(text).elements()).toEqual([]);
  expect(unread()).toMatchObject({ unread_messages });
});

test('an alert that a reload has brought before its notification is announced, unless it has been read', async () => {
  reminders.push(alert(10, { read_ind: 1 }));
  list._reloadInboxList();
  await expect.poll(shown).toContain('Alert 10');
  pushAlert(10);
  pushAlert(9);
  await expect.element(toast('Alert 9')).toBeVisible();
  expect(toast('Alert 10').elements()).toEqual([]);
});

test.each<[string, SiteConfig, UserPrefs, number]>([
  ['the site lets critical results through', { const_notify_send_cr_when_dnd: 2 }, {}, 1],
  ['its user has ticked them', { const_notify_send_cr_when_dnd: 0 }, { notify_send_cr_when_dnd: 1 }, 1],
  ['its user has unticked them', { const_notify_send_cr_when_dnd: 1 }, { notify_send_cr_when_dnd: 0 }, 0],
  ['the site mutes them', { const_notify_send_cr_when_dnd: -1 }, { notify_send_cr_when_dnd: 1 }, 0],
])('in Do Not Disturb, when %s', async (_, config, prefs, announced) => {
  app.config = { const_notify_critical_results_active: 1, ...config };
  app.userPrefs = { ...prefs, availability_status: 'DO_NOT_DISTURB' };
  pushAlert(1);
  pushAlert(2, { reminder_class: 'CRITICAL_RESULT' });
  await expect.poll(shown).toHaveLength(4);
  expect(toast('Alert').elements()).toHaveLength(announced);
});

test('a conversation that was dismissed comes back with its next message', async () => {
  const record = unread();
  if (record) Object.assign(record, { dismissed_ind: 1 });
  list.show();
  expect(shown()).toEqual(['Alert 9']);
  pushMessage(6020, 1);
  await expect.poll(shown).toEqual(['Message 601', 'Alert 9']);
});
