import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { packDemo } from '../scripts/pack.mjs';
import { signIn } from './signingIn';
import { allAnswered, atRest, checkPage, openApp, swipe } from './support';

let folder = '';
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'daxel-earlier-inbox-'));
  await packDemo(folder, 'src/earlierinbox/screens.ts');
}, 60_000);
afterAll(() => rm(folder, { recursive: true, force: true }));

test('who does not ask for the earlier inbox carries none of it', async () => {
  const read = async (place: string) => {
    const files = ['start.js', 'app.js', 'app.css', 'screens.js', 'screens.css'];
    return (await Promise.all(files.map(file => readFile(join(place, file), 'utf8')))).join('\n');
  };
  const itsOwn = /earlier-inbox|k7r_tpl_dm_inbox_page|UIPanelChanged/;
  expect(await read(folder)).toMatch(itsOwn);
  expect(await read(inject('app'))).not.toMatch(itsOwn);
});

test('alerts and conversations are dealt with in one list, documents and results in their tabs', async () => {
  const { page, hospital } = await openApp({ folder, phone: 'android' });
  hospital.user(1001).prefs.inbox_show_dismissed = 0;
  await signIn(page);
  const count = () => hospital.received('/message_center/count/get').length;
  expect(count()).toBe(0); // it is not there before somebody opens it
  await page.evaluate(() => {
    const { daxelMobile, DAXEL } = Object(window);
    const Inbox = DAXEL.start.screenClass('DMInbox');
    daxelMobile.openPage(new Inbox(daxelMobile).render());
  });
  const shown = page.locator('.ui-active');
  const rows = shown.locator('.k7r-dm-inbox-row');
  const first = rows.first();
  await first.getByText('Critical potassium').waitFor();
  expect(count()).toBe(1);
  await checkPage(page, 'earlier-inbox');

  await first.getByText('Critical potassium').click();
  const popup = page.getByRole('dialog');
  await popup.getByText('ABERNALD, ROSALIND').waitFor();
  await checkPage(page, 'earlier-inbox-popup');
  await popup.getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => hospital.received('/reminder/update')).toMatchObject([{ read_ind: 1 }]);

  await swipe(page, first, 'left');
  await atRest(page);
  await checkPage(page, 'earlier-inbox-swiped');
  await first.getByRole('button', { name: /^Dismiss/ }).click();
  await first.getByText('Critical potassium').waitFor({ state: 'detached' });

  const pushed = { notification_id: 1, notification_type: 'NewReminder', contains_phi: 0 } as const;
  const alert = { ...pushed, reminder_id: 9001, reminder_title: 'Blood is ready' };
  await page.evaluate(alert => window.simulatedPhone?.push(alert), alert);
  await first.getByText('Blood is ready').waitFor();

  const tab = (name: string) => shown.getByRole('button', { name });
  await tab('Documents').click();
  await first.getByText('Operative Report').first().click();
  await shown.getByText('Event Id:').scrollIntoViewIfNeeded();
  await shown.getByRole('button', { name: 'Sign' }).click();
  await page.getByText(/Successfully signed document/).waitFor();

  await tab('Results').click();
  await first.getByText('mmol/L').waitFor();
  await checkPage(page, 'earlier-inbox-results');
  const unread = Number.parseInt((await tab('Results').textContent()) ?? '', 10);
  await swipe(page, first, 'left');
  await first.getByRole('button', { name: /^Endorse/ }).click();
  await allAnswered(page);
  await checkPage(page, 'earlier-inbox-question');
  await popup.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => tab('Results').textContent()).toContain(`${unread - 1} unread`);
  for (const name of ['Orders', 'Messages']) {
    await tab(name).click();
    await checkPage(page, `earlier-inbox-${name.toLowerCase()}`);
  }
});
