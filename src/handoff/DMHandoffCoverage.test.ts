import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { forgetWish } from '../app/pages/wishes';
import { DMContactProvider } from '../contacts/DMContactProvider';
import { registerScreens } from '../start';
import { samplePlace } from '../testing/samplePlace';
import { signedInApp } from '../testing/signedInApp';
import { dialogPage, markup } from '../ui';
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

function openCareTeam(app: DAXELMobile): DMHandoffCoverage {
  const coverage = new DMHandoffCoverage(app, samplePlace('Care Team'));
  const chart = dialogPage({ title: 'Chart' }, markup`<div></div>`);
  chart.append(coverage.render());
  app.openPage(chart);
  return coverage;
}

test('each role has a row of its own, which leads to who holds it', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/team/coverage/get', { cut: true });
  const coverage = openCareTeam(app);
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
        role('Consult', 'Reed, Jo', { assign_full_name: undefined }),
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
    'Consult - Reed, Jo',
    'Desk - Desk 4E',
    'Code team - Multiple Hot Pagers',
    'Other - Alt Contact Info',
    'No contacts found.',
  ]);

  const open = vi.spyOn(DMContactProvider.prototype, 'open').mockResolvedValue();
  onTestFinished(() => open.mockRestore());
  teams[0]?.roles.splice(0, 1, role('Day', 'Fenwright, Ada')); // the shift has changed since
  await hospital.fail('/team/coverage/get', { status: 200, body });
  coverage.jqDom.querySelector('summary')?.click();
  coverage.jqDom.querySelector('button')?.click();
  await vi.waitFor(() =>
    expect(open.mock.contexts).toMatchObject([{ data: { provider: { full_name: 'Fenwright, Ada' } } }]),
  );
  coverage.flush();
  expect(coverage.jqDom.querySelector('details')?.open).toBe(false); // as the user has left it
});

test('of several who share a role the one that is tapped is reached, or who has come in their place', async () => {
  const { app, hospital } = await signedInApp();
  const holder = (id: number, name: string) =>
    role('Resident', name, { assign_person_id: id, assign_parent_entity_id: id });
  const answer = (...roles: object[]) => {
    const body = {
      status: 'OK',
      data: { k7r_data_out: { patient_name: 'ABERNALD,ROSALIND', teams: [{ team_name: 'Blue', roles }] } },
    };
    return hospital.fail('/team/coverage/get', { status: 200, body });
  };
  const first = holder(2001, 'Ashgrove, Lena');
  await answer(first, holder(2002, 'Okafemi, Tunde'));
  const coverage = openCareTeam(app);
  const open = vi.spyOn(DMContactProvider.prototype, 'open').mockResolvedValue();
  onTestFinished(() => open.mockRestore());
  for (const [name, ...next] of [
    ['Okafemi, Tunde', holder(2003, 'Fenwright, Ada')],
    ['Fenwright, Ada'],
    ['Ashgrove, Lena'],
  ] as const) {
    const second = () => coverage.jqDom.querySelector<HTMLElement>('[data-role="1"]');
    await expect.poll(second).toBeTruthy();
    open.mockClear();
    second()?.click();
    await vi.waitFor(() =>
      expect(open.mock.contexts).toMatchObject([
        { data: { provider: { full_name: name }, encounter: { last_name: 'ABERNALD' } } },
      ]),
    );
    await answer(first, ...next);
  }
});

test('of two roles that are tapped the last one opens, and none for a patient who is on screen no more', async () => {
  const { app, hospital } = await signedInApp();
  const coverage = openCareTeam(app);
  await vi.waitFor(() => {
    coverage.flush();
    expect(coverage.jqDom.querySelectorAll('[data-role]').length).toBeGreaterThan(1);
  });
  const tap = async (place: number) => {
    const before = (await hospital.received('/team/info/get')).length;
    coverage.jqDom.querySelectorAll<HTMLElement>('[data-role]')[place]?.click();
    await vi.waitFor(async () =>
      expect((await hospital.received('/team/info/get')).length).toBeGreaterThan(before),
    );
    app.hideLoad(); // goes on without waiting
  };
  const answers = await hospital.fail('/team/info/get', { silent: true });
  await tap(0);
  await tap(1);
  await answers();
  await expect.element(page.getByRole('heading', { name: 'Contact Provider' })).toBeVisible();
  expect(document.querySelectorAll('[aria-label="Contact Provider"]')).toHaveLength(1);
  app.goBack();

  const late = await hospital.fail('/team/info/get', { silent: true });
  await tap(0);
  forgetWish(); // as the way to the next patient does
  await late();
  await new Promise(resolve => app.apiCall(true, '/config/get', {}, resolve));
  await expect.element(page.getByRole('heading', { name: 'Chart' })).toBeVisible();
});
