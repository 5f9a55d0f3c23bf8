import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn, startPage } from './signingIn';
import { allAnswered, atRest, checkPage, openApp, receiveLate, swipe } from './support';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const patients = (page: Page) => page.locator('.k7r-jq-dm-patient-list-item');

async function openList(options: Parameters<typeof openApp>[0] = {}) {
  const app = await openApp(options);
  await signIn(app.page);
  await patients(app.page).first().waitFor();
  return app;
}

/** Swipes a patient to the right, which brings out the boxes. */
async function selectPatients(page: Page): Promise<void> {
  await swipe(page, patients(page).first(), 'right');
  await button(page, 'Cancel').waitFor();
}

test('new users read how the page works; one without a team is then led to the choice of teams', async () => {
  const { page } = await openApp({ stored: { show_patient_list_overlay: 'true' } });
  await signIn(page, 'DEMO', 'nurse');
  const help = page.getByRole('dialog', { name: 'How to use the patient list' });
  await help.getByText('SWIPE RIGHT').waitFor();
  await checkPage(page, 'introduction');
  expect(await button(page, 'Prior').isDisabled()).toBe(true);
  await page.getByLabel("Don't show this message again").check();
  await button(page, 'Next').click();
  await button(page, 'Next').click();
  await help.getByText('TAP "Search"').waitFor();
  expect(await button(page, 'Next').isDisabled()).toBe(true);
  expect(await page.getByLabel("Don't show this message again").isChecked()).toBe(true);

  await page.evaluate(() => document.documentElement.style.setProperty('font-size', '200%'));
  const { y = 0, height = 0 } = (await button(page, 'OK').boundingBox()) ?? {};
  expect(y + height, 'the end of "OK" with large text').toBeLessThan(844);
  const isCovered = (label: Element) => label.scrollHeight > label.clientHeight;
  expect(await help.locator('label').evaluate(isCovered), 'the end of what stands above it').toBe(false);
  await page.evaluate(() => document.documentElement.style.setProperty('font-size', '130%'));
  await page.setViewportSize({ width: 740, height: 360 });
  const widthOf = async (part: string) => (await help.locator(part).boundingBox())?.width;
  const besideButtons = 'no text comes out beside the buttons on a phone on its side';
  expect(await widthOf('.k7r-dm-introduction-buttons'), besideButtons).toBe(
    await widthOf('.k7r-dm-introduction-screen'),
  );
  await button(page, 'OK').click();
  await help.waitFor({ state: 'detached' });
  await page.getByRole('dialog', { name: 'Menu' }).waitFor();
  expect(await page.evaluate(() => localStorage.getItem('show_patient_list_overlay'))).toBe('false');
});

test('a search keeps its text and its focus while the list loads again, and gives way to the filter', async () => {
  const { page, hospital } = await openList();
  const all = await patients(page).count();
  await button(page, /^Filter DC/).click();
  await button(page, /^Filter DC/).click();
  await button(page, 'Filter DC Green').waitFor();
  const green = await patients(page).count();
  expect(green).toBeLessThan(all);

  await patients(page).last().scrollIntoViewIfNeeded();
  await button(page, 'Search').click();
  const field = page.getByRole('searchbox', { name: 'Search patient list' });
  await page.keyboard.type('calder ');
  await expect.poll(() => patients(page).count()).toBe(2);
  await page.getByRole('status').getByText(`2 of ${all} patients`).waitFor();
  expect(await page.evaluate(() => scrollY), 'the first match is in sight').toBe(0);
  await page.keyboard.press('Backspace');
  await checkPage(page, 'patient-search');
  await page.keyboard.type('wi');
  const answer = hospital.fail('/pt_list/get', { silent: true });
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  await receiveLate(page, '/pt_list/get', answer);
  await page.getByText('Loading the patients again').waitFor({ state: 'detached' });
  expect(await patients(page).count()).toBe(2);
  expect(await field.inputValue()).toBe('calderwi');
  expect(await field.evaluate(element => element === document.activeElement)).toBe(true);

  await button(page, 'Close search').click();
  await expect.poll(() => patients(page).count()).toBe(green);

  // Emptied and closed at once, it leaves nobody hidden either.
  await button(page, 'Search').click();
  await page.keyboard.type('calder');
  await expect.poll(() => patients(page).count()).toBe(2);
  await field.fill('');
  await button(page, 'Close search').click();
  await expect.poll(() => patients(page).count()).toBe(green);
  for (const colour of ['Red', 'Blue', 'ALL']) {
    await button(page, /^Filter DC/).click();
    await button(page, `Filter DC ${colour}`).waitFor();
  }
  expect(await patients(page).count()).toBe(all);
});

