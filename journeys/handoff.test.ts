import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { type App, atRest, checkPage, openApp, swipe } from './support';

const button = (page: Page, name: string | RegExp) =>
  page.locator('.ui-active').getByRole('button', { name });
const banner = (page: Page) => page.locator('.ui-active .k7r-dm-handoff-banner');
const part = (page: Page, title: string) =>
  page.locator('.ui-active section').filter({ has: page.getByRole('heading', { name: title, exact: true }) });

async function openChart(name = 'BIRCHLEY', options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page);
  await app.page.locator('.k7r-dm-patient-name', { hasText: name }).first().click();
  await banner(app.page).getByText(name).waitFor();
  return app;
}

test('from the list into a chart, through its sections, and on to other patients', async () => {
  const { page, hospital } = await openApp();
  const answer = hospital.fail('/data_page/config/get', { silent: true });
  await registerSite(page);
  await enterCredentials(page);
  await startPage(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'BIRCHLEY' }).first().click();
  await page.getByRole('heading', { name: 'BIRCHLEY, TOMAS' }).waitFor(); // also while the chart is on its way
  answer();
  await part(page, 'Quick View').waitFor();
  await page.locator('h1:focus', { hasText: 'Handoff: BIRCHLEY, TOMAS' }).waitFor();
  await checkPage(page, 'handoff-quick-view');

  await button(page, 'Select a section').click();
  await checkPage(page, 'handoff-sections');
  await page.getByRole('dialog').getByRole('button', { name: 'Clinical' }).click();
  await part(page, 'Allergies').waitFor();
  expect(await part(page, 'Care Team').count()).toBe(0);
  await checkPage(page, 'handoff-section');
  await button(page, 'Back').click();
  await part(page, 'Quick View').waitFor();

  await swipe(page, part(page, 'Quick View'), 'right');
  await checkPage(page, 'handoff-patients');
  await page.getByRole('dialog').getByRole('button', { name: 'CALDERWICK' }).last().click();
  await page.locator('h1:focus', { hasText: 'Handoff: CALDERWICK, IMOGEN, Heart Failure' }).waitFor();
  await button(page, 'Next patient: DELAVECHIA').click();
  await page.locator('h1:focus', { hasText: 'Handoff: DELAVECHIA, ORLANDO' }).waitFor();
  await banner(page).getByText('DELAVECHIA').waitFor();
  await checkPage(page, 'handoff-next');
  expect(hospital.received('/log_hipaa').at(-1)).toMatchObject({ program_name: 'DM - Handoff Page' });
  await button(page, 'Back').click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test.each(['100%', '150%', '200%'])(
  'on its side with text of %s a chart has more than half of the screen, below the name of its patient',
  async size => {
    const { page } = await openChart('BIRCHLEY', { viewport: { width: 844, height: 390 } });
    await page.evaluate(size => document.documentElement.style.setProperty('font-size', size), size);
    await part(page, 'Quick View').waitFor();
    await page.evaluate(() => scrollTo(0, 600));
    const seen = () =>
      page.evaluate(() => {
        const lines = Array.from({ length: innerHeight }, (_, y) =>
          document.elementFromPoint(innerWidth / 2, y),
        );
        return lines.filter(element => element?.closest('main')).length / innerHeight;
      });
    await expect.poll(seen).toBeGreaterThan(0.5);
    const name = await banner(page).getByRole('heading').boundingBox();
    expect(name?.y).toBeGreaterThanOrEqual(0);
    await button(page, 'Back').click();
  },
);

async function openSection(page: Page, name: string): Promise<void> {
  await button(page, 'Select a section').click();
  await page.getByRole('dialog', { name: 'Sections' }).getByRole('button', { name }).click();
}

async function choosePatient(page: Page, name: string): Promise<void> {
  await button(page, 'Select a patient').click();
  await page.getByRole('dialog', { name: 'Patients' }).getByRole('button', { name }).first().click();
}

const codeWord = (page: Page) => part(page, 'Code Word').getByRole('textbox');
const diet = (page: Page) => part(page, 'Diet').getByRole('combobox');
const told = (page: Page, text: string) => page.locator('.ui-toast').getByText(text).waitFor();

test('who opens a first chart reads how to find the way, and nothing beneath is within reach', async () => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await page.evaluate(() => localStorage.removeItem('show_overlay'));
  await page.locator('.k7r-dm-patient-name').first().click();
  await page.getByRole('dialog', { name: 'Navigating the QuickView' }).waitFor();
  await checkPage(page, 'handoff-introduction');
  expect(await page.locator('.ui-active > [inert]').count()).toBe(3);
  await swipe(page, page.getByRole('dialog', { name: 'Navigating the QuickView' }), 'left');
  expect(await page.getByRole('dialog', { name: 'Sections' }).count()).toBe(0);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await button(page, 'Select a patient').click();
  const patients = page.getByRole('dialog', { name: 'Patients' });
  await patients.waitFor();

  // What was said before leads to another patient, and the panel ends with the chart that it belongs to.
  await page.evaluate(() => {
    const { mediator } = window.daxelMobile ?? {};
    const row = mediator?.broadcast('GetPatientList')?.[3];
    if (row) mediator?.broadcast('SetHandoffPatient', [row]);
  });
  await patients.waitFor({ state: 'hidden' });
});

