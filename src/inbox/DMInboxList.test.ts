import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { Session } from '../app/session/Session';
import { readSubscription } from '../reminders/records';
import '../screens';
import { answerBy } from '../testing/answerBy';
import { alert, alertsAfter, conversation, minutes, range, shown } from '../testing/inboxSamples';
import { signedInApp } from '../testing/signedInApp';
import { closePopup, markup } from '../ui';
import { DMInboxPage } from './DMInboxPage';

/** The inbox on screen, of a hospital that answers some resources in this way. */
async function openInbox(answers: Parameters<typeof answerBy>[1]) {
  localStorage.clear();
  const { app } = await signedInApp();
  const folders = 'notify,documents,orders,referrals';
  app.config = { message_center_ind: 1, const_mobile_message_center_folders_available: folders };
  const asked = answerBy(app, { '/reminder/seen': () => ({ status: 'OK' }), ...answers });
  const inbox = new DMInboxPage(app, { show_overlay: false });
  app.openPage(inbox.render());
  return { app, inbox, list: inbox.inboxList, asked };
}

const noConversations = { conversations: [] };

/** As the notification of a new alert brings it. */
function push(app: DAXELMobile, reminder: ReturnType<typeof alert>): void {
  const notification_id = reminder.reminder_id;
  const payload = { notification_id, notification_type: 'NewReminder', contains_phi: 0 } as const;
  app.mediator.broadcast('NewReminder', [{ ...payload, ...reminder }, true]);
}

/** To be called before the inbox opens. Returns what does all that is done there every minute. */
function holdMinutes(): () => void {
  const timers = vi.spyOn(Session.prototype, 'every');
  onTestFinished(() => timers.mockRestore());
  return () => {
    for (const [, act] of timers.mock.calls) act();
  };
}

test.each([
  ['as many', 50, [null, 50, 100, 120]],
  ['fewer', 40, [null, 40, 80, 120]],
])(
  'a server that gives %s at a time as it is asked for gives all, and none comes in above one that is there',
  async (_size, size, lasts) => {
    // The conversations of a day, and as many alerts as come in an hour.
    const read = ({ last_reminder_id, last_message_id }: Record<string, unknown>) => ({
      reminders: alertsAfter(last_reminder_id, 120, size),
      conversations: last_message_id ? [] : range(201, 3).map(id => conversation(id, (id - 200) * 45)),
    });
    const { asked } = await openInbox({ '/inbox/read': read });
    const seen: string[][] = [];
    await expect
      .poll(() => {
        const rows = shown();
        seen.push(rows);
        document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
        return rows.length;
      })
      .toBe(123);
    for (const [index, rows] of seen.entries())
      expect(seen[index + 1]?.slice(0, rows.length) ?? rows).toEqual(rows);
    expect(shown().slice(43, 47)).toEqual(['Alert 44', 'Message 201', 'Alert 45', 'Alert 46']);
    const reads = asked.filter(([resource]) => resource === '/inbox/read').map(([, request]) => request);
    expect(reads.map(it => it.last_reminder_id)).toEqual(lasts);

    // Whatever has been read further down, the newest do not wait for it.
    scrollTo(0, 0);
    await expect.element(page.getByRole('button', { name: 'Top' })).not.toBeInTheDocument();
    await page.getByRole('button', { name: 'Refresh' }).click();
    await expect.poll(shown).toHaveLength(size === 50 ? 51 : 40);
  },
);

test('alerts do not wait until it is known that no more messages come; one that comes all the same finds its place', async () => {
  const held: (() => void)[] = [];
  await openInbox({
    '/inbox/read': async ({ last_reminder_id: last, last_message_id }) => {
      if (last) await new Promise<void>(resolve => held.push(resolve));
      const conversations = [last_message_id ? conversation(202, 8) : conversation(201, 3)];
      return { reminders: alertsAfter(last, 12), conversations };
    },
  });
  const alerts = (from: number, to: number) => range(from, to - from + 1).map(id => `Alert ${id}`);
  await expect.poll(shown).toEqual([...alerts(1, 2), 'Message 201', ...alerts(3, 12)]);
  document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
  await expect.poll(() => held.length).toBe(1);
  held[0]?.();
  const all = [...alerts(1, 2), 'Message 201', ...alerts(3, 8), 'Message 202', ...alerts(9, 12)];
  await expect.poll(shown).toEqual(all);
});

test('what a server that gives few at a time still brings comes to who reads on, not above them', async () => {
  const next = (last: unknown, from: number) =>
    range(Number(last ?? from) + 1, 20).filter(it => it <= from + 60);
  await openInbox({
    '/inbox/read': ({ last_reminder_id: last, last_message_id: lastMessage }) => ({
      reminders: next(last, 0).map(id => alert(id)),
      conversations: next(lastMessage && Number(lastMessage) / 10, 200).map(id =>
        conversation(id, (id - 200) * 7),
      ),
    }),
  });
  const seen: string[][] = [];
  await expect
    .poll(() => {
      seen.push(shown());
      document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
      return seen.at(-1)?.length;
    })
    .toBe(120);
  const read = seen.filter(rows => rows.length > 30);
  for (const rows of read) expect(read.at(-1)?.slice(0, rows.length)).toEqual(rows);
});

test('the patients come on screen first, then the inbox is read; what is unread is counted at once', async () => {
  const { app } = await signedInApp();
  const asked = answerBy(app, {});
  const resources = () => asked.map(([resource]) => resource);
  app.openStartPage();
  let before: string[] | undefined;
  const note = () => {
    before ??= resources();
  };
  app.mediator.add('Test', { onPtListRendered: note, onPtListEmptied: note, onPtListFailed: note });
  await expect.poll(resources).toContain('/inbox/read');
  expect(before).toContain('/inbox/count/get');
  expect(before).not.toContain('/inbox/read');
});

