import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { countsFor } from '../demo/hospital/inbox';
import { inboxOf } from '../demo/hospital/inboxes';
import type { PushPayload } from '../demo/phone/pushPresets';
import { openPhones } from './openPhones';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { type App, allAnswered, atRest, openApp } from './support';

/** Opens under the name of whom it is about. */
const conversation = /^CALDERWICK, IMOGEN/;
const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name, exact: true });
const badge = (page: Page) => page.evaluate(() => window.simulatedPhone?.kept?.badge);
const push = (page: Page, payload: PushPayload) =>
  page.evaluate(async payload => void (await window.simulatedPhone?.push(payload)), payload);
const pressBack = (page: Page) => page.evaluate(() => window.simulatedPhone?.pressBack());
/** Puts it on the phone's screen without telling the app, as for an app in the background. */
const leave = (page: Page, daxelPayload: PushPayload) =>
  page.evaluate(
    async daxelPayload =>
      window.simulatedPhone?.keep(({ tray }) => {
        tray.push({ additionalData: { daxelPayload, notificationUUID: crypto.randomUUID() } });
      }),
    daxelPayload,
  );
const tap = (page: Page) => page.evaluate(() => window.simulatedPhone?.tapNotification());

/** `demo` has been here before. */
const known = { k7r_dm_site_code: 'DEMO', k7r_dm_username: 'demo' };

const message: PushPayload = {
  notification_id: 12,
  notification_type: 'NewMessage',
  contains_phi: 0,
  conversation_id: 601,
};
const onServer: PushPayload = { notification_id: 13, notification_type: 'NewMessage', contains_phi: 1 };
const reminder: PushPayload = { notification_id: 15, notification_type: 'NewReminder', contains_phi: 1 };

declare global {
  interface Window {
    /** What the screens were told. */
    told: unknown[][];
  }
}

/** Notes what the screens are told from now on, in this session. */
function listen(page: Page): Promise<void> {
  return page.evaluate(() => {
    window.told = [];
    const note =
      (event: string) =>
      (...args: unknown[]) =>
        void window.told.push([event, ...args]);
    window.daxelMobile?.mediator.add('Test', {
      onNewReminder: note('NewReminder'),
      onNewMessage: note('NewMessage'),
      onNewConversation: note('NewConversation'),
      onMessageSeen: note('MessageSeen'),
      onReminderMuted: note('ReminderMuted'),
      onRequestToRemovePatients: note('RequestToRemovePatients'),
      onUserJoinTeam: note('UserJoinTeam'),
    });
  });
}
const told = (page: Page) => page.evaluate(() => window.told);

async function openSignedIn(options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp({ phone: 'android', ...options });
  await signIn(app.page);
  await listen(app.page);
  return app;
}

test('each kind is told to the screens, patient data read from the server first, and the badge follows', async () => {
  const { page, hospital } = await openSignedIn();
  const types = ['NewReminder', 'NewMessage', 'NewConversation', 'MessageSeen', 'ReminderMuted'];
  for (const [index, notification_type] of types.entries()) {
    await push(page, { notification_id: index + 1, notification_type, contains_phi: 0, message: 'Hello' });
  }
  const whole = types.map((notification_type, index) => [
    notification_type,
    { notification_id: index + 1, notification_type, contains_phi: 0, message: 'Hello' },
    true,
  ]);
  expect(await told(page)).toEqual(whole);
  expect(hospital.received('/notification/read')).toEqual([]);
  await expect.poll(() => badge(page)).toBe(countsFor(hospital, 1001).count);

  hospital.data.notifications.set(
    15,
    JSON.parse(`{
      "reminder_title": "Potassium 6.1", "notification_id": 99, "notification_type": "UserJoinTeam",
      "regarding": { "person_id": 5001, "__proto__": { "isChanged": true } },
      "constructor": { "prototype": { "isChanged": true } }
    }`),
  );
  await push(page, { ...reminder, regarding: { unit: '4 West' } });
  await expect.poll(async () => (await told(page)).length).toBe(6);
  expect((await told(page)).at(-1)).toEqual([
    'NewReminder',
    { ...reminder, reminder_title: 'Potassium 6.1', regarding: { unit: '4 West', person_id: 5001 } },
    true,
  ]);
  expect(await page.evaluate(() => 'isChanged' in {})).toBe(false);
  expect(await heading(page, 'Patients').isVisible()).toBe(true);
});

