import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { enterCredentials, startPage } from './signingIn';
import { type App, atRest, checkPage, fillStorage, openApp, receiveLate } from './support';

interface KnownUser {
  pin?: string;
  /** Since the last sign-in. */
  minutesAgo?: number | 'unknown';
  /** In minutes: how long the credentials last, and how long the app opens without an unlock. */
  credentialsLast?: string;
  openFor?: string;
  /** Whether the stored form of the password has come to its end. */
  isPasswordExpired?: boolean;
  biometrics?: boolean;
  hasScreenLock?: boolean;
}

/** The app starts on a phone on which `demo` has signed in before. */
async function openAgain(user: KnownUser = {}): Promise<App> {
  const app = await openApp({ phone: 'android' });
  await app.page.getByRole('button', { name: 'Next' }).waitFor();
  await app.page.evaluate(
    async ({
      pin,
      minutesAgo = 5,
      credentialsLast = '480',
      openFor = '0',
      isPasswordExpired,
      biometrics,
      hasScreenLock = true,
    }) => {
      const then =
        minutesAgo === 'unknown'
          ? ''
          : new Date(Date.now() - minutesAgo * 60_000 - new Date().getTimezoneOffset() * 60_000)
              .toISOString()
              .slice(0, 19)
              .replace('T', ' ');
      const stored = {
        k7r_dm_site_code: 'DEMO',
        k7r_dm_username: 'demo',
        k7r_dm_last_cerner_login: then,
        k7r_dm_last_user_authentication: then,
        k7r_dm_time_threshold_reauthenticate_cerner: credentialsLast,
        k7r_dm_time_threshold_user_without_authentication_in_app: openFor,
        k7r_dm_password_expires: String(Math.floor(Date.now() / 1000) + (isPasswordExpired ? -1 : 3600)),
        k7r_dm_org_allow_biometric_authentication: '1',
        k7r_dm_user_enable_biometric_authentication: biometrics ? '1' : '0',
      };
      for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
      const secrets = window.DAXELShell?.secrets;
      await secrets?.set('k7r_dm_password', 'demo');
      if (pin) await secrets?.set('k7r_dm_pin_demo', pin);
      await window.simulatedPhone?.set({ hasScreenLock });
    },
    user,
  );
  app.hospital.data.config.const_mobile_app_time_threshold_user_auth = Number(user.openFor ?? 0);
  await app.page.reload();
  return app;
}

const signedIn = (page: Page) => page.getByRole('heading', { name: 'Patients' });
const pinPage = (page: Page) => page.getByRole('button', { name: 'Forgot PIN' });
const passwordPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });

async function tapPin(page: Page, pin: string): Promise<void> {
  for (const digit of pin) await page.getByRole('button', { name: digit, exact: true }).click();
}

const within = { pin: '1234', openFor: '10' };

test.each<[string, KnownUser, (page: Page) => ReturnType<typeof signedIn>]>([
  ['is open at once within its time', within, signedIn],
  ['asks for the PIN where the phone has no screen lock', { ...within, hasScreenLock: false }, pinPage],
  ['asks for the PIN after its time', { ...within, minutesAgo: 11 }, pinPage],
  ['asks for the PIN where the site allows no time', { pin: '1234' }, pinPage],
  ['asks for the password without a PIN', {}, passwordPage],
  ['keeps the credentials to the last minute', { ...within, credentialsLast: '5' }, signedIn],
  ['asks for credentials that are too old', { ...within, credentialsLast: '4' }, passwordPage],
  ['bears a clock that is corrected by seconds', { ...within, minutesAgo: -0.5 }, signedIn],
  ['asks for the password after the clock was set back', { ...within, minutesAgo: -60 }, passwordPage],
  ['asks for it when nobody knows how long ago that was', { ...within, minutesAgo: 'unknown' }, passwordPage],
  ['asks for it where the site names no number', { ...within, credentialsLast: 'never' }, passwordPage],
  ['asks for a password that has expired', { ...within, isPasswordExpired: true }, passwordPage],
])('the app %s', async (_title, user, expected) => {
  const { page } = await openAgain(user);
  await expected(page).waitFor();
});

