import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, checkPage, openApp } from './support';

const quickView = (page: Page) => page.locator('.ui-active .k7r-dm-quick-view');

async function openChart(name: string, options: Parameters<typeof openApp>[0] = {}): Promise<App> {
  const app = await openApp(options);
  await signIn(app.page);
  await app.page.locator('.k7r-dm-patient-name', { hasText: name }).first().click();
  return app;
}

test('medicine', async () => {
  const { page } = await openChart('BIRCHLEY');
  await quickView(page).getByText('Scheduled medications').waitFor();
  await page.setViewportSize({ width: 390, height: 1500 });
  await checkPage(page, 'quickview-medicine-long');
});

test('surgery', async () => {
  const { page } = await openChart('STONEBROOKE');
  await quickView(page).getByText('Drains').first().waitFor();
  await page.setViewportSize({ width: 390, height: 1300 });
  await checkPage(page, 'quickview-surgery-long');
});

test('neonatal', async () => {
  const { page, hospital } = await openApp();
  for (const row of hospital.data.rows) if (row.team_id === 34) row.page_id = 736;
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'STONEBROOKE' }).first().click();
  await quickView(page).getByText('For the night').waitFor();
  await page.setViewportSize({ width: 390, height: 1500 });
  await checkPage(page, 'quickview-neonatal-long');
});