test('a filter that ends with a change hides nobody, also when the list cannot be loaded again', async () => {
  const { page, hospital } = await openList();
  const all = await patients(page).count();
  await button(page, /^Filter DC/).click();
  await expect.poll(() => patients(page).count()).toBeLessThan(all);
  hospital.fail('/pt_list/get', { cut: true });
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('DischargePlanItemUpdate'));
  await button(page, 'Filter DC ALL').waitFor();
  await expect.poll(() => patients(page).count()).toBe(all);
});

test('patients who come to the list move nobody else under the finger, nor does a load that fails', async () => {
  const { page, hospital } = await openList();
  const patient = (name: string) => patients(page).filter({ hasText: name });
  const place = (name: string) => patient(name).evaluate(row => Math.round(row.getBoundingClientRect().top));
  const add = (name: string) => {
    const row = hospital.data.rows.find(it => it.patient_name.startsWith('LARKHURST'));
    if (row) hospital.data.rows.push({ ...row, patient_name: name, person_id: hospital.data.rows.length });
    return page.evaluate(() => window.daxelMobile?.mediator.broadcast('PatientAdded'));
  };
  const topmost = await place('ABERNALD');
  await add('AASTRUP, NEW');
  await patient('AASTRUP').waitFor();
  expect(await place('AASTRUP'), 'at its start the list shows who comes').toBe(topmost);

  await patient('LARKHURST').evaluate(row => row.scrollIntoView({ block: 'center' }));
  const before = await place('LARKHURST');
  await add('ABBOTT, NEW');
  await patient('ABBOTT').waitFor();
  await atRest(page);
  expect(await place('LARKHURST')).toBe(before);

  await button(page, /^Sort/).click();
  await button(page, 'Descending').click();
  await patients(page).first().filter({ hasText: 'ZIMMERLANE' }).waitFor();
  expect(await page.evaluate(() => scrollY), 'another order begins at its first patient').toBe(0);
  await patient('LARKHURST').evaluate(row => row.scrollIntoView({ block: 'center' }));

  const lift = hospital.fail('/pt_list/get', { cut: true });
  await add('ACKROYD, NEW');
  await page.getByText('Failed to retrieve patient list. It is as of').waitFor();
  await checkPage(page, 'outdated-list');
  expect(await patient('LARKHURST').isVisible()).toBe(true);
  lift();
  await button(page, 'Try Again').click();
  await patient('ACKROYD').waitFor();
  await page.getByText('Failed to retrieve patient list.').waitFor({ state: 'detached' });
});

test('the shift chooses the view; the options decide what it shows, also after the next sign-in', async () => {
  const { page } = await openApp();
  await page.clock.setFixedTime(new Date().setHours(10, 0));
  await signIn(page);
  await button(page, 'View: Day').click();
  await checkPage(page, 'view-menu');
  await button(page, 'Options').click();
  await checkPage(page, 'options');
  expect(await page.getByRole('combobox', { name: 'Collapse more than' }).count()).toBe(1);
  await page.getByRole('checkbox', { name: 'Show Task List' }).first().check();
  await page.getByRole('combobox', { name: 'Collapse more than' }).first().selectOption('2');
  await page.getByLabel('Night shift starts at').selectOption('12:00 PM');
  await button(page, 'Save options').click();
  await page.getByRole('checkbox', { name: 'Wean oxygen' }).waitFor();

  await button(page, 'View: Day').click();
  await button(page, 'Night View').click();
  await button(page, 'View: Night').waitFor();
  await page.reload();
  await page.getByLabel('Password:').fill('demo');
  await button(page, 'Secure Login').click();
  await startPage(page);
  await button(page, 'View: Night').click();
  await button(page, 'Options').click();
  expect(await page.getByLabel('Night shift starts at').inputValue()).toBe('12:00 PM');
  await button(page, 'Cancel').click();
  await button(page, 'View: Night').waitFor();
});

