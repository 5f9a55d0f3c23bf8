import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { watch } from '../../framework';
import { markup, pages } from '../../ui';
import { DAXELMobile } from '../DAXELMobile';
import { DMConfirmPopup } from './DMConfirmPopup';

let app: DAXELMobile;

beforeEach(() => {
  app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  pages.show(markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement());
});
afterEach(() => app.endSession());

test('the one who asks learns of a confirmation, and of nothing else', async () => {
  const confirmed = vi.fn();
  for (const button of ['Confirm', 'Cancel', 'Close']) {
    const popup = new DMConfirmPopup(app, { title: 'Delete <b>message</b>', text: 'Are you sure?' });
    watch(popup.data, changes => confirmed(button, ...changes.map(({ path, value }) => [path, value])));
    app.showPopup(popup.render(), true);
    await expect.element(page.getByRole('heading', { name: 'Delete <b>message</b>' })).toBeVisible();
    await page.getByRole('button', { name: button }).click();
    expect(document.querySelector('#confirm-popup')).toBeNull();
    await vi.waitFor(() => expect(popup.signal.aborted).toBe(true));
  }
  expect(confirmed.mock.calls).toEqual([['Confirm', ['confirmed_action_selected', true]]]);
});
