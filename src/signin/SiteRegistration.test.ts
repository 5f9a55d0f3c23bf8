import { afterEach, beforeEach, expect, test } from 'vitest';
import { page as screen } from 'vitest/browser';
import { type HospitalClient, newHospital } from '../../demo/hospital/client';
import { DAXELMobile } from '../app/DAXELMobile';
import { pages } from '../ui';
import { DMLogin } from './DMLogin';
import { DMScanQRCode } from './DMScanQRCode';

let here: HospitalClient;
let there: HospitalClient;
let app: DAXELMobile;

beforeEach(async () => {
  performance.clearResourceTimings(); // the browser keeps the first 250
  [here, there] = [await newHospital('DEMO'), await newHospital('NEWER')];
  app = new DAXELMobile(here.siteCodeUrl, '4.10.0', '000000000', 'org.example.daxelmobile');
  app.loginPage = new DMLogin(app);
  pages.show(app.loginPage.render(), { transition: 'none' });
});

afterEach(() => {
  app.endSession();
  localStorage.clear();
});

async function enter({ siteCode }: HospitalClient): Promise<void> {
  await screen.getByLabelText('Enter site code:').fill(siteCode);
  await screen.getByRole('button', { name: 'Next' }).click();
}

/** Waits until the service's answer for a code has reached the browser. */
function answered({ siteCode }: HospitalClient) {
  return expect.poll(() =>
    performance.getEntriesByType('resource').some(({ name }) => name.includes(`/site_code/${siteCode}?`)),
  );
}

test('the code entered last decides, however late the answer to one before it comes', async () => {
  const answer = await there.fail('GET /site_code/:code', { silent: true });
  await enter(there);
  await enter(here);
  await expect.element(screen.getByText(`Site Code: ${here.siteCode}`)).toBeVisible();
  await answer();
  await answered(there).toBe(true);
  expect(app.clientId).toBe(`sim-${here.siteCode.toLowerCase()}`);
  expect(app.loginPage?.siteCode).toBe(here.siteCode);
});

test('going back from another code ends its registration', async () => {
  await enter(here);
  await screen.getByRole('button', { name: 'Change site code' }).click();
  const answer = await there.fail('GET /site_code/:code', { silent: true });
  await enter(there);
  app.goBack();
  await expect.element(screen.getByText(`Site Code: ${here.siteCode}`)).toBeVisible();
  await answer();
  await answered(there).toBe(true);
  expect(localStorage.getItem('k7r_dm_site_code')).toBe(here.siteCode);
  expect(app.clientId).toBe(`sim-${here.siteCode.toLowerCase()}`);
});

test("an organization can be chosen from the service's list", async () => {
  app.endSession();
  const chooser = new DMScanQRCode(app, { show_list_hospitals: true });
  app.openPage(chooser.render());
  await new Promise<void>((resolve, reject) => chooser._fetchListHospitals(resolve, reject));
  await screen.getByLabelText('Select your organization:').selectOptions(there.siteCode);
  await screen.getByRole('button', { name: 'Next' }).click();
  await expect.element(screen.getByText(`Site Code: ${there.siteCode}`)).toBeVisible();
});
