import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import type { Failure } from '../../../demo/hospital/types';
import { signedInApp } from '../../testing/signedInApp';
import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { Session } from '../session/Session';
import { storedPassword } from '../session/storedPassword';
import type { RequestOptions } from './Requests';
import type { RequestOf, Resource } from './Resources';
import { wordsOf } from './ServerRefusal';

/** What the caller of a request gets: the result, or the failure. */
function ask<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  requestData: RequestOf<R>,
  options?: RequestOptions,
  bCache = false,
) {
  return new Promise<object>(resolve => {
    app.apiCall(
      true,
      resource,
      requestData,
      result => resolve({ result }),
      (failure, data) => resolve(data ? { failure, data } : { failure }),
      bCache,
      options,
    );
  });
}

const event = { event_class: 'TEST', event_text: 'a^b "K":5', event_type: 1 };

test('a clinical request goes in an envelope and comes back unwrapped, with names in lower case', async () => {
  const { app, hospital } = await signedInApp();
  expect(await ask(app, '/user/prefs/get', {})).toMatchObject({
    result: { person_id: 1001, full_name: 'Robin Demo' },
  });

  const request = { ...event };
  expect(await ask(app, '/log_event', request)).toEqual({ result: {} });
  expect(request).toMatchObject({ user_id: 1001 });
  const [exchange] = await hospital.exchanges('/log_event');
  expect(exchange?.address).toMatch(/\/proxy\?r=\/log_event$/);
  expect(JSON.parse(exchange?.body ?? '')).toEqual({
    username: 'demo',
    password: 'demo',
    domain: 'sim',
    server: 'https://record.example.org',
    report_name: 'sim_daxel_mobile',
    user_id: 1001,
    api_resource: '/log_event',
    parameters:
      '{"k7r_data_in":{"event_class":"TEST","event_text":"ab \\"K\\":5","event_type":1.00,"user_id":1001.00}}',
    auth_type: 'LEGACY',
  });
});

/** Written out, it keeps to itself what the server has said. */
const refused = (kind: string, words: string) =>
  expect.toSatisfy(failure => String(failure) === kind && wordsOf(failure) === words);

test.each<[string, Failure, RequestOptions, object]>([
  ['a refusal', { refused: 'No rights' }, {}, { failure: refused('refused', 'No rights') }],
  [
    'a refusal with its data',
    { refused: 'No rights' },
    { returnResponseDataOnFailCallback: true },
    { failure: refused('refused', 'No rights'), data: {} },
  ],
  ['a broken connection', { cut: true }, {}, { failure: 'error' }],
  ['no answer in time', { silent: true }, { timeout: 50 }, { failure: 'timeout' }],
  [
    'an error status',
    { status: 502, reason: 'Bad Gateway' },
    {},
    { failure: refused('HTTP 502', 'Bad Gateway') },
  ],
  [
    'a time-out behind the proxy',
    { status: 504, reason: '', body: { response: 'The request timed out' } },
    {},
    { failure: 'timeout' },
  ],
  ['an error status without a reason', { status: 504, reason: '' }, {}, { failure: 'error' }],
  ['a page in place of an envelope', { status: 200, body: '<html>' }, {}, { failure: undefined }],
])('%s reaches the failure callback', async (_name, how, options, answer) => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/config/get', how);
  expect(await ask(app, '/config/get', {}, options)).toEqual(answer);
  await lift();
});

test('a cached answer comes at once and without a request, until handling it fails', async () => {
  onTestFinished(() => sessionStorage.clear());
  const { app, hospital } = await signedInApp();
  const payload = { encntr_id: 6001 };
  const first = await ask(app, '/encounter/info/get', payload, {}, true);
  app.password = 'changed'; // no part of the key
  let cached: object | undefined;
  app.apiCall(true, '/encounter/info/get', payload, result => (cached = { result }), null, true);
  expect(cached).toEqual(first);
  expect(await hospital.received('/encounter/info/get')).toHaveLength(1);

  const failures: unknown[] = [];
  const fault = new Error('The list could not be drawn');
  const draw = () => {
    throw fault;
  };
  app.apiCall(true, '/encounter/info/get', payload, draw, failure => failures.push(failure), true);
  expect(failures).toEqual([fault]);
  await ask(app, '/encounter/info/get', payload, {}, true);
  expect(await hospital.received('/encounter/info/get')).toHaveLength(2);
});

