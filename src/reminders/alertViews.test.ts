import { expect, onTestFinished, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import '../screens';
import type { Failure } from '../../demo/hospital/types';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { Session } from '../app/session/Session';
import { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import { alertNamed } from '../testing/alertNamed';
import { answerBy } from '../testing/answerBy';
import { alert } from '../testing/inboxSamples';
import { closeToast, pages } from '../ui';
import { DMInboxListItemNotify } from './DMInboxListItemNotify';
import { ReminderActions } from './ReminderActions';

const popup = page.getByRole('dialog');
const button = (name: string | RegExp) => page.getByRole('button', { name });
const toast = (text: string | RegExp) => page.getByText(text);

/** The record, in place of its own answer. */
const answering = (result: object): Failure => ({
  status: 200,
  body: { status: 'OK', message: '', data: { k7r_data_out: result } },
});

test('what an alert proposes is added once, also when its answer is lost', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Acute kidney injury?');
  for (const action of reminder.actions) action.reminder_action_id = 0; // a hospital may not number them
  const order = '/pt_data/order/add';
  await hospital.fail(order, { lost: true });
  void actions.openStandard();
  await button('Order urine sodium').click();
  await expect.element(toast(/The order may have been placed/)).toBeVisible();
  await button('Close').first().click();
  // From a list that has been loaded again.
  void new ReminderActions(app, reminder, { className: 'Test', taskTextOf: () => '' }).openStandard();
  await expect.element(button('Order urine sodium')).toBeDisabled();
  expect(await hospital.received(order)).toMatchObject([{ synonym_id: 8801, person_id: 5105, comment: '' }]);

  await button(/Acute kidney injury"/).click();
  await expect.element(toast('Successfully added diagnosis.')).toBeVisible();
  await expect.element(popup).not.toBeInTheDocument();
  // It is listed by now.
  void actions.openStandard();
  await button(/Acute kidney injury"/).click();
  await expect.element(toast(/Diagnosis couldn't be added\. .* is listed already/)).toBeVisible();
});

test('a result is endorsed with all its events, and leaves the list only when the server has said so', async () => {
  const { app, hospital, reminder } = await alertNamed('Basic metabolic panel');
  const removed: object[] = [];
  const actions = new ReminderActions(app, reminder, {
    className: 'Test',
    taskTextOf: () => '',
    remove: it => removed.push(it),
  });
  const review = '/message_center/results_fyi/review';
  const lift = await hospital.fail(review, answering({ status_ind: -1 }));
  void actions.openStandard();
  await button('Endorse').click();
  await expect.element(toast(/Failed to review result/)).toBeVisible();
  expect(removed).toEqual([]);
  await lift();
  void actions.openStandard();
  await button('Endorse').click();
  await expect.element(toast('Successfully endorsed result.')).toBeVisible();
  expect(removed).toEqual([reminder]);
  const ids = reminder.events.map(({ event_id }) => ({ event_id }));
  expect((await hospital.received(review)).at(-1)?.list).toEqual(ids);
  closeToast();

  // An alert of any type may be about results; one that names none offers nothing that could only fail.
  reminder.reminder_type = 'GENERAL_ALERT';
  void actions.openStandard();
  await button('Endorse').click();
  await expect.poll(() => hospital.received(review)).toHaveLength(3);
  expect((await hospital.received(review)).at(-1)?.list).toEqual(ids);
  reminder.events = [];
  void actions.openStandard();
  await expect.element(popup.getByText(reminder.reminder_title)).toBeVisible();
  expect(button('Endorse').query()).toBeNull();
  await button('Close').first().click();
  reminder.event_id = 77;
  void actions.openStandard();
  await button('Endorse').click();
  await expect.poll(async () => (await hospital.received(review)).at(-1)?.list).toEqual([{ event_id: 77 }]);
});

test('a report in words has its lines in the inbox, in its alert and where it is answered', async () => {
  const { app, actions, reminder, inbox } = await alertNamed('Critical potassium');
  const value = 'R Ampicillin\nS Vancomycin';
  for (const event of reminder.events) Object.assign(event, { desc: 'Blood culture', value, units: '' });
  const row = new DMInboxListItemNotify(app, reminder, {
    patientLine: new DMInboxPatientDemographics(app, 'notify'),
    vendor: null,
    isChecked: () => false,
    remove: () => {},
  });
  inbox.append(row.render());
  const expectLines = async (place: Locator) => {
    const report = place.getByText(/R Ampicillin/).first();
    await expect.element(report).toBeVisible();
    expect(getComputedStyle(report.element()).whiteSpaceCollapse).toBe('preserve-breaks');
  };
  await expectLines(page.elementLocator(inbox));
  void actions.openStandard();
  await expectLines(popup);
  await button('Acknowledge').click();
  await expectLines(page.getByRole('main'));
});

test('what an alert tells has its lines', async () => {
  const { actions } = await alertNamed('Acute kidney injury?', {
    reminder_text: 'Creatinine 2.1\n2 doses of gentamicin are due',
  });
  void actions.openStandard();
  const told = popup.getByText(/Creatinine 2\.1/);
  await expect.element(told).toBeVisible();
  expect(getComputedStyle(told.element()).whiteSpaceCollapse).toBe('preserve-breaks');
});

test('an alert whose value has been corrected since says so before it is acted on', async () => {
  const { actions } = await alertNamed('Critical potassium', { modified_ind: 1 });
  void actions.openStandard();
  await expect.element(popup.getByText('This result has been corrected.')).toBeVisible();
});

test("above a site's own block an alert has its title and its subtitle", async () => {
  const { actions } = await alertNamed('Acute kidney injury?', {
    reminder_subtitle: 'Creatinine has doubled',
    tpl_inbox_detail: btoa('<p>Stage 2</p>'),
  });
  void actions.openStandard();
  for (const text of ['Acute kidney injury?', 'Creatinine has doubled', 'Stage 2'])
    await expect.element(popup.getByText(text)).toBeVisible();
});

test('on a phone on its side the critical value and its answers are in sight together', async () => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(844, 390);
  const { actions } = await alertNamed('Critical potassium');
  void actions.openStandard();
  for (const name of ['Acknowledge', 'Reject', 'Forward'])
    await expect.element(button(name)).toBeInViewport({ ratio: 1 });
  const value = popup.getByText('Potassium 6.8 mmol/L').element().getBoundingClientRect();
  expect(value.bottom).toBeLessThan(button('Acknowledge').element().getBoundingClientRect().top);
});

test('a popup that comes late opens over no other page, and its alert stays unread', async () => {
  const { app, actions, hospital } = await alertNamed('Lactate');
  const answer = await hospital.fail('/pt_data/demographics/get', { silent: true });
  const opened = actions.open();
  const other = document.createElement('div');
  other.className = 'ui-page';
  app.openPage(other);
  await answer();
  await opened;
  expect(popup.query()).toBeNull();
  expect(await hospital.received('/reminder/update')).toEqual([]);
});

test.each([
  ['does not answer', { silent: true }],
  ['is out of reach', { cut: true }],
])('while the health record %s an alert still opens, and says whose it is', async (_why, failure) => {
  const { actions, hospital, reminder } = await alertNamed('Lactate');
  const lift = await hospital.fail('/pt_data/demographics/get', failure);
  void actions.openStandard();
  await expect.element(popup.getByText(reminder.regarding.display_name)).toBeVisible();
  if (!('silent' in failure)) return;
  // What comes late moves none of its buttons.
  const height = () => document.querySelector<HTMLElement>('.k7r-dm-reminder-popup')?.offsetHeight;
  const before = height();
  await lift();
  await expect.element(button(/^Show more/)).toBeVisible();
  expect(height()).toBe(before);
});

test('an alert about nobody has no chart, and a dose keeps its decimals', async () => {
  const { actions, app, reminder } = await alertNamed('Downtime tonight');
  void actions.openStandard();
  await expect.element(popup.getByText('Downtime tonight')).toBeVisible();
  expect(button('Open QuickView').query()).toBeNull();
  const { popupDataOf } = await import('./popupData');
  const dose = { event_id: 1, desc: '', value: '12.50', units: 'mg', performed_by: '', status_ind: 0 };
  const given = { ...reminder, reminder_type: 'MEDICATION', reminder_subtitle: 'Morphine' };
  const event = { ...dose, performed_dt_tm: '01/05/2027 08:00:00' };
  const level = { ...event, value: '4', status_ind: 3 };
  expect(popupDataOf(app, { ...given, events: [event, level] })).toMatchObject({
    reminder_title: 'Morphine 12.5mg',
    reminder_text: 'Given 01/05 08:00',
  });
});

test('what has been answered or dismissed waits no longer among the notifications of the phone', async () => {
  const { app, actions, reminder } = await alertNamed('Critical potassium');
  const removed: unknown[] = [];
  const removeNotificationFromOStray = (id: unknown) => void removed.push(id);
  Object.assign(app, { pushNotificationPluginListener: { removeNotificationFromOStray } });
  const [{ notification_id } = { notification_id: 0 }] = reminder.notifications;
  await actions.setFollowUp(true);
  expect(removed).toEqual([]);
  actions.acknowledge();
  await page.getByRole('checkbox', { name: 'None' }).click();
  await button('Confirm').click();
  await expect.poll(() => removed).toEqual([notification_id]);
});

test('of two results of a patient that were endorsed before a lock, the one that was refused is told as lost', async () => {
  const folder = { reminder_class: 'FOLDER_RESULT' };
  const { app, actions, hospital, reminder } = await alertNamed('Critical potassium', folder);
  app.session = new Session();
  const review = '/message_center/results_fyi/review';
  const store = await hospital.fail(review, { silent: true });
  const refuse = await hospital.fail(review, { silent: true, refused: 'Closed', times: 1 });
  const endorse = async (alert: ReminderActions, count: number) => {
    void alert.openStandard();
    await button('Endorse').click();
    await expect.poll(() => hospital.received(review)).toHaveLength(count);
  };
  await endorse(actions, 1);
  const other = { ...reminder, events: reminder.events.slice(1) };
  await endorse(new ReminderActions(app, other, { className: 'Test', taskTextOf: () => '' }), 2);
  app.endSession();
  await refuse();
  await store();
  await tellUnfinished(app);
  await expect.element(page.getByRole('alert')).toHaveTextContent(/It is lost:Review of a result/);
});

test('a subscription is muted in all its scopes, and what the server refuses stays as it was', async () => {
  const { actions, hospital, reminder } = await alertNamed('Potassium trend');
  const mute = '/notify/subscription/mute';
  const before = structuredClone(reminder.subscribe);
  const lift = await hospital.fail(mute, answering({ status: 'FAIL', message: 'Rule is locked' }));
  actions.mute();
  await button('8 hours').click();
  await expect.element(toast(/Failed to mute the subscription.*Rule is locked/)).toBeVisible();
  expect(reminder.subscribe).toEqual(before);
  await lift();

  // An answer without the subscription: it is as it was sent.
  await hospital.fail(mute, answering({ status: 'OK', list: [] }));
  await button('Indefinitely').click();
  await button('Confirm').click();
  await expect.element(toast('The subscription has been muted successfully.')).toBeVisible();
  const muted = { mute_ind: 1, mute_dt_tm: '12/31/2100 23:59:59' };
  expect(reminder.subscribe.subscribe_enabled_list).toEqual([muted]);
  await actions.unmute();
  expect(reminder.subscribe.subscribe_enabled_list).toEqual([{ ...muted, mute_ind: 0 }]);
  expect(await hospital.received(mute)).toHaveLength(3);
});

test('when an answer is lost, what is shown is as the hospital has it; what can not be read may have been done', async () => {
  const { actions, hospital, reminder } = await alertNamed('Potassium trend');
  const [update, mute] = ['/reminder/update', '/notify/subscription/mute'] as const;
  const lift = [await hospital.fail(update, { lost: true }), await hospital.fail(mute, { lost: true })];
  expect(await actions.setDismissed(true)).toBe(true);
  await actions.setFollowUp(true);
  actions.mute();
  await button('8 hours').click();
  await expect.element(toast('The subscription has been muted successfully.')).toBeVisible();
  expect(reminder).toMatchObject({ dismissed_ind: 1, followup_tag_ind: 1, mute_ind: 1 });
  expect(document.querySelector('.ui-toast-error')).toBeNull();

  await hospital.fail('/inbox/read', { cut: true });
  expect(await actions.setDismissed(false)).toBe(false);
  await expect.element(toast(/Failed to restore.*It may have been done all the same/)).toBeVisible();
  for (const stop of lift) await stop();
  closeToast();
});

test('what has become of an older alert is found, also where the server gives few at a time', async () => {
  const { app, actions, reminder } = await alertNamed('Lactate');
  const stored = structuredClone(reminder);
  const all = [alert(1), alert(2), alert(3), stored];
  answerBy(app, {
    '/reminder/update': () => {
      stored.dismissed_ind = 1;
      throw new Error('error');
    },
    '/inbox/read': ({ last_reminder_id: last }) => {
      const from = all.findIndex(it => it.reminder_id === last) + 1;
      return { conversations: [], reminders: all.slice(from, from + 2) };
    },
  });
  expect(await actions.setDismissed(true)).toBe(true);
});

test('a history that fails to load does not pass for an alert that nobody has seen', async () => {
  const { app, actions, hospital, reminder } = await alertNamed('Lactate');
  app.config.const_date_format_us_ind = 0;
  const [month, day] = reminder.reminder_dt_tm.split('/');
  const lift = await hospital.fail('/reminder/history/get', answering({}));
  actions.openHistory();
  await expect.element(page.getByText(/It is not known who has seen this alert/)).toBeVisible();
  await lift();
  await button('Try Again').click();
  await expect.element(page.getByText('Sent.')).toBeVisible();
  await expect.element(page.getByRole('heading', { level: 2 })).toHaveTextContent(`${day}/${month}/`);
});

test('a broken page of the site gives way to the standard view, unless the user has gone on', async () => {
  const { app, actions, hospital, inbox } = await alertNamed('Broken page');
  actions.open();
  await expect.element(popup.getByText('Magnesium 1.2 mg/dL')).toBeVisible();
  expect(pages.active).toBe(inbox);
  await button('Close').first().click();

  const answer = await hospital.fail('/reminder/rcs/content/get', { silent: true });
  actions.openRichContent();
  const other = document.createElement('div');
  other.className = 'ui-page';
  other.textContent = 'Another chart';
  app.openPage(other, null, true);
  await answer();
  await expect.poll(() => app.pageHistory.length).toBe(2); // it has left the way back
  expect(pages.active).toBe(other);
  expect(popup.query()).toBeNull();
});

test.each([
  ['page', '.rcs_main_section'],
  ['block', '.k7r-dm-reminder-detail'],
])(
  "all values of a wide table in a site's own %s can be reached, and it tells that there are more",
  async (_where, box) => {
    const table = `<div class="rcs_main_section"><table><tbody><tr>${'<td>mmol/L</td>'.repeat(12)}</tr></tbody></table></div>`;
    const { actions, hospital } = await alertNamed('Critical hemoglobin', { tpl_inbox_detail: btoa(table) });
    await hospital.fail('/reminder/rcs/content/get', answering({ content: btoa(table) }));
    if (box === '.rcs_main_section') actions.openRichContent();
    else void actions.openStandard();
    const found = () => document.querySelector<HTMLElement>(box);
    await expect.poll(() => found()?.style.boxShadow).toContain('-1rem');
    expect(getComputedStyle(found() ?? document.body).overflowX).toBe('auto');
  },
);

test("a table within a table of a site's own page is no darker: its values can be read", async () => {
  const within = (content: string) => `<table><tbody><tr><td>${content}</td></tr></tbody></table>`;
  const content = btoa(`<div class="rcs_main_section">${within(within('6.8 mmol/L'))}</div>`);
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  await expect.element(toast('6.8 mmol/L')).toBeVisible();
  const cells = [...document.querySelectorAll('.rcs_main_section td')];
  const clear = 'rgba(0, 0, 0, 0)';
  expect(cells.map(cell => getComputedStyle(cell).backgroundColor === clear)).toEqual([false, true]);
});

test.each([
  ['table', '<table bgcolor="#ffffff"><tbody><tr><td>6.8 mmol/L</td></tr></tbody></table>'],
  ['box', '<div style="background: red"><table><tbody><tr><td>6.8 mmol/L</td></tr></tbody></table></div>'],
])(
  "a site's own colour of a %s does not shine through the cells: a value can be read",
  async (_of, table) => {
    const { actions, hospital } = await alertNamed('Critical hemoglobin');
    await hospital.fail('/reminder/rcs/content/get', answering({ content: btoa(table) }));
    actions.openRichContent();
    const cell = page.getByRole('cell', { name: '6.8 mmol/L' });
    await expect.element(cell).toBeVisible();
    expect(getComputedStyle(cell.element()).backgroundColor).toMatch(/^rgb\(/); // it has no alpha
  },
);

test("the text of a site's own page runs on, whatever stands in columns below it", async () => {
  const row = '<div class="rcs_grid_2">K</div> <div class="rcs_grid_2">6.8</div>';
  const content = btoa(`<div class="rcs_main_section">K is <b>6.8</b> mmol/L${row}</div>${row}`);
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  const columns = () => [...document.querySelectorAll('.rcs_grid_2')];
  await expect.poll(() => columns().length).toBe(4);
  const value = document.querySelector('.rcs_main_section > b') ?? document.body;
  expect(getComputedStyle(value).display).toBe('inline');
  const [a, b, c, d] = columns().map(column => column.getBoundingClientRect().top);
  expect([a, c]).toEqual([b, d]);
});

test.each([
  [
    'with a remark between them',
    '<div class="rcs_grid_2">K</div><!-- value --><div class="rcs_grid_2">6.8 mmol/L</div>',
  ],
  [
    'as cells of a table',
    '<table><tbody><tr><td class="rcs_grid_2">K</td><td class="rcs_grid_2">6.8 mmol/L</td></tr></tbody></table>',
  ],
])("two columns of a site's own page have half of it each, also %s", async (_how, row) => {
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  await hospital.fail('/reminder/rcs/content/get', answering({ content: btoa(row) }));
  actions.openRichContent();
  const columns = () => [...document.querySelectorAll('.rcs_grid_2')];
  await expect.poll(() => columns().length).toBe(2);
  const [left, right] = columns().map(column => column.getBoundingClientRect());
  for (const measure of ['top', 'width'] as const)
    expect(right?.[measure]).toBeCloseTo(left?.[measure] ?? 0, 0);
});

test.each(['16px', '32px'])(
  'four values stand side by side on a phone, below their headings, and none is cut in two: text of %s',
  async size => {
    document.documentElement.style.fontSize = size;
    onTestFinished(() => {
      document.documentElement.style.fontSize = '';
    });
    const rows = [
      ['Test', 'Value', 'Date', 'Range'],
      ['Procalcitonin', '12.75', '03/05/2024', '<0.05'],
    ];
    const column = (value: string) => `<div class="rcs_grid_4">${value.replace('<', '&lt;')}</div>`;
    const content = btoa(`<div class="rcs_main_section">${rows.flat().map(column).join(' ')}</div>`);
    const { actions, hospital } = await alertNamed('Critical hemoglobin');
    await hospital.fail('/reminder/rcs/content/get', answering({ content }));
    actions.openRichContent();
    await expect.element(page.getByText('03/05/2024')).toBeVisible();
    const lines = [...document.querySelectorAll('.rcs_grid_4')].map(column => {
      const text = document.createRange();
      text.selectNodeContents(column);
      return [...text.getClientRects()].map(({ left, top }) => ({
        left: Math.round(left),
        top: Math.round(top),
      }));
    });
    const values = lines.slice(4).flat();
    expect(values.map(({ left }) => left)).toEqual(lines.slice(0, 4).flatMap(([heading]) => heading?.left));
    expect(new Set(values.map(({ top }) => top)).size).toBe(1);
    const { scrollWidth, clientWidth } = document.querySelector('.rcs_main_section') ?? document.body;
    expect(scrollWidth).toBe(clientWidth);
  },
);

test.each([
  [2, ['laboratory.duty@hospital.example']],
  [3, ['03/05/2024', 'Resistant']],
  [4, ['03/05/2024', '12.75', '3.5-5.1']],
])(
  'however long a name is, the values beside it stay on the screen: parts of 1/%i',
  async (parts, values) => {
    const column = (text: string) => `<div class="rcs_grid_${parts}">${text}</div>`;
    const row = ['Trimethoprim/Sulfamethoxazole', ...values].map(column).join('');
    const { actions, hospital } = await alertNamed('Critical hemoglobin');
    const content = btoa(`<div class="rcs_main_section">${row}</div>`);
    await hospital.fail('/reminder/rcs/content/get', answering({ content }));
    actions.openRichContent();
    await expect.element(page.getByText(values.at(-1) ?? '')).toBeVisible();
    const { scrollWidth, clientWidth } = document.querySelector('.rcs_main_section') ?? document.body;
    expect(scrollWidth).toBe(clientWidth);
  },
);

test.each([
  [
    'lines within them',
    [
      ['Hemoglobin', '6.8 g/dL'],
      ['Procalcitonin', '12.75'],
      ['Creatinine', '1.4 mg/dL'],
      ['Collected', '03/05/2024'],
    ].map(lines => lines.map(line => `<div class="rcs_grid_1">${line}</div>`).join('')),
  ],
  ['a picture in one', ['<img alt="" src="data:," width="200" height="20">', 'High']],
])('columns lie neither over each other nor off the screen, also with %s', async (_what, columns) => {
  const row = columns.map(text => `<div class="rcs_grid_${columns.length}">${text}</div>`).join('');
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  const content = btoa(`<div class="rcs_main_section">${row}</div>`);
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  await expect.poll(() => document.querySelector('.rcs_main_section')).not.toBeNull();
  const boxes = document.querySelectorAll('.rcs_main_section, .k7r-dm-rcs-row > *');
  for (const { scrollWidth, clientWidth } of boxes) expect(scrollWidth).toBe(clientWidth);
});

test.each([
  '<div class="rcs_grid_2" style="white-space: nowrap">Trimethoprim and Sulfamethoxazole</div>',
  '<div class="rcs_grid_2"><nobr>Trimethoprim and Sulfamethoxazole</nobr></div>',
])('a name that a site keeps in one line does not lie over the value beside it: %s', async name => {
  const content = btoa(`<div class="rcs_main_section">${name}<div class="rcs_grid_2">Resistant</div></div>`);
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  await expect.element(page.getByText('Resistant')).toBeVisible();
  const { scrollWidth = 0, clientWidth } = document.querySelector('.rcs_grid_2') ?? {};
  expect(scrollWidth).toBe(clientWidth);
});

test.each([
  ['footer', 14],
  ['main_section', 12],
])('the three answers to a critical result fit side by side: rcs_%s', async (part, letters) => {
  onTestFinished(() => page.viewport(390, 844));
  const answers = ['acknowledge', 'reject', 'forward'].map(
    action => `<div class="rcs_grid_3"><button rcs_action="${action}">${action}</button></div>`,
  );
  const content = btoa(`<div class="rcs_${part}">${answers.join('')}</div>`);
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  await expect.element(button('acknowledge')).toBeVisible();
  const answer = button('acknowledge').element();
  const word = document.createRange();
  word.selectNodeContents(answer);
  for (const width of [320, 390, 1200]) {
    await page.viewport(width, 800);
    expect(word.getClientRects()).toHaveLength(1); // it is not broken
    expect(Number.parseFloat(getComputedStyle(answer).fontSize)).toBeGreaterThan(letters);
    const box = answer.closest('.rcs_main_section, .k7r-dm-rcs-viewer-content');
    const { scrollWidth, clientWidth } = box ?? document.body;
    expect(scrollWidth).toBe(clientWidth);
  }
});

test("a phone has room for a site's flowsheet with its ranges; on a desktop its letters are as large as others", async () => {
  onTestFinished(() => page.viewport(390, 844));
  const { actions, hospital } = await alertNamed('Critical hemoglobin');
  const row =
    '<p rcs_flowsheet_item="Procalcitonin" rcs_flowsheet_units="ng/mL" rcs_flowsheet_last_value="12.75" rcs_flowsheet_last_date="01/02/2027 09:12" rcs_flowsheet_range="0.05,0.25"></p>';
  const content = btoa(`<div class="rcs_main_section"><div rcs_flowsheet="Today">${row}</div></div>`);
  await hospital.fail('/reminder/rcs/content/get', answering({ content }));
  actions.openRichContent();
  await expect.element(page.getByRole('cell', { name: '0.05 - 0.25' })).toBeVisible();
  const { scrollWidth, clientWidth } = document.querySelector('.rcs_main_section') ?? document.body;
  expect(scrollWidth).toBe(clientWidth);
  await page.viewport(1200, 800);
  const cell = page.getByRole('cell', { name: '12.75' }).element();
  expect(getComputedStyle(cell).fontSize).toBe('16px');
});

test("a site's page about nobody opens no chart, and orders nothing for nobody", async () => {
  const { actions, hospital, reminder } = await alertNamed('Critical hemoglobin');
  Object.assign(reminder.regarding, { person_id: 0, encntr_id: 0, parent_entity_id: 0 });
  actions.openRichContent();
  for (const name of ['QuickView', 'Order blood']) {
    await button(name).click();
    await expect.element(toast('This alert is about no patient.')).toBeVisible();
    closeToast();
  }
  expect(await hospital.received('/pt_data/order/add')).toEqual([]);
});

test('a critical note that is acknowledged leads back to the inbox at once', async () => {
  const { actions, inbox, reminder } = await alertNamed('CT Head');
  actions.open();
  await button('ACKNOWLEDGE').click();
  await expect.element(page.getByRole('heading', { name: 'Acknowledge Critical Note' })).toBeVisible();
  await button('Back').click();
  await button('ACKNOWLEDGE').click();
  await page.getByRole('checkbox', { name: 'None' }).click();
  await button('Confirm').click();
  await expect.poll(() => pages.active).toBe(inbox);
  await expect.poll(() => document.querySelectorAll('.ui-page')).toHaveLength(1);
  expect(reminder.acknowledged_ind).toBe(1);
});

/** Whoever has signed and reviewed a note is back on the inbox. */
async function signNote({ actions, inbox }: Awaited<ReturnType<typeof alertNamed>>) {
  for (const action of ['Sign', 'Review']) {
    actions.open();
    await expect.element(page.getByText('Subscribe Id:')).toBeInTheDocument();
    page.getByText('Subscribe Id:').element().scrollIntoView();
    await button(action).click();
    await expect.poll(() => pages.active).toBe(inbox);
  }
}

test('after the last signature on a note the user is asked whether its alert shall go', async () => {
  const note = await alertNamed('CT Head', { reminder_class: 'RULE' });
  const { reminder, hospital } = note;
  await signNote(note);
  await expect.element(page.getByText('Document reviewed correctly')).toBeVisible();
  await button('Confirm').click();
  await expect.poll(() => reminder.dismissed_ind).toBe(1);
  expect((await hospital.received('/reminder/update')).at(-1)).toMatchObject({ dismissed_ind: 1 });
});

test('a signature on a critical note does not take its alert away: that has yet to be answered', async () => {
  const note = await alertNamed('CT Head');
  await signNote(note);
  // The question would have come before.
  await new Promise<void>(resolve => void note.app.session.after(500, resolve));
  expect(popup.query()).toBeNull();
});

test('the buttons of a site say what they do next, and an order whose answer is lost is not placed twice', async () => {
  const { actions, hospital, reminder } = await alertNamed('Critical hemoglobin');
  actions.open();
  // Opening it has marked it read, before its page was there or after.
  await expect.element(button(/^Mark (as )?Unread$/)).toBeVisible();
  await button('Dismiss').click();
  await expect.element(button('Restore')).toBeVisible();
  await button('Flag').click();
  await expect.element(button('Unflag')).toBeVisible();

  await button('Mute').click();
  await button('15 minutes').click();
  await expect.element(button('Unmute')).toBeVisible();
  expect(reminder).toMatchObject({ dismissed_ind: 1, followup_tag_ind: 1, subscribe: { mute_ind: 1 } });
  await button('Unmute').click();
  await expect.element(button('Mute')).toBeVisible();
  await expect.poll(() => reminder.subscribe.mute_ind).toBe(0);

  await hospital.fail('/pt_data/order/add', { lost: true });
  await button('Order blood').click();
  await expect.element(toast(/The order may have been placed/)).toBeVisible();
  await button('Back').first().click();
  actions.openRichContent();
  await expect.element(button('Order blood')).toBeDisabled();
  expect(await hospital.received('/pt_data/order/add')).toMatchObject([
    { synonym_id: 8802, details: expect.stringContaining('units'), encntr_class: 'INPATIENT' },
  ]);
});
