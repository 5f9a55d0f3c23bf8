import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
import { DAXELMobile } from './DAXELMobile';

test('without a version or a registration address there is no application object', () => {
  const settings = (...values: unknown[]) => values as ConstructorParameters<typeof DAXELMobile>;
  expect(() => new DAXELMobile(...settings('https://sites.example.org', 410, '0', 'org.example'))).toThrow(
    'DAXELMobile::constructor cannot continue. App version provided is not a string.',
  );
  expect(() => new DAXELMobile(...settings(undefined, '4.10.0', '0', 'org.example'))).toThrow(
    'DAXELMobile::constructor cannot continue. Registration URL provided is not a string.',
  );
});

test('when a feature is listed twice, the last entry decides', async () => {
  const { app } = await signedInApp();
  app.appFeatures = [
    { feature_name: 'MESSAGING', active: true },
    { feature_name: 'VOICE', active: false },
    { feature_name: 'MESSAGING', active: false },
    { feature_name: 'VOICE', active: true },
  ];
  expect(['MESSAGING', 'VOICE', 'REMINDERS'].map(name => app.featureEnabled(name))).toEqual([
    false,
    true,
    false,
  ]);
});

test('a lock leaves nothing of the user on screen, and the next user finds their own pages only', async () => {
  const { app } = await signedInApp();
  app.openStartPage();
  const { jqPtListPage, jqInboxPage, session } = app;
  app.mediator.broadcast('OpenInbox');
  expect(jqInboxPage?.isConnected).toBe(true);
  const tick = vi.fn();
  session.every(1, tick);

  app.lock();
  expect(app.loggedIn).toBe(false);
  expect([jqPtListPage, jqInboxPage].map(page => page?.isConnected)).toEqual([false, false]);
  const ticks = tick.mock.calls.length;

  app.openStartPage();
  expect(document.querySelectorAll('[location_hash=patient-list]')).toHaveLength(1);
  expect(app.jqPtListPage).not.toBe(jqPtListPage);
  expect(app.jqLoginPage?.isConnected).toBe(false);
  await new Promise(resolve => app.session.after(10, () => resolve(null)));
  expect(tick).toHaveBeenCalledTimes(ticks);
});

test('the inbox is drawn once the patients are on screen, and ends with a lock that comes before', async () => {
  const { app } = await signedInApp();
  const pages = () => document.querySelectorAll('.ui-page').length;
  app.openStartPage();
  const { daxelInbox } = app;
  app.lock();
  expect(daxelInbox?.signal.aborted).toBe(true);

  app.openStartPage();
  const before = new Promise(resolve => app.mediator.add('Test', { onPtListLoaded: () => resolve(pages()) }));
  expect(await before).toBe(1);
  await expect.poll(pages).toBe(2);
});

test('a failed reload of the preferences is offered again, and its success told once', async () => {
  const { app, hospital } = await signedInApp();
  app.openStartPage();
  const told = vi.fn();
  app.mediator.add('Test', { onUserPrefsUpdated: told });
  const lift = await hospital.fail('/user/prefs/get', { status: 500 });
  app.mediator.broadcast('SetTeamFilter');
  await expect.element(page.getByText('Unable to load the user configuration.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Log out' })).toBeVisible();
  expect(app.userPrefs).toEqual({});

  await lift();
  const answer = await hospital.fail('/user/prefs/get', { silent: true });
  await page.getByRole('button', { name: 'Try Again' }).click();
  await vi.waitFor(() => expect(app.isLoading).toBe(true)); // nobody taps there meanwhile
  await answer();
  await vi.waitFor(() => expect(app.userPrefs.full_name).toBe('Robin Demo'));
  expect(told).toHaveBeenCalledTimes(1);
  expect(app.isLoading).toBe(false);
});

test('preferences whose list of teams is none are those of a user without teams', async () => {
  const { app, hospital } = await signedInApp();
  const body = { status: 'OK', data: { k7r_data_out: { full_name: 'Robin Demo', team_list: 'Blue' } } };
  await hospital.fail('/user/prefs/get', { status: 200, body });
  app._refreshUserPrefs();
  await vi.waitFor(() => expect(app.userPrefs).toEqual({ full_name: 'Robin Demo', team_list: [] }));
});

test('of two reloads of the preferences only the newest counts', async () => {
  const { app, hospital } = await signedInApp();
  const told = vi.fn();
  app.mediator.add('Test', { onUserPrefsUpdated: told });
  const lift = await hospital.fail('/user/prefs/get', { silent: true, times: 1 });
  app._refreshUserPrefs();
  await vi.waitFor(async () => expect(await hospital.received('/user/prefs/get')).toHaveLength(1));
  app._refreshUserPrefs();
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce());
  const newest = app.userPrefs;
  await lift();
  await new Promise(resolve => app.apiCall(true, '/config/get', {}, resolve));
  expect(told).toHaveBeenCalledOnce();
  expect(app.userPrefs).toBe(newest);
});

test('what the user changes while the preferences are reloaded stays', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/user/prefs/get', { silent: true });
  app._refreshUserPrefs();
  await vi.waitFor(async () => expect(await hospital.received('/user/prefs/get')).toHaveLength(1));
  app.userPrefs.availability_status = 'DO_NOT_DISTURB';
  await lift();
  await vi.waitFor(() => expect(app.userPrefs.full_name).toBe('Robin Demo'));
  expect(app.userPrefs.availability_status).toBe('DO_NOT_DISTURB');
});

test('a failure is reported with field names and ids, and told to the user as text', async () => {
  const noticeError = vi.fn();
  window.DAXELMonitoring = { noticeError, setCustomAttribute() {}, addTraceEvent() {} };
  const consoleLine = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => {
    delete window.DAXELMonitoring;
    consoleLine.mockRestore();
  });
  const { app } = await signedInApp();
  app.reportFailure('timeout', {
    component: 'DMNotes',
    method: 'save',
    resource: '/user/prefs/update',
    payload: { person_id: 5001, note: 'Potassium low', rows: [{ encntr_id: 6001, dose: 5 }] },
    action: 'save <the note>',
  });

  const message = `timeout(${app.errorCode}) in function save within component: DMNotes`;
  expect(consoleLine).toHaveBeenCalledWith(message);
  expect(noticeError.mock.calls[0]?.[1]).toMatchObject({
    DM_API_URL: '/user/prefs/update',
    DM_API_PAYLOAD: '{"person_id":5001,"note":"…","rows":[{"encntr_id":6001,"dose":"…"}]}',
    DM_ERROR_MESSAGE: message,
    DM_ERROR_TYPE: 'APICALL_ERROR',
  });
  app.reportError('Promise failed. "DELAVECHIA, O"... is not valid JSON', 'PROMISE_FAILED');
  expect(JSON.stringify(noticeError.mock.lastCall)).not.toContain('DELAVECHIA');
  await expect.element(page.getByText('Failed to save <the note>.')).toBeVisible();
  await expect.element(page.getByText(`Error: ${app.errorCode}`)).toBeVisible();
});