test('cached answers end with the session, and those that change by the hour after minutes', async () => {
  const { app, hospital } = await signedInApp();
  onTestFinished(() => void vi.useRealTimers());
  const patient = { person_id: 0, encntr_id: 6001 };
  const askTwo = async () => {
    await ask(app, '/encounter/info/get', { encntr_id: 6001 }, {}, true);
    await ask(app, '/team/coverage/get', { ...patient }, {}, true);
    return Promise.all(
      (['/encounter/info/get', '/team/coverage/get'] as const).map(
        async it => (await hospital.received(it)).length,
      ),
    );
  };
  expect(await askTwo()).toEqual([1, 1]);
  expect(await askTwo()).toEqual([1, 1]);
  vi.setSystemTime(Date.now() + 4 * 60_000);
  expect(await askTwo()).toEqual([1, 1]);
  vi.setSystemTime(Date.now() + 2 * 60_000);
  expect(await askTwo()).toEqual([1, 2]);
  vi.setSystemTime(Date.now() - 8 * 3_600_000); // a wrong clock is put right
  expect(await askTwo()).toEqual([1, 3]);
  app.endSession();
  expect(await askTwo()).toEqual([2, 4]);
});

test('a full session storage costs the cache, not the answer', async () => {
  const { app } = await signedInApp();
  const setItem = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  onTestFinished(() => setItem.mockRestore());
  expect(await ask(app, '/encounter/info/get', { encntr_id: 6001 }, {}, true)).toMatchObject({
    result: { person_id: 5001 },
  });
});

test('what the server has stored is never reported as failed', async () => {
  const { app } = await signedInApp();
  const uncaught = new Promise<string>(resolve => {
    window.addEventListener(
      'error',
      errorEvent => {
        errorEvent.preventDefault();
        errorEvent.stopImmediatePropagation();
        resolve(errorEvent.message);
      },
      { once: true, capture: true },
    );
  });
  const fail = vi.fn();
  const redraw = () => {
    throw new Error('The row is gone');
  };
  app.apiCall(true, '/log_event', { ...event }, redraw, fail, false, { isWrite: true });
  expect(await uncaught).toContain('The row is gone');
  expect(fail).not.toHaveBeenCalled();
});

test('a late answer reaches nobody once the session, or who asked, has ended', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/config/get', { silent: true });
  const component = new AbortController();
  const callback = vi.fn();
  app.apiCall(true, '/config/get', {}, callback, callback, false, { signal: component.signal });
  app.session = new Session();
  app.apiCall(true, '/config/get', {}, callback, callback);
  await vi.waitFor(async () => expect(await hospital.received('/config/get')).toHaveLength(2));
  component.abort();
  app.endSession();
  await lift();
  await ask(app, '/config/get', {});
  expect(callback).not.toHaveBeenCalled();
});

test.each(['DEMO', 'NEWER'] as const)(
  'a request that has waited for the password at %s brings what was asked, not what was edited since',
  async site => {
    const { app, hospital } = await signedInApp(site);
    app.loggedIn = true;
    app.password = null;
    const asked = new Promise<() => void>(resolve => {
      app.mediator.add('Test', { onPasswordDue: resolve });
    });
    const criteria = [{ event_cd: 1 }];
    const request = { user_id: 1001, daxel_mobile_messaging_enabled: '1', criteria };
    const stored = new Promise(resolve => {
      app.apiCall(true, '/user/prefs/update', request as never, resolve);
    });
    criteria.push({ event_cd: 2 });
    const goOn = await asked;
    app.password = 'demo';
    storedPassword.set('demo');
    onTestFinished(() => storedPassword.forget());
    goOn();
    await stored;
    expect((await hospital.received('/user/prefs/update')).at(-1)).toMatchObject({
      criteria: [{ event_cd: 1 }],
    });
  },
);