test('an alert counts as seen once the user has moved the list, not on a phone that nobody touches', async () => {
  const { asked } = await openInbox({
    '/inbox/read': () => ({ reminders: range(1, 3).map(id => alert(id)), ...noConversations }),
  });
  await expect.poll(shown).toHaveLength(3);
  const seen = () => asked.filter(([resource]) => resource === '/reminder/seen').length;
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(seen()).toBe(0);
  document.querySelector('.k7r-dm-inbox-rows')?.dispatchEvent(new TouchEvent('touchmove'));
  await expect.poll(seen).toBe(3);
});

test('a search and a new message do not end a list of which more is on its way', async () => {
  const held: (() => void)[] = [];
  const read = async ({ last_reminder_id, last_message_id }: Record<string, unknown>) => {
    if (last_reminder_id === 50) await new Promise<void>(resolve => held.push(resolve));
    return {
      reminders: range(Number(last_reminder_id ?? 0) + 1, 50).map(id => alert(id)),
      conversations: last_message_id ? [] : range(201, 50).map(id => conversation(id, id - 200)),
    };
  };
  const { app, asked } = await openInbox({ '/inbox/read': read });
  await expect
    .poll(() => {
      document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
      return held.length;
    })
    .toBe(1);
  const message = { conversation_id: 250, message_id: 7001, sent_dt_tm: minutes(0), message: 'Message 9' };
  const push = { notification_id: 1, notification_type: 'NewMessage', contains_phi: 0 } as const;
  app.mediator.broadcast('NewMessage', [{ ...push, ...message }, true]);
  app.mediator.broadcast('SearchInInboxList', ['alert 149']);
  await expect.poll(() => document.querySelector('.k7r-dm-more-rows > .ui-spinner')).not.toBeNull();
  for (const answer of held) answer();
  await expect.poll(shown).toEqual(['Alert 149']);
  const reads = asked.filter(([resource]) => resource === '/inbox/read').map(([, request]) => request);
  expect(new Set(reads.map(it => it.last_message_id))).toEqual(new Set([null, 2500]));
});

test('what comes takes no alert away from the end of a list that is there as a whole', async () => {
  const { app, list } = await openInbox({
    '/inbox/read': ({ last_reminder_id }) => ({
      ...noConversations,
      reminders: alertsAfter(last_reminder_id, 44),
    }),
  });
  await expect
    .poll(() => {
      document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
      return list.items.hasMore;
    })
    .toBe(false);
  await expect.poll(shown).toHaveLength(44);
  for (const id of [901, 902]) push(app, alert(id));
  await expect.poll(shown).toContain('Alert 902');
  expect(shown().at(-1)).toBe('Alert 44');
});

test('who searches while the list is being loaded again reaches its end all the same', async () => {
  let reload: Promise<never> | undefined;
  const { list } = await openInbox({
    '/inbox/read': ({ last_reminder_id }) =>
      reload ?? { ...noConversations, reminders: alertsAfter(last_reminder_id, 50) },
  });
  const readOn = () => {
    document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
    return shown();
  };
  await expect.poll(readOn).toHaveLength(50);
  reload = new Promise(() => {}); // the network is gone
  list._reloadInboxList();
  for (const text of ['alert 7', '']) list.search(text);
  expect(shown()).toHaveLength(30);
  await expect.poll(readOn).toHaveLength(50);
});

test('who searches from further down sees the newest match first', async () => {
  const { list } = await openInbox({
    '/inbox/read': () => ({ reminders: range(1, 40).map(id => alert(id)), ...noConversations }),
  });
  await expect.poll(shown).toHaveLength(30);
  scrollTo(0, 1000);
  list.search('alert');
  await expect.poll(() => scrollY).toBe(0);
});

test.each(['alert', 'pump'])(
  'a finger that is on its way to an alert when a search for "%s" begins hits no other one',
  async text => {
    const reminder = (id: number) =>
      alert(id, { reminder_title: id > 34 ? `Pump alert ${id}` : `Alert ${id}` });
    const { list } = await openInbox({
      '/inbox/read': () => ({ reminders: range(1, 40).map(reminder), ...noConversations }),
    });
    await expect.poll(shown).toHaveLength(30);
    const hit = () =>
      document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('li button') ?? null;
    scrollTo(0, 1000);
    await expect.poll(hit).not.toBeNull();
    list.search(text);
    expect(hit()).toBeNull();
    await expect.poll(hit).not.toBeNull();
  },
);

test('alerts and messages stand by their time, also where the hospital names its time zone', async () => {
  const at = (minute: number) => `2027-01-01T12:0${minute}:00-05:00`;
  const { last_message, ...about } = conversation(601, 0);
  await openInbox({
    '/inbox/read': () => ({
      reminders: [9, 7].map(minute => alert(minute, { reminder_dt_tm: at(minute) })),
      conversations: [{ ...about, last_message: { ...last_message, sent_dt_tm: at(8) } }],
    }),
  });
  await expect.poll(shown).toEqual(['Alert 9', 'Message 601', 'Alert 7']);
});

test.each([
  ['Critical Results', 'Descending', ['Alert 3', 'Message 601', 'Message 602', 'Alert 1', 'Alert 2']],
  ['Critical Results', 'Ascending', ['Message 601', 'Message 602', 'Alert 1', 'Alert 2', 'Alert 3']],
  ['Unread', 'Descending', ['Message 601', 'Alert 1', 'Alert 3', 'Message 602', 'Alert 2']],
])('sorted by "%s", %s, messages and alerts stand as one list', async (kind, direction, order) => {
  const alerts = [alert(1), alert(2, { read_ind: 1 }), alert(3, { reminder_class: 'CRITICAL_RESULT' })];
  const ids = order.filter(text => text.startsWith('Alert')).map(text => Number(text.slice(6)));
  await openInbox({
    '/inbox/read': () => ({
      reminders: ids.map(id => alerts[id - 1]),
      conversations: [conversation(601, 1), { ...conversation(602, 2), unread_messages: 0 }],
    }),
  });
  await page.getByRole('button', { name: /^Sort/ }).click();
  await page.getByRole('radio', { name: kind }).click();
  await page.getByRole('button', { name: direction, exact: true }).click();
  await expect.poll(shown).toEqual(order);
});

