import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { part } from '../app/pages/part';
import { Session } from '../app/session/Session';
import { answerBy } from '../testing/answerBy';
import { stroke } from '../testing/finger';
import { alert, alertsAfter, conversation, minutes, range, shown } from '../testing/inboxSamples';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, loadMask } from '../ui';
import { DMInbox } from './DMInbox';
import { rowDate } from './rowDate';
import './screens';

const nothing = { conversations: [], reminders: [] };
const items = (type: string, ids: number[], more: object = {}) =>
  ids.map(id => ({
    task_id: id,
    task_status: 'PENDING',
    person_name: 'BIRCHLEY, TOMAS',
    subject: `${type} ${id}`,
    creation_dt_tm: minutes(id),
    event_id: id * 10,
    ...more,
  }));

async function openInbox(answers: Parameters<typeof answerBy>[1] = {}) {
  const { app, hospital } = await signedInApp();
  const asked = answerBy(app, {
    '/inbox/read': () => nothing,
    '/message_center/folder/get': () => ({ list: [] }),
    '/message_center/count/get': () => ({ folder: [] }),
    '/reminder/update': () => ({}),
    ...answers,
  });
  const requests = (resource: string) => asked.filter(([name]) => name === resource).map(([, it]) => it);
  closeToast(); // of the test before
  app.session = new Session();
  app.config = { const_mobile_inbox_show_message_center: 1 };
  const inbox = new DMInbox(app);
  app.openPage(inbox.render());
  return { app, hospital, inbox, requests };
}

/** The button of the first row, without the way through its menu. */
function act({ rows }: DMInbox, label: string): void {
  const { start = [], end = [] } = rows.shown[0]?.actions ?? {};
  const action = [...start, ...end].find(it => it.label === label);
  if (!action) throw new Error(`No ${label}`);
  action.act();
}

const tab = (name: string) => page.getByRole('navigation', { name: 'Folders' }).getByRole('button', { name });
const toEnd = () => document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
const push = { notification_id: 1, contains_phi: 0 } as const;

test('conversations and alerts come 15 at a time, and none above one that is there', async () => {
  // The conversations of half an hour, and as many alerts as come in 15 minutes.
  const read = ({ last_reminder_id, last_message_id }: Record<string, unknown>) => ({
    reminders: alertsAfter(last_reminder_id, 34, 15),
    conversations: last_message_id ? [] : range(201, 15).map(id => conversation(id, (id - 200) * 2)),
  });
  const { app, inbox, requests } = await openInbox({ '/inbox/read': read });
  const seen: string[][] = [];
  await expect
    .poll(() => {
      seen.push(shown());
      toEnd();
      return seen.at(-1)?.length;
    })
    .toBe(49);
  await expect.poll(() => inbox.items.hasMore).toBe(false);
  for (const [index, rows] of seen.entries())
    expect(seen[index + 1]?.slice(0, rows.length) ?? rows).toEqual(rows);
  expect(seen.at(-1)?.slice(0, 4)).toEqual(['Alert 1', 'Message 201', 'Alert 2', 'Alert 3']);
  await expect.element(tab('Notify')).toHaveTextContent('49 unread');
  expect(requests('/inbox/read').map(it => it.last_reminder_id)).toEqual([null, 15, 30, 34]);
  app.mediator.broadcast('UIPanelChanged', ['results']);
  await expect.element(page.getByText('No items were found.')).toBeVisible();
});

test('until alerts and conversations have come, their tab shows no number', async () => {
  let read = (): object => JSON.parse('');
  await openInbox({
    '/inbox/read': () => read(),
    '/message_center/count/get': () => ({ folder: [{ type: 'ORDERS', total: 2, total_unread: 2 }] }),
  });
  await expect.element(page.getByText('Failed to retrieve the inbox list.')).toBeVisible();
  await expect.element(tab('Orders')).toHaveTextContent('2 unread');
  await expect.element(tab('Notify')).not.toHaveTextContent('unread');
  read = () => ({ conversations: [], reminders: [alert(1)] });
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.element(tab('Notify')).toHaveTextContent('1 unread');
});