test('selected patients are counted, and the bar below offers what can be done with them', async () => {
  const { page } = await openList();
  await selectPatients(page);
  expect(await button(page, 'Remove').count()).toBe(0);

  await page.getByRole('checkbox', { name: 'Select All' }).check();
  const all = await patients(page).count();
  await page.getByText(`${all} Selected`).waitFor();
  await page.getByRole('status').getByText(`${all} patients selected`).waitFor();
  await checkPage(page, 'selection');
  await page.getByRole('checkbox', { name: /^Select ABERNALD/ }).uncheck();
  await expect.poll(() => page.getByRole('checkbox', { name: 'Select All' }).isChecked()).toBe(false);
  await button(page, 'Sign-out').click();
  await page.getByRole('heading', { name: 'Select Role' }).waitFor();
  await button(page, 'Back').click();
  await button(page, /^Pt List/).waitFor();
  expect(await button(page, 'Menu').isVisible()).toBe(true);
});

test('who may not remove the selected yet, or thinks better of it, still has them selected', async () => {
  const { page } = await openList({ stored: { k7r_pt_list_view_selected: 'Night' } });
  await button(page, /^View/).click();
  await button(page, 'Night View').click();
  await selectPatients(page);
  const all = page.getByRole('checkbox', { name: 'Select All' });
  await all.check();
  await button(page, 'Remove').click();
  await page.getByRole('dialog', { name: 'Remove Patients' }).getByRole('button', { name: 'Close' }).click();
  await button(page, 'Remove').waitFor();
  await expect.poll(() => all.isChecked()).toBe(true);

  await page.getByRole('checkbox', { name: 'Repeat chest film' }).check();
  await button(page, 'Remove').click();
  await page.getByText('There are pending Changes.').waitFor();
  expect(await all.isChecked()).toBe(true);
});

test('who comes back to the list after a while sees the patients as they are now', async () => {
  const { page, hospital } = await openList();
  const open = () => patients(page).first().locator('.k7r-dm-patient-name').click();
  await open();
  await page.getByRole('heading', { name: 'Handoff' }).waitFor();
  await page.evaluate(() => window.daxelMobile?.goBack());
  await atRest(page);
  expect(hospital.received('/pt_list/get')).toHaveLength(1);

  await open();
  await page.getByRole('heading', { name: 'Handoff' }).waitFor();
  for (const row of hospital.data.rows) row.room = '77';
  await page.clock.setFixedTime(Date.now() + 10 * 60_000);
  await page.evaluate(() => window.daxelMobile?.goBack());
  await patients(page).first().getByText('77', { exact: true }).waitFor();
});

test('a line that comes above the patients leads no finger to the one above', async () => {
  const { page, hospital } = await openList();
  hospital.fail('/pt_list/get', { status: 503 });
  const tapped = await page.evaluate(() => {
    const { x = 0, y = 0 } =
      document.querySelectorAll('.k7r-dm-patient-name')[2]?.getBoundingClientRect() ?? {};
    return new Promise(resolve => {
      new MutationObserver((_, drawn) => {
        if (!document.querySelector('.k7r-dm-header-note')) return;
        drawn.disconnect();
        resolve(document.elementFromPoint(x, y)?.closest('button')?.textContent);
      }).observe(document.body, { childList: true, subtree: true });
      window.daxelMobile?.mediator.broadcast('RequestToReloadPatients');
    });
  });
  expect(tapped).toBeUndefined();
});