test('a slow answer belongs to the folder that has asked for it', async () => {
  const answers: Record<string, (reply: unknown) => void> = {};
  const { list } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/message_center/folder/get': ({ type }) =>
      new Promise(resolve => {
        answers[String(type)] = resolve;
      }),
  });
  await expect.poll(shown).toEqual(['Alert 1']);
  await page.getByRole('button', { name: /Documents/ }).click();
  await page.getByRole('button', { name: /Orders/ }).click();
  expect(shown()).toEqual([]);
  const item = (id: number, more: object) => ({ task_id: id, person_name: 'BIRCHLEY, TOMAS', ...more });
  answers.ORDERS?.({ list: [item(1, { order_id: 7, subject: 'Order 7' })] });
  await expect.poll(shown).toEqual(['Order 7']);
  answers.DOCUMENTS?.({ list: [item(2, { document_detail: { event: 'Note 8' } })] });
  await list.whenReady();
  expect(shown()).toEqual(['Order 7']);
});

test('what a folder has brought shows, also when it was asked for again meanwhile and that fails', async () => {
  const answers: ((reply: Promise<unknown>) => void)[] = [];
  const { list } = await openInbox({ '/inbox/read': () => new Promise(resolve => answers.push(resolve)) });
  await expect.poll(() => answers.length).toBe(1);
  list._reloadInboxList();
  await expect.poll(() => answers.length).toBe(2);
  answers[0]?.(Promise.resolve({ ...noConversations, reminders: [alert(1)] }));
  await expect.poll(shown).toEqual(['Alert 1']);
  answers[1]?.(Promise.reject(new Error('No connection')));
  await expect.element(page.getByText('Failed to retrieve inbox list.')).toBeVisible();
  expect(shown()).toEqual(['Alert 1']);
});

test('who has a single folder sees no bar of folders', async () => {
  const { list } = await openInbox({ '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }) });
  const folders = page.getByRole('navigation', { name: 'Folders' });
  await expect.element(folders).toBeVisible();
  list.data.message_center_folders = ['notify'];
  await expect.element(folders).not.toBeInTheDocument();
});

test('where the bar of folders is too narrow for all, the chosen one stays in sight', async () => {
  const { inbox } = await openInbox({ '/inbox/read': () => ({ reminders: [], ...noConversations }) });
  const bar = page.getByRole('navigation', { name: 'Folders' });
  bar.element().setAttribute('style', 'width: 200px');
  await page.getByRole('button', { name: 'Referrals' }).click();
  await expect.element(page.getByRole('button', { name: 'Referrals' })).toHaveAttribute('aria-current');
  expect(bar.element().scrollLeft).toBeGreaterThan(0);
  inbox.inboxList.open('notify'); // as a notification does
  await expect.poll(() => bar.element().scrollLeft).toBe(0);
});

test('a folder that only this site has is asked for by its name, and opens', async () => {
  const subject = 'Order 7';
  await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [] }),
    '/message_center/folder/get': ({ type }) => ({
      list:
        type === 'REFERRALS' ? [{ task_id: 1, order_id: 7, subject, person_name: 'BIRCHLEY, TOMAS' }] : [],
    }),
  });
  await page.getByRole('button', { name: /Referrals/ }).click();
  await expect.poll(shown).toEqual([subject]);
});

test('what comes names its patient: the one on screen may be another', async () => {
  const regarding = [{ parent_entity_name: 'ENCOUNTER', display_name: 'BIRCHLEY, TOMAS' }];
  const { app } = await openInbox({
    '/inbox/read': () => ({ conversations: [{ ...conversation(601, 5), regarding }], reminders: [] }),
    '/conversation/read': () => ({ regarding: [{ ...regarding[0], display_name: 'ABERNALD, ROSALIND' }] }),
  });
  await expect.poll(shown).toEqual(['Message 601']);
  for (const [conversation_id, name] of [
    [601, 'BIRCHLEY, TOMAS'],
    [700, 'ABERNALD, ROSALIND'], // not in the list
  ] as const) {
    const message = { conversation_id, message_id: 9, sender_full_name: 'Reed, Jo', message: 'Give 5 mg' };
    const push = { notification_id: 1, notification_type: 'NewMessage', contains_phi: 0 } as const;
    app.mediator.broadcast('NewMessage', [{ ...push, ...message, notification_silent: false }, true]);
    await expect.element(page.getByRole('status').getByText(name)).toBeVisible();
  }
});

test('a message that is delivered and then tapped counts once, and what has been dealt with does not come back', async () => {
  const { app, list } = await openInbox({
    '/inbox/read': () => ({
      conversations: [conversation(601, 5)],
      reminders: range(1, 3).map(id => alert(id)),
    }),
  });
  await expect.poll(shown).toHaveLength(4);
  const message = {
    notification_id: 1,
    notification_type: 'NewMessage',
    contains_phi: 0,
    conversation_id: 601,
    message_id: 7001,
    sender_prsnl_id: 2001,
    sent_dt_tm: minutes(0),
    message: 'Message 9',
  } as const;
  for (const _time of ['delivered', 'tapped']) app.mediator.broadcast('NewMessage', [message, true]);
  await expect.poll(shown).toContain('Message 9');
  expect(list.items.find(item => 'conversation_id' in item)).toMatchObject({ unread_messages: 2 });

  app.mediator.broadcast('DismissedReminder', [2]);
  await expect.poll(shown).not.toContain('Alert 2');
  const pushed = { ...alert(0), reminder_id: 9, reminder_title: 'Alert 9' };
  app.mediator.broadcast('NewReminder', [{ ...message, notification_type: 'NewReminder', ...pushed }, true]);
  await expect.poll(shown).toEqual(['Alert 9', 'Alert 1', 'Alert 3', 'Message 9']);
});

