import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { BundleKind } from '../demo/hospital/bundles';
import type { Hospital } from '../demo/hospital/Hospital';
import type { CodeBundleError } from '../src/start';
import { enterCredentials } from './signingIn';
import { type App, checkPage, fillStorage, openApp } from './support';

/** Has the app download the site's bundle. Resolves to the title of what the user would be told, if anything. */
function download(page: Page, { profile }: Hospital): Promise<string | undefined> {
  return page.evaluate(
    async ([identifier, url]) => {
      const error = await new Promise<CodeBundleError | undefined>(resolve => {
        const loading = window.daxelMobile?.loginPage?.remoteCodeLoading;
        loading?._downloadCodeFromRemote(identifier, url, () => resolve(undefined), resolve);
      });
      return error?.title;
    },
    [profile.code_bundler_identifier, profile.code_download_url] as const,
  );
}

interface Options {
  phone?: 'android' | 'ios';
  /** Of the phone's system. */
  version?: string;
  bundle?: BundleKind;
}

/** The app, started anew after it has downloaded the site's bundle. */
async function openWithBundle({ phone = 'android', version, bundle = 'sound' }: Options = {}): Promise<App> {
  const app = await openApp({ site: 'BUNDLE', phone });
  const { page, hospital } = app;
  hospital.site.bundle = bundle;
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect(await download(page, hospital)).toBeUndefined();
  await page.evaluate(async version => {
    localStorage.setItem('k7r_dm_site_code', 'BUNDLE');
    if (version) await window.simulatedPhone?.set({ version });
  }, version);
  await page.reload();
  return app;
}

const stored = (page: Page) =>
  page.evaluate(() => ({
    siteCode: localStorage.getItem('k7r_dm_site_code'),
    identifier: localStorage.getItem('k7r_code_bundle_identifier'),
    loaded: localStorage.getItem('k7r_code_bundle_successfully_loaded'),
    details: localStorage.getItem('k7r_dm_bundle_details'),
    bundle: window.simulatedPhone?.kept?.files['daxel-mobile-remote-code.json'],
  }));

const signInPage = (page: Page) => page.getByRole('button', { name: 'Secure Login' });
const newerVersion = (page: Page) => page.getByText(/^4\.11\.0-/);

test("a site's own screens take the place of the packaged ones", async () => {
  const { page, hospital } = await openApp({ site: 'BUNDLE', phone: 'ios' });
  const network = await page.context().newCDPSession(page);
  await network.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 0,
    downloadThroughput: 50_000,
    uploadThroughput: -1,
  });
  await page.getByLabel('Site code').fill('bundle');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('progressbar', { name: 'Transfer' }).waitFor();
  expect(await page.getByRole('button', { name: 'Cancel' }).count()).toBe(0);
  await checkPage(page, 'bundle-download');
  await network.detach();

  await newerVersion(page).waitFor();
  await checkPage(page, 'bundle-sign-in');
  expect(await page.locator('[removable-script], [removable-style]').count()).toBe(0);
  expect(await stored(page)).toMatchObject({
    identifier: hospital.profile.code_bundler_identifier,
    loaded: 'true',
    details: expect.stringContaining('"release_version":"4.11.0"'),
  });
  await enterCredentials(page);
  await expect.poll(() => hospital.received('/user/get/me')).toHaveLength(1);
});

test.each([
  { fault: 'one of its scripts throws', bundle: 'throwing', tries: 2 },
  { fault: "the app can't be created", bundle: 'breaking', tries: 1 },
  { fault: 'the installed app is too old for them', bundle: 'ahead', tries: 2 },
] as const)('the packaged screens come back when $fault', async ({ bundle, tries }) => {
  const { page, errors } = await openWithBundle({ bundle });
  await signInPage(page).waitFor();
  expect(await newerVersion(page).count()).toBe(0);
  expect(await stored(page)).toMatchObject({
    siteCode: 'BUNDLE',
    loaded: 'false',
    details: null,
    bundle: undefined,
  });
  expect(errors.splice(0).map(({ message }) => message)).toEqual(
    Array(tries).fill(expect.stringMatching(/always fails|has no ui.newerMarkup/)),
  );
});

test("a site's own screens open also when the phone has no room to remember that", async () => {
  const { page, hospital } = await openWithBundle();
  await newerVersion(page).waitFor();
  await page.evaluate(() => localStorage.removeItem('k7r_code_bundle_successfully_loaded'));
  await fillStorage(page);
  await page.reload();
  await newerVersion(page).waitFor();
  expect((await stored(page)).siteCode).toBe('BUNDLE');
  await page.evaluate(() => localStorage.removeItem('k7r_code_bundle_identifier'));
  await fillStorage(page);
  expect(await download(page, hospital)).toBe('Failure to Initialize - Startup Error');
});

test('who closes an app that hangs in a bundle gets the packaged screens at the third start', async () => {
  const { page, errors } = await openWithBundle({ bundle: 'throwing' });
  for (const starts of [1, 2]) {
    await expect.poll(() => errors.length).toBe(starts);
    await page.reload();
  }
  await signInPage(page).waitFor();
  expect((await stored(page)).loaded).toBe('false');
  expect(errors.splice(0)).toHaveLength(2);
});