test.each(['Day', 'Task List'] as const)(
  'a line that goes from above the patients leads no finger to the next one, who has changed meanwhile (%s)',
  async view => {
    const { page, hospital } = await openList();
    await page.evaluate(
      name => window.daxelMobile?.mediator.broadcast('PatientListViewUpdated', [name]),
      view,
    );
    const lift = hospital.fail('/pt_list/get', { status: 503 });
    const reload = () => window.daxelMobile?.mediator.broadcast('RequestToReloadPatients');
    await page.evaluate(reload);
    await page.locator('.k7r-dm-header-note').waitFor();
    lift();
    for (const row of hospital.data.rows) row.unit = '77';
    await page.waitForTimeout(500); // until the rows take taps again
    const tapped = await page.evaluate(() => {
      const { bottom = 0 } = document.querySelectorAll('main ul > li')[2]?.getBoundingClientRect() ?? {};
      const hit = () => document.elementFromPoint(120, bottom - 10)?.closest('button')?.textContent;
      const before = hit();
      return new Promise(resolve => {
        new MutationObserver((_, drawn) => {
          const isDrawn = document.querySelector('main ul')?.textContent?.includes('77');
          if (document.querySelector('.k7r-dm-header-note') || !isDrawn) return;
          drawn.disconnect();
          resolve([before !== undefined, hit()]);
        }).observe(document.body, { childList: true, subtree: true });
        window.daxelMobile?.mediator.broadcast('RequestToReloadPatients');
      });
    });
    expect(tapped).toEqual([true, undefined]);
  },
);

test('whose menu was open while the list was loaded again is the one who is removed', async () => {
  const { page, hospital } = await openList();
  await button(page, /^Actions for BIRCHLEY/)
    .last()
    .click();
  const loads = hospital.received('/pt_list/get').length;
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('RequestToReloadPatients'));
  await expect.poll(() => hospital.received('/pt_list/get').length).toBe(loads + 1);
  await atRest(page);
  await button(page, 'Remove patient').click();
  const question = page.getByRole('dialog', { name: 'Remove Patients' });
  await expect
    .poll(() => question.getByRole('listitem').allInnerTexts())
    .toEqual([expect.stringMatching(/^BIRCHLEY, TOMAS .*Medicine Gold$/s)]);
});

test("the phone's back key ends the help, a selection and a search; ticks are not left behind without a word", async () => {
  const { page } = await openList({ phone: 'android', stored: { show_patient_list_overlay: 'true' } });
  const pressBack = () => page.evaluate(() => window.simulatedPhone?.pressBack());
  const hasClosed = page.getByText('The app has closed');
  const help = page.getByRole('dialog', { name: 'How to use the patient list' });
  await help.getByLabel("Don't show this message again").check();
  await pressBack();
  await help.waitFor({ state: 'detached' });
  expect(await page.evaluate(() => localStorage.getItem('show_patient_list_overlay'))).toBe('false');

  await button(page, /^View/).click();
  await button(page, 'Night View').click();
  await page.getByRole('checkbox', { name: 'Repeat chest film' }).check();
  await button(page, 'Search').click();
  await selectPatients(page);

  await pressBack();
  await button(page, 'Save Changes').waitFor();
  await pressBack();
  await button(page, 'Search').waitFor();
  await pressBack();
  await page.getByText('There are pending Changes.').waitFor();
  expect(await hasClosed.count()).toBe(0);
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();

  await button(page, 'Menu').click();
  await button(page, 'Log Out').click();
  await page.getByRole('heading', { name: 'Secure Logout' }).waitFor();
  await page.getByText('There are pending Changes in the patient list. They will be lost.').waitFor();
  await button(page, 'Cancel').click();
  await button(page, 'Discard').click();
  await button(page, /^Pt List/).waitFor();
  await pressBack();
  await hasClosed.waitFor();
});

test('the back key does not log out who reads of a failure, and ticked tasks are still there after it', async () => {
  const { page, hospital } = await openList({ phone: 'android' });
  await button(page, /^View/).click();
  await button(page, 'Night View').click();
  const box = page.getByRole('checkbox', { name: 'Repeat chest film' });
  await box.check();
  const lift = hospital.fail('/user/prefs/get', { cut: true });
  await page.evaluate(() => window.daxelMobile?.mediator.broadcast('SetTeamFilter'));
  await page.getByRole('heading', { name: 'Unable to load the user configuration.' }).waitFor();
  await atRest(page);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  lift();
  await button(page, 'Try Again').click();
  await box.waitFor();
  expect(await box.isChecked()).toBe(true);
});