test('an alert that shows only further down is muted with the others of its subscription', async () => {
  const subscribe = { subscribe_id: 5, type: 'AD_HOC' };
  const { list } = await openInbox({
    '/inbox/read': ({ last_reminder_id: last }) => ({
      reminders: last ? [] : [alert(1, { subscribe }), alert(60, { subscribe })],
      conversations: last ? [] : range(201, 50).map(id => conversation(id, id - 200)),
    }),
  });
  await expect.poll(shown).toContain('Alert 1');
  const row = list.rows.shown.find(it => it.title === 'Alert 1');
  Object.assign(row?.data ?? {}, { subscribe: readSubscription({ ...subscribe, mute_ind: 1 }) });
  await expect
    .poll(() => {
      document.querySelector('.k7r-dm-more-rows')?.scrollIntoView();
      return shown();
    })
    .toContain('Alert 60');
  expect(document.querySelector('#reminder-id-60')?.textContent).toContain('Muted');
});

test('who comes back to the inbox sees what has come to its folder meanwhile', async () => {
  const waiting = [{ order_id: 1, subject: 'Order 1' }];
  const { app } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [] }),
    '/message_center/folder/get': () => ({ list: waiting }),
  });
  await page.getByRole('button', { name: /Orders/ }).click();
  await expect.poll(shown).toEqual(['Order 1']);
  waiting.push({ order_id: 2, subject: 'Order 2' });
  const later = Date.now() + 2 * 60_000;
  vi.spyOn(Date, 'now').mockReturnValue(later);
  onTestFinished(() => void vi.restoreAllMocks());
  app.mediator.broadcast('OpenInbox');
  await expect.poll(shown).toEqual(['Order 1', 'Order 2']);

  app.openPage(markup`<div class="ui-page"><h1>Order 2</h1></div>`.toElement(), null, true);
  waiting.pop();
  vi.mocked(Date.now).mockReturnValue(later - 8 * 3_600_000); // a wrong clock is put right
  app.goBack();
  await expect.poll(shown).toEqual(['Order 1']);
});

test('an order that was opened stays so for who comes back, until they ask for the folder anew', async () => {
  const order = (id: number) => ({ order_id: id, subject: `Order ${id}`, task_status: 'PENDING' });
  const waiting = [order(1)];
  const { app, list } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [] }),
    '/message_center/folder/get': () => ({ list: waiting }),
  });
  const unread = () => [...document.querySelectorAll('.ui-unread .ui-what')].map(it => it.textContent.trim());
  await page.getByRole('button', { name: /Orders/ }).click();
  await expect.poll(unread).toEqual(['Order 1']);
  await page.getByText('Order 1').click();
  await expect.element(page.getByText('Ordering Provider:')).toBeVisible();
  waiting.push(order(2));
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 60_000);
  onTestFinished(() => void vi.restoreAllMocks());
  app.goBack();
  await expect.poll(unread).toEqual(['Order 2']);
  waiting.push(order(3));
  app.mediator.broadcast('RefreshInboxList'); // as by a reply, or by a result that was corrected
  await expect.poll(unread).toEqual(['Order 2', 'Order 3']);
  Object.assign(waiting[0] ?? {}, { task_status: 'ONHOLD' });
  app.mediator.broadcast('RefreshInboxList');
  await expect.poll(() => list.items.listed[0]).toMatchObject({ task_status: 'ONHOLD' });

  Object.assign(waiting[0] ?? {}, { task_status: 'PENDING' });
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.poll(unread).toEqual(['Order 1', 'Order 2', 'Order 3']);
});

test('a search finds an order that has come since its folder was opened, or says that the list is old', async () => {
  const waiting = [{ order_id: 1, subject: 'Order 1' }];
  const answers: (() => void)[] = [];
  const { app } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [] }),
    '/message_center/folder/get': async () => {
      await new Promise<void>(resolve => answers.push(resolve));
      if (waiting.length === 0) throw new Error('No connection');
      return { list: waiting };
    },
  });
  const answer = async () => {
    await expect.poll(() => answers).toHaveLength(1);
    answers.pop()?.();
  };
  const nothing = page.getByText('No items were found.');
  await page.getByRole('button', { name: /Orders/ }).click();
  await answer();
  await expect.poll(shown).toEqual(['Order 1']);
  waiting.push({ order_id: 2, subject: 'Order 2' });
  app.mediator.broadcast('SearchInInboxList', ['order 2']);
  await expect.poll(shown).toEqual([]);
  await expect.element(nothing).not.toBeInTheDocument();
  await answer();
  await expect.poll(shown).toEqual(['Order 2']);

  waiting.length = 0;
  app.mediator.broadcast('SearchInInboxList', ['order 3']);
  await answer();
  await expect.element(nothing).toBeVisible();
  await expect.element(page.getByText(/Failed to retrieve inbox list. It is as of/)).toBeVisible();
});

test('after a failure with nothing to show another try is offered; rows that are there stay, until the network is back', async () => {
  const waitAMinute = holdMinutes();
  let isOnline = false;
  const { app } = await openInbox({
    '/inbox/read': () => {
      if (!isOnline) throw new Error('error');
      return { ...noConversations, reminders: [alert(1)] };
    },
  });
  await expect.element(page.getByText('Failed to retrieve the inbox list.')).toBeVisible();
  isOnline = true;
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.poll(shown).toEqual(['Alert 1']);
  const note = page.getByText(/Failed to retrieve inbox list. It is as of \d\d:\d\d./);
  const comeOutOfThePocket = () => document.dispatchEvent(new Event('visibilitychange'));
  for (const heal of [comeOutOfThePocket, waitAMinute]) {
    isOnline = false;
    await page.getByRole('button', { name: 'Refresh' }).click();
    await expect.element(note).toBeVisible();
    expect(shown()).toEqual(['Alert 1']);
    expect(app.isLoading).toBe(false);
    isOnline = true;
    heal();
    await expect.element(note).not.toBeInTheDocument();
  }
});

