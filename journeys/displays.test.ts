import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

const part = (page: Page, title: string) =>
  page.locator('.ui-active section').filter({ has: page.getByRole('heading', { name: title, exact: true }) });

async function openClinicalSection(options: Parameters<typeof openApp>[0] = {}) {
  const app = await openApp(options);
  await signIn(app.page);
  await app.page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await app.page.locator('.ui-active').getByRole('button', { name: 'Select a section' }).click();
  await app.page.getByRole('dialog').getByRole('button', { name: 'Clinical' }).click();
  await part(app.page, 'Results').getByText('Oxygen Saturation').waitFor();
  return app;
}

test('all parts of a chart are there to read, also in the dark and with very large text', async () => {
  const { page } = await openClinicalSection();
  for (const title of ['Documents', 'Intake and Output', 'Tubes, Lines and Drains', 'Orders', 'Procedures'])
    await part(page, title).waitFor();
  await checkPage(page, 'displays');
  const potassium = part(page, 'Labs').getByRole('listitem').filter({ hasText: '6.1' });
  await potassium.getByLabel('critical').waitFor();

  await page.emulateMedia({ colorScheme: 'dark' });
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await part(page, 'Labs').getByText('Glucose').first().waitFor();
  await checkPage(page, 'displays-dark-large');
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
});

test('a report leads to its note, and a result held down to its alerts', async () => {
  const { page, hospital } = await openClinicalSection();
  const results = part(page, 'Results');
  const row = results.getByRole('row', { name: 'Heart Rate' });
  await row.scrollIntoViewIfNeeded();
  await row.hover();
  await page.mouse.down();
  await page.getByRole('button', { name: 'Open Subscribe Dialog' }).waitFor();
  await page.mouse.up();
  await page.getByRole('button', { name: 'Close' }).click();

  await part(page, 'Documents').getByRole('button', { name: 'Final report' }).click();
  await page.getByRole('heading', { name: 'Chest X-Ray' }).waitFor();
  await page.locator('.ui-active').getByText('ABERNALD, ROSALIND').waitFor();
  expect(hospital.received('/pt_data/document/get')).toMatchObject([{ event_id: 5_101_200 }]);
  expect(await page.getByRole('button', { name: 'Sign' }).count()).toBe(0);
  await checkPage(page, 'note');
  await page.locator('.ui-active').getByRole('button', { name: 'ABERNALD, ROSALIND', exact: true }).click();
  await page.locator('.ui-active').getByRole('button', { name: 'Select a section' }).waitFor();
  await page.locator('.ui-active').getByRole('button', { name: 'Back' }).click();
  await page.locator('.ui-active').getByRole('heading', { name: 'Chest X-Ray' }).waitFor();
});
