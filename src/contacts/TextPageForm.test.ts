import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { TextPageForm } from './TextPageForm';

async function openForm(own: { subject: string; callback_number?: string }) {
  const { app } = await signedInApp();
  const form = new TextPageForm(app, {
    recipient_id: 2001,
    team_r_device_flex_id: 0,
    recipient_name: 'Ashgrove, Lena',
    encounter: { person_id: 5101, encntr_id: 6101, full_name: 'ABERNALD, RUTH', last_name: 'ABERNALD' },
    team_id: 31,
    callback_number: '',
    show_urgency: false,
    is_private: true,
    ...own,
  });
  return show(form);
}

test("a site's long text for pages keeps whom it is about when something is added", async () => {
  const subject = `Re: ABERNALD - ${'Please call the ward. '.repeat(12)}`;
  const area = (await openForm({ subject })).field('textarea');
  area.setRangeText('Now! ', 15, 15, 'end');
  area.dispatchEvent(new Event('input', { bubbles: true }));
  expect(area.value).toBe(subject);
});

test('neither a part of a callback number that is too long goes out, nor the usual one in its place', async () => {
  const { field } = await openForm({ subject: 'Please call', callback_number: '555-0100' });
  const callback = field('input');
  const canSend = () => field('.k7r-jq-dm-contact-provider-send-btn').matches(':enabled');
  await userEvent.fill(callback, '(555) 123-4567 x1234');
  expect(canSend()).toBe(true);
  await userEvent.type(callback, '5');
  expect(callback.value).toBe('(555) 123-4567 x12345');
  expect(canSend()).toBe(false);
  const readOut = vi.fn();
  new MutationObserver(readOut).observe(field('.k7r-dm-callback-error'), { childList: true });
  await userEvent.type(callback, '6');
  expect(readOut, 'the same mistake is told once').not.toHaveBeenCalled();
  await userEvent.fill(callback, '555-0199');
  expect(canSend()).toBe(true);
});

test('beside a callback number that the form began with stands why "Send" waits', async () => {
  const { field } = await openForm({ subject: 'Please call', callback_number: '555-0100' });
  const hint = field('.k7r-dm-callback-error');
  const needsNone = field('.k7r-jq-dm-text-page-no-callback-check');
  expect(hint.textContent).toBe('To confirm this number, type it again.');
  expect(hint.hidden).toBe(false);
  needsNone.click();
  expect(hint.hidden).toBe(true);
  needsNone.click();
  expect(hint.hidden).toBe(false);
  await userEvent.fill(field('input'), '555-0100');
  expect(hint.hidden).toBe(true);
  expect(field('.k7r-jq-dm-contact-provider-send-btn').matches(':enabled')).toBe(true);
});

test('who closes a text page that was written and not sent reads so', async () => {
  const told = () =>
    page.getByText(/You left the text page to Ashgrove, Lena "K 6.8, please call"/).elements().length;
  const form = await openForm({ subject: 'Re: ABERNALD -' });
  await userEvent.fill(form.field('textarea'), 'K 6.8, please call');
  expect(told()).toBe(0);
  form.destroy();
  expect(told()).toBe(1);
});

test("who leaves the site's own text as it was has lost nothing", async () => {
  const form = await openForm({ subject: 'Re: ABERNALD -' });
  await userEvent.type(form.field('textarea'), '!{Backspace}');
  form.destroy();
  expect(page.getByText(/You left the text page to Ashgrove, Lena "Re: ABERNALD/).query()).toBeNull();
});