test('what the hospital sends to a colleague reaches the phone on which they have signed in', async () => {
  const { page, hospital, nurse: other } = await openPhones();
  await listen(page);
  await listen(other);
  await expect.poll(() => [...hospital.data.phones.values()]).toEqual([1001, 1002]);
  hospital.push('NewMessage', { conversation_id: 601, message: 'Hello' }, [1002]);
  await expect
    .poll(() => told(other))
    .toMatchObject([['NewMessage', { conversation_id: 601, message: 'Hello' }, true]]);
  hospital.push('NewMessage', { message: 'To all' });
  await expect.poll(() => told(page)).toMatchObject([['NewMessage', { message: 'To all' }, true]]);
});

test("who signs in on a colleague's phone sees nothing of what is for them, though its registration fails at first", async () => {
  const { page, hospital } = await openSignedIn();
  await expect.poll(() => [...hospital.data.phones.values()]).toEqual([1001]);
  const words = { conversation_id: 601, message: 'Hello', notification_silent: false };
  const lift = hospital.fail('POST /device', { status: 503 });
  await page.evaluate(() => window.daxelMobile?.lock());
  await enterCredentials(page); // who only comes back is still the one
  await closePinQuestion(page);
  await heading(page, 'Patients').waitFor();
  await listen(page);
  hospital.push('NewMessage', words, [1001]);
  await expect.poll(() => told(page)).toMatchObject([['NewMessage', words, true]]);

  await page.evaluate(() => window.daxelMobile?.lock());
  await enterCredentials(page, 'nurse');
  await closePinQuestion(page);
  await heading(page, 'Patients').waitFor();
  await listen(page);
  const reads = hospital.received('/inbox/read').length;
  hospital.push('NewMessage', words, [1001]);
  await expect.poll(() => hospital.received('/inbox/read').length).toBeGreaterThan(reads);
  expect(await told(page)).toEqual([]);

  lift();
  await page.evaluate(() => {
    window.simulatedPhone?.pause();
    window.simulatedPhone?.resume();
  });
  await expect.poll(() => [...hospital.data.phones.values()]).toEqual([1002]);
  await allAnswered(page); // the phone knows that it is registered
  hospital.push('NewMessage', words, [1002]);
  await expect.poll(() => told(page)).toMatchObject([['NewMessage', words, true]]);
});

test('what can not be read at once stands in list and thread all the same, and is announced as soon as it can', async () => {
  const { page, hospital } = await openSignedIn();
  await page.clock.install();
  await leave(page, message);
  await tap(page);
  await heading(page, conversation).waitFor();
  const lift = hospital.fail('/notification/read', { status: 503 });
  const reads = () => [
    hospital.received('/inbox/read').length,
    hospital.received('/conversation/read').length,
  ];
  const before = reads();
  await push(page, reminder);
  await expect.poll(() => reads().every((count, index) => count > (before[index] ?? 0))).toBe(true);
  lift();
  await page.clock.runFor(11_000);
  await expect
    .poll(async () => (await told(page)).map(([event]) => event))
    .toEqual(['NewMessage', 'NewReminder']);
});

test('a notification that names an event of the app itself raises nothing', async () => {
  const { page } = await openSignedIn();
  for (const [index, notification_type] of [
    'RequestToRemovePatients',
    'UserJoinTeam',
    'toString',
  ].entries()) {
    await push(page, { notification_id: index, notification_type, contains_phi: 0 });
  }
  await push(page, message);
  expect((await told(page)).map(([event]) => event)).toEqual(['NewMessage']);
});

test.each([
  ['a message', message, conversation],
  ['a message without its conversation', { ...message, conversation_id: undefined }, 'Inbox'],
  ['a message whose content is on the server', onServer, conversation],
  ['a reminder', reminder, 'Inbox'],
  ['a kind without a page', { ...message, notification_type: 'ReminderMuted' }, 'Inbox'],
  ['an unknown kind', { ...message, notification_type: 'UserLogIn' }, 'Inbox'],
] as const)('a tap on %s opens its page, delivered before or not', async (_kind, payload, expected) => {
  const { page } = await openSignedIn();
  for (const _delivery of ['first', 'second']) {
    await leave(page, payload);
    await tap(page);
    await heading(page, expected).waitFor();
    await pressBack(page);
    await heading(page, expected).waitFor({ state: 'hidden' });
  }
  expect((await told(page)).length).toBe(payload.notification_type === 'UserLogIn' ? 0 : 1);
});

test('a tap opens its page also while the second factor is looked after', async () => {
  const { page } = await openSignedIn();
  await page.evaluate(() => window.daxelMobile?.showMFAenrollmentPage(false, true));
  await page.getByRole('heading', { name: 'MFA Enrollment' }).waitFor();
  await leave(page, message);
  await tap(page);
  await heading(page, conversation).waitFor();
});

