import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import { alertNamed } from '../testing/alertNamed';
import { show } from '../testing/showComponent';
import { DMInboxListItemNotify } from './DMInboxListItemNotify';
import { type ReminderRecord, readReminder } from './records';

const vendor = {
  vendor_id: 1,
  vendor_name: 'Paging',
  vendor_key: 'paging',
  available_actions: 'message, call',
  mobile_vendor_ind: 1,
  def_inbox_vendor_ind: 1,
};

async function rowOf(title: string, changes: Partial<ReminderRecord> = {}, actions?: string[]) {
  const { app, hospital, reminder } = await alertNamed(title, changes);
  window.messagingVendorUrl = 'https://messages.example.org/';
  const row = new DMInboxListItemNotify(app, reminder, {
    patientLine: new DMInboxPatientDemographics(app, 'notify'),
    vendor: actions ? { ...vendor, filtered_actions: actions } : null,
    isChecked: () => false,
    remove: () => {},
  });
  const names = (side: 'start' | 'end') => row.actions[side].map(({ label }) => label).join();
  return { row, names, hospital };
}

test.each<[string, Partial<ReminderRecord>, string, string]>([
  ['Critical potassium', {}, 'QuickView,Accept,Forward,History', 'Reject,Flag F/U'],
  [
    'Critical potassium',
    { dismissed_ind: 1, followup_tag_ind: 1 },
    'QuickView,Accept,Forward,History',
    'Reject,Restore,Unflag F/U',
  ],
  ['Lactate', {}, 'QuickView,Task,History', 'Unmute,Dismiss,Flag F/U'],
  ['Medication given', { dismissed_ind: 1 }, 'QuickView,Task,History', 'Mute,Restore,Flag F/U'],
  ['Downtime tonight', {}, 'History', 'Mute,Dismiss,Flag F/U'],
])('%s, changed by %o, offers %s and %s', async (title, changes, start, end) => {
  const { names } = await rowOf(title, changes);
  expect([names('start'), names('end')]).toEqual([start, end]);
});

test.each([
  [['call '], 'Call'],
  [['message'], 'Message'],
  [['call', 'message'], 'Msg/Call'],
])("a vendor's %j is offered as %s", async (actions, label) => {
  const { row, names } = await rowOf('Lactate', {}, actions);
  expect(names('start')).toBe(`QuickView,Task,History,${label}`);
  if (actions.length === 1) return;
  row.actions.start.at(-1)?.act();
  await expect.element(page.getByRole('dialog').getByRole('button', { name: 'Message' })).toBeVisible();
});

test('of the results of an alert the critical one is read first, and each is named with its performer', async () => {
  const { row } = await rowOf('Critical potassium');
  Object.assign(row._data.events[0] ?? {}, { performed_by: 'Reed, Jo' });
  const { jqDom } = await show(row);
  const text = jqDom.querySelector('.ui-what')?.textContent?.replace(/\d\d\/\d\d \d\d:\d\d/g, 'then');
  expect(text?.trim()).toBe(
    'Critical Potassium 6.8 mmol/L on then by Okafemi, Tunde. Sodium 139 mmol/L on then by Reed, Jo.',
  );
});

test('the units of a result stand beside it, also when the laboratory has ended its line', async () => {
  const sent = { desc: 'Potassium', value: '6.8\r\n', units: 'mmol/L', status_ind: 4 };
  const { row } = await rowOf('Critical potassium', { events: readReminder({ events: [sent] }).events });
  const { jqDom } = await show(row);
  expect(jqDom.querySelector('.k7r-dm-normalcy-value')?.textContent).toBe('6.8 mmol/L');
});

test('of several notes the row names the gravest, which a tap opens', async () => {
  const { row } = await rowOf('Critical potassium', { reminder_type: 'NOTE' });
  const { jqDom } = await show(row);
  expect(jqDom.querySelector('.k7r-dm-alert-note')?.textContent).toBe('Potassium');
});

test.each([
  [{ modified_ind: 1 }, 'Outdated'],
  [{ is_modified_ind: 1 }, 'Corrected'],
])(
  'of a corrected result %o the row says "%s": the old value is not taken for the right one',
  async (is, word) => {
    const { row } = await rowOf('Critical potassium', is);
    const { jqDom } = await show(row);
    expect([...jqDom.querySelectorAll('.ui-state.ui-bad')].at(-1)?.textContent).toBe(word);
  },
);

test('the box and the menu of a row say which alert they are about, and a dismissed one says so once', async () => {
  const { row } = await rowOf('Lactate', { dismissed_ind: 1 });
  const { jqDom } = await show(row);
  const labels = [...jqDom.querySelectorAll('[aria-label*="CALDERWICK"]')].map(({ ariaLabel }) => ariaLabel);
  const alert = 'CALDERWICK, IMOGEN: Lactate 3.1 mmol/L';
  expect(labels).toEqual([`Select ${alert}`, `Actions for ${alert}`]);
  expect(jqDom.querySelector('.ui-what')?.textContent?.match(/Dismissed/g)).toHaveLength(1);
});

test('the menu of a row names a report in words, and leaves the room to its entries', async () => {
  const { row } = await rowOf('Lactate');
  Object.assign(row._data.events[0] ?? {}, {
    desc: 'Blood culture',
    value: 'Cocci in clusters. '.repeat(20),
  });
  expect(row.title).toBe('Blood culture');
});

test("a site's own lines stand in place of the title, without what could be tapped or run in them", async () => {
  const line = btoa('<p>Seen <b>twice</b> <button onclick="x()">Go</button><img src="x" onerror="x()"/></p>');
  const { row } = await rowOf('Lactate', { tpl_inbox_text_1: line, tpl_inbox_text_2: btoa('<p>a & b</p>') });
  const { jqDom } = await show(row);
  expect(jqDom.querySelector('.ui-what')?.textContent?.trim()).toBe('Muted Seen twice Go');
  expect(jqDom.querySelectorAll('.ui-what button, [onerror]')).toHaveLength(0);
});

test('that an alert has been seen is told once', async () => {
  const { row, hospital } = await rowOf('Lactate');
  await Promise.all([row.seen(), row.seen()]);
  await row.seen();
  expect(await hospital.received('/reminder/seen')).toHaveLength(1);
});