test('an inbox that is being loaded again does not say that it has failed', async () => {
  let answer: ((failure: Error) => void) | undefined;
  const { app } = await openInbox({
    '/inbox/read': () => new Promise((_, fail) => (answer = fail)),
  });
  const failure = page.getByText('Failed to retrieve the inbox list.');
  const refresh = () => page.getByRole('button', { name: 'Refresh' }).click();
  for (const loadAgain of [refresh, () => app.mediator.broadcast('OpenInbox')]) {
    answer?.(new Error('error'));
    await expect.element(failure).toBeVisible();
    await loadAgain();
    await expect.element(failure).not.toBeInTheDocument();
  }
});

test('while the inbox tries again by itself, its failure is not read aloud once more', async () => {
  const waitAMinute = holdMinutes();
  let isOnline = false;
  const { asked } = await openInbox({
    '/inbox/read': () => {
      if (!isOnline) throw new Error('error');
      return { ...noConversations, reminders: [alert(1)] };
    },
  });
  const failure = page.getByText('Failed to retrieve the inbox list.');
  await expect.element(failure).toBeVisible();
  const told = failure.element();
  const afterMinute = () => {
    waitAMinute();
    return asked.filter(([resource]) => resource === '/inbox/read').length;
  };
  await expect.poll(afterMinute).toBe(3);
  expect(told.isConnected).toBe(true);
  isOnline = true;
  await expect.poll(() => afterMinute() && shown()).toEqual(['Alert 1']);
});

test('an alert that came while the inbox could not be loaded, and was answered elsewhere, is gone once it can', async () => {
  const waitAMinute = holdMinutes();
  let isOnline = false;
  const { app } = await openInbox({
    '/inbox/read': () => {
      if (!isOnline) throw new Error('error');
      return { ...noConversations, reminders: [alert(2)] };
    },
  });
  await expect.element(page.getByText('Failed to retrieve the inbox list.')).toBeVisible();
  push(app, alert(1));
  await expect.poll(shown).toEqual(['Alert 1']);
  isOnline = true;
  waitAMinute();
  await expect.poll(shown).toEqual(['Alert 2']);
});

test('on a busy ward a list that comes after a failure shows at once, also when the network goes again', async () => {
  const waitAMinute = holdMinutes();
  let isOnline = false;
  const { app } = await openInbox({
    '/inbox/read': () => {
      if (!isOnline) throw new Error('error');
      isOnline = false;
      push(app, alert(1)); // too late for this answer
      return { ...noConversations, reminders: [alert(3, { read_ind: 1 }), alert(4)] };
    },
  });
  await expect.element(page.getByText('Failed to retrieve the inbox list.')).toBeVisible();
  push(app, alert(3));
  push(app, alert(2));
  await expect.poll(shown).toEqual(['Alert 2', 'Alert 3']);
  isOnline = true;
  waitAMinute();
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 3', 'Alert 4']);
  await expect.poll(() => document.querySelectorAll('.ui-active .ui-unread').length).toBe(2);
});

test('who comes back to a folder that has failed sees that it is being loaded, also when it tries again by itself', async () => {
  const waitAMinute = holdMinutes();
  const asked: ((failure: Error) => void)[] = [];
  const { app } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/message_center/folder/get': () => new Promise((_, fail) => asked.push(fail)),
  });
  await expect.poll(shown).toEqual(['Alert 1']);
  await page.getByRole('button', { name: /Orders/ }).click();
  const failure = page.getByText('Failed to retrieve the inbox list.');
  for (const meanwhile of [() => {}, waitAMinute]) {
    await expect.poll(() => asked).toHaveLength(1);
    asked.pop()?.(new Error('error'));
    await expect.element(failure).toBeVisible();
    meanwhile();
    app.mediator.broadcast('OpenInbox');
    await expect.element(failure).not.toBeInTheDocument();
  }
});

test('a list that is older than today says of which day it is, and of what time', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 2, 4, 23, 50) });
  onTestFinished(() => void vi.useRealTimers());
  let isOnline = true;
  const { list } = await openInbox({
    '/inbox/read': () => {
      if (!isOnline) throw new Error('error');
      return { ...noConversations, reminders: [alert(1)] };
    },
  });
  await expect.poll(shown).toEqual(['Alert 1']);
  isOnline = false;
  vi.setSystemTime(new Date(2027, 2, 5, 0, 10));
  list._reloadInboxList();
  await expect.element(page.getByText('It is as of Mar 04 23:50.')).toBeVisible();
});

test('on a busy ward, where something comes before each answer, list and counts come all the same', async () => {
  const answers: (() => void)[] = [];
  const counts: ((reply: object) => void)[] = [];
  const { app } = await openInbox({
    '/inbox/count/get': () => new Promise<object>(resolve => counts.push(resolve)),
    '/inbox/read': async ({ last_reminder_id: last }) => {
      if (last) return { ...noConversations, reminders: [] };
      await new Promise<void>(resolve => answers.push(resolve));
      return { ...noConversations, reminders: [alert(1), alert(answers.length + 10)] };
    },
  });
  push(app, alert(11));
  await expect.poll(() => counts).toHaveLength(2);
  push(app, alert(12));
  await expect.poll(() => counts).toHaveLength(3);
  const badge = page.getByRole('button', { name: /Notify/ });
  for (const [index, all_unread, shows] of [
    [1, 2, 2],
    [0, 1, 2], // late
    [2, 3, 3],
  ] as const) {
    counts[index]?.({ all_unread });
    await expect.element(badge).toHaveTextContent(`${shows} unread`);
  }
  answers[0]?.();
  await expect.poll(shown).toEqual(['Alert 12', 'Alert 11', 'Alert 1']);
  await expect.poll(() => answers).toHaveLength(2); // the first answer may have lacked them
  answers[1]?.();
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 12']);
  expect(answers).toHaveLength(2);
});