test('an order that waits again, after it was read at the hospital, is unread', async () => {
  const order = { order_id: 1, subject: 'Order 1', task_status: 'OPENED' };
  await openInbox({ '/message_center/folder/get': () => ({ list: [order] }) });
  const unread = () => document.querySelectorAll('.ui-unread').length;
  await tab('Orders').click();
  await expect.poll(shown).toEqual(['Order 1']);
  expect(unread()).toBe(0);
  order.task_status = 'PENDING';
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.poll(unread).toBe(1);
});

test('a folder begins with its first 15 items each time it is opened, and goes on from there', async () => {
  await openInbox({
    '/message_center/folder/get': ({ type }) => ({
      list: type === 'ORDERS' ? items('Order', range(1, 40)) : [],
    }),
  });
  for (const _time of ['first', 'second']) {
    await tab('Orders').click();
    await expect.poll(() => shown().length).toBe(15);
    await expect
      .poll(() => {
        toEnd();
        return shown();
      })
      .toEqual(range(1, 40).map(id => `Order ${id}`));
    await tab('Notify').click();
    await expect.element(page.getByText('No items were found.')).toBeVisible();
  }
});

test('a late page joins what is held; only what was loaded before a newer load is dropped', async () => {
  const held: (() => void)[] = [];
  let load = 0;
  const { inbox } = await openInbox({
    '/inbox/read': async ({ last_reminder_id: last }) => {
      const name = last ? 'Alert' : `Alert ${load++}`;
      if (last === 15 || load > 1) await new Promise<void>(resolve => held.push(resolve));
      const first = Number(last ?? 0) + 1;
      return {
        ...nothing,
        reminders: range(first, last === 30 ? 3 : last === 33 ? 0 : 15).map(id =>
          alert(id, { reminder_title: last ? `Alert ${id}` : `${name}${id}` }),
        ),
      };
    },
  });
  await expect
    .poll(() => {
      toEnd();
      return held.length;
    })
    .toBe(1);
  for (const name of ['Orders', 'Notify']) await tab(name).click();
  await expect.poll(() => shown().length).toBe(15);
  held.pop()?.();
  await expect
    .poll(() => {
      toEnd();
      return shown().length;
    })
    .toBe(33);

  for (const _time of ['first', 'second']) inbox.refreshInboxUI(true);
  expect(held).toHaveLength(2);
  held[1]?.();
  await expect.poll(() => shown()[0]).toBe('Alert 21');
  held[0]?.();
  await inbox.whenReady();
  expect(shown()).toEqual(range(1, 15).map(id => `Alert 2${id}`));
});

test('a conversation that waits for its turn stands on top with a new message', async () => {
  const { app } = await openInbox({
    '/inbox/read': ({ last_reminder_id: last }) => ({
      conversations: [conversation(201, 100)],
      reminders: last ? new Promise(() => {}) : range(1, 15).map(id => alert(id)),
    }),
  });
  await expect.poll(() => shown().length).toBe(15);
  const message = { conversation_id: 201, message_id: 7001, sent_dt_tm: minutes(0), message: 'Message 9' };
  app.mediator.broadcast('NewMessage', [{ ...push, ...message, notification_type: 'NewMessage' }, true]);
  await expect.poll(() => shown()[0]).toBe('Message 9');
});

