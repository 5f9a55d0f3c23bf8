import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { markup } from '../../ui';
import { DAXELMobile } from '../DAXELMobile';

test('a page gains no padding at its end, and nothing keeps it in memory when it is gone', async () => {
  const app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  const open = async () => {
    const page = markup`<div class="ui-page" style="padding-bottom: 10px">Labs</div>`.toElement();
    document.body.append(page);
    app.preventOverScrollOnPageComponent({ whenReady: async () => {} }, page);
    await new Promise(resolve => setTimeout(resolve));
    page.style.paddingBottom = '50px';
    await new Promise(resolve => setTimeout(resolve));
    expect(page.style.paddingBottom).toBe('10px');
    page.remove();
    return new WeakRef(page);
  };
  const page = await open();
  await expect
    .poll(async () => {
      await cdp().send('HeapProfiler.collectGarbage');
      return page.deref() === undefined;
    })
    .toBe(true);
  expect(app.session.ended).toBe(false);
});