test('until the unread items have been counted no folder shows a number, and who can not count them says so', async () => {
  const counts: object[] = [{ all_unread: null }];
  await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/inbox/count/get': () => counts.shift() ?? { all_unread: 3, folder: [{ type: 'ORDERS', total: 1 }] },
  });
  const folder = (name: string) => page.getByRole('button', { name });
  await expect.element(page.getByText('Failed to count the unread items.')).toBeVisible();
  await expect.element(folder('Notify')).toHaveTextContent(/^\s*Notify\s*$/);
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.element(folder('Notify')).toHaveTextContent('3 unread');
  await expect.element(folder('Orders')).toHaveTextContent('0 unread');
  await expect.element(folder('Documents')).toHaveTextContent(/^\s*Documents\s*$/);
  await expect.element(page.getByText('Failed to count')).not.toBeInTheDocument();
});

test('a hospital that says only that critical results are unread is not said to have none', async () => {
  await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/inbox/count/get': () => ({ all_unread: 3, important_ind: 1 }),
  });
  const notify = page.getByRole('button', { name: 'Notify' });
  await expect.element(notify).toHaveTextContent('3 unread, critical results');
  await page.getByRole('button', { name: 'Filter:' }).click();
  const filter = page.getByRole('dialog').getByRole('button', { name: 'Unread Critical Results' });
  await expect.element(filter).toHaveTextContent(/^\D+$/);
});

test.each([
  ['throws', () => JSON.parse('')],
  ['promises nothing', () => undefined],
])(
  'all hear of unread critical results, also where setting the number on the icon %s',
  async (_fault, setBadge) => {
    const { app } = await openInbox({
      '/inbox/read': () => ({ ...noConversations, reminders: [] }),
      '/inbox/count/get': () => ({ all_unread: 3, important_ind: 1, count: 3 }),
    });
    const told: unknown[] = [];
    app.mediator.add(
      'DMPatientList',
      { onNewUnreadItemsCount: (...counts) => void told.push(counts) },
      app.session,
    );
    Object.assign(app, { pushNotificationPluginListener: { pushPlugin: { setBadge } } });
    app.mediator.broadcast('RefreshInboxMessageCenter');
    await expect.poll(() => told).toContainEqual([3, 1]);
  },
);

test('an alert that is restored on a page of its own is listed again at once', async () => {
  const { app } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1), alert(2)] }),
  });
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 2']);
  for (const [dismissed_ind, expected] of [
    [1, ['Alert 2']],
    [0, ['Alert 1', 'Alert 2']],
  ] as const) {
    app.mediator.broadcast('ReminderChanged', [1, { dismissed_ind }]);
    await expect.poll(shown).toEqual(expected);
  }
});

test('when a corrected result comes, the one with the former value is told to be outdated', async () => {
  const reminders = [alert(2)];
  const { app } = await openInbox({ '/inbox/read': () => ({ ...noConversations, reminders }) });
  await expect.poll(shown).toEqual(['Alert 2']);
  const correction = alert(1, { is_modified_ind: 1 });
  reminders.splice(0, 1, correction, alert(2, { modified_ind: 1 }));
  push(app, correction);
  await expect.element(page.getByRole('listitem').nth(1)).toHaveTextContent(/Outdated/);
  await expect.element(page.getByRole('listitem').nth(0)).toHaveTextContent(/Corrected/);
});

test('a tapped notification leads to its alert, however far down it stands, or says that it is gone', async () => {
  let isOnline = false;
  const { list } = await openInbox({
    '/inbox/read': ({ last_reminder_id }) => {
      if (!isOnline) throw new Error('No connection');
      return { ...noConversations, reminders: alertsAfter(last_reminder_id, 120) };
    },
  });
  const tapped = page.getByRole('listitem').filter({ hasText: 'Alert 110' });
  list.openTapped({ notification_id: 610 });
  const tryAgain = page.getByRole('button', { name: 'Try Again' });
  await expect.element(tryAgain).toBeVisible();
  isOnline = true;
  await tryAgain.click();
  await expect.element(tapped).toBeInViewport();
  list.openTapped({ notification_id: 700 });
  await expect.element(page.getByText(/The alert was not found in your inbox/)).toBeVisible();
  expect(shown()[0]).toBe('Alert 1');
});

test('who searches for something else before a tapped alert has come is not told that it is gone', async () => {
  let isOnline = false;
  const { app, list } = await openInbox({
    '/inbox/read': ({ last_reminder_id }) => {
      if (!isOnline) throw new Error('No connection');
      return { ...noConversations, reminders: alertsAfter(last_reminder_id, 2) };
    },
  });
  list.openTapped({ notification_id: 501 });
  const tryAgain = page.getByRole('button', { name: 'Try Again' });
  await expect.element(tryAgain).toBeVisible();
  app.mediator.broadcast('SearchInInboxList', ['alert 2']);
  isOnline = true;
  await tryAgain.click();
  await expect.poll(shown).toEqual(['Alert 2']);
  expect(page.getByText(/not found in your inbox/).query()).toBeNull();
});

