import { expect, test } from 'vitest';
import { checkPage, openApp } from './support';

test('a sign-in that the proxy lets down is offered again, and then opens the patient list', async () => {
  const { page, hospital } = await openApp();
  await page.getByLabel('Site code').fill('demo');
  await page.getByLabel('Username').fill('Demo');
  await page.getByLabel('Password').fill('demo');
  await checkPage(page, 'sign-in');
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await page.getByRole('button', { name: 'Secure Login' }).click();
  await page.getByRole('button', { name: 'Try Again' }).waitFor();
  await checkPage(page, 'network-error');

  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await checkPage(page, 'start-page');
  expect(hospital.received('/user/get/me')).toHaveLength(2);
  expect(page.url()).toMatch(/#patient-list$/);
});