test('requests that have waited for the password go out in the order in which they were made', async () => {
  const { app, hospital } = await signedInApp('NEWER');
  app.loggedIn = true;
  const asked = new Promise<() => void>(resolve => {
    app.mediator.add('Test', { onPasswordDue: resolve });
  });
  const store = (event_text: string) =>
    new Promise(resolve => app.apiCall(true, '/log_event', { ...event, event_text }, resolve));
  const lift = await hospital.fail('/log_event', { status: 401, silent: true, times: 1 });
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send');
  onTestFinished(() => send.mockRestore());
  const stored = [store('older')];
  await vi.waitFor(async () => expect(await hospital.received('/log_event')).toHaveLength(1));
  await hospital.fail('/log_event', { status: 401, times: 1 });
  stored.push(store('newer'));
  const goOn = await asked;
  const late = new Promise(resolve => app.mediator.add('Test', { onPasswordDue: resolve }));
  await lift();
  await late;
  app.password = 'demo';
  storedPassword.set('demo');
  onTestFinished(() => storedPassword.forget());
  goOn();
  await Promise.all(stored);
  const sent = send.mock.calls.map(([body]) => /older|newer/.exec(String(body))?.[0]);
  expect(sent).toEqual(['older', 'newer', 'older', 'newer']);
});

test('after a pause one request tries the password, as several refusals could lock the account', async () => {
  const { app, hospital } = await signedInApp();
  app.loggedIn = true;
  onTestFinished(() => void vi.useRealTimers());
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const logged = async () => (await hospital.received('/log_event')).map(it => it.event_text);
  const log = (event_text: string) => ask(app, '/log_event', { ...event, event_text }, { isWrite: true });
  await log('before');
  const pass = () => vi.setSystemTime(Date.now() + 6 * 60_000);

  pass();
  await Promise.all([log('first'), log('second')]);
  expect(await logged()).toEqual(['before', 'first', 'second']);

  pass();
  const answer = await hospital.fail('/log_event', { silent: true, times: 1 });
  const slow = [log('slow'), log('next')];
  await expect.poll(logged).toHaveLength(4);
  vi.advanceTimersByTime(1000);
  await slow[1]; // nobody waits for long
  await answer();
  await slow[0];

  pass();
  app.password = 'changed elsewhere';
  const asked = new Promise(resolve => app.mediator.add('Test', { onPasswordDue: resolve }));
  for (const event_text of ['x', 'y', 'z']) void log(event_text).catch(() => {});
  await expect.poll(() => app.password).toBeNull();
  vi.advanceTimersByTime(1000);
  await asked;
  expect((await logged()).slice(5)).toEqual(['x']);
});

test('a newer site is asked on its application server', async () => {
  const { app, hospital } = await signedInApp('NEWER');
  expect(await ask(app, '/config/get', {})).toMatchObject({ result: { const_dwh_api_client_id: 7 } });
  const presence = await new Promise(resolve => {
    app.webApiCall(true, 'GET', '/user/1001', null, resolve, resolve);
  });
  expect(presence).toMatchObject({ user_id: 1001, availability_status: 'AVAILABLE' });
  const [exchange] = await hospital.exchanges('GET /user/:id');
  expect(exchange?.address).toContain(
    `/api/user/1001?r=/user/1001&session_id=${app.sessionId}&session_key=${app.sessionKey}`,
  );
});

test('at a newer site too, a load whose answer can not be drawn has failed', async () => {
  const { app } = await signedInApp('NEWER');
  const fault = new Error('The list could not be drawn');
  const draw = () => {
    throw fault;
  };
  const failure = await new Promise(resolve => app.apiCall(true, '/config/get', {}, draw, resolve));
  expect(failure).toBe(fault);
});

const refusal = { status: 'FAIL', message: 'Locked' };

