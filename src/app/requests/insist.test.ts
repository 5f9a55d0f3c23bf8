import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../../testing/signedInApp';
import { dialogPage, markup } from '../../ui';
import { insist } from './insist';

async function open(site?: 'DEMO' | 'NEWER') {
  const { app, hospital } = await signedInApp(site);
  app.openPage(dialogPage({ title: 'Ward' }, markup`<p>Beds</p>`));
  return { app, hospital, asker: { parent: app, className: 'Test' } };
}

test.each(['DEMO', 'NEWER'] as const)(
  'what a page needs is asked for as often as the user wants to, at site %s',
  async site => {
    const { hospital, asker } = await open(site);
    const answer = { person_id: 5001, full_name: 'BIRCHLEY, TOMAS', encntr_id: 6999 };
    const body = { status: 'OK', data: { k7r_data_out: answer } };
    const lift = await hospital.fail('/encounter/info/get', { status: 200, body });
    const dialog = { error_description: 'Check your connection.' };
    const encounter = insist(asker, 'load', '/encounter/info/get', { encntr_id: 6001 }, { dialog });
    await expect.element(page.getByText('Check your connection.')).toBeVisible();
    await page.getByRole('button', { name: 'Show technical details' }).click();
    await expect.element(page.getByText('about another encounter')).toBeVisible();
    await page.getByRole('button', { name: 'Try Again' }).click();
    await expect.poll(() => hospital.received('/encounter/info/get')).toHaveLength(2);
    await lift();
    await page.getByRole('button', { name: 'Try Again' }).click();
    expect(await encounter).toMatchObject({ encntr_id: 6001 });
  },
);

test('who has no network reads so, and nothing of an error in an answer', async () => {
  const { hospital, asker } = await open();
  await hospital.fail('/config/get', { cut: true, times: 1 });
  const config = insist(asker, 'load', '/config/get', {});
  await expect.element(page.getByText('A network error')).toBeVisible();
  expect(page.getByText('Show technical details').elements()).toEqual([]);
  await page.getByRole('button', { name: 'Try Again' }).click();
  expect(await config).toBeDefined();
});

test('who goes back from one failure is not logged out by another', async () => {
  const { app, hospital, asker } = await open();
  await hospital.fail('/config/get', { status: 503 });
  await hospital.fail('/user/prefs/get', { status: 503 });
  const config = insist(asker, 'load', '/config/get', {});
  await page.getByRole('button', { name: 'Go back' }).hover();
  const prefs = insist(asker, 'load', '/user/prefs/get', {}, { dialog: { orLogOut: true } });
  await expect.poll(() => app.listNetworkErrorDialogs).toHaveLength(2);
  await page.getByRole('button', { name: 'Go back' }).click();
  expect(await Promise.all([config, prefs])).toEqual([undefined, undefined]);
  expect(app.session.ended).toBe(false);
});