test('what one failed update leaves is saved next; no edit goes to another patient, or away without a word', async () => {
  const { page, hospital } = await openChart('GARROWBY');
  await openSection(page, 'Handoff');
  await codeWord(page).fill('Heron');
  await diet(page).selectOption('Renal');
  hospital.fail('/pt_data/input/update', { cut: true, times: 1 });
  await button(page, 'Save Changes').click();
  await told(page, 'An error occurred. Your changes may not have been saved.');
  await button(page, 'Save Changes').click();
  await told(page, 'All changes saved successfully.');
  await button(page, 'Next patient').waitFor();
  expect(hospital.received('/pt_data/input/update')).toHaveLength(3);

  const answer = (name: string) =>
    page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
  await codeWord(page).fill('Egret');
  await choosePatient(page, 'HADDARANI');
  await answer('Cancel');
  expect(await codeWord(page).inputValue()).toBe('Egret');
  await choosePatient(page, 'HADDARANI');
  await answer('Yes');
  await banner(page).getByText('HADDARANI').waitFor();
  expect(hospital.received('/pt_data/input/update').at(-1)).toMatchObject({ person_id: 5107 });

  await openSection(page, 'Handoff');
  await codeWord(page).fill('Stork');
  await choosePatient(page, 'GARROWBY');
  await answer('No');
  await banner(page).getByText('GARROWBY').waitFor();
  await button(page, 'Next patient: HADDARANI').waitFor();
  await openSection(page, 'Handoff');
  await expect.poll(() => codeWord(page).inputValue()).toBe('Egret');
  await codeWord(page).fill('Stork');
  await button(page, 'Back').click();
  await button(page, 'Back').click();
  await page.getByRole('alert').filter({ hasText: 'GARROWBY' }).getByText('changes are lost').waitFor();
  expect(hospital.received('/pt_data/input/update')).toHaveLength(4);
});

