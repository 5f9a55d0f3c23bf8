import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, registerSite, scan } from './signingIn';
import { checkPage, openApp } from './support';

const next = (page: Page) => page.getByRole('button', { name: 'Next' });
const siteCode = (page: Page) => page.getByLabel('Enter site code:');
const stored = (page: Page, key: string) => page.evaluate(key => localStorage.getItem(key), key);
const secrets = (page: Page) => page.evaluate(() => window.simulatedPhone?.kept?.secrets);

async function enter(page: Page, code: string): Promise<void> {
  await siteCode(page).fill(code);
  await next(page).click();
}

test('a typed code is checked, and an unknown one says so', async () => {
  const { page } = await openApp();
  await next(page).waitFor();
  await checkPage(page, 'site-code');
  expect(await next(page).isDisabled()).toBe(true);

  await enter(page, '  ');
  await page.getByText('This field is required.').waitFor();
  expect(await siteCode(page).evaluate(field => field === document.activeElement)).toBe(true);
  await checkPage(page, 'site-code-required');

  await page.getByRole('button', { name: 'Information' }).click();
  await page.getByText('uniquely identifies your healthcare system').waitFor();
  await checkPage(page, 'site-code-info');
  await page.getByRole('button', { name: 'Close' }).click();

  await enter(page, 'nowhere');
  await page.getByText('Failed to register site code.').waitFor();
  await checkPage(page, 'site-code-unknown');
  expect(await next(page).isEnabled()).toBe(true);
  expect(await stored(page, 'k7r_dm_site_code')).toBeNull();

  await siteCode(page).fill(' demo ');
  await siteCode(page).press('Enter');
  await page.getByText('Site Code: DEMO').waitFor();
  expect(await stored(page, 'k7r_dm_site_code')).toBe('DEMO');
});

test('another code that is mistyped, or given up, leaves the site as it was', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page);
  await page.getByRole('button', { name: 'Change site code' }).click();
  expect(await siteCode(page).inputValue()).toBe('DEMO');
  await enter(page, 'a/../b?c');
  await page.getByText('Failed to register site code.').waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('Site Code: DEMO').waitFor();
  await page.reload();
  await page.getByText('Site Code: DEMO').waitFor();
  expect(hospital.received('GET /site_code/:code')).toHaveLength(2);
});

test('a registration that fails says why, and can be repeated or given up', async () => {
  const { page, hospital } = await openApp();
  const lift = hospital.fail('GET /site_code/:code', { cut: true });
  await enter(page, 'demo');
  await page.getByText('verify that you are connected').waitFor();
  await checkPage(page, 'site-code-not-reachable');
  lift();
  const answer = hospital.fail('GET /site_code/:code', { status: 500, silent: true });
  const isBusy = page.locator('[aria-busy=true]', { hasText: 'Next' }).waitFor(); // it gives up after five seconds
  await page.getByRole('button', { name: 'Retry' }).click();
  await isBusy;
  await expect.poll(() => hospital.received('GET /site_code/:code')).toHaveLength(2);
  answer();
  await page.getByText('Failed to register site code: DEMO').waitFor();
  await checkPage(page, 'site-code-invalid');

  await page.getByRole('button', { name: 'Setup App' }).click();
  await next(page).waitFor();
  expect(await siteCode(page).inputValue()).toBe('demo');
  expect(await stored(page, 'k7r_dm_site_code')).toBeNull();
  await next(page).click();
  await page.getByText('Site Code: DEMO').waitFor();
});

test('a site whose password would travel unencrypted is refused', async () => {
  const { page, hospital } = await openApp();
  hospital.site.profile = { proxy_location: 'http://proxy.example.org/daxel' };
  await enter(page, 'DEMO');
  await page.getByText('Failed to register site code: DEMO').waitFor();
});

