import { expect, onTestFinished, test } from 'vitest';
import { phoneStorage } from '../app/device/phoneStorage';
import type { UserPrefs } from '../app/session/sessionResources';
import { type MessagingVendor, preferredVendor, vendorUrl } from './preferredVendor';

const vendor = (vendor_id: number, members: Partial<MessagingVendor> = {}) => ({
  vendor_id,
  mobile_vendor_ind: 1,
  available_actions: 'message, call',
  ...members,
});
const forAll = { def_inbox_vendor_ind: 1 };
const ofUser = (id: number | undefined, actions = 'call'): UserPrefs => ({
  mobile_preffered_messaging_vendor: id,
  mobile_preffered_messaging_action: actions,
});

test.each<[string, object[], UserPrefs, string | undefined]>([
  [
    'the only one, whichever was chosen',
    [vendor(1), vendor(2, { mobile_vendor_ind: 0 })],
    ofUser(7),
    '1 call',
  ],
  ['the first for everybody', [vendor(1), vendor(2, forAll), vendor(3, forAll)], ofUser(0), '2 call'],
  ['the one that was chosen', [vendor(1, forAll), vendor(2)], ofUser(2, ' call ,message'), '2 message,call'],
  ['none, as the chosen one is gone', [vendor(1, forAll), vendor(2)], ofUser(7), undefined],
  ['none, as no action was chosen', [vendor(1)], ofUser(1, ''), undefined],
  [
    'none, as the choice is none',
    [vendor(1)],
    { mobile_preffered_messaging_action: Object([null]) },
    undefined,
  ],
  ['the one with a single action', [vendor(1, { available_actions: 'message' })], ofUser(0, ''), '1 message'],
])('alerts offer %s', (_name, vendors, prefs, offered) => {
  const found = preferredVendor({ vendors }, prefs);
  expect(found ? `${found.vendor_id} ${found.filtered_actions}` : undefined).toBe(offered);
});

test('who has been to the settings is offered only what was chosen there', () => {
  onTestFinished(() => phoneStorage.clear());
  phoneStorage.setItem('k7r_user_modified_vendor_settings', 'true');
  const vendors = [vendor(1, { available_actions: 'message' })];
  expect(preferredVendor({ vendors }, ofUser(1, ''))).toBeNull();
});

test('a vendor without a link of its own is opened by the one for all', () => {
  Object.assign(window, { messagingVendorUrl: 'all://', messagingVendorUrls: { vocera: 'own://' } });
  onTestFinished(
    () => void Object.assign(window, { messagingVendorUrl: undefined, messagingVendorUrls: undefined }),
  );
  const urls = ['VOCERA', 'voalte', ''].map(vendor_key => {
    const found = preferredVendor({ vendors: [vendor(1, { vendor_key })] }, ofUser(1));
    return found && vendorUrl(found);
  });
  expect(urls).toEqual(['own://', 'all://', 'all://']);
});
