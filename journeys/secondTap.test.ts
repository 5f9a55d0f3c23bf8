import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { allAnswered, atRest, openApp } from './support';

const active = (page: Page) => page.locator('.ui-active');
const part = (page: Page, title: string) =>
  active(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) });

async function tapQuickly(page: Page, name: string, pause: number): Promise<void> {
  const box = await active(page).getByRole('button', { name }).first().boundingBox();
  if (!box) throw new Error(`${name} is not on screen`);
  const finger = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  for (const timestamp of [0, 1, 2].map(tap => start + (tap * pause) / 1000)) {
    // The events say when they happened, however busy the machine is.
    const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
    await page.waitForTimeout(pause);
  }
  await allAnswered(page); // what is being saved can't be written in
  await atRest(page);
}

test.each([50, 120, 250])('taps %i ms apart hit nothing that has come in between', async pause => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).first().click();
  await active(page).getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  const codeWord = part(page, 'Code Word').getByRole('textbox');
  await atRest(page);
  for (const name of ['Save Changes', 'Discard']) {
    await codeWord.fill(`Heron ${name}`);
    await page.waitForTimeout(500);
    await tapQuickly(page, name, pause);
    expect(await active(page).locator('header').first().innerText(), name).toContain('GARROWBY');
  }
  const events = part(page, 'Events');
  const bins = () => events.getByRole('button', { name: /^Delete/ }).count();
  const before = await bins();
  for (const text of ['Fell', 'Fell', 'Fell']) {
    await events.getByPlaceholder('Add new event...').fill(text);
    await tapQuickly(page, 'Add event', pause);
    await page.waitForTimeout(400);
  }
  expect(await bins()).toBe(before + 3);
  await tapQuickly(page, 'Delete Fell', pause);
  expect(await bins()).toBe(before + 2);
});

test('a double click on "Discard" discards, and leads to nobody else', async () => {
  const { page } = await openApp();
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).first().click();
  await active(page).getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  const codeWord = part(page, 'Code Word').getByRole('textbox');
  await codeWord.fill('Heron');
  await page.waitForTimeout(400); // the button is there to be tapped
  await active(page).getByRole('button', { name: 'Discard' }).dblclick({ delay: 50 });
  await expect.poll(() => codeWord.inputValue()).not.toBe('Heron');
  expect(await active(page).locator('header').first().innerText()).toContain('GARROWBY');
});

test('who taps the next patient while an edit brings "Discard" there keeps the edit', async () => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).first().click();
  await active(page).getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  await part(page, 'Code Word').getByRole('textbox').waitFor();
  await atRest(page);
  const next = await active(page).getByRole('button', { name: 'Next patient' }).boundingBox();
  if (!next) throw new Error('The way to the next patient is not on screen');
  await part(page, 'Code Word').getByRole('textbox').pressSequentially('H');
  await page.touchscreen.tap(next.x + next.width / 2, next.y + next.height / 2);
  await page.waitForTimeout(600);
  expect(await part(page, 'Code Word').getByRole('textbox').inputValue()).toContain('H');
  expect(await active(page).getByRole('button', { name: 'Save Changes' }).isVisible()).toBe(true);
});