test('the QR code of a site brings the name and the one-time-code secret of its user', async () => {
  const { page } = await openApp({ phone: 'android', site: 'TOKEN' });
  const user_id = '1001.00'; // as the health record writes ids
  const code = { site_code: 'token', username: 'Demo', mfa_secret: 'JBSWY3DPEHPK3PXP', user_id };
  await page.getByRole('button', { name: 'Scan the QR code' }).click();
  await page.getByText('Opening camera, please wait.').waitFor();
  await page.evaluate(() => window.simulatedPhone?.scanner.answer(null));
  await next(page).waitFor();
  expect(await page.evaluate(() => window.simulatedPhone?.isAppRunning)).toBe(true);

  await scan(page, code);
  await page.getByText('Site Code: TOKEN').waitFor();
  expect(await page.getByLabel('Username:').inputValue()).toBe('Demo');
  await expect
    .poll(() => secrets(page))
    .toMatchObject({ 'mfa_totp_secret_sim-token_1001': 'JBSWY3DPEHPK3PXP' });
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('JBSWY3DPEHPK3PXP');
});

test('a scanned secret goes with the registration that it came for', async () => {
  const { page } = await openApp({ phone: 'ios' });
  await scan(page, { site_code: 'GONE', username: 'other', mfa_secret: 'JBSWY3DPEHPK3PXP', user_id: 7 });
  await page.getByText('Failed to register site code.').waitFor();
  expect(await siteCode(page).inputValue()).toBe('GONE');
  await enter(page, 'DEMO');
  await page.getByText('Site Code: DEMO').waitFor();
  expect(await page.getByLabel('Username:').inputValue()).toBe('');
  expect(await secrets(page)).toEqual({});
});

test.each([
  ['no JSON', 'DEMO'],
  ['no record', '"DEMO"'],
  ['no user name', { site_code: 'DEMO' }],
  [
    'a registration service without encryption',
    { site_code: 'DEMO', username: 'demo', site_code_url: 'http://example.org' },
  ],
])('a QR code with %s is refused', async (_what, code) => {
  const { page } = await openApp({ phone: 'ios' });
  await scan(page, code);
  await page.getByText('QR scan invalid.').waitFor();
  expect(await stored(page, 'k7r_dm_site_code')).toBeNull();
});

test("a QR code can name the site's own registration service, once that answers", async () => {
  const { page, hospital } = await openApp({
    phone: 'android',
    settings: { siteCodeUrl: 'https://registration.example.org' },
  });
  const { origin } = new URL(hospital.address);
  const code = { site_code: 'demo', username: 'demo', site_code_url: `${origin}/Registration` };
  const lift = hospital.fail('GET /daxel-mobile/availability-check/', { status: 503 });
  await scan(page, code);
  await page.getByText('Unable to reach').waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await page.getByText('Setup Instructions').waitFor();
  await checkPage(page, 'site-code-scan-only');
  expect(await next(page).count()).toBe(0);

  await scan(page, code);
  await page.getByText('Unable to reach').waitFor();
  lift();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText(`Site Code: DEMO at ${new URL(origin).host}`).waitFor(); // the password goes there
  expect(await stored(page, 'k7r_dm_site_code_url')).toBe(`${origin}/registration`);
});

