import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { readNavFilter, writeNavFilter } from '../src/app/navFilter';
import { signIn } from './signingIn';
import { atRest, checkPage, openApp, receiveLate } from './support';

const button = (page: Page, name: string | RegExp) =>
  page.locator('.ui-active').getByRole('button', { name, exact: true });
const listed = (page: Page) => page.locator('.k7r-jq-dm-patient-list-item');

async function openAddPatient(options: Parameters<typeof openApp>[0] = {}) {
  const app = await openApp(options);
  await signIn(app.page);
  await listed(app.page).first().waitFor();
  await button(app.page, 'Add Pt').click();
  await app.page.getByLabel('Patient Name:').waitFor();
  return app;
}

async function search(page: Page, name: string): Promise<void> {
  await page.getByLabel('Patient Name:').fill(name);
  await page.keyboard.press('Enter');
}

/** Chooses an entry of a list that is open for choice. */
async function choose(page: Page, list: string, entry: string): Promise<void> {
  await button(page, new RegExp(`^${list}`)).click();
  await page.getByRole('option', { name: entry, exact: true }).click();
  await atRest(page);
}

test('a patient from elsewhere in the hospital is found, added to a team, and stands in the list', async () => {
  const { page, hospital } = await openAddPatient();
  expect(await button(page, 'Search').isDisabled()).toBe(true);
  await checkPage(page, 'add-patient');
  await search(page, 'thora quenn');
  await page.getByText('Patients Found:').waitFor();
  await page.getByText('QUENNERLEY, THORA').click();
  await checkPage(page, 'add-patient-encounters');
  await button(page, /^Inpatient, Main Campus/).click();

  await page.getByRole('heading', { name: "Adding 'QUENNERLEY, THORA'" }).waitFor();
  await checkPage(page, 'add-patient-team');
  await button(page, 'Add').click();
  await page.getByText('Please fill out all required fields.').waitFor();
  await choose(page, 'Service', 'Medicine');
  await choose(page, 'Team', 'Medicine Gold');
  await choose(page, 'Sub-Team', 'None');
  await button(page, 'Add').click();
  await listed(page).filter({ hasText: 'QUENNERLEY' }).waitFor();
  expect(hospital.received('/add_pt/add')).toEqual([
    expect.objectContaining({ team_id: 32, sub_team_id: 32, primary_team_ind: 1, consult_ind: 0 }),
  ]);
});

test('whom the search finds depends on what was asked; who was never registered can not be added', async () => {
  const { page, hospital } = await openAddPatient();
  const found = page.locator('.k7r-dm-found-patients');
  await search(page, "o'quillian");
  await found.getByText('No encounter').waitFor();
  expect(await found.getByRole('button').count()).toBe(0);

  // A search that takes too long leaves what was found before, under its own name.
  await search(page, 'q');
  await page.getByText('Search took too long.').waitFor();
  await found.getByText(`Earlier search: "o'quillian"`).click();
  await found.getByText('No encounter').waitFor();

  await page.getByLabel('Patient Name:').fill('');
  expect(await button(page, 'Search').isDisabled()).toBe(true);
  await page.getByText('More Filters').click();
  await page.getByLabel('MRN:').fill('4498001');
  await page.getByLabel('Limit to Inpatients').uncheck();
  // The units of the facility chosen last are those that count.
  const late = hospital.fail('/facility/get_nurse_units', { silent: true, when: { building_cd_list: '3' } });
  await choose(page, 'Facility', "St. Brigid's");
  expect(await button(page, /^Unit Location/).isDisabled()).toBe(true);
  await choose(page, 'Facility', 'Main Campus');
  await expect.poll(() => button(page, /^Unit Location/).isDisabled()).toBe(false);
  await receiveLate(page, 'get_nurse_units', late);
  await choose(page, 'Unit Location', 'Infusion');
  await button(page, 'Search').click();
  await found.getByText('QUENNERLEY, THORA').waitFor();
  const [request] = hospital.received('/patient/search').slice(-1);
  expect(request).toMatchObject({ inpatient_only_ind: 0, mrn: '4498001', building_list: '1,2' });
  expect(request).not.toHaveProperty('patient_name');
});

test('who works at two facilities finds the patients of a unit of either', async () => {
  const { page, hospital } = await openApp();
  const { prefs } = hospital.user(1001);
  const facility = hospital.data.facilities.slice(0, 2).map(({ code, name }) => ({ code, name }));
  const saved = readNavFilter(prefs.nav_history?.[0]?.nav_filter);
  prefs.nav_history = [{ nav_filter: writeNavFilter({ ...saved, facility }) }];
  await signIn(page);
  await button(page, 'Add Pt').click();
  const [person] = hospital.data.people.filter(it => it.encntr_list[0]?.facility === facility[0]?.name);
  await choose(page, 'Unit Location', person?.encntr_list[0]?.nurse_unit ?? '');
  await button(page, 'Search').click();
  await page.locator('.k7r-dm-found-patients').getByRole('button').first().waitFor();
});

test('who was found before never stands under another name, typed or searched for', async () => {
  const { page, hospital } = await openAddPatient();
  const birchley = page.locator('.k7r-dm-found-patients').getByRole('button', { name: 'BIRCHLEY' });
  const earlier = page.getByText('Earlier search: "birchley"');
  await search(page, 'birchley');
  await birchley.waitFor();
  const lift = hospital.fail('/patient/search', { cut: true });
  await search(page, 'quennerley');
  await page.getByText('Failed to open patient search.').waitFor();
  await earlier.waitFor();
  expect(await birchley.isVisible()).toBe(false);
  await checkPage(page, 'add-patient-earlier');
  await page.getByLabel('Patient Name:').fill('birchley');
  await birchley.waitFor();
  await page.getByText('More Filters').click();
  await page.getByLabel('MRN:').fill('4498001');
  await earlier.waitFor();
  await page.getByLabel('MRN:').fill('');
  lift();

  // An answer that comes while the next name is typed.
  const answer = hospital.fail('/patient/search', { silent: true });
  await search(page, 'birchley');
  await page.getByLabel('Patient Name:').fill('quennerley');
  await receiveLate(page, '/patient/search', answer);
  await earlier.waitFor();
  expect(await birchley.isVisible()).toBe(false);
});

