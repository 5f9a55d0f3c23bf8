import { expect, test } from 'vitest';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMContactProviderItem } from './DMContactProviderItem';

test("a site's long text for pages keeps whom it is about when something is added", async () => {
  const { app } = await signedInApp();
  const subject = `Re: ABERNALD - ${'Please call the ward. '.repeat(12)}`;
  const form = { recipient_id: 2001, team_r_device_flex_id: 0, callback_number: '', show_urgency: false };
  const card = {
    kind: 'Pager' as const,
    name: 'Ashgrove, Lena',
    number: '555',
    text: '',
    show_pager_warning: false,
  };
  const item = new DMContactProviderItem(app, {
    card: { ...card, form: { ...form, subject, is_private: true } },
    encounter: { person_id: 5101, encntr_id: 6101, full_name: 'ABERNALD, RUTH', last_name: 'ABERNALD' },
    team_id: 31,
    many_devices: false,
  });
  const area = (await show(item)).field('textarea');
  area.setRangeText('Now! ', 15, 15, 'end');
  area.dispatchEvent(new Event('input', { bubbles: true }));
  expect(area.value).toBe(subject);
});