test('what the server fails to hand out can be read at the next tap, and each tap opens the inbox', async () => {
  const { page, hospital } = await openSignedIn();
  const lift = hospital.fail('/notification/read', { refused: 'No such luck' });
  for (const tells of [0, 1]) {
    await leave(page, reminder);
    await tap(page);
    await heading(page, 'Inbox').waitFor();
    expect((await told(page)).length).toBe(tells);
    await pressBack(page);
    await heading(page, 'Patients').waitFor();
    lift();
  }
});

test('the summary of several notifications opens the inbox', async () => {
  const { page } = await openSignedIn();
  await push(page, message);
  await push(page, reminder);
  await page.evaluate(() => window.simulatedPhone?.tapSummary());
  await heading(page, 'Inbox').waitFor();
});

test('a locked app shows and opens nothing until the unlock; then the tapped page is there', async () => {
  const { page, hospital } = await openSignedIn();
  await page.evaluate(async () => {
    await window.DAXELShell?.secrets.set('k7r_dm_pin_demo', '1234');
  });
  await page.reload();
  const pin = page.getByLabel('four digit PIN');
  await pin.pressSequentially('1234');
  await heading(page, 'Patients').waitFor();
  await page.evaluate(() => window.daxelMobile?.lock());
  await pin.waitFor();
  await listen(page);

  for (const alert of inboxOf(hospital.data, 1001).reminders.slice(3)) alert.read_ind = 1;
  await push(page, reminder);
  await expect.poll(() => badge(page)).toBe(countsFor(hospital, 1001).count);
  await leave(page, message);
  await tap(page);
  expect(await told(page)).toEqual([]);
  expect(hospital.received('/notification/read')).toEqual([]);
  expect(await pin.isVisible()).toBe(true);
  await page.reload(); // a phone closes apps that nobody looks at
  await pin.pressSequentially('1234');
  await heading(page, conversation).waitFor();
  await pressBack(page);
  await heading(page, 'Inbox').waitFor();
});

/** A notification has come, and then the phone lay in a pocket for longer than a session may idle. */
async function openPutAway(payload: Parameters<typeof leave>[1]): Promise<Page> {
  const { page } = await openSignedIn();
  await page.clock.install();
  await page.evaluate(() => window.daxelMobile?.lock()); // the idle time counts by the clock from here
  await enterCredentials(page);
  await closePinQuestion(page);
  await heading(page, 'Patients').waitFor();
  await leave(page, payload);
  await page.evaluate(() => window.simulatedPhone?.pause());
  await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 20 * 60_000);
  return page;
}

test('a tap that wakes the app after a long time opens its page after the unlock', async () => {
  const page = await openPutAway(message);
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate(() => {
      window.simulatedPhone?.resume();
      void window.simulatedPhone?.tapNotification();
    }),
  ]);
  await enterCredentials(page);
  await closePinQuestion(page);
  await heading(page, conversation).waitFor();
});

test.each([
  ['its return ends the session', (page: Page) => page.evaluate(() => window.simulatedPhone?.resume())],
  ['the session ends before its return is told', (page: Page) => page.clock.fastForward(46_000)],
])('an alert tapped in the background is looked for after the unlock, when %s', async (_when, wake) => {
  const page = await openPutAway(reminder);
  await tap(page);
  await Promise.all([page.waitForEvent('load'), wake(page)]);
  await enterCredentials(page);
  await closePinQuestion(page);
  await heading(page, 'Inbox').waitFor();
  const data = await page.evaluate(() => window.daxelMobile?.daxelInbox?.data);
  expect(data?.is_inbox_opened_by_pressed_notification).toBe(true);
});

test('who has to authenticate again in the middle of a session sees what has come only afterwards', async () => {
  const { page } = await openSignedIn();
  await page.evaluate(() => {
    localStorage.removeItem('k7r_dm_last_cerner_login');
    window.daxelMobile?.loginPage?._checkAuthenticationMethodToUse(false, () => {});
  });
  await page.getByLabel('Password:').waitFor();
  await page.clock.install();
  await leave(page, message);
  await tap(page);
  await page.clock.runFor(2000);
  expect(await told(page)).toEqual([]);
  expect(await page.getByLabel('Password:').isVisible()).toBe(true);
  await enterCredentials(page);
  await heading(page, conversation).waitFor();
  expect((await told(page)).length).toBe(1);
});

test.each([
  ['the user whom it reached', 'demo', conversation],
  ['nobody else', 'nurse', 'Patients'],
])('the tap that starts the app opens its page for %s', async (_who, username, expected) => {
  const { page } = await openApp({ phone: 'android', stored: known });
  await page.getByLabel('Password:').waitFor();
  await page.addInitScript(() => {
    // The tap is told before the phone has handed out what the app needs to open.
    let shell: Window['DAXELShell'];
    Object.defineProperty(window, 'DAXELShell', {
      get: () => shell,
      set(value: typeof shell) {
        shell = value;
        if (shell) shell.secrets.readAll = () => new Promise(read => setTimeout(read, 500, {}));
      },
    });
  });
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate(payload => void window.simulatedPhone?.launchFromNotification(payload), message),
  ]);
  await expect.poll(() => new URL(page.url()).hash).toBe('#conversation/601');
  await enterCredentials(page, username);
  await closePinQuestion(page);
  await heading(page, expected).waitFor();
});

