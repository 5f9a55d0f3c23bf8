import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { Resource } from '../src/app/requests/Resources';
import { closePinQuestion, enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { atRest, openApp, swipe } from './support';

const shown = (page: Page) => page.locator('.ui-active');
const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name });
const inbox = (page: Page) => shown(page).getByRole('button', { name: 'Inbox', exact: true }).click();
const told = (page: Page) => page.getByRole('alert').filter({ hasText: 'The app was locked or closed' });

async function open() {
  const app = await openApp({ phone: 'android' });
  await signIn(app.page);
  return app;
}

async function signInAgain(page: Page): Promise<void> {
  await enterCredentials(page);
  await closePinQuestion(page);
}

async function lock(page: Page): Promise<void> {
  await page.evaluate(() => window.daxelMobile?.lock());
}

/** The app opens where it was left. */
async function expectNothingTold(page: Page, left: string | RegExp): Promise<void> {
  await shown(page).getByText(left).first().waitFor();
  await atRest(page);
  expect(await told(page).allTextContents()).toEqual([]);
}

/** The button that orders blood, on the page of the alert about it. */
async function openBloodAlert(page: Page) {
  await inbox(page);
  await shown(page)
    .locator('li', { hasText: '5.9 g/dL' })
    .getByRole('button', { name: /Hemoglobin/ })
    .first()
    .click();
  const order = button(page, 'Order blood');
  await order.waitFor();
  return order;
}

test('blood whose order was not answered is not ordered twice, neither after a lock nor after a restart', async () => {
  const { page, hospital } = await open();
  const order = await openBloodAlert(page);
  hospital.fail('/pt_data/order/add', { silent: true });
  await order.click();
  await expect.poll(() => hospital.received('/pt_data/order/add').length).toBe(1);
  await lock(page);
  await signInAgain(page);
  await told(page).getByText('may have been stored').waitFor();
  await told(page).getByText('Order: ').waitFor();
  await told(page).getByRole('button', { name: 'Close' }).click();
  await openBloodAlert(page);
  expect(await order.isDisabled()).toBe(true);

  await page.reload();
  await signInAgain(page);
  await openBloodAlert(page);
  expect(await order.isDisabled()).toBe(true);
  expect(await told(page).count()).toBe(0);
});

test.each([
  ['stored', {}, 'It has been stored'],
  ['refused', { refused: 'Closed' }, 'It is lost'],
])(
  'blood whose order was %s after the next sign-in is told so, to its user alone',
  async (_what, failure, words) => {
    const { page, hospital } = await open();
    const order = await openBloodAlert(page);
    const answer = hospital.fail('/pt_data/order/add', { silent: true, ...failure });
    await order.click();
    await expect.poll(() => hospital.received('/pt_data/order/add').length).toBe(1);
    await lock(page);
    await signInAgain(page);
    await told(page).getByText('may have been stored').waitFor();
    await lock(page);
    await enterCredentials(page, 'busy');
    await closePinQuestion(page);
    await page.getByRole('heading', { name: 'Patients' }).waitFor();
    answer();
    await atRest(page);
    expect(await page.getByRole('alert').count()).toBe(0);
    await lock(page);
    await signInAgain(page);
    await told(page).getByText(words).waitFor();
    await told(page)
      .getByText(/^Order: [A-Z]+, [A-Z]+$/)
      .waitFor();
    expect(await told(page).getByText('may have been stored').count()).toBe(0);
  },
);

async function typeTask(page: Page): Promise<void> {
  await button(page, /^Actions for/)
    .first()
    .click();
  await page.getByRole('dialog').getByRole('button', { name: 'Add Task' }).click();
  await page.getByLabel('Description:').fill('Ring the ward');
}

async function setUpSubscription(page: Page): Promise<void> {
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await button(page, 'Select a section').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Team', exact: true }).click();
  await button(page, 'New subscription').click();
  await button(page, 'Select a clinical event').click();
  await shown(page).getByLabel('Starts With:').fill('sod');
  await button(page, 'Show Results').click();
  await button(page, /^Sodium/).click();
  await button(page, 'Set the alert criteria').click();
  await shown(page).getByLabel('Less than', { exact: true }).check();
  await shown(page).getByLabel('Less than, value').fill('125');
  await button(page, 'Confirm').click();
  await button(page, 'Save Changes').waitFor();
}