test('a new message stands on top with its own id, and the list goes on where it was', async () => {
  const { app, inbox, requests } = await openInbox({
    '/inbox/read': ({ last_message_id: last }) => ({
      ...nothing,
      conversations: range(last ? 216 : 201, last ? 3 : 15).map(id => conversation(id, id - 200)),
    }),
    '/message/action/create': () => ({ status: 1 }),
  });
  await expect.poll(() => shown().length).toBeGreaterThan(14);
  const message = { conversation_id: 215, message_id: 7001, sent_dt_tm: minutes(0), message: 'Message 9' };
  const sender = { sender_prsnl_id: 2001, sender_full_name: 'Ashgrove, Lena', notification_silent: false };
  app.mediator.broadcast('NewMessage', [
    { ...push, ...message, ...sender, notification_type: 'NewMessage' },
    true,
  ]);
  await expect.element(page.getByText('Ashgrove, Lena: Message 9')).toBeVisible();
  await expect
    .poll(() => {
      toEnd();
      return shown();
    })
    .toEqual(['Message 9', ...[...range(201, 14), 216, 217, 218].map(id => `Message ${id}`)]);
  expect(requests('/inbox/read').map(it => it.last_message_id)).toContain(2150);

  act(inbox, 'Read');
  await expect.poll(() => requests('/message/action/create')).toHaveLength(1);
  expect(requests('/message/action/create')[0]).toMatchObject({
    action_list: [{ message_id: 7001, action_type: 'READ' }],
  });
});

test('what comes stands on top of any tab; what the settings hide is looked for once', async () => {
  const { app, requests } = await openInbox({
    '/message_center/folder/get': () => ({ list: items('Order', [1, 2]) }),
  });
  await tab('Orders').click();
  const reminder = { ...alert(90), ...push, notification_type: 'NewReminder' } as const;
  app.mediator.broadcast('NewReminder', [reminder, true]);
  await expect.poll(shown).toEqual(['Alert 90', 'Order 1', 'Order 2']);
  await expect.element(page.getByText('New Result: Alert 90')).toBeVisible();

  const hear = (message_id: number) =>
    app.mediator.broadcast('NewMessage', [
      { ...push, notification_type: 'NewMessage', conversation_id: 5, message_id },
      true,
    ]);
  const asked = requests('/inbox/read').length;
  for (const id of [1, 2]) {
    hear(id);
    await expect.poll(() => requests('/inbox/read').length).toBe(asked + 1);
  }
  app.mediator.broadcast('InboxSettingsChange');
  await expect.poll(shown).toEqual(['Order 1', 'Order 2']);
  hear(3);
  await expect.poll(() => requests('/inbox/read').length).toBe(asked + 3);
});

test('only the results that the question has named are endorsed; the item leaves with its last one', async () => {
  let waiting = [11, 12, 13];
  const [item] = items('Result', [1], { task_status: 'Pending' });
  const values = new Map([
    [12, { result_val: '6.1', critical_ind: 1 }],
    [13, { result_val: '7' }],
  ]);
  let locked = 13;
  const { inbox, requests } = await openInbox({
    '/message_center/folder/get': ({ type }) => ({
      list:
        type === 'RESULTS' && waiting.length > 0
          ? [{ ...item, events: waiting.map(event_id => ({ event_id })) }]
          : [],
    }),
    '/message_center/count/get': () => ({ folder: [{ type: 'RESULTS', total: 1, total_unread: 1 }] }),
    '/pt_data/clinical_event/get': () => {
      const results = waiting.map(event_id => ({ event_id, result_val: '4', ...values.get(event_id) }));
      return { events: [{ event: 'Potassium', results }] };
    },
    '/pt_data/result/endorse': ({ event_id }) => {
      if (event_id === locked) return { success_ind: 0 };
      waiting = waiting.filter(id => id !== event_id);
      return { success_ind: 1 };
    },
  });
  const question = page.getByRole('dialog');
  const confirm = question.getByRole('button', { name: 'Confirm' });
  await tab('Results').click();
  await page.getByRole('button', { name: 'Actions for BIRCHLEY, TOMAS' }).click();
  await question.getByRole('button', { name: 'Endorse' }).click();
  await expect.element(question).toHaveTextContent(/Potassium 4.*Potassium 6\.1 \(critical\).*Potassium 7/);
  waiting.push(14);
  await confirm.click();
  await expect.element(page.getByText('Failed to endorse the result.')).toBeVisible();
  expect(document.querySelector('.ui-toast b')?.textContent).toBe('BIRCHLEY, TOMAS: Potassium 7');
  expect(shown()).toEqual(['Result 1']);
  await expect.element(tab('Results')).toHaveTextContent('1 unread');

  locked = 0;
  await expect
    .poll(() => inbox.rows.shown[0]?._data)
    .toMatchObject({
      events: [{ event_id: 13 }, { event_id: 14 }],
    });
  act(inbox, 'Endorse');
  await confirm.click();
  await expect.poll(shown).toEqual([]);
  await expect.element(tab('Results')).toHaveTextContent('0 unread');
  const ids = requests('/pt_data/result/endorse').map(({ event_id }) => event_id);
  expect(ids).toEqual([11, 12, 13, 13, 14]);
});