test('the last tap decides what opens, whichever content comes first', async () => {
  const { page, hospital } = await openSignedIn();
  const answer = hospital.fail('/notification/read', { silent: true });
  for (const payload of [reminder, message]) {
    await leave(page, payload);
    await tap(page);
  }
  await heading(page, conversation).waitFor();
  answer();
  await expect
    .poll(async () => (await told(page)).map(([event]) => event))
    .toEqual(['NewMessage', 'NewReminder']);
  expect(new URL(page.url()).hash).toBe('#conversation/601');
});

/** Up to the inbox, after the sign-in. */
async function tapWhileLocked(payload: PushPayload): Promise<Page> {
  const { page } = await openSignedIn();
  await page.evaluate(() => window.daxelMobile?.lock());
  await page.getByLabel('Password:').waitFor();
  await leave(page, payload);
  await tap(page);
  await enterCredentials(page);
  await closePinQuestion(page);
  await heading(page, 'Inbox').waitFor();
  return page;
}

test('an alert tapped while the app is locked leads to the alerts in the inbox', async () => {
  const page = await tapWhileLocked(reminder);
  const data = await page.evaluate(() => window.daxelMobile?.daxelInbox?.data);
  expect(data?.is_inbox_opened_by_pressed_notification).toBe(true);
});

test('a message tapped while the app is locked is not looked for among the alerts', async () => {
  const page = await tapWhileLocked(onServer);
  await page.locator('.ui-active li').first().waitFor();
  await atRest(page);
  expect(await page.getByText('not found in your inbox').count()).toBe(0);
});

test('a tap outlasts a restart while its content is being read', async () => {
  const { page, hospital } = await openSignedIn();
  hospital.fail('/notification/read', { silent: true });
  await leave(page, reminder);
  await tap(page);
  await page.getByRole('dialog', { name: 'Loading' }).waitFor();
  await page.reload();
  await enterCredentials(page);
  await closePinQuestion(page);
  await heading(page, 'Inbox').waitFor();
});

test('the log of a notification holds its type and ids, not what it says', async () => {
  const { page, hospital } = await openSignedIn();
  const lines: string[] = [];
  page.on('console', line => lines.push(line.text()));
  await push(page, { ...message, message: 'CALDERWICK is unwell' });
  hospital.fail('/notification/read', { body: 'x', status: 500 });
  await push(page, { ...reminder, reminder_title: 'CALDERWICK' });
  await expect.poll(() => lines.join('\n')).toMatch(/NewMessage 12.*NewReminder 15.*_read/s);
  expect(lines.join('\n')).not.toContain('CALDERWICK');
});

test.each([
  { feature: 'MESSAGING', often: 'once', asked: [true, false] },
  { feature: 'REMINDERS', often: 'never', asked: [false, false] },
])('for $feature the app asks $often to break through Do Not Disturb', async ({ feature, asked }) => {
  const { page, hospital } = await openApp({ phone: 'android', stored: known });
  hospital.site.features = [feature];
  await page.reload();
  for (const isAsked of asked) {
    await page.evaluate(() => {
      const shell = window.DAXELShell;
      if (!shell) return;
      const { startPush } = shell;
      shell.startPush = (options, handlers) => {
        window.told = [[options.android.requestDoNotDisturbAccess]];
        return startPush(options, handlers);
      };
    });
    await enterCredentials(page);
    await closePinQuestion(page);
    expect(await told(page)).toEqual([[isAsked]]);
    await page.reload();
    await page.getByLabel('Password:').waitFor();
  }
});

test.each([
  ['14.4', false],
  ['14.5', true],
])('iOS %s asks its user about tracking: %s', async (version, isAsked) => {
  const { page } = await openApp({ phone: 'ios' });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  await page.evaluate(async version => {
    await window.simulatedPhone?.keep(kept => Object.assign(kept, { version, isTrackingDecided: false }));
  }, version);
  await page.reload();
  await page.getByRole('button', { name: 'Next' }).waitFor();
  const question = page.getByRole('button', { name: 'Ask app not to track' });
  expect(await question.isVisible()).toBe(isAsked);
  if (!isAsked) return;
  await question.click();
  await page.evaluate(() => window.simulatedPhone?.keep(() => {})); // until the answer is stored
  await page.reload();
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect(await question.isVisible()).toBe(false);
});
