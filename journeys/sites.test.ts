import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import '../demo/phone/SimulatedPhone';
import type { SiteName } from '../demo/hospital/sites';
import type { Failure } from '../demo/hospital/types';
import type { Resource } from '../src/app/Resources';
import { enterCredentials, registerSite, signIn, startPage } from './signingIn';
import { type App, checkPage, openApp } from './support';

test.each<SiteName>(['DEMO', 'NEWER', 'EXPIRE'])('sign-in opens the patient list at %s', async site => {
  const { page, hospital } = await openApp({ site });
  const password = 'Cörrect horse 7';
  hospital.user(1001).password = password;
  const log: string[] = [];
  page.on('console', message => log.push(message.text()));
  await registerSite(page, site);
  await enterCredentials(page, 'Demo', password);
  await startPage(page);
  expect(hospital.received('/config/get')).toEqual([{ user_id: 1001 }]);

  const asked = [...hospital.exchanges('/user/get/me'), ...hospital.exchanges('POST /auth')];
  const passwords = asked.map(({ body }) => JSON.parse(body).password);
  expect(passwords).toEqual([site === 'EXPIRE' ? expect.stringMatching(/^[\w+/]{342}==$/) : password]);
  const addresses = hospital.latest.map(({ address }) => decodeURIComponent(address));
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  for (const text of [...addresses, ...log, stored]) expect(text).not.toContain('horse');
});

/** By user name. The proxy passes the last ones on as HTTP errors. */
const refusals = {
  'bad-method': 'Error during login. The proxy request method was invalid.',
  'bad-site': 'Error during login. Your site code is not valid.',
  'bad-tunnel': 'Error during login. Your site code points to an invalid tunnel.',
  'bad-json': 'Error during login. Proxy received an invalid response from the MPages Web Service.',
  'bad-host': 'Error during login. Proxy failed to resolve the hostname of the MPages Web Service.',
  'bad-address': 'Error during login. Proxy failed to open an HTTPS connection with your MPages Web Service.',
  'bad-password': 'Invalid username or password. Please use your PowerChart username and password',
  expired: 'Login failed. Your PowerChart password has expired.',
  unspecified: 'Error during login. We received an unspecified error from the MPages Web Service.',
  'failed-service': 'Error during login. The proxy request to the MPages web service failed.',
  nobody: 'Invalid username Please use your PowerChart username to login',
  'too-many': 'Too many bad logins. Please wait five minutes before re-attempting.',
  disabled: 'Your account has been disabled. Please contact support to fix your account login credentials.',
  unknown: 'Invalid username or password Please use your PowerChart username and password',
  unreadable: 'Error during login Proxy received an invalid response from the MPages Web Service.',
  'auth-error': 'Error details: The account has no licence for the phone client',
  'mfa-error': 'An error occurred while validating your multi-factor authentication',
};

test('every refusal tells why, and leaves the user at the password', async () => {
  const { page, hospital } = await openApp();
  const toast = async () => (await page.getByRole('alert').innerText()).replace(/\s+/g, ' ');
  await registerSite(page);
  for (const [username, text] of Object.entries(refusals)) {
    await enterCredentials(page, username);
    await expect.poll(toast, { message: username }).toContain(text);
  }
  await enterCredentials(page, 'demo', 'wrong');
  await expect.poll(toast).toContain('Invalid password Please use your PowerChart password to login');
  await checkPage(page, 'refused');

  hospital.fail('/user/get/me', { refused: '<img src="x"> is what the server said' });
  await enterCredentials(page);
  await expect.poll(toast).toContain('<img src="x"> is what the server said');
});

test('a proxy that does not answer, or not in words, can be asked again', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page);
  await page.evaluate(() => {
    // Ten seconds pass in a tenth of one.
    const { set } = Object.getOwnPropertyDescriptor(XMLHttpRequest.prototype, 'timeout') ?? {};
    Object.defineProperty(XMLHttpRequest.prototype, 'timeout', {
      set(milliseconds: number) {
        set?.call(this, milliseconds / 100);
      },
    });
  });
  hospital.fail('/user/get/me', { silent: true });
  await enterCredentials(page);
  await page.getByRole('heading', { name: 'Login timeout' }).waitFor();
  await checkPage(page, 'login-timeout');

  hospital.fail('/user/get/me', { status: 502, body: 'No such tunnel' });
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByRole('heading', { name: 'Error during login' }).waitFor();
  await page.getByRole('button', { name: 'Show technical details...' }).click();
  await page.getByText('No such tunnel').waitFor();
  await page.getByRole('button', { name: 'Go back' }).click();
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
  const bodies = hospital.exchanges('/user/get/me').map(({ body }) => body);
  expect(bodies).toEqual([bodies[0], bodies[0]]);
});