async function sendPage(page: Page): Promise<void> {
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await button(page, 'Select a section').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Team', exact: true }).click();
  await button(page, 'Team Attending').click();
  await page.getByLabel('Message:').first().fill('Please come');
  await page.getByLabel('No callback required.').first().check();
  await button(page, 'Send').first().click();
}

test.each<[string, Resource | 'POST /relay' | undefined, RegExp, (page: Page) => Promise<void>]>([
  ['a task that was only typed', undefined, /It is lost: Task: ABERNALD, ROSALIND$/, typeTask],
  [
    'tasks that were only ticked',
    undefined,
    /It is lost: Completion of a task: ABERNALD, ROSALIND$/,
    async page => {
      await button(page, /^View/).click();
      await page.getByRole('button', { name: 'Night View' }).click();
      const tasks = shown(page)
        .getByRole('listitem')
        .filter({ hasText: 'ABERNALD' })
        .locator('[data-task-id]');
      await tasks.nth(0).check();
      await tasks.nth(1).check();
    },
  ],
  [
    'a subscription that was set up and not saved',
    undefined,
    /It is lost: Subscription: ABERNALD, ROSALIND$/,
    setUpSubscription,
  ],
  [
    'what should follow an acknowledgement',
    '/message_center/reminder/create',
    /It is lost: (Task|Reminder): ABERNALD, ROSALIND (Task|Reminder): ABERNALD, ROSALIND$/,
    async page => {
      await inbox(page);
      await shown(page)
        .getByRole('button', { name: /Potassium/ })
        .first()
        .click();
      await page.getByRole('dialog').getByRole('button', { name: 'Acknowledge' }).click();
      await shown(page).getByLabel('Add to Task List').check();
      await shown(page).getByLabel('Add Reminder to Message Center').check();
      await shown(page).getByLabel('Message Details:').fill('Repeat at 6 pm');
      await button(page, 'Confirm').click();
    },
  ],
  [
    'an endorsement',
    '/message_center/results_fyi/endorse',
    /It is lost: Endorsement of a result: ABERNALD, ROSALIND$/,
    async page => {
      await inbox(page);
      await button(page, /unread Results/).click();
      await shown(page)
        .getByText(/^Count: 4/)
        .first()
        .click();
      await shown(page).getByLabel('Select all').check();
      await button(page, 'Endorse').click();
      await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
    },
  ],
  ['a page that has gone out', 'POST /relay', /It has been stored: Page: ABERNALD, ROSALIND$/, sendPage],
  [
    'a page that could not be sent and still stood there',
    undefined,
    /It is lost: Page: ABERNALD, ROSALIND$/,
    async page => {
      await page.route('**/*provider/details/get*', route => route.abort());
      await sendPage(page);
      const failure = page.getByRole('alert').filter({ hasText: 'Message not sent.' });
      await failure.getByRole('button', { name: 'Close' }).click();
    },
  ],
])('who was locked out reads of %s, and whose it was', async (_what, resource, words, begin) => {
  const { page, hospital } = await open();
  for (const { roles } of hospital.data.rows) for (const role of roles) role.assign_parent_entity_id = 2001;
  const refused = resource === 'POST /relay' ? undefined : 'Closed';
  const answer = resource && hospital.fail(resource, { silent: true, refused });
  await begin(page);
  if (resource) await expect.poll(() => hospital.received(resource)).toHaveLength(1);
  await lock(page);
  answer?.();
  await signInAgain(page);
  await expect.poll(async () => (await told(page).innerText()).replace(/\s+/g, ' ').trim()).toMatch(words);
});

test('a subscription whose answer was lost is not told as lost after a lock', async () => {
  const { page, hospital } = await open();
  await setUpSubscription(page);
  for (const resource of ['/subscription/create', '/subscription/options/get'] as const)
    hospital.fail(resource, { cut: true });
  await button(page, 'Save Changes').click();
  await page.getByText('It may have been done all the same.').waitFor();
  await lock(page);
  await signInAgain(page);
  await told(page).getByText('may have been stored').waitFor();
  expect(await told(page).getByText('It is lost').count()).toBe(0);
});

test('settings that are stored after a lock are not told as lost', async () => {
  const { page, hospital } = await open();
  await inbox(page);
  await button(page, 'Settings').click();
  await shown(page).locator('summary', { hasText: 'Notify Settings' }).click();
  await shown(page).getByLabel('Dismissed items.').check();
  const last = { inbox_show_dismissed: 1 };
  const answer = hospital.fail('/user/prefs/update', { silent: true, when: last });
  await button(page, 'Save Settings').click();
  await expect.poll(() => hospital.received('/user/prefs/update').at(-1)).toMatchObject(last);
  await lock(page);
  answer();
  await signInAgain(page);
  await expectNothingTold(page, 'Inbox');
});

