import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, atRest, checkPage, openApp, receiveLate, swipe } from './support';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const heading = (page: Page, name: string) => page.getByRole('heading', { name });
const patient = (page: Page, name: string, team = '') =>
  page.getByRole('listitem').filter({ hasText: name }).filter({ hasText: team });
const picked = (page: Page, name: string) =>
  page.getByRole('checkbox', { name: `Select ${name}` }).isChecked();

/** Signs in, selects patients of the list ("NAME" or "NAME/team") and goes on to the choice of a role. */
async function signOut(...names: string[]): Promise<App> {
  const app = await openApp();
  const { page } = app;
  await signIn(page);
  await swipe(page, patient(page, 'ABERNALD'), 'right');
  for (const entry of names) {
    const [name = '', team] = entry.split('/');
    await patient(page, name, team)
      .getByRole('checkbox', { name: `Select ${name}` })
      .check();
  }
  await button(page, 'Sign-out').click();
  await heading(page, 'Which role are you signing out?').waitFor();
  return app;
}

/** On to the choice of the new primary contact. */
async function chooseRole(page: Page): Promise<void> {
  await button(page, 'Primary Contact').click();
  await heading(page, 'Who is the new primary contact?').waitFor();
  await heading(page, 'Recent Providers:').waitFor();
}

async function search(page: Page, name: string): Promise<void> {
  await page.getByLabel('Search for Provider:').fill(name);
  await page.keyboard.press('Enter');
}

test('two patients go to a colleague found by name, and the user reads who got whom', async () => {
  const { page, hospital } = await signOut('ABERNALD', 'GARROWBY');
  await checkPage(page, 'select-role');
  await chooseRole(page);
  await page.getByRole('group').getByText('For 2 patients').waitFor();
  await checkPage(page, 'select-provider');

  await search(page, 'Fenwright');
  await page
    .getByText('Your search returned 22 results, but only the first 20 providers are shown.')
    .waitFor();
  await search(page, 'Fenwright, Ada');
  await expect.poll(() => button(page, 'Fenwright').count()).toBe(1);
  expect(await page.getByText('Your search returned 22 results').count()).toBe(0);
  await checkPage(page, 'select-provider-found');
  await button(page, 'Fenwright, Ada').click();

  await heading(page, 'Patients').waitFor();
  await page.getByText(/ABERNALD, \w+; GARROWBY, \w+ signed out/).waitFor();
  await page.getByText('Primary Contact: Fenwright, Ada').waitFor();
  await checkPage(page, 'signed-out');
  const { userId } = hospital.data.clinicians.find(({ fullName }) => fullName === 'Fenwright, Ada') ?? {};
  const sent = hospital.received('/pt_list/pt/update_provider');
  expect(sent.map(it => [it.person_id, it.role_id, it.parent_entity_id]).sort()).toEqual([
    [5101, 51, userId],
    [5107, 51, userId],
  ]);

  // The way back leads through the same pages, but these patients are done with.
  await button(page, 'Pt List').waitFor();
  await page.evaluate(() => window.daxelMobile?.goBack());
  await page
    .getByRole('main')
    .getByText('To sign out patients, select them in the patient list first.')
    .waitFor();
  await button(page, 'Ashgrove, Lena').click();
  await page.getByText('No patients selected.').waitFor();
  expect(hospital.received('/pt_list/pt/update_provider')).toHaveLength(2);
});

test('the second tap on a role chooses no provider on the page that comes up under it', async () => {
  const { page, hospital } = await signOut('ABERNALD');
  await atRest(page);
  const role = await button(page, 'Primary Contact').boundingBox();
  if (!role) throw new Error('No role is on screen');
  await page.mouse.dblclick(role.x + 100, role.y + role.height / 2, { delay: 30 });
  await heading(page, 'Who is the new primary contact?').waitFor();
  await atRest(page);
  expect(await heading(page, 'Select Provider').isVisible()).toBe(true);
  expect(hospital.received('/pt_list/pt/update_provider')).toEqual([]);
});

