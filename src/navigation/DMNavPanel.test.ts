import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { Session } from '../app/session/Session';
import { readPatients, readProviders } from '../records/records';
import { type SignedInApp, signedInApp } from '../testing/signedInApp';
import { markup, pages } from '../ui';
import { DMNavPanel } from './DMNavPanel';
import type { RoleFilters } from './records';

let app: DAXELMobile;
let hospital: SignedInApp['hospital'];
let panel: DMNavPanel;
/** What the patient list is told when the panel closes. */
let applied: RoleFilters[];

const button = (name: string | RegExp) => page.getByRole('button', { name });
const box = (name: string) => page.getByRole('checkbox', { name, exact: true });
const closeList = () => userEvent.keyboard('{Escape}');

async function loadPatients(): Promise<void> {
  const reply = await ask(app, '/pt_list/get', { mobile_ind: 1, apply_user_prefs_ind: 1 });
  panel._refreshListContentRoleSelectors(readPatients(reply), readProviders(reply));
}

beforeEach(async () => {
  localStorage.clear();
  sessionStorage.clear();
  ({ app, hospital } = await signedInApp());
  app.session = new Session();
  app.userPrefs = await ask(app, '/user/prefs/get', {});
  applied = [];
  app.mediator.add('PatientList', {
    onNavPanelRoleFilterSelected: (_patients, filters) => applied.push(filters),
  });
  pages.show(markup`<div class="ui-page"><h1>Patients</h1></div>`.toElement(), { transition: 'none' });
  panel = new DMNavPanel(app, 'PATIENT_LIST');
  panel.render();
  panel.openPanel();
  await loadPatients();
  await expect.element(button('Refresh List')).toBeVisible();
});

async function chooseSurgeryAlone(): Promise<void> {
  await userEvent.click(button('Service:'));
  await userEvent.click(page.getByText('Surgery', { exact: true }).last());
  await closeList();
  await expect.element(button('Set My Team')).toBeVisible();
}

test('whoever asks for the saved teams gets them, and what was chosen since is gone', async () => {
  await chooseSurgeryAlone();
  const saved = app.mediator.broadcast('GetTeamSelections');
  expect(saved?.team.map(({ code }) => code)).toEqual([31, 32, 33, 34]);
  await expect.element(button('Refresh List')).toBeVisible();
  await expect.element(page.getByText('Medicine, Surgery, Cardiology')).toBeVisible();
});

test('lists that fail behind the closed panel interrupt nobody, and come when it opens', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  await chooseSurgeryAlone();
  panel.closePanel();
  sessionStorage.clear(); // with the lists that came before
  const lift = await hospital.fail('/team/list/get', { status: 503 });
  app.mediator.broadcast('GetTeamSelections');
  await expect.element(page.getByText('Failed to retrieve teams list.')).toBeVisible();
  expect(app.listNetworkErrorDialogs).toEqual([]);
  await lift();
  panel.openPanel();
  await expect.element(button('Refresh List')).toBeVisible();
  await expect.element(page.getByText('Medicine, Surgery, Cardiology')).toBeVisible();
  told.mockRestore();
});

test('role filters offer the providers of the teams that are being chosen, once they have come', async () => {
  const lift = await hospital.fail('/pt_list/get', { silent: true });
  await chooseSurgeryAlone();
  await userEvent.click(button('Primary Contact (filter):'));
  await expect.element(button('Primary Contact (filter):')).toBeDisabled();

  // The answer is for the teams of that moment, not for those chosen while it was on its way.
  await userEvent.click(button('Service:'));
  await userEvent.click(page.getByText('Cardiology', { exact: true }).last());
  await closeList();
  await lift();
  await expect.element(button('Primary Contact (filter):')).toBeEnabled();
  await userEvent.click(button('Primary Contact (filter):'));
  await expect.poll(async () => (await hospital.received('/pt_list/get')).length).toBe(3);
});

test('a request that newly loaded patients make needless ends without a word', async () => {
  await chooseSurgeryAlone();
  const lift = await hospital.fail('/pt_list/get', { silent: true, times: 1 });
  await userEvent.click(button('Primary Contact (filter):'));
  await expect.poll(async () => (await hospital.received('/pt_list/get')).length).toBe(2);
  await loadPatients();
  await expect.element(button('Primary Contact (filter):')).toBeEnabled();
  expect(page.getByText('Failed to update role filters.').elements()).toEqual([]);
  await lift();
});

