import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import type { Phone } from '../phone';
import { DMBiometricAuthenticationSettings } from './DMBiometricAuthenticationSettings';

const shown = vi.fn<Phone['biometrics']['prompt']>();
let biometrics: DMBiometricAuthenticationSettings;

function useShell(platform: 'Android' | 'iOS'): void {
  window.DAXELShell = { device: { platform }, biometrics: { prompt: shown } } as unknown as Phone;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  window.deviceReady = true;
  shown.mockReset().mockResolvedValue();
  const app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  biometrics = new DMBiometricAuthenticationSettings(app);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  window.deviceReady = false;
  delete window.DAXELShell;
  localStorage.clear();
});

/** Which of the three callbacks has been called so far. */
function ask(): string[] {
  const called: string[] = [];
  biometrics.invokeBiometricAuthentication(
    () => called.push('success'),
    ({ code }) => called.push(`failure ${code}`),
    () => called.push('cancel'),
  );
  return called;
}

test.each([
  ['Android', -108, 'cancel'],
  ['Android', -109, 'cancel'],
  ['Android', 3, 'failure 3'],
  ['iOS', -108, 'cancel'],
  ['iOS', -109, 'failure -109'],
  ['iOS', -100, 'failure -100'],
] as const)('on %s an answer of %i is a %s', async (platform, code, callback) => {
  useShell(platform);
  shown.mockRejectedValue({ code, message: 'Fingerprint operation timed out' });
  const called = ask();
  await vi.waitFor(() => expect(called).toEqual([callback]));
});

test.each(['Android', 'iOS'] as const)(
  'on %s the prompt waits until the app is in front, and does not come once a sign-in has ended the wait',
  async platform => {
    useShell(platform);
    const focus = vi.mocked(document.hasFocus).mockReturnValue(false);
    localStorage.setItem('k7r_dm_app_in_background', 'true');
    const comeToFront = () => {
      focus.mockReturnValue(true);
      localStorage.removeItem('k7r_dm_app_in_background');
    };
    const called = ask();
    await vi.advanceTimersByTimeAsync(5000);
    expect(shown).not.toHaveBeenCalled();
    comeToFront();
    await vi.advanceTimersByTimeAsync(500);
    expect(called).toEqual(['success']);

    focus.mockReturnValue(false);
    localStorage.setItem('k7r_dm_app_in_background', 'true');
    ask();
    biometrics.destroy();
    comeToFront();
    await vi.advanceTimersByTimeAsync(5000);
    expect(shown).toHaveBeenCalledTimes(1);
  },
);

test('the prompt of an app that has restarted in the background waits until it is seen', async () => {
  useShell('Android');
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const called = ask();
  await vi.advanceTimersByTimeAsync(5000);
  expect(shown).not.toHaveBeenCalled();
  visibility.mockReturnValue('visible');
  await vi.advanceTimersByTimeAsync(500);
  expect(called).toEqual(['success']);
});

test("the phone's own PIN is offered only where site and user both want it", async () => {
  useShell('Android');
  const flags = ['0', '1'].flatMap(site => ['0', '1'].map(user => [site, user] as const));
  for (const [site, user] of flags) {
    localStorage.setItem('k7r_dm_org_allow_biometric_backup_authentication', site);
    localStorage.setItem('k7r_dm_user_enable_biometric_backup_authentication', user);
    const called = ask();
    await vi.waitFor(() => expect(called).toEqual(['success']));
  }
  expect(shown.mock.calls.map(([{ allowBackup }]) => allowBackup)).toEqual([false, false, false, true]);
});