test.each([
  ['nobody endorses it twice', false],
  ['who has left the inbox is not held up', true],
])('while a slow hospital is asked what is left of an endorsed item, %s', async (_what, isLeft) => {
  const [item] = items('Result', [1]);
  const held: (() => void)[] = [];
  let isEndorsed = false;
  const { app, inbox } = await openInbox({
    '/message_center/folder/get': async ({ type }) => {
      if (isEndorsed) await new Promise<void>(resolve => held.push(resolve));
      return { list: type === 'RESULTS' && !isEndorsed ? [item] : [] };
    },
    '/pt_data/clinical_event/get': () => ({
      events: [{ event: 'Potassium', results: [{ event_id: 10, result_val: '4' }] }],
    }),
    '/pt_data/result/endorse': () => {
      isEndorsed = true;
      if (isLeft) app.openPage(chart);
      return { success_ind: 1 };
    },
  });
  const chart = document.createElement('div');
  chart.className = 'ui-page';
  await tab('Results').click();
  await expect.poll(shown).toEqual(['Result 1']);
  act(inbox, 'Endorse');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => held).toHaveLength(1);
  expect(loadMask.isShown).toBe(!isLeft);
  held[0]?.();
  await expect.poll(shown).toEqual([]);
  await expect.poll(() => loadMask.isShown).toBe(false);
});

test('what a colleague has dealt with leaves the list once another screen has learned so', async () => {
  let orders = [1, 2];
  const { app } = await openInbox({
    '/message_center/folder/get': ({ type }) => ({ list: type === 'ORDERS' ? items('Order', orders) : [] }),
  });
  await tab('Orders').click();
  await expect.poll(shown).toEqual(['Order 1', 'Order 2']);
  orders = [2];
  app.mediator.broadcast('RefreshInboxList');
  await expect.poll(shown).toEqual(['Order 2']);
});

test('an order that is to be discontinued does not read as if it were to be given', async () => {
  const list = items('Heparin', [1], { task_activity: 'Discontinue' });
  await openInbox({
    '/message_center/folder/get': ({ type }) => ({ list: type === 'ORDERS' ? list : [] }),
  });
  await tab('Orders').click();
  await expect.element(page.getByText('Discontinue: Heparin 1')).toBeVisible();
});

test('a conversation is muted until it is unmuted, whatever the user has chosen, and is told so', async () => {
  const { inbox, requests } = await openInbox({
    '/inbox/read': () => ({
      ...nothing,
      conversations: [
        {
          ...conversation(601, 1),
          notify_on_reply_ind: 1,
          participants: [
            { parent_entity_name: 'PROVIDER', parent_entity_id: 2001, display_name_full: 'Ashgrove, Lena' },
          ],
        },
      ],
    }),
    '/conversation/user/update': () => ({}),
  });
  const menu = page.getByRole('button', { name: 'Actions for Ashgrove, Lena' });
  await expect.element(menu).toBeVisible();
  expect(document.querySelector('.k7r-dm-inbox-row img')).toMatchObject({
    dataset: { media: '/user/2001/avatar' },
  });
  await menu.click();
  await page.getByRole('button', { name: 'Mute' }).click();
  await page.getByRole('button', { name: '15 minutes' }).click();
  await expect.element(page.getByText('Replies are silent until you unmute the conversation.')).toBeVisible();
  expect(requests('/conversation/user/update')).toMatchObject([
    { conversation_id: 601, notify_on_reply_ind: 0 },
  ]);
  expect(inbox.rows.shown[0]?.actions.end[1]).toMatchObject({ label: 'Unmute' });
});