test('the banner of critical results leads to them from any folder; a search reads on until it finds something', async () => {
  const read = ({ filter_type, last_reminder_id }: Record<string, unknown>) => ({
    ...noConversations,
    reminders: filter_type ? [alert(999)] : alertsAfter(last_reminder_id, 155),
  });
  const { app } = await openInbox({
    '/inbox/read': read,
    '/message_center/folder/get': () => ({ list: [] }),
  });
  await expect.poll(() => shown().length).toBeGreaterThan(20);
  await page.getByRole('button', { name: 'Search' }).click();
  await page.getByRole('searchbox').fill('alert 153');
  await expect.poll(shown, { timeout: 5000 }).toEqual(['Alert 153']);

  await page.getByRole('button', { name: /Documents/ }).click();
  await expect.element(page.getByText('No items were found.')).toBeVisible();
  await expect.element(page.getByRole('searchbox')).not.toBeInTheDocument();
  app.mediator.broadcast('InboxCriticalBannerClicked', ['CRITICAL_RESULT_UNREAD']);
  await expect.poll(shown).toEqual(['Alert 999']);
  await page.getByRole('button', { name: /Rows are filtered/ }).click();
  await expect.poll(shown).toContain('Alert 1');
  expect(localStorage.getItem('selected_inbox_filter')).toBe(null);
  await page.getByRole('button', { name: /Show Unread Critical Results/ }).click();
  await expect.poll(shown).toEqual(['Alert 999']);
});

test('a change of folder ends a search that is still being typed; an end of the filter does not', async () => {
  const { app } = await openInbox({
    '/inbox/read': ({ filter_type, last_reminder_id }) => ({
      ...noConversations,
      reminders: alertsAfter(last_reminder_id, filter_type ? 10 : 12),
    }),
    '/message_center/folder/get': () => ({ list: [{ order_id: 1, subject: 'Order 1' }] }),
  });
  const search = page.getByRole('searchbox');
  app.mediator.broadcast('FilterInboxList', ['UNREAD']);
  await expect.poll(shown).toHaveLength(10);
  await page.getByRole('button', { name: 'Search' }).click();
  await search.fill('alert 1');
  await expect.poll(shown, { timeout: 5000 }).toEqual(['Alert 1', 'Alert 10']);
  await page.getByRole('button', { name: /Rows are filtered/ }).click();
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 10', 'Alert 11', 'Alert 12']);

  await search.fill('heparin');
  await page.getByRole('button', { name: /Orders/ }).click();
  await expect.element(search).not.toBeInTheDocument();
  await expect.poll(shown).toEqual(['Order 1']);
});

test('who only listens hears, once, how many are selected, found and that one was dismissed', async () => {
  const { app, list } = await openInbox({
    '/inbox/read': ({ last_reminder_id }) => ({
      ...noConversations,
      reminders: alertsAfter(last_reminder_id, 12),
    }),
    '/reminder/update': () => ({}),
  });
  await expect.poll(shown).toHaveLength(12);
  const said: string[] = [];
  const hear = new MutationObserver(changes => {
    for (const { target } of changes)
      if (target instanceof HTMLElement && target.matches('p.ui-unseen[role="status"]') && target.textContent)
        said.push(target.textContent);
  });
  hear.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => hear.disconnect());
  for (const box of [0, 1])
    await page
      .getByRole('checkbox', { name: /^Select BIRCHLEY/ })
      .nth(box)
      .click();
  await expect.poll(() => said).toContain('2 selected');
  list.uncheckAll();
  app.mediator.broadcast('SearchInInboxList', ['alert 1']);
  await expect.poll(() => said).toContain('4 items found');
  list.rows.shown[0]?.actions.end.find(({ label }) => label === 'Dismiss')?.act();
  await expect.poll(() => said).toContain('Dismissed');
  // What the test before has found may still have been on its way.
  expect(said.slice(said.indexOf('2 selected'))).toEqual(['2 selected', '4 items found', 'Dismissed']);
});

test('a tap on "DND" leads to where it is switched off', async () => {
  const { app } = await openInbox({ '/inbox/read': () => ({ ...noConversations, reminders: [] }) });
  app.mediator.broadcast('AvailabilityStatusChanged', ['DO_NOT_DISTURB']);
  await page.getByText('DND').click();
  await expect.element(page.getByLabelText("Don't Disturb")).toBeVisible();
});

test('over an empty list stands no banner; who has filtered all away reads so, and gets it back', async () => {
  const reminders: object[] = [];
  const { app } = await openInbox({
    '/inbox/read': ({ filter_type }) => ({
      ...noConversations,
      reminders: filter_type === 'FOLLOW_UP' ? [] : reminders,
    }),
    '/inbox/count/get': () => ({ all_unread: 1, important_ind: 1 }),
  });
  const banner = page.getByRole('button', { name: /Critical Results|Rows are filtered/ });
  const remove = page.getByRole('button', { name: 'Remove Filter' });
  for (const [filter, isOffered] of [
    ['', false],
    ['FOLLOW_UP', true],
  ] as const) {
    app.mediator.broadcast('FilterInboxList', [filter]);
    await expect.element(page.getByText('No items were found.')).toBeVisible();
    await expect.element(banner).not.toBeInTheDocument();
    expect(remove.query() !== null).toBe(isOffered);
  }
  reminders.push(alert(1));
  await remove.click();
  await expect.poll(shown).toEqual(['Alert 1']);
});

test('the way to the critical results comes and goes in sight, without moving a row', async () => {
  let important_ind = 0;
  const { list } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: range(1, 50).map(id => alert(id)) }),
    '/inbox/count/get': () => ({ all_unread: 5, important_ind }),
  });
  await expect.poll(() => shown().length).toBeGreaterThan(20);
  const banner = page.getByRole('button', { name: /Show Unread Critical Results/ });
  const tops = () => list.rows.shown.map(({ jqDom }) => jqDom.getBoundingClientRect().top);
  const before = tops();
  important_ind = 1;
  list.counters.refresh();
  await expect.element(banner).toBeInViewport({ ratio: 1 });
  const lowest = () => {
    const { bottom } = banner.element().getBoundingClientRect();
    return document.elementFromPoint(100, bottom - 5)?.closest('button');
  };
  await expect.poll(lowest).toBe(banner.element()); // not beneath the footer
  expect(tops()).toEqual(before);
  // As it comes: a tap that was meant for the row beneath reaches that.
  const { style } = banner.element() as HTMLElement;
  style.animation = 'none';
  expect(lowest()).toBe(banner.element());
  style.animation = '';
  expect(lowest()?.closest('li')).not.toBeNull();
  important_ind = 0;
  list.counters.refresh();
  await expect.element(banner).not.toBeInTheDocument();
  expect(tops()).toEqual(before);
});

