import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { drawPicture } from '../../../demo/phone/pictures';
import { SimulatedPhone } from '../../../demo/phone/SimulatedPhone';
import { simulatedShell } from '../../../demo/phone/simulatedShell';
import { type SignedInApp, signedInApp } from '../../testing/signedInApp';
import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import type { MediaAttachment } from './DeviceServices';

let app: DAXELMobile;
let hospital: SignedInApp['hospital'];

beforeEach(async () => {
  window.DAXELShell = simulatedShell(new SimulatedPhone('Android'));
  ({ app, hospital } = await signedInApp());
  window.daxelMobile = app;
});
afterEach(() => {
  delete window.DAXELShell;
  delete window.daxelMobile;
  localStorage.clear();
});

const video = {
  fileKey: 'video',
  fileName: 'ward.mp4',
  mimeType: 'video/mp4',
  length: 12,
  path: 'data:video/mp4;base64,AAAA',
};

const upload = () =>
  new Promise((resolve, reject) =>
    app.uploadVideoFileToServerAsBinary('/video', video, false, resolve, reject),
  );

test('the application server learns where to send notifications', async () => {
  app.registerDevice();
  await vi.waitFor(async () => expect(await hospital.received('POST /device')).toHaveLength(1));
  localStorage.setItem('k7r_code_bundle_identifier', 'demo-7');
  app.registerDevice();
  await vi.waitFor(async () => expect(await hospital.received('POST /device')).toHaveLength(2));
  const registration = { user_id: 1001, device_type: 'Android', app_version: '4.10.0' };
  expect(await hospital.received('POST /device')).toMatchObject([
    { ...registration, bundle_version: 0, registration_code: expect.stringContaining('simulated') },
    { ...registration, bundle_version: 'demo-7' },
  ]);
});

test('a registration of the user before that may have arrived last does not keep the phone', async () => {
  const phone = new SimulatedPhone('Android');
  window.DAXELShell = simulatedShell(phone);
  const answer = await hospital.fail('POST /device', { silent: true, times: 1 });
  const users = async () => (await hospital.received('POST /device')).map(({ user_id }) => user_id);
  app.registerDevice();
  await expect.poll(users).toEqual([1001]);
  app.userId = 1002;
  app.registerDevice();
  await expect.poll(users).toEqual([1001, 1002]);
  await answer();
  await expect
    .poll(() => {
      phone.resume();
      return users();
    })
    .toEqual([1001, 1002, 1002]);
});

test('who often returns while the phone can not be registered does not wait longer for it', async () => {
  const phone = new SimulatedPhone('Android');
  window.DAXELShell = simulatedShell(phone);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const wait = vi.spyOn(app.session, 'after');
  await hospital.fail('POST /device', { status: 503 });
  app.registerDevice();
  for (const tries of [1, 2, 3]) {
    await expect.poll(() => wait.mock.calls.length).toBe(tries);
    phone.resume();
  }
  expect(wait.mock.calls.map(([pause]) => pause)).toEqual([10_000, 10_000, 10_000]);
});

test('who returns without a password to register with is waited for once, not for ever', async () => {
  const phone = new SimulatedPhone('Android');
  const shell = simulatedShell(phone);
  window.DAXELShell = shell;
  const listen = vi.spyOn(shell, 'on');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await hospital.fail('POST /device', { status: 503 });
  app.password = null;
  app.registerDevice();
  await expect.poll(() => listen.mock.calls.length).toBe(1);
  listen.mockImplementation(() => {
    throw new Error('Asked again while it is told');
  });
  phone.resume();
  expect(listen).toHaveBeenCalledTimes(1);
});