test('an alert stays unread without the answer of the hospital, and opens whatever it lacks', async () => {
  const result = { reminder_type: 'RESULT', reminder_title: 'Alert 1', events: [], regarding: undefined };
  const { app, inbox } = await openInbox({
    '/inbox/read': () => ({ ...nothing, reminders: [alert(1, result)] }),
    '/reminder/update': () => {
      throw new Error('error');
    },
  });
  await page.getByRole('button', { name: /^Unread: Alert 1/ }).click();
  const popup = page.getByRole('dialog');
  await expect.element(popup.getByRole('heading', { name: 'Alert 1' })).toBeVisible();
  await expect.element(popup.getByRole('button', { name: 'Open QuickView' })).not.toBeInTheDocument();
  await inbox.whenReady();
  expect(document.querySelectorAll('.ui-unread')).toHaveLength(1);
  expect(app.isLoading).toBe(false);
});

test('the sign of a critical result does not begin a line, before another result', async () => {
  const events = [
    { desc: 'Potassium', value: '6.8', units: 'mmol/L', status_ind: 4 },
    { desc: 'Sodium', value: '139', units: 'mmol/L' },
  ];
  const result = alert(1, { reminder_type: 'RESULT', events });
  await openInbox({ '/inbox/read': () => ({ ...nothing, reminders: [result] }) });
  await expect.element(page.getByText('Sodium')).toBeVisible();
  const line = part(document.body, '.k7r-dm-inbox-row .ui-brief', HTMLElement);
  const [sign, finding] = [
    part(line, 'ui-icon[aria-label]', HTMLElement),
    part(line, '.k7r-dm-normalcy-value', HTMLElement),
  ];
  for (let width = 100; width < 330; width += 2) {
    line.style.width = `${width}px`;
    const end = [...finding.getClientRects()].at(-1);
    expect(sign.getBoundingClientRect().top, `${width} pixels`).toBeLessThan(end?.bottom ?? 0);
  }
});

test('the mute button follows the subscription; a critical alert is acknowledged from its popup', async () => {
  const subscribe = { subscribe_id: 7, type: 'RULE', mute_ind: 0, parent_entity_desc: 'Potassium' };
  const more = {
    mute_ind: 0,
    reminder_class: 'CRITICAL_RESULT',
    subscribe,
    regarding: { display_name: 'BIRCHLEY, TOMAS' },
  };
  const { inbox, requests } = await openInbox({
    '/inbox/read': () => ({ ...nothing, reminders: [alert(1, more)] }),
    '/notify/subscription/mute': request => ({ status: 'OK', list: [request] }),
    '/subscriptions/user/mute/delete': () => ({}),
  });
  await expect.poll(shown).toEqual(['Alert 1']);
  act(inbox, 'Mute');
  await page.getByRole('button', { name: '1 hour' }).click();
  await expect.element(page.getByText('The subscription has been muted successfully.')).toBeVisible();
  act(inbox, 'Unmute');
  await expect.element(page.getByText('The subscription has been unmuted successfully.')).toBeVisible();
  expect(requests('/subscriptions/user/mute/delete')).toMatchObject([{ subscribe_id: 7 }]);

  inbox.rows.shown[0]?.open();
  await page.getByRole('dialog').getByRole('button', { name: 'Acknowledge' }).click();
  await expect.element(page.getByRole('heading', { name: /Acknowledge/ })).toBeVisible();
});