test.each([
  ['PIN', pinPage, { ...within, minutesAgo: 300 }],
  ['password', passwordPage, { ...within, minutesAgo: 540 }],
] as const)(
  'a clock that is set back after the question for the %s does not answer it',
  async (_key, asks, user) => {
    const { page } = await openAgain(user);
    await asks(page).waitFor();
    await page.clock.install({ time: Date.now() - (user.minutesAgo - 5) * 60_000 });
    await page.reload();
    await passwordPage(page).or(pinPage(page)).waitFor();
  },
);

test('the PIN opens the app with the stored password, and a wrong one does not', async () => {
  const { page, hospital } = await openAgain({ pin: '1234' });
  await pinPage(page).waitFor();
  await checkPage(page, 'pin');
  await tapPin(page, '1243');
  await page.getByText('The PIN you have entered is not valid.').waitFor();
  await checkPage(page, 'pin-wrong');
  expect(hospital.received('/user/get/me')).toEqual([]);

  await tapPin(page, '129');
  await page.getByRole('button', { name: 'Delete the last digit' }).click();
  await tapPin(page, '34');
  await signedIn(page).waitFor();
  expect(hospital.received('/user/get/me')).toMatchObject([{ username: 'demo' }]);
});

test('a PIN that was begun before the phone was put away begins anew', async () => {
  const { page } = await openAgain({ pin: '1234' });
  await tapPin(page, '12');
  await page.evaluate(() => {
    window.simulatedPhone?.pause();
    window.simulatedPhone?.resume();
  });
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
});

test('what tells of a wrong PIN leaves the keys free, also for large text and on the side', async () => {
  const { page } = await openAgain({ pin: '1234' });
  await page.evaluate(() => document.documentElement.style.setProperty('font-size', '200%'));
  for (const viewport of [
    { width: 390, height: 844 },
    { width: 844, height: 390 },
  ]) {
    await page.setViewportSize(viewport);
    await page.getByLabel('four digit PIN').pressSequentially('9999');
    await page.getByText('The PIN you have entered is not valid.').waitFor();
    await atRest(page);
    const covered = await page.locator('.k7r-dm-pin-pad > button').evaluateAll(keys =>
      keys.flatMap(key => {
        const { x, y, width, height } = key.getBoundingClientRect();
        const atFinger = document.elementFromPoint(x + width / 2, y + height / 2);
        return atFinger?.closest('.ui-toast') ? key.textContent : [];
      }),
    );
    expect(covered).toEqual([]);
  }
});

test('the eleventh wrong PIN forgets the password, also after a restart', async () => {
  const { page } = await openAgain({ pin: '1234' });
  const pin = page.getByLabel('four digit PIN');
  for (let count = 1; count <= 10; count++) await pin.pressSequentially('9999');
  expect(await pin.isVisible()).toBe(true);
  await page.reload();
  await pin.pressSequentially('9999');
  await passwordPage(page).waitFor();
  await expect
    .poll(() => page.evaluate(() => window.DAXELShell?.secrets.readAll()))
    .toEqual({ k7r_dm_pin_demo: '1234' });
  await page.reload();
  await passwordPage(page).waitFor();
});

test('a phone without room to remember anything keeps edits, locks, and counts wrong PINs', async () => {
  const { page } = await openAgain(within);
  await signedIn(page).waitFor();
  await fillStorage(page);
  await page.locator('.k7r-dm-patient-name').first().click();
  await page.getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Handoff', exact: true }).click();
  await page.getByLabel('Code Word').fill('Heron');
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('All changes saved successfully.').waitFor();
  await page.evaluate(() => window.daxelMobile?.lock());
  const pin = page.getByLabel('four digit PIN');
  for (let count = 1; count <= 11; count++) await pin.pressSequentially('9999');
  await passwordPage(page).waitFor();
});

