import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { openApp } from './support';

const onItsSide = { width: 844, height: 390 };
const withKeyboard = { width: 844, height: 150 };

/** How much of its height nothing covers, in pixels. */
const seenOf = (element: Locator) =>
  element.evaluate(it => {
    const { left, top, bottom } = it.getBoundingClientRect();
    let seen = 0;
    for (let y = Math.max(0, top); y < Math.min(innerHeight, bottom); y++)
      if (it.contains(document.elementFromPoint(left + 12, y))) seen++;
    return seen;
  });

test('on its side with the keyboard open a phone shows what is searched for, and the line that is written', async () => {
  const { page } = await openApp({ viewport: onItsSide });
  await signIn(page);
  const shown = page.locator('.ui-active');
  const name = shown.locator('.k7r-dm-patient-name', { hasText: 'BIRCHLEY' }).first();
  await shown.getByRole('button', { name: 'Search' }).click();
  await page.setViewportSize(withKeyboard);
  await page.keyboard.type('birch');
  await page
    .getByRole('status')
    .getByText(/^2 of \d+ patients$/)
    .waitFor();
  await expect.poll(() => seenOf(name)).toBeGreaterThan(16);

  await page.setViewportSize(onItsSide);
  await name.click();
  await shown.getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  const event = shown.getByPlaceholder('Add new event...');
  await event.click();
  await page.keyboard.type('Fell');
  await shown.getByRole('button', { name: 'Save Changes' }).waitFor();
  await page.setViewportSize(withKeyboard);
  await page.keyboard.type(' at 3');
  await expect.poll(() => seenOf(event)).toBeGreaterThan(28);
});
