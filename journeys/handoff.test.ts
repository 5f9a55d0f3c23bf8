import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, checkPage, openApp, swipe } from './support';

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
  const { page, hospital } = await openChart();
  await part(page, 'Quick View').waitFor();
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
  await banner(page).getByText('CALDERWICK').waitFor();
  await button(page, 'Next patient: DELAVECHIA').click();
  await banner(page).getByText('DELAVECHIA').waitFor();
  await checkPage(page, 'handoff-next');
  expect(hospital.received('/log_hipaa').at(-1)).toMatchObject({ program_name: 'DM - Handoff Page' });
  await button(page, 'Back').click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});
