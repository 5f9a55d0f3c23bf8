import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import type { EncounterSearchRecord } from '../patients/foundPatients';
import type { EntityToken } from '../recipients/EntityToken';
import { signedInApp } from '../testing/signedInApp';
import { pages } from '../ui';
import { DMInboxSelectRegarding, type RegardingEntity } from './DMInboxSelectRegarding';

async function openPicker() {
  const { app, hospital } = await signedInApp();
  const dialog = vi.spyOn(app, 'showNetworkErrorDialog');
  const picks: [RegardingEntity, EncounterSearchRecord][] = [];
  const caller = document.createElement('div');
  caller.className = 'ui-page';
  app.openPage(caller);
  const picker = new DMInboxSelectRegarding(
    app,
    (...pick) => {
      picks.push(pick);
      app.goBack();
    },
    { title: 'Select patient' },
  );
  return { app, hospital, picker, picks, dialog, caller };
}

const row = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.ui-active .ui-row')].find(it =>
    it.textContent?.includes(name),
  );
const tab = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.ui-active nav button')].find(it => it.textContent === name);

test("the user's own patients can be picked while nothing can be searched for", async () => {
  const { app, hospital, picker, picks, dialog, caller } = await openPicker();
  await hospital.fail('/get_med_services', { status: 503 });
  await hospital.fail('/facility/list/get', { status: 503 });
  app.openPage(picker.jqDom, null, true);
  await expect.poll(() => row('ABERNALD')).toBeDefined();
  expect(dialog).not.toHaveBeenCalled();

  row('ABERNALD')?.click();
  const [[patient, encounter] = []] = picks;
  expect(patient).toMatchObject({
    parent_entity_name: 'ENCOUNTER',
    parent_entity_id: encounter?.encntr_id,
    display_name: 'ABERNALD, ROSALIND',
    race: '',
  });
  expect(Object.keys(patient ?? {})).not.toContain('age');
  expect(pages.active).toBe(caller);
});

test('patients who were loaded long before the page opens are asked for again, and stay if that fails', async () => {
  const { app, hospital, picker } = await openPicker();
  await expect.poll(() => picker.jqDom.textContent).toContain('ABERNALD');
  onTestFinished(() => void vi.useRealTimers());
  const openLater = () => {
    vi.setSystemTime(Date.now() + 3_600_000);
    app.openPage(picker.jqDom);
  };
  openLater();
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(2);
  await expect.poll(() => row('ABERNALD')).toBeDefined();
  app.goBack();

  await hospital.fail('/pt_list/get', { status: 503 });
  openLater();
  await expect.element(page.getByText('Failed to open patient search.')).toBeVisible();
  await expect.poll(() => row('ABERNALD')).toBeDefined();
});

test('after a pick the page opens afresh; without one, as it was left', async () => {
  const { app, picker, picks } = await openPicker();
  app.openPage(picker.jqDom);
  tab('Pt Search')?.click();
  const field = () => document.querySelector<HTMLInputElement>('.ui-active [name="patient_name"]');
  await expect.poll(field).not.toBeNull();
  const input = field();
  if (input) input.value = 'zeller';
  app.goBack();

  app.openPage(picker.jqDom);
  expect(field()?.value).toBe('zeller');
  tab('Pt List')?.click();
  await expect.poll(() => row('BIRCHLEY')).toBeDefined();
  row('BIRCHLEY')?.click();
  expect(picks).toHaveLength(1);

  app.openPage(picker.jqDom);
  expect(field()).toBeNull();
  expect(tab('Pt List')?.ariaCurrent).toBe('page');
  await expect.poll(() => row('BIRCHLEY')).toBeDefined();
});

test('a team or a service can be picked where the caller takes one', async () => {
  const { app } = await signedInApp();
  app.userPrefs = { facility_list: [{ code: '101,102', name: 'Main Campus' }] };
  const groups: EntityToken[] = [];
  const fnGroupSelected = (group: EntityToken) => {
    groups.push(group);
    app.goBack();
  };
  const caller = document.createElement('div');
  caller.className = 'ui-page';
  app.openPage(caller);
  const picker = new DMInboxSelectRegarding(app, () => {}, { fnGroupSelected });
  app.openPage(picker.jqDom);
  await page.getByRole('button', { name: 'Team' }).click();
  await page.getByRole('button', { name: 'Medicine' }).click();
  await page.getByRole('checkbox', { name: 'Medicine Gold - Nights' }).click();
  app.openPage(picker.jqDom);
  await page.getByRole('button', { name: 'Service' }).click();
  await page.getByRole('checkbox', { name: 'Surgery' }).click();
  expect(groups).toEqual([
    { parent_entity_name: 'TEAM', parent_entity_id: 44, display_name: 'Medicine - Nights' },
    { parent_entity_name: 'SERVICE', parent_entity_id: 22, display_name: 'Surgery' },
  ]);
  expect(pages.active).toBe(caller);
});
