import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

test.each(['android', 'ios'] as const)('on %s the sign-in page opens and the splash goes', async phone => {
  const { page } = await openApp({ phone, settings: { defaultSiteCode: 'demo' } });
  await page.getByRole('button', { name: 'Secure Login' }).waitFor();
  expect(await page.evaluate(() => localStorage.getItem('k7r_dm_site_code'))).toBe('DEMO');
  await expect
    .poll(() => page.evaluate(() => window.simulatedPhone?.isSplashShown), { timeout: 4000 })
    .toBe(false);
});

test('a shell that lacks an operation, or fails at one, keeps nobody out', async () => {
  const { page, errors } = await openApp({ phone: 'ios' });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  await page.addInitScript(() => {
    const later = (shell: Partial<NonNullable<typeof window.DAXELShell>>) => {
      delete shell.preventScreenshots;
      shell.startPush = () => {
        throw { code: 7, message: 'No push service' };
      };
      return shell;
    };
    let installed: object | undefined;
    Object.defineProperty(window, 'DAXELShell', { get: () => installed, set: it => (installed = later(it)) });
  });
  await page.reload();
  await signIn(page);
  const told = errors.splice(0).map(({ message }) => message);
  expect(told.filter(it => !it.includes('preventScreenshots'))).toEqual(
    Array(2).fill("The phone's shell has failed: No push service"),
  );
});

test('until the phone is ready a loading page shows, and the back key does nothing', async () => {
  const { page } = await openApp({ phone: 'android' });
  await page.addInitScript(() => {
    // A phone that never gets ready.
    indexedDB.open = () => ({}) as IDBOpenDBRequest;
  });
  await page.reload();
  await page.getByRole('img', { name: 'Loading' }).waitFor();
  await page.evaluate(() => window.simulatedPhone?.pressBack());
  expect(await page.evaluate(() => window.simulatedPhone?.isAppRunning)).toBe(true);
  await checkPage(page, 'loading');
});

test('what the phone keeps survives a restart and a cleared storage', async () => {
  const { page } = await openApp({ phone: 'ios' });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  await page.evaluate(async () => {
    const shell = window.DAXELShell;
    await shell?.secrets.set('k7r_dm_pin_demo', '1234');
    await shell?.files.write('notes.json', '{}');
    localStorage.clear();
  });
  await page.reload();
  await page.getByRole('button', { name: 'Next' }).waitFor();
  const kept = await page.evaluate(async () => [
    await window.DAXELShell?.secrets.readAll(),
    await window.DAXELShell?.files.read('notes.json'),
  ]);
  expect(kept).toEqual([{ k7r_dm_pin_demo: '1234' }, '{}']);
});

test('the drawer sends a notification, which stays on the phone until it is tapped', async () => {
  const { page } = await openApp({ phone: 'android' });
  await page.getByRole('button', { name: 'Next' }).waitFor();
  await page.getByRole('button', { name: 'Controls of the simulated phone' }).click();
  await page.getByLabel('Kind').selectOption('New message');
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: /^Tap NewMessage/ }).waitFor();
  await checkPage(page, 'drawer');
  await page.getByRole('button', { name: /^Tap NewMessage/ }).click();
  await expect.poll(() => page.evaluate(() => window.simulatedPhone?.kept?.tray)).toEqual([]);
});