test('on a small phone every control is within reach', async () => {
  const { page } = await openList({ viewport: { width: 320, height: 568 } });
  const cutOff = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('button, label, select')]
        .filter(control => {
          const { left, right, width } = control.getBoundingClientRect();
          const edge = control.closest('.ui-panel')?.getBoundingClientRect().right ?? innerWidth;
          const hasRoom = !control.matches('.ui-button') || control.scrollWidth <= control.clientWidth;
          return width > 1 && (left < 0 || right > edge || !hasRoom);
        })
        .map(control => control.ariaLabel ?? control.textContent),
    );
  await button(page, /^Sort/).click();
  await button(page, 'Descending').waitFor();
  expect(await cutOff()).toEqual([]);
  await page.keyboard.press('Escape');

  await button(page, 'Menu').click();
  await button(page, 'Refresh List').waitFor();
  await page.getByLabel("Don't Disturb").check();
  await page.getByText('Mute inbox notifications.').waitFor();
  expect(await cutOff()).toEqual([]);
  await button(page, 'Close').click();

  await selectPatients(page);
  await page.getByRole('checkbox', { name: 'Select All' }).check();
  await button(page, 'Sign-out').waitFor();
  expect(await cutOff()).toEqual([]);
});

test('who is not on a secured team reads why the list is closed to them, and adds no patient', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  const team = hospital.data.teams.find(({ code }) => code === 31);
  if (!team) throw new Error('No team 31');
  team.closed = 'list';
  team.members.clear();
  await signIn(page);
  await page.getByText('The patient list is read-only').waitFor();
  await checkPage(page, 'read-only-list');
  const refusal = page.getByText(`You are not a member of the team(s): ${team.service.name} - ${team.name}`);
  await button(page, 'Add Pt').click();
  await refusal.click();
  await selectPatients(page);
  await page.getByRole('checkbox', { name: /^Select ABERNALD/ }).check();
  await button(page, 'Sign-out').click();
  await refusal.waitFor();
  await page.getByText('1 Selected').waitFor();
  await button(page, 'Cancel').click();
  await button(page, "What's this?").click();
  const reason = page.getByRole('dialog', { name: 'Team Security' });
  await reason.getByRole('button', { name: 'be a member of these teams' }).click();
  await page.getByText(`${team.service.name}-${team.name}`).waitFor();
  await page.keyboard.press('Escape');
  await checkPage(page, 'team-security');
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await reason.waitFor({ state: 'detached' });
  expect(await page.getByText('The app has closed').count()).toBe(0);
});

test('who joins the teams of the list can change it; a team that could not be joined is named', async () => {
  const { page, hospital } = await openApp();
  const [team] = hospital.data.teams;
  if (team) team.closed = 'list';
  team?.members.clear();
  await signIn(page);
  await button(page, "What's this?").click();
  const lift = hospital.fail('/team/prsnl/add', { status: 503, when: { team_id: 31 } });
  await button(page, 'Join the teams').click();
  await page.getByText('You may not be a member yet of Medicine Blue.').waitFor();
  lift();
  expect(await page.getByText('The patient list is read-only').count()).toBe(1);
  await button(page, 'Join the teams').click();
  await page.getByText('The patient list is read-only').waitFor({ state: 'detached' });
  await page.getByRole('dialog', { name: 'Team Security' }).waitFor({ state: 'detached' });
  await patients(page).first().waitFor();
  await allAnswered(page); // the teams, too
  await button(page, 'Add Pt').click();
  await page.getByRole('heading', { name: 'Add Patient' }).waitFor();
});

test('ticked tasks wait to be saved or discarded before a patient is added', async () => {
  const { page } = await openList({ stored: { k7r_pt_list_view_selected: 'Night' } });
  await button(page, /^View/).click();
  await button(page, 'Night View').click();
  await page.getByRole('checkbox', { name: 'Repeat chest film' }).check();
  await button(page, 'Save Changes').waitFor();
  await button(page, 'Add Pt').click();
  await page.getByText('There are pending Changes.').waitFor();
  await button(page, 'Discard').click();
  await button(page, /^Pt List/).waitFor();
  await button(page, 'Add Pt').click();
  await page.getByRole('heading', { name: 'Add Patient' }).waitFor();
});