test('a phone without room to remember the lock asks for the password after a restart', async () => {
  const { page } = await openAgain(within);
  await signedIn(page).waitFor();
  await fillStorage(page);
  await page.evaluate(() => window.daxelMobile?.lock());
  await pinPage(page).waitFor();
  await page.reload();
  await passwordPage(page).waitFor();
});

test('a locked app stays locked over a restart, until it is unlocked', async () => {
  const { page } = await openAgain(within);
  await signedIn(page).waitFor();
  await page.evaluate(() => window.daxelMobile?.lock());
  await pinPage(page).waitFor();
  await page.reload();
  await pinPage(page).waitFor();
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
  await page.reload();
  await signedIn(page).waitFor();
});

test('who forgot the PIN needs the password, also after a restart', async () => {
  const { page, hospital } = await openAgain({ ...within, hasScreenLock: false });
  await pinPage(page).click();
  await checkPage(page, 'reset-pin');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await pinPage(page).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await passwordPage(page).waitFor();

  await page.evaluate(() => window.simulatedPhone?.set({ hasScreenLock: true }));
  await page.reload();
  await passwordPage(page).waitFor();
  expect(hospital.received('/user/get/me')).toEqual([]);
  await enterCredentials(page);
  await startPage(page);
});

test('a forgotten PIN that the phone has not deleted opens nothing', async () => {
  const { page } = await openAgain({ pin: '1234' });
  await pinPage(page).waitFor();
  await page.evaluate(() => {
    if (window.DAXELShell) window.DAXELShell.secrets.remove = () => new Promise(() => {});
  });
  await pinPage(page).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await passwordPage(page).waitFor();
  await page.reload();
  await passwordPage(page).waitFor();
});

/** The phone's clock goes on without the app. */
const passTime = async (page: Page, minutes: number) =>
  page.clock.setSystemTime((await page.evaluate(() => Date.now())) + minutes * 60_000);

test.each([
  ['in the background', 0],
  ['on the table', 6],
])('a PIN that could not be checked opens nothing after a while %s', async (_place, minutes) => {
  const { page, hospital } = await openAgain({ pin: '1234' });
  await page.clock.install();
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await tapPin(page, '1234');
  const again = page.getByRole('button', { name: 'Try Again' });
  await again.click();
  await expect.poll(() => hospital.received('/user/get/me')).toHaveLength(2);
  lift();
  if (minutes) await passTime(page, minutes);
  else
    await page.evaluate(() => {
      window.simulatedPhone?.pause();
      window.simulatedPhone?.resume();
    });
  await again.click();
  await pinPage(page).waitFor();
  expect(hospital.received('/user/get/me')).toHaveLength(2);
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
});

test('an answer that comes after the phone was put away lets nobody in', async () => {
  const { page, hospital } = await openAgain({ pin: '1234' });
  const lift = hospital.fail('/mobile/authorize', { silent: true });
  await tapPin(page, '1234');
  await expect.poll(() => hospital.received('/mobile/authorize')).toHaveLength(1);
  await page.evaluate(() => window.simulatedPhone?.pause());
  await receiveLate(page, '/mobile/authorize', lift);
  await page.evaluate(() => window.simulatedPhone?.resume());
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
  expect(hospital.received('/mobile/authorize')).toHaveLength(2);
});

test.each([
  ['PIN', false],
  ['finger', true],
])('a %s does not open the app once the password is due', async (_key, biometrics) => {
  const { page, hospital } = await openAgain({ pin: '1234', biometrics });
  await page.clock.install();
  const recognised = page.getByRole('button', { name: 'Recognised', exact: true });
  await (biometrics ? recognised : pinPage(page)).waitFor();
  await passTime(page, 63 * 60);
  if (biometrics) await recognised.click();
  else await tapPin(page, '1234');
  await passwordPage(page).waitFor();
  await checkPage(page, 'password-due');
  expect(hospital.received('/user/get/me')).toEqual([]);
  await enterCredentials(page);
  await signedIn(page).waitFor();
});