test('a choice of roles takes effect when the panel closes, also after "Set My Team" has failed', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  await hospital.fail('/user/nav_filter/update', { status: 500 });
  await userEvent.click(button('Team Attending (filter):'));
  await userEvent.click(box('Okafemi, Tunde'));
  await closeList();
  await userEvent.click(button('Refresh List'));
  await expect.element(page.getByText('Failed to apply team selections.')).toBeVisible();
  expect(applied).toEqual([]);
  panel.closePanel();
  expect(applied.map(({ teamAttendingProvidersSelected }) => teamAttendingProvidersSelected)).toMatchObject([
    [{ full_name: 'Okafemi, Tunde' }],
  ]);
  told.mockRestore();
});

test('"Clear" also counts while the providers of other teams are on their way', async () => {
  await userEvent.click(button('Team Attending (filter):'));
  await userEvent.click(box('Okafemi, Tunde'));
  await closeList();
  await userEvent.click(button('Apply Filter'));
  panel.openPanel();
  await chooseSurgeryAlone();
  const lift = await hospital.fail('/pt_list/get', { silent: true });
  await userEvent.click(button('Team Attending (filter):'));
  await userEvent.click(button('Clear'));
  expect(applied.map(({ teamAttendingProvidersSelected: { length } }) => length)).toEqual([1, 0]);
  await lift();
});

test('patients who come while roles are being chosen leave the choice as it is', async () => {
  await userEvent.click(button('Team Attending (filter):'));
  await userEvent.click(box('Okafemi, Tunde'));
  await loadPatients();
  await expect.element(box('Okafemi, Tunde')).toBeChecked();
  await closeList();
  await loadPatients();
  panel._refreshListContentRoleSelectors([], []); // the last patient of the chosen provider has left
  await expect.element(button('Team Attending (filter): Okafemi, Tunde')).toBeVisible();
  panel.closePanel();
  expect(applied.map(({ teamAttendingProvidersSelected }) => teamAttendingProvidersSelected)).toMatchObject([
    [{ full_name: 'Okafemi, Tunde' }],
  ]);
});

test('a role that is given up while patients are loaded can be applied as such', async () => {
  for (const isGivenUp of [false, true]) {
    await userEvent.click(button('Team Attending (filter):'));
    await userEvent.click(box('Okafemi, Tunde'));
    if (isGivenUp) await loadPatients();
    await closeList();
    await expect.element(button('Apply Filter')).toBeEnabled();
    await userEvent.click(button('Apply Filter'));
    panel.openPanel();
  }
  expect(applied.map(({ teamAttendingProvidersSelected: { length } }) => length)).toEqual([1, 0]);
});

test('a change of availability whose answer was lost is shown as the hospital has it', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const announced = vi.fn();
  app.mediator.add('Header', { onAvailabilityStatusChanged: announced });
  app.defaultTimeout = 300;
  const offline = await hospital.fail('/user/prefs/get', { cut: true });
  await hospital.fail('/user/prefs/update', { silent: true, times: 1 });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await userEvent.click(page.getByRole('radio', { name: "Don't Disturb" }));
  await expect.element(page.getByText('Failed to save user preferences.')).toBeVisible();
  await expect.element(page.getByRole('status').getByText('Not known whether')).toBeVisible();
  const inboxPanel = new DMNavPanel(app, 'INBOX');
  panel.closePanel();
  inboxPanel.openPanel();
  await expect.element(page.getByRole('status').getByText('Not known whether')).toBeVisible();
  await offline();
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  await expect.element(page.getByRole('status').getByText('Mute inbox notifications.')).toBeVisible();
  await expect.element(page.getByRole('radio', { name: "Don't Disturb" })).toBeChecked();
  expect(announced.mock.calls).toEqual([['DO_NOT_DISTURB']]);

  // So is one that the user has made elsewhere, once the preferences are read again.
  app.userPrefs = { ...app.userPrefs, availability_status: 'AVAILABLE' };
  app.mediator.broadcast('UserPrefsUpdated');
  await expect.element(page.getByRole('radio', { name: 'Available' })).toBeChecked();
  expect(announced).toHaveBeenLastCalledWith('AVAILABLE');
  told.mockRestore();
});

test("the inbox's panel shows the same availability, and no teams", async () => {
  const inboxPanel = new DMNavPanel(app, 'INBOX');
  inboxPanel.render();
  await userEvent.click(page.getByRole('radio', { name: "Don't Disturb" }));
  await expect.element(page.getByRole('status').getByText('Mute inbox notifications.')).toBeVisible();
  panel.closePanel();
  inboxPanel.openPanel();
  await expect.element(page.getByRole('radio', { name: "Don't Disturb" })).toBeChecked();
  await expect.element(button('About')).toBeVisible();
  expect(button('Facility:').elements()).toEqual([]);
});