test('what comes late in a chart moves nothing else under the finger', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  const { layout } = hospital.data;
  const titles = ['Handoff', 'Tasks', 'Follow Up Overnight', 'Checklist'];
  const entries = titles.flatMap(title => layout.find(({ header_title }) => header_title === title) ?? []);
  layout.splice(0, layout.length, ...entries);
  const sendTasks = hospital.fail('/pt_data/task_list/get', { silent: true });
  const failOptions = hospital.fail('/pt_data/quality_measures/get', { silent: true, status: 503 });
  /** What takes a tap on the first box, at the moment when something has come. */
  const watch = (selector: string) =>
    page.evaluateHandle(selector => {
      const { x = 0, y = 0 } = document.querySelector('.ui-active main input')?.getBoundingClientRect() ?? {};
      const hit = new Promise<string>(resolve => {
        const sizes = new ResizeObserver(() => {
          if (!document.querySelector(`.ui-active ${selector}`)) return;
          sizes.disconnect();
          const found = document.elementFromPoint(x + 5, y + 5);
          resolve(found?.closest('section')?.textContent?.trim() ?? 'nothing');
        });
        sizes.observe(document.body);
      });
      return { hit };
    }, selector);

  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await page.getByRole('checkbox', { name: 'Follow Up Overnight' }).waitFor();
  await atRest(page);
  const tasks = await watch('.k7r-dm-task');
  sendTasks();
  expect(await tasks.evaluate(({ hit }) => hit)).toBe('nothing');
  await page.getByRole('checkbox', { name: 'Completed: Wean oxygen' }).check();
  await atRest(page);
  const line = await watch('.k7r-dm-load-error');
  failOptions();
  expect(await line.evaluate(({ hit }) => hit)).toBe('nothing');
});

test('what could not be loaded is asked for again, and edits stay as they are', async () => {
  const { page, hospital } = await openApp();
  hospital.fail('/pt_data/task_list/get', { cut: true, times: 1 }); // the chart soon asks, unseen
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).first().click();
  await openSection(page, 'Handoff');
  const line = button(page, 'Unable to load some patient data. Tap here to try again.');
  await line.waitFor();
  await codeWord(page).fill('Heron');
  await checkPage(page, 'handoff-failed-part');
  await line.click();
  await part(page, 'Tasks').getByPlaceholder('Add new task...').waitFor();
  await line.waitFor({ state: 'detached' });
  expect(await codeWord(page).inputValue()).toBe('Heron');
  await button(page, 'Discard').click();
  expect(await codeWord(page).inputValue()).toBe('');
  await button(page, 'Next patient').waitFor();
});

test('whoever goes quickly through many patients never sees the data of one under the name of another', async () => {
  const { page, hospital } = await openChart('ABERNALD');
  const { layout } = hospital.data;
  layout.splice(0, layout.length, ...layout.filter(entry => /Task|Coverage/.test(entry.comp_class)));
  // Of the next team another page is shown, so that its layout is asked for.
  const [, second] = hospital.data.rows;
  const answerLate = hospital.fail('/pt_data/task_list/get', { silent: true, when: { person_id: 5103 } });
  expect(second?.patient_name).toContain('BIRCHLEY');
  hospital.fail('/data_page/config/get', { delay: 300 });
  hospital.fail('/pt_data/demographics/get', { delay: 200 });

  for (let taps = 0; taps < 5; taps++) await button(page, 'Next patient').click();
  await banner(page).getByText('DELAVECHIA', { exact: false }).first().waitFor();
  await part(page, 'Tasks').getByRole('textbox').first().waitFor();
  answerLate();
  const tasks = part(page, 'Tasks').locator('li textarea');
  await expect.poll(() => tasks.first().inputValue()).toContain('Haemoglobin every 6 hours');
  expect(await tasks.count()).toBe(1);
});

test('a task that is added in the chart stands in the list behind it', async () => {
  const stored = { k7r_dm_options_menu_auto_toggle_day_night: 'false', k7r_pt_list_view_selected: 'Night' };
  const { page } = await openChart('GARROWBY', { stored });
  await openSection(page, 'Handoff');
  const tasks = part(page, 'Tasks');
  await tasks.getByPlaceholder('Add new task...').fill('Fetal heart rate');
  await tasks.getByRole('button', { name: /No due date.*new task/ }).click();
  await checkPage(page, 'handoff-due-dates');
  await page.getByRole('button', { name: /^In a week/ }).click();
  await tasks.getByRole('button', { name: 'Day or night: new task' }).click();
  await tasks.getByRole('button', { name: 'Add task' }).click();
  await button(page, 'Save Changes').click();
  await told(page, 'All changes saved successfully.');
  await checkPage(page, 'handoff-tasks');
  await button(page, 'Back').click();
  await button(page, 'Back').click();
  await page.getByRole('checkbox', { name: 'Fetal heart rate, GARROWBY' }).waitFor();
});