test.each<[string, (page: Page) => Promise<void>]>([
  [
    'a wrong PIN',
    async page => {
      await tapPin(page, '4321');
      await page.getByText('The PIN you have entered is not valid.').waitFor();
    },
  ],
  [
    'a forgotten PIN',
    async page => {
      await pinPage(page).click();
      await page.getByRole('button', { name: 'Confirm' }).click();
      await passwordPage(page).waitFor();
    },
  ],
])('%s also ends what the right one has begun', async (_what, change) => {
  const { page, hospital } = await openAgain({ pin: '1234' });
  await pinPage(page).waitFor();
  await page.clock.install();
  const lift = hospital.fail('/config/get', { silent: true });
  await tapPin(page, '1234');
  await expect.poll(() => hospital.received('/config/get')).toHaveLength(1);
  await page.clock.fastForward(15_001);
  await page.getByText('Tap to go on without waiting').click();
  await change(page);
  await receiveLate(page, '/config/get', lift);
  await page.clock.runFor(1000);
  expect(await signedIn(page).count()).toBe(0);
});

test('a silent sign-in that fails leads to the PIN, also when the site then can not be reached', async () => {
  const { page, hospital } = await openAgain(within);
  await signedIn(page).waitFor();
  const lift = hospital.fail('/user/get/me', { status: 503 });
  await page.reload();
  await page.getByRole('button', { name: 'Go back' }).click();
  await pinPage(page).waitFor();
  lift();
  const reconnect = hospital.fail('GET /site_code/:code', { cut: true });
  await tapPin(page, '1234');
  await page.getByText('Unable to reach').waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await pinPage(page).waitFor();
  reconnect();
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
});

test('a known user can go back to the PIN when the site can not be reached at the start', async () => {
  const { page, hospital } = await openAgain({ pin: '1234' });
  await pinPage(page).waitFor();
  const reconnect = hospital.fail('GET /site_code/:code', { cut: true });
  await page.reload();
  await page.getByText('Unable to reach').waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await pinPage(page).waitFor();
  reconnect();
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
});

test('biometrics open the app; who dismisses them gets the PIN', async () => {
  const { page } = await openAgain({ pin: '1234', biometrics: true });
  await page.getByRole('button', { name: 'Cancel' }).click();
  await pinPage(page).waitFor();
  // The phone closes the app while it is in the background.
  await page.evaluate(() => window.simulatedPhone?.pause());
  await page.reload();
  await page.getByRole('button', { name: 'Recognised', exact: true }).click();
  await signedIn(page).waitFor();
});

/** A signed-in user is asked for the PIN once more; the page's title then says whether it was accepted. */
async function askWithinApp(): Promise<App> {
  const app = await openAgain({ pin: '1234' });
  const { page } = app;
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
  await page.evaluate(() => {
    window.daxelMobile?.loginPage?._checkAuthenticationMethodToUse(false, () => {
      document.title = 'Authenticated';
    });
  });
  await pinPage(page).waitFor();
  return app;
}

test('who turns back from an unlock within the app is not let in later', async () => {
  const { page, hospital } = await askWithinApp();
  const lift = hospital.fail('/user/get/me', { silent: true });
  await tapPin(page, '1234');
  await expect.poll(() => hospital.received('/user/get/me')).toHaveLength(2);
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  await signedIn(page).waitFor();
  await receiveLate(page, '/user/get/me', lift);
  await page.waitForTimeout(300);
  expect(await page.title()).toBe('DAXEL Mobile');
});

test('a user who authenticates within the app stays where they were', async () => {
  const { page, hospital } = await askWithinApp();
  expect(await page.title()).toBe('DAXEL Mobile');
  await tapPin(page, '1234');
  await signedIn(page).waitFor();
  expect(await page.title()).toBe('Authenticated');
  expect(hospital.received('/config/get')).toHaveLength(1);
});