test('when the application server has ended its session, photos and videos get another one', async () => {
  const { sessionId } = app;
  await hospital.fail('POST /video', { status: 401, times: 1 });
  await expect(upload()).resolves.toMatchObject({ media_type: 'VIDEO' });
  expect(app.sessionId).not.toBe(sessionId);
  await hospital.fail('POST /photo', { status: 401, times: 1 });
  const photo = new Promise<MediaAttachment>((resolve, reject) =>
    app.webApiCall(
      true,
      'POST',
      '/photo',
      { image_data: drawPicture({ width: 9, height: 9 }) },
      resolve,
      reject,
    ),
  );
  const { media_uuid } = await photo;
  await hospital.fail('GET /photo/:uuid', { status: 401, times: 1 });
  const box = markup`<p><img data-media="/photo/${media_uuid}" alt=""></p>`.toElement();
  app._jqmEnhance(box);
  await expect.poll(() => box.querySelector('img')?.naturalWidth).toBe(9);
  expect(await hospital.received('/mobile/authorize')).toHaveLength(4); // with the sign-in
});

test('the access log names the patients seen; one that fails is told to its caller alone', async () => {
  const patient = { person_id: 5001, encntr_id: 6001, full_name: 'Alpha, Sample' };
  const log = (patients: (typeof patient)[] | typeof patient) =>
    new Promise(resolve =>
      app.logHipaa(
        patients,
        'DM - Handoff Page',
        () => resolve('logged'),
        () => resolve('failed'),
      ),
    );
  expect(await log(patient)).toBe('logged');
  expect(await log([])).toBe('logged');
  const seen = await hospital.received('/log_hipaa');
  expect(seen.map(({ patients }) => patients)).toEqual([[{ person_id: 5001, encntr_id: 6001 }], []]);

  await hospital.fail('/log_hipaa', { status: 503 });
  expect(await log(patient)).toBe('failed');
  expect(document.querySelector('.ui-toast')).toBeNull();
});

test('a video goes to the server with the session, and the answer comes back', async () => {
  expect(await upload()).toMatchObject({ media_type: 'VIDEO' });
  const [sent] = await hospital.exchanges('POST /video');
  expect(sent?.request).toMatchObject({ length: '12', filename: 'ward.mp4' });
  expect(sent?.address).toContain(
    `/video?r=/video&session_id=${app.sessionId}&session_key=${app.sessionKey}`,
  );

  const lift = await hospital.fail('POST /video', { status: 413, body: 'Too large' });
  await expect(upload()).rejects.toBe('Too large');
  await lift();
  await hospital.fail('POST /video', { cut: true });
  await expect(upload()).rejects.toBeUndefined();
});

test('where sign-in gives a token, the video goes with it and not in the address', async () => {
  Object.assign(app, { authType: 'TOKEN', accessToken: 'abc' });
  const send = vi.fn(async () => ({ status: 200, body: '{"media_uuid":"a1"}' }));
  Object.assign(window.DAXELShell ?? {}, { upload: send });
  await upload();
  expect(send).toHaveBeenCalledWith(
    expect.objectContaining({
      url: `${app.daxelApiUrl}/video?r=/video`,
      headers: { Authorization: 'Bearer abc' },
    }),
    expect.anything(),
  );
});

test("a patient's teams are compared with the user's choice, however that was saved", async () => {
  const chosen = {
    facility: [{ code: 'X', name: 'Elsewhere' }],
    service: [],
    team: [{ code: '31', name: 'Medicine Blue' }],
  };
  const text = JSON.stringify({ nav_filter: chosen });
  for (const nav_filter of [text, text.replaceAll('"', "'")]) {
    app.userPrefs = { nav_history: [{ nav_filter }] };
    const info = app.getPatientProviderInfo(null, 6001);
    await vi.waitFor(() => expect(info.mutual_teams).toMatchObject([{ team_name: 'Medicine Blue' }]));
    expect(info).toMatchObject({ mutual_facilities: false, mutual_services: false });
  }
});

test('a phone that fails to ask for a permission grants none, and nobody waits for it', async () => {
  const shell = simulatedShell(new SimulatedPhone('Android'));
  window.DAXELShell = shell;
  vi.spyOn(shell.permissions, 'has').mockRejectedValue({ code: 1, message: 'No activity' });
  const [onGranted, onDenied] = [vi.fn(), vi.fn()];
  app.requestAndroidPermissions(['RECORD_AUDIO'], onGranted, onDenied);
  await vi.waitFor(() => expect(onDenied).toHaveBeenCalledOnce());
  expect(onGranted).not.toHaveBeenCalled();
});