test("giving up another code keeps the site's own registration service", async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  const service = `${new URL(hospital.address).origin.replace('localhost', '127.0.0.1')}/registration`;
  await scan(page, { site_code: 'demo', username: 'demo', site_code_url: service });
  await page.getByText('Site Code: DEMO').waitFor();
  await page.route('**/site_code/OTHER*', route => route.abort());
  await page.getByRole('button', { name: 'Change site code' }).click();
  await enter(page, 'other');
  await page.getByRole('button', { name: 'Setup App' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('Site Code: DEMO').waitFor();
  expect(await stored(page, 'k7r_dm_site_code_url')).toBe(service);
});

test('a password goes to the site on the page, not to one of the same code that was given up', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await page.clock.install();
  await registerSite(page);
  const service = `${new URL(hospital.address).origin.replace('localhost', '127.0.0.1')}/registration`;
  await page.route(`${service}/site_code/**`, async route => {
    const response = await route.fetch();
    const json = await response.json();
    Object.assign(json.data.profiles[0], {
      proxy_location: 'https://elsewhere.example.org/proxy',
      code_bundler_identifier: 'screens-of-elsewhere',
      code_download_url: `${hospital.address}/bundle`,
    });
    await route.fulfill({ response, json });
  });
  const answer = hospital.fail('GET /bundle', { silent: true, status: 503 });
  await page.getByRole('button', { name: 'Change site code' }).click();
  await scan(page, { site_code: 'demo', username: 'demo', site_code_url: service });
  await expect.poll(() => hospital.received('GET /bundle')).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  await page.getByRole('button', { name: 'Back' }).click();
  await enterCredentials(page);
  await expect.poll(() => hospital.received('/user/get/me')).toHaveLength(1);
  await closePinQuestion(page);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  const isReceived = page.waitForEvent('console', line => line.text().includes('download the remote code'));
  answer();
  await isReceived;
  expect(await page.getByRole('heading', { name: 'Patients' }).isVisible()).toBe(true);
});

test('without a camera the scan says so', async () => {
  const { page } = await openApp();
  await page.getByRole('button', { name: 'Scan the QR code' }).click();
  await page.getByText('No camera available.').waitFor();
});

test.each([
  ['ios', 'https://apps.apple.com/app/id000000000'],
  ['android', 'https://play.google.com/store/apps/details?id=org.example.daxelmobile&hl=en_US'],
] as const)('a tablet is refused and led to the store (%s)', async (phone, store) => {
  const { page } = await openApp({ phone });
  await next(page).waitFor();
  await page.evaluate(() => window.simulatedPhone?.set({ isTablet: true }));
  await page.reload();
  await page.getByRole('heading', { name: 'Tablets Are Not Supported' }).waitFor();
  await checkPage(page, 'tablet');
  await page.getByRole('link', { name: 'Download Latest Version' }).click();
  expect(await page.evaluate(() => window.simulatedPhone?.openedUrls)).toEqual([store]);
});

test('a tablet that has a site already comes back to it from the refusal', async () => {
  const { page } = await openApp({ phone: 'ios' });
  await registerSite(page);
  await page.evaluate(() => window.simulatedPhone?.set({ isTablet: true }));
  await page.reload();
  await page.getByRole('button', { name: 'Change site code' }).click();
  await page.getByRole('heading', { name: 'Tablets Are Not Supported' }).waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('Site Code: DEMO').waitFor();
});

test('a known site that can not be reached at the start leaves a way on', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await registerSite(page);
  const lift = hospital.fail('GET /site_code/:code', { cut: true });
  await page.reload();
  await page.getByText('Unable to reach').waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await next(page).waitFor();
  expect(await siteCode(page).inputValue()).toBe('DEMO');
  lift();
  await next(page).click();
  await page.getByText('Site Code: DEMO').waitFor();
});

test("a site's screens that can't be fetched keep nobody out", async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  const bundle = { code_bundler_identifier: 'demo-2', code_download_url: `${hospital.address}/no-bundle` };
  hospital.site.profile = bundle;
  await enter(page, 'DEMO');
  await page.getByRole('button', { name: 'Continue' }).waitFor();
  await checkPage(page, 'bundle-failed');
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => hospital.received('GET /site_code/:code').length).toBe(2);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
  expect(await page.locator('.ui-page').count()).toBe(1);
});

test("a site without screens of its own brings the app's back", async () => {
  const { page } = await openApp({ phone: 'android' });
  await next(page).waitFor();
  await page.evaluate(async () => {
    localStorage.setItem('k7r_code_bundle_identifier', 'other-1');
    await window.DAXELShell?.files.write('daxel-mobile-remote-code.json', '{}');
  });
  const restarted = page.waitForEvent('load');
  await enter(page, 'DEMO');
  await restarted;
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
  expect(await stored(page, 'k7r_code_bundle_identifier')).toBeNull();
  expect(await page.evaluate(() => window.simulatedPhone?.kept?.files)).toEqual({});
});
