import { expect, test } from 'vitest';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';
import { availabilityView } from './availability';

const muted = 'Mute inbox notifications.';
const escalated = `${muted} Escalate Critical Results to the next available Provider.`;

/** In Do Not Disturb. */
test.each<[string, SiteConfig['const_notify_send_cr_when_dnd'], UserPrefs, string, boolean?, boolean?]>([
  [
    'always alerts',
    2,
    { notify_send_cr_when_dnd: 0 },
    `${muted} You will still receive normal notifications for Critical Results.`,
  ],
  ['never alerts', '-1', { notify_send_cr_when_dnd: 0 }, 'Mute inbox and Critical Result notifications.'],
  ['alerts unless the user objects', 1, {}, muted, true],
  ['alerts when the user asks for it', 0, {}, muted, false, true],
  ['lets the user decide', '0', { notify_send_cr_when_dnd: '1' }, muted, true],
  ['lets the user decline', 1, { notify_send_cr_when_dnd: 0 }, escalated, false, true],
  [
    'lets the user decline copies',
    1,
    { notify_send_cr_when_dnd: 0, notify_receive_silent_cr: 0 },
    escalated,
    false,
    false,
  ],
])('a site that %s', (_, sends, prefs, description, alerts, silentCopy) => {
  const config = { const_notify_critical_results_active: 1, const_notify_send_cr_when_dnd: sends } as const;
  const view = availabilityView(config, { ...prefs, availability_status: 'DO_NOT_DISTURB' });
  expect(view).toEqual({ isDoNotDisturb: true, description, alerts, silentCopy });
});

test.each([undefined, 'AVAILABLE', 'BUSY'] as const)('any other status is available: %s', status => {
  const view = availabilityView({}, { availability_status: status, notify_send_cr_when_dnd: 0 });
  expect(view).toEqual({ isDoNotDisturb: false, description: 'Alert me to new inbox notifications' });
});

test.each([undefined, null, ''])("what neither site nor user has set (%s) is nobody's choice", unset => {
  const config = { const_notify_critical_results_active: 1, const_notify_send_cr_when_dnd: unset };
  const prefs = { availability_status: 'DO_NOT_DISTURB', notify_send_cr_when_dnd: unset };
  const view = availabilityView(config as SiteConfig, prefs as unknown as UserPrefs);
  expect(view).toEqual({ isDoNotDisturb: true, description: muted });
});