test.each<[string, 'stored' | 'failed', string | object]>([
  ['nothing', 'stored', ''],
  ['a record', 'stored', {}],
  ['an envelope', 'stored', { status: 'OK', data: {} }],
  ["a gateway's page", 'failed', '<!doctype html><p>Sign in to the network</p>'],
  ['a text', 'failed', 'Down for maintenance'],
  ['a refusal', 'failed', refusal],
  ['an error in an envelope', 'failed', { status: 'ERROR' }],
  ['no success', 'failed', { success: false, event_id: 0 }],
  ['a message alone', 'failed', { message: 'Service unavailable' }],
  ['a number of its own', 'stored', { status: 1 }],
  ['a word of its own', 'stored', { status: 'LATER', event_id: 7 }],
])('a change that a newer site answers with %s is %s', async (_name, outcome, body) => {
  const { app, hospital } = await signedInApp('NEWER');
  await hospital.fail('/log_event', { status: 200, body });
  const answer = await ask(app, '/log_event', { ...event }, { isWrite: true });
  expect('result' in answer ? 'stored' : 'failed').toBe(outcome);
});

test.each([
  ['DEMO', { status: 'OK', data: {} }],
  ['DEMO', { status: 'OK', data: { k7r_data_out: { providers: [] } } }],
  ['NEWER', { status: 'OK', data: {} }],
  ['NEWER', refusal],
] as const)('a list that an answer of %s lacks is a failed load, not an empty list', async (site, body) => {
  const { app, hospital } = await signedInApp(site);
  await hospital.fail('/pt_list/get', { status: 200, body });
  const answer = await ask(app, '/pt_list/get', { mobile_ind: 1, apply_user_prefs_ind: 1 });
  expect(answer).toHaveProperty('failure');
});

test("a gateway's page is no answer of the application server either", async () => {
  const { app, hospital } = await signedInApp();
  await hospital.fail('POST /user/:id', { status: 200, body: '<html>' });
  const failure = await new Promise((resolve, reject) => {
    app.webApiCall(true, 'POST', '/user/1001', { availability_status: 'AWAY' }, reject, resolve);
  });
  expect(failure).toBe('error');
});

test('a slow upload shows how far it is, and can be cancelled', async () => {
  const { app, hospital } = await signedInApp();
  app.openPage(markup`<div class="ui-page"><h1>Upload</h1></div>`.toElement());
  const network = cdp();
  const limits = { offline: false, latency: 0, downloadThroughput: -1 };
  await network.send('Network.emulateNetworkConditions', { ...limits, uploadThroughput: 200_000 });
  onTestFinished(async () => {
    await network.send('Network.emulateNetworkConditions', { ...limits, uploadThroughput: -1 });
  });
  const answer = new Promise(resolve => {
    app.apiCall(false, '/log_event', { ...event, event_text: 'x'.repeat(2_000_000) }, resolve, resolve);
  });
  await vi.waitFor(() => {
    expect(document.querySelector<HTMLProgressElement>('.ui-load progress')?.value).toBeGreaterThan(0);
  });
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await answer).toBe('error');
  expect(await hospital.received('/log_event')).toEqual([]);
  expect(document.querySelector('.ui-load')).toBeNull();
});

test('requests spread over the five hosts of a site; the token goes to no other address', async () => {
  const { app } = await signedInApp();
  app.authType = 'TOKEN';
  app.accessToken = 'secret';
  app.daxelApiUrl = 'https://api.example.org';
  app.appFeatures = [{ feature_name: 'MULTI_API_CONN', active: true }];
  const open = vi.spyOn(XMLHttpRequest.prototype, 'open');
  const setHeader = vi.spyOn(XMLHttpRequest.prototype, 'setRequestHeader');
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => {});
  onTestFinished(() => {
    for (const spy of [open, setHeader, send]) spy.mockRestore();
  });

  app.webApiCall(true, 'POST', '/user/1001', { availability_status: 'AWAY' });
  expect(open.mock.lastCall?.[1]).toMatch(/^https:\/\/[1-5]\.api\.example\.org\/user\/1001\?r=\/user\/1001$/);
  expect(setHeader).toHaveBeenCalledWith('Authorization', 'Bearer secret');

  setHeader.mockClear();
  app.webApiCall(true, 'POST', '/user/1001', {}, null, null, false, { url: 'https://other.example.org/' });
  expect(open.mock.lastCall?.[1]).toBe('https://other.example.org/');
  expect(setHeader).not.toHaveBeenCalledWith('Authorization', expect.anything());
});
