import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { openApp } from './support';

test('the usage service learns of the sign-in and of the lists that were seen', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await page.locator('.k7r-dm-patient-name').first().waitFor();
  const services = hospital.user(1001).prefs.nav_fac_service ?? [];
  await expect.poll(() => hospital.received('POST /usage/log').length).toBe(1 + services.length);
  const [first, ...others] = hospital.received('POST /usage/log');
  expect(first).toEqual({
    events: [
      {
        event_name: 'user_log_in',
        prsn_attr: [],
        usage_attr: [],
        access_dt_tm: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
      },
    ],
    dim_app_id: 3,
    app_version: '4.10.0',
    client_id: 7,
    extract_domain: 'sim',
    extract_domain_cd: null,
    prsnl_id: 1001,
    position_cd: 441,
    position_name: 'physician',
  });
  const seen = others.flatMap(({ events }) => events);
  expect(seen.map(({ event_name }) => event_name)).toEqual(services.map(() => 'patient_list_loaded'));
  const listed = hospital.data.rows.filter(({ service_cd }) => service_cd === services[0]?.service_cd);
  const [medicine] = seen;
  expect(medicine?.usage_attr[0]?.usage_val_json).toEqual({ facility: 'Main Campus', service: 'Medicine' });
  expect(medicine?.prsn_attr.length).toBeGreaterThan(0);
  expect(listed.map(({ person_id }) => person_id)).toEqual(
    expect.arrayContaining(medicine?.prsn_attr.map(({ person_id }) => person_id) ?? []),
  );
});

test("without an address nothing leaves, not to the app's own server either", async () => {
  const { page } = await openApp({ settings: { usageServiceUrl: undefined } });
  const asked: string[] = [];
  page.on('request', request => asked.push(request.url()));
  await signIn(page);
  await page.locator('.k7r-dm-patient-name').first().waitFor();
  expect(asked.length).toBeGreaterThan(0);
  expect(asked.filter(url => url.includes('usage'))).toEqual([]);
});