test('the newer service keeps a password only once the application server has accepted it', async () => {
  const { page } = await openApp({ site: 'NEWER', phone: 'android' });
  const storedPassword = () =>
    page.evaluate(async () => (await window.DAXELShell?.secrets.readAll())?.k7r_dm_password);
  await registerSite(page, 'NEWER');
  await enterCredentials(page, 'demo', 'wrong');
  await page.getByText('Invalid username or password. Please use your PowerChart').waitFor();
  expect(await storedPassword()).toBeUndefined();
  await enterCredentials(page);
  await startPage(page);
  expect(await storedPassword()).toBe('demo');
});

test('settings that do not load can be asked for again', async () => {
  const { page, hospital } = await openApp();
  await registerSite(page);
  const lift = hospital.fail('/config/get', { status: 503 });
  await enterCredentials(page);
  await page.getByRole('heading', { name: 'Failed to load DAXEL config.' }).waitFor();
  lift();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await startPage(page);
  expect(hospital.received('/mobile/authorize')).toHaveLength(1);
  expect(hospital.received('/user/prefs/update')).toEqual(
    Array(2).fill({ daxel_mobile_messaging_enabled: '1', user_id: 1001 }),
  );
});

/** Asks the user of a running session to authenticate, as screens do. */
async function askAgain(page: Page): Promise<void> {
  await page.evaluate(() => {
    window.daxelMobile?.loginPage?._checkAuthenticationMethodToUse(false, () => {
      document.title = 'Back in the session';
    });
  });
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
}

test.each<SiteName>(['DEMO', 'NEWER'])('a session at %s goes on only for its own user', async site => {
  const { page, hospital } = await openApp({ site });
  await signIn(page, site);
  await askAgain(page);
  await enterCredentials(page, 'demo', 'wrong');
  await page.getByRole('alert').waitFor();
  await enterCredentials(page);
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  await expect.poll(() => page.title()).toBe('Back in the session');
  expect(hospital.received('/config/get')).toHaveLength(1);

  await askAgain(page);
  await enterCredentials(page, 'nurse');
  await startPage(page);
  expect(hospital.received('/config/get')).toEqual([{ user_id: 1001 }, { user_id: 1002 }]);
});

/** On a phone whose user has signed in, with a PIN or without; the next start needs no unlock. */
async function openKnown(pin?: string, site: SiteName = 'DEMO'): Promise<App> {
  const app = await openApp({ phone: 'android', site });
  const { page, hospital } = app;
  await page.clock.install();
  hospital.data.config.const_mobile_app_time_threshold_user_auth = 60;
  hospital.data.config.const_mobile_app_time_threshold_cerner_auth = 24 * 60;
  await page.evaluate(() => window.simulatedPhone?.set({ hasScreenLock: true }));
  await registerSite(page, site);
  await enterCredentials(page);
  if (pin) {
    await page.getByLabel('Unlock PIN').fill(pin);
    await page.getByRole('button', { name: 'Save and Continue' }).click();
    await page.getByRole('heading', { name: 'Patients' }).waitFor();
  } else {
    await startPage(page);
  }
  return app;
}

test.each([
  { pin: '1234', next: 'Forgot PIN' },
  { pin: undefined, next: 'Secure Login' },
])('a start without unlock that is refused offers another way in: $next', async ({ pin, next }) => {
  const { page, hospital } = await openKnown(pin);
  const otherWay = page.getByRole('button', { name: next });
  const refusals: [Resource, Failure, string?][] = [
    ['/user/get/me', { refused: 'Not now' }],
    ['/mobile/authorize', { status: 500 }],
    ['/user/prefs/get', { status: 500 }, 'Go back'],
  ];
  for (const [resource, failure, answer] of refusals) {
    const lift = hospital.fail(resource, failure);
    await page.reload();
    if (answer) await page.getByRole('button', { name: answer }).click();
    await otherWay.waitFor();
    lift();
  }

  hospital.site.multiFactor = true;
  await page.reload();
  await page.getByRole('heading', { name: 'MFA Enrollment' }).waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await otherWay.waitFor();
});

test('a stored password that no longer works is forgotten', async () => {
  const { page, hospital } = await openKnown('1234');
  hospital.user(1001).password = 'changed';
  await page.reload();
  await page.getByText('Invalid password').waitFor();
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
  const secrets = await page.evaluate(() => window.DAXELShell?.secrets.readAll());
  expect(secrets).toEqual({ k7r_dm_pin_demo: '1234' });
});

test('an encrypted password opens the app again as it is, until it expires', async () => {
  const { page, hospital } = await openKnown('1234', 'EXPIRE');
  await page.reload();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  const forms = hospital.exchanges('/user/get/me').map(({ body }) => JSON.parse(body).password);
  expect(forms).toEqual([forms[0], forms[0]]);

  await page.clock.fastForward('12:00:01');
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
});
