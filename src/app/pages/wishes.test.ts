import { expect, test, vi } from 'vitest';
import { signedInApp } from '../../testing/signedInApp';
import { findForWish } from './wishes';

test('a row from which many charts are opened keeps nothing of them', async () => {
  const { app: parent } = await signedInApp();
  const uncover = vi.fn();
  vi.spyOn(parent, 'showLoad').mockReturnValue(uncover);
  const row = new AbortController();
  await findForWish({ parent, signal: row.signal }, async () => 'chart');
  row.abort();
  expect(uncover).toHaveBeenCalledOnce();
});
