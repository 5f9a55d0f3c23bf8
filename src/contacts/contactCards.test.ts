import { expect, test } from 'vitest';
import { type ContactData, contactCards, knownDevices, mergeDevices } from './contactCards';
import { readDevices } from './coverage';

const provider = {
  person_id: 2001,
  full_name: 'Ash, Lena',
  pager: '555',
  carrier: '@page.example',
  pager_verified: 'YES',
  paging_enabled: 'YES',
  addl_contact_info: 'Office 4E',
};
const devices = readDevices([
  { device_name: 'A', device_type: 'PAGER', team_r_device_flex_id: 1, verified_ind: 1 },
  { device_name: 'B', device_type: 'PHONE', team_r_device_flex_id: 2, verified_ind: 1 },
]);
const encounter = { person_id: 1, encntr_id: 11, full_name: "O'BRIEN, ADA", last_name: "O'BRIEN" };

function cards(
  mode: string,
  changes: Partial<ContactData> = {},
  contacts = 'Desk: 1',
  const_text_page_message_template = 'Re: {{last_name}} - ',
) {
  const role = { role_contact_mode: mode, devices, role_alternate_contact_info: 'Desk\\nNights' };
  const config = { const_text_page_message_template };
  return contactCards({ encounter, provider, role, team_id: 31, ...changes }, contacts, config, {
    call_back_num: '77',
  });
}

const nobody = { provider: { ...provider, person_id: 0 } };

test.each<[string, Partial<ContactData>, string]>([
  ['HOTPAGER', {}, 'Ash, Lena|A|B|Public Team Contacts'],
  ['HOTPAGERALT', {}, 'Ash, Lena|Public Team Contacts'],
  ['HOTPAGERALT', nobody, 'A|B|Public Team Contacts'],
  ['HOTPAGERALTSHOW', {}, 'Ash, Lena|B|A|Public Team Contacts'],
  ['HOTPAGERALTSHOW', nobody, 'A|B|Public Team Contacts'],
  ['HOTPAGERONLY', {}, 'A|B|Public Team Contacts'],
  ['HOTPAGERONLY', { role: { role_contact_mode: 'HOTPAGERONLY' } }, 'Ash, Lena|Public Team Contacts'],
  ['ALTTEXT', {}, 'Ash, Lena|Alternate Contact Info|Public Team Contacts'],
  ['PRSNL', {}, 'Ash, Lena|Public Team Contacts'],
  ['HOTPAGER', { provider: undefined, role: {} }, 'Public Team Contacts'],
])('%s %j', (mode, changes, expected) => {
  expect(
    cards(mode, changes)
      .map(({ kind, name }) => name || kind)
      .join('|'),
  ).toBe(expected);
});

test('without a team there is only the provider; blank contacts make no card', () => {
  expect(cards('HOTPAGER', { team_id: 0 }, '')).toMatchObject([{ name: 'Ash, Lena' }]);
  expect(cards('PRSNL', {}, ' \\r\\n ')).toHaveLength(1);
});

test('each form pages whom its card names', () => {
  const [ofProvider, ofDevice, landline] = cards('HOTPAGER');
  expect(ofProvider?.form).toMatchObject({
    recipient_id: 2001,
    team_r_device_flex_id: 0,
    callback_number: '',
    is_private: true,
    subject: "Re: O'BRIEN - ",
  });
  expect(ofDevice?.form).toMatchObject({
    recipient_id: 0,
    team_r_device_flex_id: 1,
    callback_number: '77',
    is_private: false,
  });
  expect(landline).toMatchObject({ kind: 'Landline', form: undefined, show_pager_warning: true });
});

test('a preset text that is mistyped leaves the form empty, and open', () => {
  const [card] = cards('HOTPAGER', {}, '', 'Re: {{last_name} - ');
  expect(card?.form).toMatchObject({ recipient_id: 2001, subject: '' });
});

test('a provider whose pager is not verified takes no pages', () => {
  const [card] = cards('PRSNL', { provider: { ...provider, pager_verified: 'NO' } });
  expect(card).toMatchObject({ kind: 'Pager', number: '555', form: undefined, show_pager_warning: false });
  const [contact] = cards('PRSNL', { provider: { ...provider, pager: '' } });
  expect(contact?.kind).toBe('Contact');
});

test('what the team knows of a device goes to that device, in whatever order it comes', () => {
  const known = [
    { team_r_device_flex_id: 2, device_number: '22', verified_ind: 0 },
    { team_r_device_flex_id: 1, device_number: '11' },
    { team_r_device_flex_id: 3, device_number: '33' },
  ];
  expect(mergeDevices(devices, known)).toMatchObject([
    { device_name: 'A', device_number: '11', verified_ind: 1 },
    { device_name: 'B', device_number: '22', verified_ind: 0 },
    { device_number: '33' },
  ]);
  const withoutIds = devices.map(device => ({ ...device, team_r_device_flex_id: 0 }));
  expect(mergeDevices(withoutIds, known.slice(0, 1))).toMatchObject([
    { device_name: 'A', device_number: '22' },
    { device_name: 'B', device_number: '' },
  ]);
});

test("of two roles with one id each has its own pager, not the other's", () => {
  const roles = [1, 2].map(id => ({ role_id: 7, devices: [{ team_r_device_flex_id: id }] }));
  expect(knownDevices({ role_id: 7, devices: devices.slice(1) }, roles)).toEqual(roles[1]?.devices);
});
