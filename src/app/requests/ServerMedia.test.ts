import { expect, test, vi } from 'vitest';
import { signedInApp } from '../../testing/signedInApp';
import { markup } from '../../ui';
import { ServerMedia } from './ServerMedia';

test.each(['session', 'token'])(
  'whoever shows a picture hears that it is missing, with a %s',
  async access => {
    const { app } = await signedInApp();
    if (access === 'token') Object.assign(app, { authType: 'TOKEN', accessToken: 'unknown' });
    const box = markup`<p><img data-media="/user/1002/avatar" alt="Hers"></p>`.toElement();
    const picture = box.querySelector('img');
    const missing = vi.fn();
    picture?.addEventListener('error', missing);
    app._jqmEnhance(box);
    await vi.waitFor(() => expect(missing).toHaveBeenCalledOnce());
    expect(picture?.hidden).toBe(true);
  },
);

test('a place within a medium leaves the access to it whole', async () => {
  const { app } = await signedInApp();
  const box = markup`<p><img data-media="/user/1001/avatar#t=5" alt="Mine"></p>`.toElement();
  const picture = box.querySelector('img');
  app._jqmEnhance(box);
  await vi.waitFor(() => expect(picture?.naturalWidth).toBeGreaterThan(0));
  expect(picture?.src).toMatch(/&session_key=[^#]+#t=5$/);
});

test('after a restart nobody gets the picture that the browser has kept under its address', async () => {
  const { app } = await signedInApp();
  Object.assign(app, { authType: 'TOKEN', accessToken: 'the same' });
  const asked = vi.spyOn(window, 'fetch');
  for (const start of [1, 2]) {
    vi.spyOn(Date, 'now').mockReturnValueOnce(start);
    new ServerMedia(app).load(markup`<p><img data-media="/user/1001/avatar" alt="Mine"></p>`.toElement());
  }
  const [before, after] = asked.mock.calls.map(([address]) => address);
  expect(after).not.toBe(before);
});