test('nobody hears of pushes after the sign-out', async () => {
  const { app, inbox } = await openInbox({ '/inbox/read': () => ({ ...nothing, reminders: [alert(1)] }) });
  await expect.poll(shown).toEqual(['Alert 1']);
  app.endSession();
  app.mediator.broadcast('NewReminder', [{ ...alert(2), ...push, notification_type: 'NewReminder' }, true]);
  expect(inbox.signal.aborted).toBe(true);
  expect(document.body.textContent).not.toMatch(/Alert|BIRCHLEY/);
});

test.each([
  { strokes: [-30], opens: null },
  { strokes: [-60], opens: null },
  { strokes: [-85], opens: 'end' },
  { strokes: [30], opens: null },
  { strokes: [60], opens: 'start' }, // one button: it has jumped open
  { strokes: [60, -180], opens: null },
])('a row dragged by $strokes pixels rests at: $opens', async ({ strokes, opens }) => {
  const { inbox } = await openInbox({ '/inbox/read': () => ({ ...nothing, reminders: [alert(1)] }) });
  await expect.poll(shown).toEqual(['Alert 1']);
  const row = inbox.rows.shown[0]?.jqDom;
  if (!row) throw new Error('No row');
  await expect.poll(() => document.querySelector('.ui-forward, [style*="pointer-events"]')).toBe(null);
  for (const x of strokes) {
    await stroke(row, x);
    await expect.poll(() => row.className).not.toContain('ui-sliding');
  }
  expect(row.dataset.open ?? null).toBe(opens);
});

test('what came while the phone was in a pocket is there afterwards; who reads on stays where they are', async () => {
  let first = 1;
  await openInbox({
    '/inbox/read': ({ last_reminder_id: last }) => ({
      ...nothing,
      reminders: range(last ? Number(last) + 1 : first, 15).map(id => alert(id)),
    }),
  });
  await expect
    .poll(() => {
      toEnd();
      return shown().length;
    })
    .toBeGreaterThan(40);
  first = 0;
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(shown).toContain('Alert 0');
  expect(shown().length).toBeGreaterThan(40);
  expect(scrollY).toBeGreaterThan(100);
});

test('after a while in a pocket the newest alert is the first, above one that was pushed before', async () => {
  let alerts = [alert(60)];
  const { app } = await openInbox({ '/inbox/read': () => ({ ...nothing, reminders: alerts }) });
  const pushAlert = (id: number) =>
    app.mediator.broadcast('NewReminder', [
      { ...alert(id), ...push, notification_type: 'NewReminder' },
      true,
    ]);
  await expect.poll(shown).toEqual(['Alert 60']);
  for (const id of [51, 50]) pushAlert(id);
  await expect.poll(shown).toEqual(['Alert 50', 'Alert 51', 'Alert 60']);
  alerts = [alert(1), alert(50), alert(60)]; // somebody else has dealt with number 51
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 50', 'Alert 60']);
});

test('an answer that comes late shows what it brings, however much is pushed meanwhile', async () => {
  const held: (() => void)[] = [];
  const { app, inbox } = await openInbox({
    '/inbox/read': async ({ last_reminder_id: last }) => {
      if (last) return nothing;
      await new Promise<void>(resolve => held.push(resolve));
      return { ...nothing, reminders: [alert(60)] };
    },
  });
  for (const id of [51, 50])
    app.mediator.broadcast('NewReminder', [
      { ...alert(id), ...push, notification_type: 'NewReminder' },
      true,
    ]);
  expect(held).toHaveLength(1);
  held[0]?.();
  await expect.poll(shown).toEqual(['Alert 50', 'Alert 51', 'Alert 60']);
  await expect.poll(() => held.length).toBe(2); // it may have known nothing of them
  held[1]?.();
  await inbox.whenReady();
  expect(shown()).toEqual(['Alert 50', 'Alert 51', 'Alert 60']);
});