test('who has chosen no facility is led to it', async () => {
  const { page, hospital } = await openApp();
  const riverside = hospital.data.facilities.find(({ name }) => name.startsWith('Riverside'));
  if (riverside) riverside.building_cd_list = '';
  await signIn(page, 'DEMO', 'nurse');
  hospital.data.facilities.push(JSON.parse('null')); // an entry that can't be read takes nothing from the others
  await page.getByRole('dialog', { name: 'Menu' }).waitFor();
  await page.keyboard.press('Escape');
  await button(page, 'Add Pt').click();
  await search(page, 'thora');
  await page.getByText('Please fill out all required fields.').waitFor();
  await page.getByText('This field is required.').waitFor();
  await checkPage(page, 'add-patient-no-facility');
  expect(hospital.received('/patient/search')).toEqual([]);

  // The keyboard is enough, also for a facility of which no building is known.
  await page.keyboard.press('Enter');
  await page.keyboard.press('r');
  await page.keyboard.press('Enter');
  await button(page, 'Facility: Riverside Clinic').waitFor();
  await button(page, 'Search').press('Enter');
  await page.getByText('No matches for "thora".').waitFor();
  expect(hospital.received('/patient/search')).toEqual([expect.objectContaining({ building_list: '' })]);
});

test('a patient is added once, to the team on screen, or the user reads why not', async () => {
  const { page, hospital } = await openAddPatient();
  for (const facility of hospital.data.facilities) facility.code = ''; // only their names differ
  await search(page, 'birchley');
  await page.locator('.k7r-dm-found-patients').getByRole('button').click();
  await choose(page, 'Service', 'Medicine');
  await choose(page, 'Team', 'Medicine Blue');
  await choose(page, 'Sub-Team', 'None');
  await page.getByText('BIRCHLEY, TOMAS is already on this team.').waitFor();
  await button(page, 'Add').click();
  await page.getByText('Cannot Add Patient').waitFor();
  expect(hospital.received('/add_pt/add')).toEqual([]);

  // A facility whose lists do not come leaves none of another facility's.
  const lift = hospital.fail('/service/list/get', { status: 503 });
  await choose(page, 'Facility', "St. Brigid's");
  await page.getByText('Failed to retrieve service list.').waitFor();
  expect(await button(page, /^Team/).isDisabled()).toBe(true);
  lift();
  await button(page, 'Try Again').click();
  await choose(page, 'Service', 'Medicine');

  // Its only team and sub-team are chosen by themselves; it is closed to the user.
  await button(page, 'Sub-Team: None').waitFor();
  await button(page, 'Add').click();
  await page.getByText('Only members of Medicine West may add patients.').waitFor();
  await page.getByText('BIRCHLEY, TOMAS may not be on Medicine - Medicine West.').waitFor();
  await checkPage(page, 'add-patient-refused');

  // "Add" before the team's own answers have come waits for them.
  const answer = hospital.fail('/team/info/get', { silent: true, when: { team_id: 36 } });
  await choose(page, 'Service', 'Pediatrics');
  await button(page, 'Sub-Team: None').waitFor();
  await button(page, 'Add').click();
  expect(hospital.received('/add_pt/add')).toHaveLength(1);
  answer();
  await listed(page).first().waitFor();
  expect(hospital.received('/add_pt/add').slice(1)).toEqual([
    expect.objectContaining({ team_id: 36, primary_team_ind: 1 }),
  ]);
});

test('who leaves before the patient is added reads when it failed, and can search for the next one', async () => {
  const { page, hospital } = await openAddPatient();
  const found = page.locator('.k7r-dm-found-patients').getByRole('button');
  const checks = () => hospital.received('/pt_list/pt/check_exists').length;
  const begin = async () => {
    const before = checks();
    await found.click();
    await choose(page, 'Service', 'Cardiology');
    await button(page, 'Sub-Team: None').waitFor();
    await expect.poll(checks).toBe(before + 1);
  };
  const leave = async () => {
    await page.evaluate(() => window.daxelMobile?.goBack());
    await page.getByRole('heading', { name: 'Add Patient' }).waitFor();
  };
  await search(page, 'birchley');
  await begin();
  const fail = hospital.fail('/pt_list/pt/check_exists', { refused: 'Locked', silent: true });
  await button(page, 'Add').click();
  await expect.poll(checks).toBe(2);
  await leave();
  fail();
  await page.getByText('BIRCHLEY, TOMAS may not be on Cardiology - Heart Failure.').waitFor();

  await begin();
  const answer = hospital.fail('/add_pt/add', { silent: true });
  await button(page, 'Add').click();
  await expect.poll(() => hospital.received('/add_pt/add')).toHaveLength(1);
  await leave();
  await page.getByLabel('Patient Name:').fill('thora');
  await receiveLate(page, '/add_pt/add', answer);
  await atRest(page);
  expect(await page.getByLabel('Patient Name:').inputValue()).toBe('thora');
  expect(await page.getByLabel('Patient Name:').isVisible()).toBe(true);
});