test('a refusal is told again after a restart until it has been read', async () => {
  const { page, hospital } = await open();
  const refused = page.getByRole('alert').filter({ hasText: 'Failed to add the order. Closed' });
  const order = async () => {
    const answer = hospital.fail('/pt_data/order/add', { silent: true, refused: 'Closed' });
    const sent = hospital.received('/pt_data/order/add').length;
    await (await openBloodAlert(page)).click();
    await expect.poll(() => hospital.received('/pt_data/order/add').length).toBe(sent + 1);
    await page.evaluate(() => window.daxelMobile?.goBack());
    answer();
    await refused.waitFor();
  };
  await order();
  await page.reload();
  await signInAgain(page);
  await told(page).getByText('It is lost').waitFor();
  await told(page).getByRole('button', { name: 'Close' }).click();

  await order();
  await refused.getByRole('button', { name: 'Close' }).click();
  await page.reload();
  await signInAgain(page);
  await expectNothingTold(page, /Hemoglobin/);
});

/** Writes a message to the thread about CALDERWICK, and sends it without a connection. */
async function failToSend({ page, hospital }: Awaited<ReturnType<typeof open>>, text: string) {
  await inbox(page);
  await button(page, /CALDERWICK/)
    .first()
    .click();
  const lift = hospital.fail('/message/create', { cut: true });
  await shown(page).getByRole('textbox', { name: 'Message' }).fill(text);
  await button(page, 'Send').click();
  await page.getByText('Failed to send message.').waitFor();
  lift();
}

test('a message that failed, was mended and sent is not told of after a lock', async () => {
  const app = await open();
  const { page } = app;
  await failToSend(app, 'Gave 5 mg');
  const field = shown(page).getByRole('textbox', { name: 'Message' });
  await field.fill('Gave 5 mg morphine');
  await button(page, 'Send').click();
  await expect.poll(() => field.inputValue()).toBe('');
  await lock(page);
  await signInAgain(page);
  await expectNothingTold(page, 'Gave 5 mg morphine');
});

test('a message that the hospital was asked for and does not have is lost, not perhaps sent', async () => {
  const app = await open();
  const { page } = app;
  await failToSend(app, 'Gave 5 mg');
  await page.reload();
  await signInAgain(page);
  await told(page).getByText('It is lost').waitFor();
  expect(await told(page).getByText('may have been stored').count()).toBe(0);
});

test('who was locked out during a sign-out of nine reads whose was refused or not sent', async () => {
  const { page, hospital } = await open();
  await swipe(page, page.getByRole('listitem').filter({ hasText: 'ABERNALD' }).first(), 'right');
  const boxes = page.getByRole('checkbox', { name: /^Select [A-Z]{3}/, disabled: false });
  for (const index of [0, 1, 2, 3, 4, 5, 6, 7, 8]) await boxes.nth(index).check();
  await button(page, 'Sign-out').click();
  await button(page, 'Primary Contact').click();
  await page.getByText('Recent Providers').waitFor();
  await atRest(page);
  const answer = hospital.fail('/pt_list/pt/update_provider', { silent: true });
  const garrowby = { person_id: 5107 };
  hospital.fail('/pt_list/pt/update_provider', { refused: 'Locked', when: garrowby });
  await button(page, 'No Provider').click();
  await expect.poll(() => hospital.received('/pt_list/pt/update_provider').length).toBe(6);
  await lock(page);
  answer();
  await signInAgain(page);
  await told(page).getByText('It is lost').waitFor();
  expect(await told(page).getByText('Sign-out: ').innerText()).toBe(
    'Sign-out: GARROWBY, LINNEA; BIRCHLEY, TOMAS; ABERNALD, ROSALIND',
  );
  expect(await told(page).getByText('may have been stored').count()).toBe(0);
});

