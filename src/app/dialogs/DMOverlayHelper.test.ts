import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { markup, pages } from '../../ui';
import { DAXELMobile } from '../DAXELMobile';
import { DMOverlayHelper } from './DMOverlayHelper';

let app: DAXELMobile;

beforeEach(() => {
  app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  pages.show(markup`<div class="ui-page"><h1>Handoff</h1><main></main></div>`.toElement());
});
afterEach(() => {
  app.endSession();
  localStorage.clear();
});

const scrolling = () => getComputedStyle(document.documentElement).overflowY;

test.each([
  { ticks: 0, stored: null },
  { ticks: 1, stored: 'false' },
  { ticks: 2, stored: null },
])('ticked $ticks times, the help leaves $stored behind', async ({ ticks, stored }) => {
  const overlay = new DMOverlayHelper(app, {});
  document.querySelector('main')?.append(overlay.render());
  await expect.element(page.getByRole('dialog', { name: 'Navigating the QuickView' })).toBeVisible();
  for (let count = 0; count < ticks; count++)
    await page.getByLabelText("Don't show this message again").click();
  expect(scrolling()).toBe('hidden');
  await page.getByRole('button', { name: 'OK' }).click();
  expect(overlay.data.show_overlay).toBe(false);
  expect(localStorage.getItem('show_overlay')).toBe(stored);
  overlay.destroy();
  expect(scrolling()).not.toBe('hidden');
});

test("nothing of the help lies behind the phone's camera", async () => {
  const overlay = new DMOverlayHelper(app).render();
  overlay.style.cssText = '--safe-top: 59px; --safe-left: 59px; bottom: 50%'; // longer than the screen
  document.querySelector('main')?.append(overlay);
  await expect.element(page.getByRole('heading', { name: 'Navigating the QuickView' })).toBeVisible();
  for (const part of overlay.children) {
    const { left, top } = part.getBoundingClientRect();
    expect(Math.min(left, top), part.textContent).toBeGreaterThanOrEqual(59);
  }
});

test('"OK" stays in sight where the help is longer than the screen', async () => {
  const overlay = new DMOverlayHelper(app).render();
  overlay.style.bottom = '50%';
  document.querySelector('main')?.append(overlay);
  const button = page.getByRole('button', { name: 'OK' }).element();
  expect(overlay.scrollHeight).toBeGreaterThan(overlay.clientHeight);
  expect(button.getBoundingClientRect().bottom).toBeLessThanOrEqual(overlay.clientHeight);

  overlay.style.fontSize = '300%';
  for (const { textContent, scrollHeight, clientHeight } of overlay.children)
    expect(scrollHeight, `the next part covers: ${textContent}`).toBeLessThanOrEqual(clientHeight);
});