test('who could not be signed out is named, and stays selected for another try', async () => {
  const { page, hospital } = await signOut('ABERNALD', 'GARROWBY', 'HADDARANI');
  hospital.fail('/pt_list/pt/update_provider', { refused: 'Locked', when: { person_id: 5108 } });
  await chooseRole(page);
  await button(page, 'No Provider').click();
  const failure = page.getByRole('dialog', { name: 'Sign-out' });
  await failure.getByRole('listitem').getByText('HADDARANI').waitFor();
  await failure.getByText(/ABERNALD, \w+; GARROWBY, \w+ signed out/).waitFor();
  await checkPage(page, 'sign-out-failed');
  await failure.getByRole('button', { name: 'OK' }).click();
  await page.getByText('1 Selected').waitFor();
  expect(await picked(page, 'HADDARANI')).toBe(true);
  expect(await picked(page, 'ABERNALD')).toBe(false);
  expect(hospital.received('/pt_list/pt/update_provider').map(it => it.parent_entity_id)).toEqual([0, 0, 0]);
});

test('who goes off shift without a network reads who is not signed out, until they have read it', async () => {
  const { page, hospital } = await signOut('ABERNALD', 'GARROWBY');
  await chooseRole(page);
  for (const resource of ['/pt_list/pt/update_provider', '/team/role/default_provider/update'] as const)
    hospital.fail(resource, { cut: true });
  hospital.fail('/pt_list/get', { cut: true });
  await button(page, 'No Provider').click();
  const failure = page.getByRole('dialog', { name: 'Sign-out' });
  await failure.getByText('Failed to sign-out patients.').waitFor();
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await page.waitForTimeout(500);
  expect(await failure.getByRole('listitem').allTextContents()).toEqual([
    'ABERNALD, ROSALIND',
    'GARROWBY, LINNEA',
  ]);
  await failure.getByRole('button', { name: 'OK' }).click();
  expect(await picked(page, 'ABERNALD')).toBe(true);
  await page.getByText('2 Selected').waitFor();
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(4); // first, to look for them, anew, and by the test
});

test('who has left the team before the sign-out leaves the list, too', async () => {
  const { page, hospital } = await signOut('GARROWBY');
  await chooseRole(page);
  hospital.data.rows = hospital.data.rows.filter(row => !row.patient_name.startsWith('GARROWBY'));
  await button(page, "D'Orvelle, Marc").click();
  const failure = page.getByRole('dialog', { name: 'Sign-out' });
  await failure.getByRole('listitem').getByText('GARROWBY').waitFor();
  await failure.getByRole('button', { name: 'OK' }).click();
  await patient(page, 'GARROWBY').waitFor({ state: 'detached' });
});

test('whom the user selects before a removal or a sign-out is answered stays selected', async () => {
  const { page, hospital } = await signOut('ABERNALD');
  const refuse = hospital.fail('/pt_list/pt/update_provider', { refused: 'Locked', silent: true });
  await chooseRole(page);
  await button(page, "D'Orvelle, Marc").click();
  await expect.poll(() => hospital.received('/pt_list/pt/update_provider')).toHaveLength(1);
  await page.evaluate(() => window.daxelMobile?.hideLoad()); // as who goes on without waiting
  await button(page, 'Actions for GARROWBY').click();
  await button(page, 'Select patients').click();
  await page.getByRole('checkbox', { name: 'Select GARROWBY' }).check();
  refuse();
  const failure = page.getByRole('dialog', { name: 'Sign-out' });
  await failure.getByRole('listitem').getByText('ABERNALD').waitFor();
  await failure.getByRole('button', { name: 'OK' }).click();
  await page.getByText('1 Selected').waitFor();
  expect([await picked(page, 'GARROWBY'), await picked(page, 'ABERNALD')]).toEqual([true, false]);

  const remove = hospital.fail('/pt_list/pt/remove', { silent: true });
  await button(page, 'Remove').click();
  await page.getByRole('dialog', { name: 'Remove Patients' }).getByRole('button', { name: 'Remove' }).click();
  await expect.poll(() => hospital.received('/pt_list/pt/remove')).toHaveLength(1);
  await page.evaluate(() => window.daxelMobile?.goBack());
  await page.getByRole('checkbox', { name: 'Select ABERNALD' }).check();
  remove();
  await patient(page, 'GARROWBY').waitFor({ state: 'detached' });
  await page.evaluate(() => new Promise(resolve => setTimeout(resolve, 200))); // the footer ends a selection after 100 ms
  await page.getByText('1 Selected').waitFor();
  expect(await picked(page, 'ABERNALD')).toBe(true);
});