test('the way to the critical results stands above the footer, however short the list is', async () => {
  await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/inbox/count/get': () => ({ all_unread: 1, important_ind: 1 }),
  });
  const banner = page.getByRole('button', { name: /Show Unread Critical Results/ });
  await expect.element(banner).toBeVisible();
  const bottom = () => Math.round(banner.element().getBoundingClientRect().bottom);
  const footer = document.querySelector('.ui-active .ui-footer')?.getBoundingClientRect();
  await expect.poll(bottom).toBe(Math.round(footer?.top ?? 0));
});

test('what has come while another folder shows opens by a tap on its toast, once', async () => {
  const { app } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1)] }),
    '/message_center/folder/get': () => ({ list: [] }),
  });
  await page.getByRole('button', { name: /Documents/ }).click();
  await expect.element(page.getByText('No items were found.')).toBeVisible();
  push(app, alert(9, { reminder_title: '<b>Alert</b> 9' }));
  await page.getByText('New Result: <b>Alert</b> 9').click();
  await expect.element(page.getByRole('dialog').getByText('<b>Alert</b> 9')).toBeVisible();
  closePopup();
  expect(shown()).toEqual([]);
  expect(page.getByRole('dialog').elements()).toEqual([]);
});

test('the alerts of a notification stand alone before the sign-in, and nothing opens without it', async () => {
  const { app, inbox } = await openInbox({
    '/inbox/read': () => ({ ...noConversations, reminders: [alert(1), alert(2)] }),
  });
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 2']);
  const signIns: (() => void)[] = [];
  const _checkAuthenticationMethodToUse = (_delay: boolean, done: () => void) => void signIns.push(done);
  const loginPage = { _checkAuthenticationMethodToUse };
  Object.assign(app, { loginPage, daxelInbox: inbox, jqInboxPage: inbox.jqDom });
  Object.assign(inbox.data, {
    reminder_data_to_display_in_notification_viewer: alert(2),
    reminder_id_to_display_in_notification_viewer: 2,
    is_inbox_opened_as_quick_notification_viewer: true,
  });
  await expect.poll(shown).toEqual(['Alert 2']);
  push(app, alert(9));
  expect(document.querySelector('.ui-toast')).toBeNull();
  for (const name of [/Alert 2/, 'Refresh', 'View All'])
    await page.getByRole('button', { name }).first().click();
  expect(signIns).toHaveLength(3);
  expect(shown()).toEqual(['Alert 2']);
  signIns.at(-1)?.();
  await expect.poll(shown).toEqual(['Alert 1', 'Alert 2']);
});

test('an order that a colleague changes loses its tick, the others keep theirs', async () => {
  const doses = ['2 mg', '5 mg'];
  const { inbox, list } = await openInbox({
    '/inbox/read': () => ({ reminders: [], ...noConversations }),
    '/message_center/folder/get': () => ({
      list: doses.map((detail_display, index) => ({
        order_id: index + 1,
        task_id: index + 1,
        subject: 'Morphine',
        order_detail: { detail_display },
      })),
    }),
  });
  list.open('orders');
  await expect.element(page.getByText('5 mg')).toBeVisible();
  list.checkAllInboxItems(true);
  doses[0] = '20 mg';
  list._reloadInboxList();
  await expect.element(page.getByText('20 mg')).toBeVisible();
  expect(list.data.checked_inbox_items.map(({ id }) => id)).toEqual([2]);
  const boxes = inbox.jqDom.querySelectorAll<HTMLInputElement>('.k7r-dm-inbox-box > input');
  expect([...boxes].map(({ checked }) => checked)).toEqual([false, true]);
});

test('an order that waits twice has two rows, and what is done with one leaves the other', async () => {
  const { app, list } = await openInbox({
    '/inbox/read': () => ({ reminders: [], ...noConversations }),
    '/message_center/folder/get': () => ({
      list: ['New order', 'Discontinue'].map((task_activity, index) => ({
        order_id: 1,
        order_notification_id: index + 1,
        task_activity,
        subject: 'Heparin',
      })),
    }),
  });
  list.open('orders');
  await expect.element(page.getByText('New order: Heparin')).toBeVisible();
  await page.getByRole('checkbox', { name: /Discontinue/ }).click();
  await page.getByRole('button', { name: 'Read', exact: true }).click();
  await expect
    .poll(() => list.rows.shown.map(({ _data }) => 'task_status' in _data && _data.task_status))
    .toEqual(['', 'opened']);
  app.mediator.broadcast('RejectedOrCosignedOrder', [1, 1]);
  await expect.element(page.getByText('New order: Heparin')).not.toBeInTheDocument();
  await expect.element(page.getByText('Discontinue: Heparin')).toBeVisible();
});

test('documents that are rejected while their results show take none of these away', async () => {
  const { app, list } = await openInbox({
    '/inbox/read': () => ({ reminders: [], ...noConversations }),
    '/message_center/folder/get': () => ({
      list: [{ task_id: 2, notification_uid: 'result', event_id: 5, order_id: 3, subject: 'Potassium' }],
    }),
  });
  list.open('orders');
  await expect.element(page.getByText('Potassium')).toBeVisible();
  const reject = (notification_uid: string) =>
    app.mediator.broadcast('RejectedDocumentsMessageCenterItemsInBatch', [
      [{ event_id: 5, notification_uid }],
    ]);
  reject('document');
  expect(list.items.listed).toHaveLength(1);
  reject('result');
  expect(list.items.listed).toHaveLength(0);
});
