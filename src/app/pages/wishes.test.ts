import { expect, test, vi } from 'vitest';
import { signedInApp } from '../../testing/signedInApp';
import { loadMask } from '../../ui';
import { findForWish, forgetWish } from './wishes';

test('a row from which many charts are opened keeps nothing of them', async () => {
  const { app: parent } = await signedInApp();
  const uncover = vi.fn();
  vi.spyOn(parent, 'showLoad').mockReturnValue(uncover);
  const row = new AbortController();
  await findForWish({ parent, signal: row.signal }, async () => 'chart');
  row.abort();
  expect(uncover).toHaveBeenCalledOnce();
});

test("the phone's back key takes back what was tapped, and then leaves the page", async () => {
  const { app: parent } = await signedInApp();
  const page = document.createElement('main');
  parent.openPage(page);
  let answer = (_chart: string) => {};
  const opened = findForWish({ parent }, () => new Promise<string>(resolve => (answer = resolve)));
  const isPageLeft = () => page.dispatchEvent(new Event('backkey', { bubbles: true, cancelable: true }));
  expect(isPageLeft()).toBe(false);
  expect(loadMask.isShown).toBe(false);
  expect(isPageLeft()).toBe(true);
  answer('a chart');
  expect(await opened).toBeUndefined();
});

test('what is forgotten covers the page no longer', async () => {
  const { app: parent } = await signedInApp();
  parent.openPage(document.createElement('main'));
  let answer = (_chart: string) => {};
  const opened = findForWish({ parent }, () => new Promise<string>(resolve => (answer = resolve)));
  expect(loadMask.isShown).toBe(true);
  forgetWish();
  expect(loadMask.isShown).toBe(false);
  answer('a chart');
  expect(await opened).toBeUndefined();
});
