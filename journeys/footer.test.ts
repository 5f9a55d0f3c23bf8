import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, checkPage, openApp } from './support';

const tabs = (page: Page) => page.getByRole('navigation', { name: 'Main pages' }).getByRole('button');
const tab = (page: Page, name: string | RegExp) => tabs(page).filter({ hasText: name });

/** A number of unread items, as the inbox tells it. */
function tellUnread(page: Page, count: number, important: number): Promise<void> {
  return page.evaluate(counts => window.daxelMobile?.mediator.broadcast('NewUnreadItemsCount', counts), [
    count,
    important,
  ] as [number, number]);
}

/** As an Android phone does it: lengths in media queries grow, too. */
async function enlargeText(page: Page, factor: number): Promise<void> {
  const client = await page.context().newCDPSession(page);
  await client.send('Page.setFontSizes', { fontSizes: { standard: 16 * factor } });
}

async function openList(features?: string[], username = 'demo'): Promise<App> {
  const app = await openApp();
  if (features) app.hospital.site.features = features;
  await signIn(app.page, 'DEMO', username);
  return app;
}

test('the tabs count patients, what a search leaves of them, and tasks; and lead to the inbox and back', async () => {
  const { page, hospital } = await openList();
  await page.locator('.ui-active').getByText('ABERNALD').waitFor();
  const all = await page.locator('.k7r-dm-patient-name').count();
  const allCounted = new RegExp(`Pt List\\s*\\(${all}\\)`);
  await tab(page, allCounted).waitFor();
  await page.getByRole('button', { name: 'Search' }).click();
  await page.getByPlaceholder('Search patient list...').fill('calderwick');
  await tab(page, `(2/${all})`).waitFor();
  await page.getByRole('button', { name: 'Close search' }).click();
  await tab(page, allCounted).waitFor();

  await tellUnread(page, 5, 0);
  const badge = tab(page, 'Inbox').locator('.ui-badge');
  await expect.poll(() => badge.innerText()).toBe('5');
  const ordinary = await badge.evaluate(element => getComputedStyle(element).backgroundColor);
  await tellUnread(page, 128, 1);
  await page.getByRole('button', { name: 'Inbox', description: '128 unread, critical results' }).waitFor();
  expect(await badge.evaluate(element => getComputedStyle(element).backgroundColor)).not.toBe(ordinary);
  await checkPage(page, 'footer');
  await tab(page, allCounted).waitFor();
  await tellUnread(page, 0, 1);
  await badge.waitFor({ state: 'detached' });

  await tab(page, 'Inbox').click();
  await page.getByRole('heading', { name: 'Inbox' }).waitFor();
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('OpenPatientList'));
  await page.getByRole('button', { name: /^View/ }).click();
  await page.getByRole('button', { name: 'Task List View' }).click();
  await tab(page, /Tasks\s*\(\d+\)/).waitFor();

  // A list that has lost its last patient counts none.
  hospital.data.rows = [];
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await tab(page, 'No tasks').waitFor();

  // Nor is an old number left beside a list that could not be loaded.
  hospital.fail('/pt_list/get', { refused: 'No' });
  hospital.user(1001).prefs.nav_history = hospital.user(1003).prefs.nav_history;
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('SetTeamFilter'));
  await tab(page, /^\s*Tasks\s*$/).waitFor();
});

test('a site without an inbox has no tab for it; one without any main page but the list has no bar', async () => {
  const { page } = await openList(['VOICE']);
  await tab(page, 'Pt List').waitFor();
  expect(await tabs(page).allInnerTexts()).toEqual([expect.stringContaining('Pt List'), 'Voice']);

  const { page: bare } = await openList([]);
  await bare.getByText('ABERNALD').waitFor();
  expect(await bare.locator('.k7r-dm-patient-list-footer').isVisible()).toBe(false);
});

test.each([
  ['', 700],
  [' and its keyboard open', 320],
])(
  'on an upright Android phone with large text%s no tab covers another, and the unread alerts are in sight',
  async (_state, height) => {
    const { page } = await openApp({ viewport: { width: 360, height: 700 } });
    await signIn(page);
    await enlargeText(page, 1.5);
    await page.setViewportSize({ width: 360, height });
    await tellUnread(page, 128, 1);
    const badge = tab(page, 'Inbox').locator('.ui-badge');
    await expect.poll(() => badge.innerText()).toBe('128');
    const end = await badge.evaluate(element => element.getBoundingClientRect().right);
    expect(end).toBeLessThanOrEqual(360);
    const hasRoom = (button: Element) => button.scrollWidth <= button.clientWidth + 1;
    expect(await tab(page, 'Voice').evaluate(hasRoom)).toBe(true);
  },
);