test('a bundle that was changed on the phone never runs: the app tells so and starts afresh', async () => {
  const { page } = await openWithBundle();
  await newerVersion(page).waitFor();
  await page.clock.install();
  await page.evaluate(() =>
    window.simulatedPhone?.keep(({ files }) => {
      const [[name, text]] = Object.entries(files) as [[string, string]];
      files[name] = text.replace('"content":"', '"content":"/**/');
    }),
  );
  await page.reload();
  await page.getByText('Something unexpected has occurred.').waitFor();
  await checkPage(page, 'bundle-unreadable');
  expect(await page.evaluate(() => window.simulatedPhone?.isSplashShown)).toBe(false);
  expect((await stored(page)).siteCode).toBeNull();
  await page.clock.fastForward(6000);
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect((await stored(page)).bundle).toBeUndefined();
});

test('a download that fails says why and leaves the earlier bundle in force', async () => {
  const { page, hospital } = await openWithBundle();
  await newerVersion(page).waitFor();
  const before = await stored(page);
  hospital.site.bundle = 'tampered';
  expect(await download(page, hospital)).toBe('Invalid Configuration');
  for (const [failure, title] of [
    [{ status: 404 }, 'Service Unavailable'],
    [{ status: 500 }, 'Service Unavailable'],
    [{ status: 403 }, 'Unknown Network error'],
    [{ cut: true }, 'Network Unavailable'],
  ] as const) {
    const lift = hospital.fail('GET /bundle', failure);
    expect(await download(page, hospital), JSON.stringify(failure)).toBe(title);
    lift();
  }
  expect(await stored(page)).toEqual(before);
  expect(await page.locator('[removable-script-injected]').count()).toBe(2);
});

test('screens that come while others are in use leave those as they are', async () => {
  const { page, hospital } = await openWithBundle();
  await newerVersion(page).waitFor();
  expect(await download(page, hospital)).toBeUndefined();
  expect(await page.locator('[removable-style-injected]').count()).toBe(2);
});

test('an iPhone that is online blames the service, not the network', async () => {
  const { page, hospital } = await openApp({ site: 'BUNDLE', phone: 'ios' });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  hospital.fail('GET /bundle', { cut: true });
  expect(await download(page, hospital)).toBe('Service Unavailable');
  await page.context().setOffline(true);
  expect(await download(page, hospital)).toBe('Network Unavailable');
});

test('without a key in the settings no bundle is accepted', async () => {
  const { page, hospital } = await openApp({
    site: 'BUNDLE',
    phone: 'android',
    settings: { codeBundlePublicKey: undefined },
  });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  expect(await download(page, hospital)).toBe('Invalid Configuration');
  expect(await stored(page)).toMatchObject({ identifier: null, bundle: undefined });
});

test('a bundle that is signed for another app is told once, not at each start', async () => {
  const { page, hospital } = await openApp({ site: 'BUNDLE', phone: 'android' });
  hospital.site.bundle = 'tampered';
  await page.getByLabel('Site code').fill('bundle');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await signInPage(page).waitFor();
  await page.reload();
  await signInPage(page).waitFor();
  expect(hospital.received('GET /bundle')).toHaveLength(2);
  expect(await page.getByRole('heading', { name: 'Invalid Configuration' }).count()).toBe(0);
});

test("a new bundle that can't be stored costs the user neither the site code nor the packaged screens", async () => {
  const { page, hospital } = await openWithBundle();
  await newerVersion(page).waitFor();
  await page.evaluate(() => {
    const files = window.DAXELShell?.files;
    if (files) files.write = () => Promise.reject({ code: 9, message: 'The disk is full' });
  });
  expect(await download(page, hospital)).toBe('Failure to Initialize - Startup Error');
  expect(await page.locator('[removable-style-injected]').count()).toBe(2);
  hospital.site.bundle = undefined;
  await page.reload();
  await signInPage(page).waitFor();
  expect(await newerVersion(page).count()).toBe(0);
  expect(await stored(page)).toMatchObject({ siteCode: 'BUNDLE', identifier: null, bundle: undefined });
});

test('who closes the app while a new bundle takes the place of the old one keeps the site code', async () => {
  const { page, hospital } = await openWithBundle();
  await newerVersion(page).waitFor();
  download(page, hospital).catch(() => {}); // ends with the page
  await expect.poll(async () => (await stored(page)).bundle).toBeUndefined();
  await page.reload();
  await newerVersion(page).waitFor();
  expect((await stored(page)).siteCode).toBe('BUNDLE');
});

test('Android 12 asks for storage before a stored bundle; who refuses for good stays outside', async () => {
  const { page } = await openWithBundle({ version: '12' });
  await page.getByRole('button', { name: 'Deny', exact: true }).click();
  await page.getByRole('heading', { name: 'Permission denied' }).waitFor();
  await checkPage(page, 'storage-denied');

  await page.getByRole('button', { name: 'Ask again' }).click();
  await page.getByRole('button', { name: 'Deny', exact: true }).click();
  await page.getByRole('button', { name: 'Deny permission' }).click();
  await page.getByText('The app app will not continue').waitFor();
  await checkPage(page, 'storage-refused');

  await page.reload();
  await page.getByRole('button', { name: 'Allow', exact: true }).click();
  await newerVersion(page).waitFor();
});

test('Android 13 opens a stored bundle without asking', async () => {
  const { page } = await openWithBundle({ version: '13' });
  await newerVersion(page).waitFor();
  expect(await page.evaluate(() => window.simulatedPhone?.kept?.permissions)).toEqual([]);
  expect(await page.locator('.ui-page').count()).toBe(1);
});