test('nobody is signed out when a late search has hidden some of the patients', async () => {
  const { page, hospital } = await signOut('ABERNALD', 'GARROWBY');
  await chooseRole(page);
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('NewPtListFilter', ['garrowby']));
  await button(page, 'Ashgrove, Lena').click();
  await page.getByText('The selection has changed.').waitFor();
  await page.getByText('1 Selected').waitFor();
  expect(hospital.received('/pt_list/pt/update_provider')).toEqual([]);
});

test('a role that its teams sign out differently says why it is closed; going back ends the selection', async () => {
  const { page, hospital } = await signOut('ABERNALD', 'BIRCHLEY/Medicine Gold');
  await button(page, 'Team Attending').click();
  await page.getByText('Unable to sign-out of this role.').waitFor();
  await page.getByText('configured for multiple conflicting sign-out methods').waitFor();
  await chooseRole(page);
  expect(await page.getByText('Unable to sign-out of this role.').count()).toBe(0);
  await button(page, 'Back').click();
  await page.getByRole('heading', { name: 'Select Role' }).waitFor();
  await button(page, 'Back').click();
  await button(page, 'Pt List').waitFor();
  expect(hospital.received('/pt_list/pt/update_provider')).toEqual([]);
});

test('the search shows only what was asked for last, and leaves the field to who goes on typing', async () => {
  const { page, hospital } = await signOut('ABERNALD');
  await chooseRole(page);
  const field = page.getByLabel('Search for Provider:');
  await button(page, 'Search').click();
  await page.getByText('Please enter a name into the Search By Last Name field.').waitFor();

  const answerFirst = hospital.fail('/provider/search', { silent: true, times: 1 });
  await search(page, 'Fenwright, Ada');
  await page.getByRole('status', { name: 'Searching' }).waitFor();
  await expect.poll(() => hospital.received('/provider/search')).toHaveLength(1);
  await field.click();
  await field.fill('Paula Marisanto');
  await page.keyboard.press('Enter');
  await button(page, 'Marisanto, Paula').waitFor();
  await field.click();
  await receiveLate(page, '/provider/search', answerFirst);
  expect(await button(page, 'Fenwright').count()).toBe(0);
  expect(await field.evaluate(element => element === document.activeElement)).toBe(true);

  // "Last First" is tried as well.
  await search(page, 'Okafemi Tunde');
  await button(page, 'Okafemi, Tunde').waitFor();
  expect(
    hospital
      .received('/provider/search')
      .slice(-2)
      .map(({ terms }) => terms.map(it => it.term)),
  ).toEqual([
    ['TUNDE', 'OKAFEMI'],
    ['OKAFEMI', 'TUNDE'],
  ]);

  hospital.fail('/provider/search', { cut: true, times: 1 });
  await search(page, 'Ashgrove');
  await page.getByText('Failed to find providers.').waitFor();
  const earlier = page.getByText('Earlier search: "Okafemi Tunde"');
  await earlier.waitFor();
  expect(await button(page, 'Okafemi, Tunde').isVisible()).toBe(false);
  await checkPage(page, 'select-provider-earlier');
  await earlier.click();
  await button(page, 'Okafemi, Tunde').waitFor();
  await search(page, 'Nobody');
  await page.getByText('No matches found.').waitFor();
  const asked = hospital.received('/provider/search').length;
  await search(page, 'Okafemi Tunde');
  await button(page, 'Okafemi, Tunde').waitFor();
  expect(hospital.received('/provider/search'), 'the same question again').toHaveLength(asked);

  await page.getByLabel('Physicians Only').check();
  await button(page, 'Clear').click();
  expect(await field.inputValue()).toBe('');
  expect(await page.getByLabel('Physicians Only').isChecked()).toBe(false);
});

test('recent providers that come late push nothing under the finger that is on its way to the search', async () => {
  const { page, hospital } = await signOut('ABERNALD');
  const lift = hospital.fail('/pt_list/sign_out/providers/get', { silent: true });
  await button(page, 'Primary Contact').click();
  const field = page.getByLabel('Search for Provider:');
  await field.waitFor();
  await page.waitForTimeout(600); // the user has seen it
  const { x, y } = (await field.boundingBox()) ?? { x: 0, y: 0 };
  lift();
  await button(page, 'Ashgrove, Lena').waitFor();
  await page.touchscreen.tap(x + 20, y + 20);
  await expect.poll(() => field.evaluate(element => element === document.activeElement)).toBe(true);
});
