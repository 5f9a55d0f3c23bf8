import { expect, test } from 'vitest';
import { enterCredentials, registerSite } from './signingIn';
import { checkPage, openApp } from './support';

test('a sign-in that the proxy lets down is offered again, and then opens the patient list', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page, 'demo');
  await checkPage(page, 'sign-in');
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await enterCredentials(page, 'Demo');
  await page.getByRole('button', { name: 'Try Again' }).waitFor();
  await checkPage(page, 'network-error');

  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await checkPage(page, 'start-page');
  expect(hospital.received('/user/get/me')).toHaveLength(2);
  expect(page.url()).toMatch(/#patient-list$/);
});
