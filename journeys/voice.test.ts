import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

const voice = (page: Page) => page.locator('.ui-active').getByRole('button', { name: 'Voice' });
const told = (page: Page, text: string) => page.locator('.ui-toast').getByText(text).waitFor();
const isListening = (page: Page) =>
  page.evaluate(() => window.simulatedPhone?.microphone.isCapturing() ?? false);

async function openChart({ mayRecord = true } = {}) {
  const app = await openApp({ phone: 'android' });
  const { page, voice: server } = app;
  server.answers = false;
  await signIn(page);
  if (mayRecord) await page.evaluate(() => window.simulatedPhone?.set({ permissions: ['RECORD_AUDIO'] }));
  await page.locator('.k7r-dm-patient-name', { hasText: 'BIRCHLEY' }).first().click();
  /** Starts to speak; the newest exchange with the server. */
  const speak = async () => {
    const before = server.exchanges.length;
    await voice(page).click();
    await expect.poll(() => server.exchanges.at(before)?.patients.length).toBeGreaterThan(0);
    const exchange = server.exchanges[before];
    if (!exchange) throw new Error('No exchange');
    return exchange;
  };
  return { ...app, speak };
}

const command = (name: string, person: number | string, encounter: number | string) =>
  JSON.stringify({ command: name, personID: person, encounterID: encounter, taskText: 'Check the wound' });

test('a spoken command opens the chart of a patient, or a new task', async () => {
  const { page, speak } = await openChart();
  const first = await speak();
  expect(first.patients[0]).toMatchObject({ patient_name: 'rosalind', patient_last_name: 'abernald' });
  await expect.poll(() => first.buffers).toBeGreaterThan(0);
  await checkPage(page, 'voice-recording');
  await voice(page).click();
  await expect.poll(() => first.isStopped).toBe(true);
  expect(await isListening(page)).toBe(false);
  first.say(command('OPEN_CHART', '0', '0'));
  await told(page, 'Patient was not recognized. Sorry, can you please repeat that?');

  const second = await speak();
  second.say('SUBMITTING_AUDIO');
  await expect.poll(() => isListening(page)).toBe(false);
  second.say(command('OPEN_CHART', '5117', '6117')); // of a closed team
  await told(page, 'You are not a member of the team: Surgery - Trauma');
  expect(second.isStopped).toBe(false);

  const third = await speak();
  third.say(command('OPEN_CHART', '5103', 6103));
  await page.locator('.ui-active').getByText('CALDERWICK, IMOGEN', { exact: true }).waitFor();
  expect(third.isClosed).toBe(true);

  (await speak()).say(command('ADD_TASK', 5103, 6103));
  await page.getByRole('heading', { name: 'Create a New Task' }).waitFor();
});

test('a late answer is carried out, and is no longer told as failed; what else is told stays', async () => {
  const { page, speak } = await openChart();
  await page.clock.install();
  const speakInVain = async () => {
    const exchange = await speak();
    await voice(page).click();
    await expect.poll(() => exchange.isStopped).toBe(true);
    await page.clock.fastForward(5000);
    await told(page, 'Sorry, something went wrong while processing your command.');
    return exchange;
  };
  const addTask = command('ADD_TASK', 5103, 6103);
  const heading = page.getByRole('heading', { name: 'Create a New Task' });
  (await speakInVain()).say(addTask);
  await heading.waitFor();
  await page.getByText('Sorry, something went wrong').waitFor({ state: 'hidden', timeout: 3000 }); // it would stay longer

  await page.locator('.ui-active').getByRole('button', { name: 'Back' }).click();
  const exchange = await speakInVain();
  await page.evaluate(() =>
    window.daxelMobile?.showNotification('Your changes are not saved.', { timeout: 60_000 }),
  );
  exchange.say(addTask);
  await heading.waitFor();
  expect(await page.getByText('Your changes are not saved.').isVisible()).toBe(true);
});

test('a chart that was asked for does not take the place of one to which the user has turned since', async () => {
  const { page, speak } = await openChart();
  const exchange = await speak();
  const chart = page.locator('.ui-active');
  await chart.getByRole('button', { name: /^Previous patient/ }).click();
  const heading = chart.getByRole('heading', { name: 'Handoff: ABERNALD, ROSALIND' });
  await heading.waitFor();
  exchange.say(command('OPEN_CHART', 5103, 6103));
  await expect.poll(() => exchange.isClosed).toBe(true);
  expect(await heading.isVisible()).toBe(true);
});

test('without the permission the exchange goes on; a touch elsewhere ends it', async () => {
  const { page, speak } = await openChart({ mayRecord: false });
  const exchange = await speak();
  await page.locator('simulated-phone').getByRole('button', { name: 'Deny' }).click();
  expect(await isListening(page)).toBe(false);
  await page.locator('.ui-active').getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog', { name: 'Sections' }).waitFor();
  await expect.poll(() => exchange.isStopped).toBe(true);
  exchange.say('<b>Sorry?</b>');
  await told(page, '<b>Sorry?</b>');
});

test('the first command is heard though the question for the microphone pauses the app', async () => {
  const { page, speak } = await openChart({ mayRecord: false });
  const exchange = await speak();
  await page.locator('simulated-phone').getByRole('button', { name: 'Allow' }).waitFor();
  await page.evaluate(() => window.simulatedPhone?.pause());
  await page.locator('simulated-phone').getByRole('button', { name: 'Allow' }).click();
  await page.evaluate(() => window.simulatedPhone?.resume());
  await expect.poll(() => exchange.buffers).toBeGreaterThan(0);
  await page.evaluate(() => window.simulatedPhone?.pause());
  await expect.poll(() => isListening(page)).toBe(false);
});

test.for(['the connection is lost', 'the user leaves the page'])(
  'the microphone is off when %s',
  async reason => {
    const { page, speak } = await openChart();
    const exchange = await speak();
    await expect.poll(() => isListening(page)).toBe(true);
    if (reason === 'the connection is lost') {
      exchange.cut();
      await told(page, 'Sorry, something went wrong while processing your command.');
    } else await page.evaluate(() => window.simulatedPhone?.pressBack());
    await expect.poll(() => isListening(page)).toBe(false);
    await expect.poll(() => exchange.isClosed).toBe(true);
  },
);

test('the microphone is off when the back key leads from a page that stays', async () => {
  const { page, speak } = await openChart();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await page
    .locator('.ui-active')
    .getByRole('button', { name: /^Inbox/ })
    .click();
  await page.locator('.ui-active[location_hash="inbox"]').waitFor();
  const exchange = await speak();
  await expect.poll(() => isListening(page)).toBe(true);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await expect.poll(() => exchange.isStopped).toBe(true);
  expect(await isListening(page)).toBe(false);
});