test('what a popup tells was not done is told again after a lock, until it has been closed', async () => {
  const { page, hospital } = await open();
  hospital.fail('/message_center/order/cosign', { refused: 'Locked' });
  const popup = page.getByRole('dialog').filter({ hasText: 'Co-sign, 0 of 2 done' });
  const coSign = async () => {
    await inbox(page);
    await button(page, /Orders/).click();
    const rows = shown(page).locator('.k7r-dm-inbox-row');
    for (const index of [0, 1]) await rows.nth(index).getByRole('checkbox').check();
    await button(page, 'Co-sign').click();
    await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
    await popup.waitFor();
    await page.waitForTimeout(500); // who has seen it for a moment may not have read it
  };
  await coSign();
  await lock(page);
  await signInAgain(page);
  await told(page).getByText('Co-signing of an order: ABERNALD, ROSALIND; BIRCHLEY, TOMAS').waitFor();
  await told(page).getByRole('button', { name: 'Close' }).click();

  await coSign();
  await popup.getByRole('button', { name: 'Close' }).click();
  await atRest(page); // the journal hears a moment later that it has been closed
  await lock(page);
  await signInAgain(page);
  await expectNothingTold(page, 'Potassium chloride');
});

test('of a chart that was stored after the lock its user reads only when the screen may lack it; of a refused one always', async () => {
  const { page, hospital } = await open();
  const openSection = async () => {
    await button(page, 'Select a section').click();
    await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
    await shown(page).getByLabel('Code Word').waitFor();
  };
  const write = async (text: string) => {
    await openSection();
    await shown(page).getByLabel('Code Word').fill(text);
    const answer = hospital.fail('/pt_data/input/update', {
      silent: true,
      ...(text === 'Stork' && { refused: 'No' }),
    });
    const sent = hospital.received('/pt_data/input/update').length;
    await button(page, 'Save Changes').click();
    await expect.poll(() => hospital.received('/pt_data/input/update').length).toBe(sent + 1);
    await lock(page);
    return answer;
  };
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  (await write('Heron'))();
  await signInAgain(page);
  await openSection();
  expect(await shown(page).getByLabel('Code Word').inputValue()).toBe('Heron');
  expect(await told(page).count()).toBe(0);
  (await write('Stork'))();
  await signInAgain(page);
  await told(page).getByText('Chart: ABERNALD, ROSALIND').waitFor();
  await told(page).getByRole('button', { name: 'Close' }).click();

  const answer = await write('Egret');
  await signInAgain(page);
  await told(page).getByText('may have been stored').waitFor();
  answer();
  await told(page).getByText('It has been stored').waitFor();
});

test('an order that is being co-signed is not rejected, and its user reads what becomes of it', async () => {
  const { page, hospital } = await open();
  await inbox(page);
  await button(page, /Orders/).click();
  const box = shown(page).locator('.k7r-dm-inbox-row').first().getByRole('checkbox');
  await box.check();
  const dialog = page.getByRole('dialog');
  const answer = hospital.fail('/message_center/order/cosign', { silent: true });
  await button(page, 'Co-sign').click();
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => hospital.received('/message_center/order/cosign').length).toBe(1);
  await page.evaluate(() => window.daxelMobile?.hideLoad());
  await button(page, 'Reject').click();
  await dialog.getByLabel('Reason').selectOption('Other');
  await dialog.getByLabel('Comment').fill('Given already');
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await dialog.getByText('It is still being sent: Co-signing of an order').waitFor();
  await dialog.getByRole('button', { name: 'Close' }).click();
  answer();
  await page.getByText('Co-sign', { exact: true }).and(page.locator('.ui-toast *')).waitFor();
  expect(hospital.received('/message_center/order/refuse')).toEqual([]);
});

test('what has to be read is there again after a lock, for nobody else', async () => {
  const { page } = await open();
  const tell = () =>
    page.evaluate(() => window.daxelMobile?.showNotification('Not paged: ASHGROVE', { untilRead: true }));
  const message = page.getByText('Not paged');
  await tell();
  await lock(page);
  expect(await message.count()).toBe(0);
  await signInAgain(page);
  await message.waitFor();
  await lock(page);
  await enterCredentials(page, 'busy');
  await closePinQuestion(page);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  expect(await message.count()).toBe(0);
});

test('who signs in while a colleague works in another tab reads nothing of what they leave', async () => {
  const { page } = await openApp();
  await registerSite(page);
  await enterCredentials(page, 'nurse');
  await page.getByRole('dialog', { name: 'Security Settings' }).waitFor();
  const other = await page.context().newPage();
  await other.goto(page.url());
  await enterCredentials(other);
  await startPage(other);
  await typeTask(other);
  await other.close();
  await closePinQuestion(page);
  await expectNothingTold(page, 'Patients');
});