test('a list that could not be loaded again after a while in a pocket does not pass for the newest', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  let isDown = false;
  const { inbox, requests } = await openInbox({
    '/inbox/read': ({ last_reminder_id: last }) => {
      if (isDown) throw new Error('error');
      return { ...nothing, reminders: last ? [] : [alert(60)] };
    },
  });
  await expect.poll(shown).toEqual(['Alert 60']);
  await expect.poll(() => inbox.items.hasMore).toBe(false); // its failure would be told instead
  isDown = true;
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByText('Failed to retrieve inbox.')).toBeVisible();
  expect(shown()).toEqual(['Alert 60']);
  const loads = () => requests('/inbox/read').filter(({ last_reminder_id: last }) => !last).length;
  expect(loads()).toBe(2);
  isDown = false;
  const afterMinute = () => {
    vi.advanceTimersByTime(60_000);
    return loads();
  };
  await expect.poll(afterMinute).toBe(3);
  await inbox.whenReady();
  expect(afterMinute()).toBe(3);
});

test('the list begins at its top when the user comes back from its settings; what was dealt with is gone', async () => {
  const order = { reminder_type: 'ORDER', orders: [{ ordered_by: 'Ashgrove, Lena' }] };
  const { app, inbox } = await openInbox({
    '/inbox/read': ({ last_reminder_id: last }) => ({
      ...nothing,
      reminders: last ? [] : range(1, 15).map(id => alert(id, order)),
    }),
  });
  await expect.element(page.getByText('Ordered by Ashgrove, Lena.').first()).toBeVisible();
  scrollTo(0, 500);
  const settings = document.createElement('div');
  settings.className = 'ui-page';
  app.openPage(settings, null, true);
  app.mediator.broadcast('InboxSettingsChange');
  await expect.poll(() => inbox.rows.shown.length).toBe(15);
  app.goBack();
  await expect.poll(() => shown().length).toBe(15);
  expect(scrollY).toBe(0);

  const reminder = { ...alert(0), reminder_id: 90, ...push, notification_type: 'NewReminder' } as const;
  app.mediator.broadcast('NewReminder', [reminder, true]);
  await expect.poll(() => shown().length).toBe(16);
  const [row] = inbox.rows.shown;
  if (row) inbox.rowList.remove(row._data);
  await expect.poll(() => shown().length).toBe(15);
});

test('a conversation about a team names it; the chart of an alert opens by its encounter alone', async () => {
  const regarding = [{ parent_entity_name: 'TEAM', parent_entity_id: 7, display_name: 'Cardiology 4E' }];
  const about = { display_name: 'BIRCHLEY, TOMAS', person_id: 5, parent_entity_id: 9 };
  const { inbox } = await openInbox({
    '/inbox/read': () => ({
      conversations: [{ ...conversation(201, 2), regarding }],
      reminders: [alert(1, { regarding: about })],
    }),
  });
  await expect.element(page.getByText('Cardiology 4E')).toBeVisible();
  const labels = inbox.rows.shown.map(({ actions }) => actions.start.map(({ label }) => label));
  expect(labels).toEqual([['Open QuickView', 'Task'], ['Task']]);
});

test.each([
  { sent: '01/05/2027 14:30:00', shows: '14:30' },
  { sent: '2027-01-05T19:30:00Z', shows: '14:30' },
  { sent: '03/05/2027 14:30:00', shows: 'Mar 05' },
  { sent: '12/31/2026 14:30:00', shows: 'Dec 31' },
  { sent: '01/31/2026 14:30:00', shows: "Jan 26'" },
  { sent: 'soon', shows: '' },
])('$sent is "$shows" on January 5', ({ sent, shows }) => {
  expect(rowDate(sent, new Date(2027, 0, 5, 15))).toBe(shows);
});
