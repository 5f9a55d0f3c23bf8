import { beforeEach, expect, test } from 'vitest';
import { preferredVendor } from '../inboxitems/preferredVendor';
import { chooseFolders, rememberFolder, rememberOffered } from './folders';

const site = (folders: string) => ({
  message_center_ind: 1 as const,
  const_mobile_message_center_folders_available: folders,
});
const user = (mobile_message_center_folders_selected: string) => ({ mobile_message_center_folders_selected });

beforeEach(() => localStorage.clear());

test('the user keeps some of the folders that the site offers, and gets those that it adds', () => {
  const before = site('Notify, Orders, Results');
  expect(chooseFolders(before, {})).toMatchObject({
    folders: ['notify', 'orders', 'results'],
    selected: 'notify',
  });
  rememberFolder('orders');
  expect(chooseFolders(before, user('results,notify'))).toMatchObject({
    folders: ['notify', 'results'],
    selected: 'notify',
    grown: undefined,
  });
  expect(chooseFolders(site('Notify, Orders, Results, Messages'), user('notify,orders'))).toEqual({
    folders: ['notify', 'orders', 'messages'],
    selected: 'orders',
    grown: ['notify', 'orders', 'messages'],
  });
  expect(chooseFolders({ ...before, message_center_ind: 0 }, {}).folders).toEqual(['notify']);
});

test('a folder that takes the place of another stays, also when the first try to store it has failed', async () => {
  const own = user('notify,orders');
  chooseFolders(site('Notify, Orders'), own);
  const renamed = site('Notify, Co-signatures');
  for (const _start of ['first', 'next'])
    expect(chooseFolders(renamed, own)).toMatchObject({
      folders: ['notify', 'co-signatures'],
      grown: ['notify', 'orders', 'co-signatures'],
    });
  rememberOffered(renamed);
  expect(chooseFolders(renamed, own).folders).toEqual(['notify']); // by now it was the user's choice
});

const vendor = (vendor_id: number, more: object = {}) => ({
  vendor_id,
  vendor_name: `Vendor ${vendor_id}`,
  available_actions: 'message, call',
  mobile_vendor_ind: 1,
  ...more,
});

test.each([
  ['none is offered', [vendor(1, { mobile_vendor_ind: 0 })], {}, undefined],
  ['nothing was chosen of several actions', [vendor(1)], {}, undefined],
  ['there is but one action', [vendor(1, { available_actions: 'call' })], {}, [1, 'call']],
  ['some actions were chosen', [vendor(1)], { mobile_preffered_messaging_action: ' call ' }, [1, 'call']],
  [
    'another was chosen',
    [vendor(1), vendor(2)],
    { mobile_preffered_messaging_vendor: 2, mobile_preffered_messaging_action: 'message,call' },
    [2, 'message', 'call'],
  ],
  [
    'none was chosen',
    [vendor(1), vendor(2, { def_inbox_vendor_ind: 1 }), vendor(3, { def_inbox_vendor_ind: 1 })],
    { mobile_preffered_messaging_vendor: 0, mobile_preffered_messaging_action: 'call' },
    [2, 'call'],
  ],
])('the vendor of the alerts when %s', (_when, vendors, prefs, expected) => {
  const chosen = preferredVendor({ vendors }, prefs);
  expect(chosen && [chosen.vendor_id, ...chosen.filtered_actions]).toEqual(expected ?? null);
});
