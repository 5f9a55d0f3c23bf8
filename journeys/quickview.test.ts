import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, checkPage, openApp, receiveLate } from './support';

const shown = (page: Page) => page.locator('.ui-active');
const report = (page: Page) => shown(page).getByRole('region', { name: 'Quick View' });

async function signedIn(options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page);
  return app;
}

const openChart = (page: Page, name: string) =>
  page.locator('.k7r-dm-patient-name', { hasText: name }).first().click();

test('a heading of the report leads to its section, a value held down to its alerts', async () => {
  const { page, hospital } = await signedIn({ phone: 'android' });
  await openChart(page, 'BIRCHLEY');
  await report(page).getByText('4.1 → 2.9 → 1.6').waitFor();
  expect(hospital.received('/pt_data/quick_view/get')).toMatchObject([{ encntr_id: 6102, team_id: 31 }]);
  await checkPage(page, 'quickview-medicine');

  await report(page).getByRole('link', { name: 'Laboratory' }).click();
  await shown(page).getByRole('heading', { name: 'Allergies' }).waitFor();
  await shown(page).getByRole('button', { name: 'Back' }).click();
  await report(page).getByRole('link', { name: 'Scheduled medications' }).press('Enter');
  await shown(page).getByText('Medications', { exact: true }).first().waitFor();
  await shown(page).getByRole('button', { name: 'Back' }).click();

  const sodium = report(page).getByText('131', { exact: true });
  await sodium.scrollIntoViewIfNeeded();
  await sodium.hover();
  await page.mouse.down();
  await page.getByText('Open Subscribe Dialog').waitFor();
  await page.mouse.up();
  expect(hospital.received('/subscription/options/get')).toMatchObject([{ encntr_id: 6102 }]);
});

test('each service has a report of its own, and on the way back it looks as before', async () => {
  const { page, hospital } = await openApp();
  for (const row of hospital.data.rows) if (row.patient_name.startsWith('TAKEMORI')) row.page_id = 736;
  await signIn(page);
  await page.setViewportSize({ width: 390, height: 1500 });
  await openChart(page, 'STONEBROOKE');
  const labs = report(page).getByRole('heading', { name: 'Labs' });
  const ground = () => labs.evaluate(heading => getComputedStyle(heading).backgroundColor);
  await labs.waitFor();
  const before = await ground();
  expect(before).toBe('rgb(36, 66, 92)');
  expect(hospital.received('/pt_data/quick_view/get')).toMatchObject([
    { specialty_class: 'SURG', specialty_type: 'CARD' },
  ]);
  await checkPage(page, 'quickview-surgery');

  await shown(page).getByRole('button', { name: 'Next patient: TAKEMORI' }).click();
  await report(page).getByText('For the night').waitFor();
  await checkPage(page, 'quickview-neonatal');
  await shown(page).getByRole('button', { name: 'Previous patient: STONEBROOKE' }).click();
  await labs.waitFor();
  expect(await ground()).toBe(before);
});

test('without its report a chart opens all the same', async () => {
  const { page, hospital } = await signedIn();
  hospital.fail('GET /quickview/:file', { status: 404 });
  await openChart(page, 'BIRCHLEY');
  await shown(page).getByText('Quick View unavailable.').waitFor();
  await expect.poll(() => hospital.received('/pt_data/allergy_list/get').length).toBe(1);
  await checkPage(page, 'quickview-unavailable');
});

test('data that can not be loaded is tried again, or the chart is left, once', async () => {
  const { page, hospital } = await signedIn();
  const lift = hospital.fail('/pt_data/quick_view/get', { refused: 'DOWN' });
  await openChart(page, 'BIRCHLEY');
  await page.getByRole('heading', { name: 'Unable to Load Handoff Data' }).waitFor();
  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await report(page).getByText('Last vital signs').waitFor();
  expect(await page.getByText('Failed to retrieve quick view details.').count()).toBe(0);

  hospital.fail('/pt_data/quick_view/get', { refused: 'DOWN' });
  await shown(page)
    .getByRole('button', { name: /^Next patient/ })
    .click();
  await page.getByRole('heading', { name: 'Unable to Load Handoff Data' }).waitFor();
  await page.getByRole('button', { name: 'Go back' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});

test('what comes late for the patient before disturbs nobody', async () => {
  const { page, hospital } = await signedIn();
  const answer = hospital.fail('/pt_data/quick_view/get', { silent: true, refused: 'DOWN', times: 1 });
  await openChart(page, 'BIRCHLEY');
  await shown(page)
    .getByRole('button', { name: /^Next patient/ })
    .click();
  await report(page).getByText('Last vital signs').waitFor();
  await receiveLate(page, '/pt_data/quick_view/get', answer);
  await page.evaluate(() => new Promise(requestAnimationFrame));
  await report(page).getByText('Last vital signs').waitFor();
  expect(await page.getByText('Failed to retrieve quick view details.').count()).toBe(0);
});
