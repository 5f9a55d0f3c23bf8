import { expect, test, vi } from 'vitest';
import { DMContactProvider } from '../contacts/DMContactProvider';
import { registerScreens } from '../start';
import { samplePlace } from '../testing/samplePlace';
import { signedInApp } from '../testing/signedInApp';
import { DMHandoffCoverage } from './DMHandoffCoverage';

registerScreens({ DMContactProvider });

const role = (role_name: string, assigned = '', more: object = {}) => ({
  role_id: 7,
  role_name,
  role_contact_mode: 'PRSNL',
  role_alternate_contact_info: '',
  assign_person_id: assigned ? 2001 : 0,
  assign_full_name: assigned,
  assign_parent_entity_id: assigned ? 2001 : 0,
  assign_name: assigned,
  devices: [],
  ...more,
});
const pager = (device_name: string) => ({ device_name });

test('each role has a row of its own, which leads to who holds it', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/team/coverage/get', { cut: true });
  const coverage = new DMHandoffCoverage(app, samplePlace('Care Team'));
  document.body.append(coverage.render());
  await coverage.whenReady();
  expect(coverage.jqDom.textContent).toContain('Unable to load the care team.');
  expect(coverage.data.api_error).toBe(false);

  await lift();
  const teams = [
    {
      service_name: 'Medicine',
      team_name: 'Medicine',
      sub_team_name: '-',
      sub_team_id: 31,
      primary_ind: 1,
      roles: [
        role('Day', 'Ashgrove, Lena'),
        role('Night', 'Okafemi, Tunde'), // the same id
        role('Desk', '', { devices: [pager('Desk 4E')] }),
        role('Code team', '', { devices: [pager('A'), pager('B')] }),
        role('Other', '', { role_contact_mode: 'ALTTEXT', role_alternate_contact_info: 'Ask the desk' }),
        role('Nobody'),
      ],
    },
    { service_name: 'Surgery', team_name: 'Trauma', sub_team_name: 'Nights', roles: [role('Nobody')] },
  ];
  const body = { status: 'OK', data: { k7r_data_out: { patient_name: 'ABERNALD, ROSALIND', teams } } };
  await hospital.fail('/team/coverage/get', { status: 200, body });
  coverage.jqDom.querySelector('button')?.click();
  await vi.waitFor(() => {
    coverage.flush();
    expect(coverage.jqDom.querySelector('summary')?.textContent).toBe('Medicine - Primary Team');
  });
  const rows = [...coverage.jqDom.querySelectorAll('li')];
  expect(rows.map(row => row.textContent?.trim())).toEqual([
    'Day - Ashgrove, Lena',
    'Night - Okafemi, Tunde',
    'Desk - Desk 4E',
    'Code team - Multiple Hot Pagers',
    'Other - Alt Contact Info',
    'No contacts found.',
  ]);

  const open = vi.spyOn(DMContactProvider.prototype, 'open').mockResolvedValue();
  coverage.jqDom.querySelector('button')?.click();
  expect(open.mock.contexts).toMatchObject([{ data: { provider: { full_name: 'Ashgrove, Lena' } } }]);
});