test('a chart opens with the layout that came with the list, and takes over what the site has changed since', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await expect.poll(() => hospital.received('/data_page/config/get').length).toBeGreaterThan(0);
  await atRest(page); // it has come
  const clinical = hospital.data.layout.find(({ header_title }) => header_title === 'Clinical');
  Object.assign(clinical ?? {}, { header_title: 'Ward Round', daxel_options: { element_type: 'HEADER' } });
  const answer = hospital.fail('/data_page/config/get', { silent: true, times: 1 });
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).click();
  await openSection(page, 'Handoff');
  await page.getByRole('textbox', { name: 'Code Word' }).fill('Blue');
  answer();
  await button(page, 'Save Changes').click();
  await told(page, 'All changes saved successfully.');
  await openSection(page, 'Ward Round');
  await part(page, 'Allergies').waitFor();

  await choosePatient(page, 'LARKHURST'); // of another team
  await part(page, 'Quick View').waitFor();
  const again = hospital.fail('/data_page/config/get', { silent: true });
  await choosePatient(page, 'GARROWBY');
  await banner(page).getByText('GARROWBY').waitFor();
  expect(await part(page, 'Quick View').count()).toBe(0); // what has been changed is not shown again
  again();
  await part(page, 'Quick View').waitFor();
});

test('a section that the site has taken away meanwhile leaves no empty chart behind', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await expect.poll(() => hospital.received('/data_page/config/get').length).toBeGreaterThan(0);
  await atRest(page);
  const { layout } = hospital.data;
  layout.splice(layout.findIndex(({ header_title }) => header_title === 'Clinical'));
  const answer = hospital.fail('/data_page/config/get', { silent: true });
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).click();
  await openSection(page, 'Clinical');
  await part(page, 'Allergies').waitFor();
  answer();
  await part(page, 'Quick View').waitFor();
});

test('a chart that has opened with a known layout stays when the answer about it is empty', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await expect.poll(() => hospital.received('/data_page/config/get').length).toBeGreaterThan(0);
  await atRest(page);
  const asked = hospital.received('/data_page/config/get').length;
  hospital.fail('/data_page/config/get', { status: 200, body: { status: 'OK', data: { k7r_data_out: {} } } });
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).click();
  await expect.poll(() => hospital.received('/data_page/config/get').length).toBeGreaterThan(asked);
  await openSection(page, 'Clinical');
  await part(page, 'Allergies').waitFor();
  expect(await page.getByText("The chart can't be opened").count()).toBe(0);
});

test('a layout that can not be loaded is asked for again, or leads back to the list', async () => {
  const { page, hospital } = await openApp();
  const lift = hospital.fail('/data_page/config/get', { cut: true });
  await signIn(page);
  const open = (name: string) => page.locator('.k7r-dm-patient-name', { hasText: name }).first().click();
  await open('GARROWBY');
  await page.getByRole('heading', { name: 'Unable to Load Handoff Data' }).waitFor();
  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await banner(page).getByText('GARROWBY').waitFor();

  hospital.fail('/data_page/config/get', { cut: true });
  await choosePatient(page, 'LARKHURST'); // of another team
  await page.getByRole('heading', { name: 'Unable to Load Handoff Data' }).waitFor();
  await page.getByRole('button', { name: 'Go back' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test.for([
  ['no data page', { page_id: 0, mobile_no_datapage_error_ind: 1 }, 'there is no data page configured'],
  ['no quick view', { mobile_no_quickview_error_ind: 1 }, 'The Quickview is not configured'],
  ['an empty layout', { page_id: 7, compdef: [] }, 'This patient is not assigned to this team.'],
] as const)('%s: the user is told, and is back at the list', async ([, data, text]) => {
  const { page, hospital } = await openApp();
  const body = { status: 'OK', data: { k7r_data_out: data } };
  hospital.fail('/data_page/config/get', { status: 200, body });
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).click();
  await told(page, text);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});
