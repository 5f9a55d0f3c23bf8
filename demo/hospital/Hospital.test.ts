import { constants, publicEncrypt } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import type { SiteCodeProfile } from '../../src/app/session/sessionResources';
import { Hospital } from './Hospital';
import { HospitalServer } from './HospitalServer';
import { oneTimeCode } from './oneTimeCode';
import { type SiteName, sites } from './sites';

async function open(site: SiteName) {
  const server = new HospitalServer();
  await server.listen();
  onTestFinished(() => server.close());
  const hospital = server.add(new Hospital(site, sites[site]));
  const registered = await fetch(`${server.siteCodeUrl}/site_code/${site}`);
  const profile: SiteCodeProfile = (await registered.json()).data.profiles[0];

  const post = async (url: string, body: object, authorization = 'Bearer null') => {
    const headers = { 'Content-Type': 'application/json', authorization };
    const response = await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) });
    return {
      status: response.status,
      reason: response.statusText,
      body: await response.json().catch(() => null),
    };
  };
  const proxy = (resource: string, parameters: string, username = 'demo', password = 'demo') =>
    post(`${profile.proxy_location}?r=${resource}`, {
      username,
      password: passwordForm(profile, password),
      ...{ domain: profile.domain, server: profile.server, report_name: profile.report_name },
      ...{ user_id: 0, api_resource: resource, parameters, auth_type: profile.auth_type },
    });
  return { hospital, profile, post, proxy };
}

function passwordForm({ auth_type, user_pw_pub_key = '' }: SiteCodeProfile, password: string): string {
  const encrypt = (text: string) =>
    publicEncrypt({ key: user_pw_pub_key, padding: constants.RSA_PKCS1_PADDING }, Buffer.from(text)).toString(
      'base64',
    );
  if (auth_type === 'TOKEN') return encrypt(password);
  if (auth_type !== 'PW_ENCRYPT_EXPIRE') return password;
  return encrypt(JSON.stringify({ password, expires: Math.floor(Date.now() / 1000) + 12 * 3600 }));
}

const me = '{"k7r_data_in":{"username":"demo"}}';

test.each(['DEMO', 'TOKEN', 'EXPIRE'] as const)(
  '%s takes the right password in its own form only',
  async site => {
    const { proxy } = await open(site);
    const accepted = await proxy('/user/get/me', me);
    expect(accepted.body).toMatchObject({ status: 'OK', data: { K7R_DATA_OUT: { USER_ID: 1001 } } });
    const wrong = await proxy('/user/get/me', me, 'demo', 'wrong');
    expect(wrong).toMatchObject({ status: 401, reason: 'Unauthorized' });
    expect(wrong.body.response).toBe(
      '{"status":"INVALID_PASSWORD"}{"message":"The health record answered INVALID_PASSWORD"}',
    );
  },
);

test('one-time codes are those of RFC 6238', () => {
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  expect([59, 1111111109, 20000000000].map(moment => oneTimeCode(secret, moment))).toEqual([
    '287082',
    '081804',
    '353130',
  ]);
});

test('a site with multi-factor sign-in gives a session for a current code only', async () => {
  const { proxy, post, profile } = await open('TOKEN');
  const authorise = async (code: string) =>
    (await proxy('/mobile/authorize', `{"k7r_data_in":{"user_id":1001.00${code}}}`)).body.data.k7r_data_out;
  expect(await authorise('')).toEqual({ error_code: 'MFA_REQUIRED' });
  expect(await authorise(',"otp_code":"000"')).toEqual({ error_code: 'MFA_INVALID' });
  const { access_token } = await authorise(`,"otp_code":"${oneTimeCode('JBSWY3DPEHPK3PXP')}"`);
  const url = `${profile.web_api_url}/user/1001?r=/user/1001`;
  expect(await post(url, {})).toMatchObject({ status: 401 });
  expect(await post(url, {}, `Bearer ${access_token}`)).toMatchObject({ status: 200 });
});

test('the newer service answers clinical resources in a session, each in its own wrapping', async () => {
  const { post, profile, hospital } = await open('NEWER');
  const credentials = { client_id: profile.client_id, username: 'demo', password: 'demo' };
  const { body } = await post(`${profile.web_api_url}/auth?r=/auth`, credentials);
  const query = `session_id=${body.session_id}&session_key=${body.session_key}`;
  const url = `${profile.web_api_url}/user/prefs/get?r=/user/prefs/get`;
  expect(await post(url, { k7r_data_in: { user_id: 1001 } })).toMatchObject({ status: 401 });
  expect(await post(`${url}&${query}`, { user_id: 1001 })).toMatchObject({ status: 400 });
  expect(await post(`${url}&${query}`, { k7r_data_in: { user_id: 1001 } })).toMatchObject({
    body: { data: { k7r_data_out: { person_id: 1001 } } },
  });
  expect(hospital.received('/user/prefs/get')).toEqual([{ user_id: 1001 }, { user_id: 1001 }]);
});

test('the report loses large integers that are not written as reals, and fails on a caret', async () => {
  const { proxy, hospital } = await open('DEMO');
  await proxy('/encounter/info/get', '{"k7r_data_in":{"encntr_id":5000000001,"user_id":1001.00}}');
  await proxy('/encounter/info/get', '{"k7r_data_in":{"encntr_id":5000000001.00,"user_id":1001.00}}');
  expect(hospital.received('/encounter/info/get').map(it => it.encntr_id)).toEqual([0, 5000000001]);
  const caret = await proxy('/log_event', '{"k7r_data_in":{"event_text":"10^9","user_id":1001.00}}');
  expect(caret.body.status).toBe('FAIL');
});

test('a failure strikes the requests it is meant for; a silent one answers when it is lifted', async () => {
  const { proxy, hospital } = await open('DEMO');
  const ask = (person: number) =>
    proxy('/log_hipaa', `{"k7r_data_in":{"program_name":"${person}","user_id":1001.00}}`);
  hospital.fail('/log_hipaa', { refused: 'Full', when: { program_name: '2' }, times: 1 });
  expect((await ask(1)).body.status).toBe('OK');
  expect((await ask(2)).body).toMatchObject({ status: 'FAIL', message: 'Full' });
  expect((await ask(2)).body.status).toBe('OK');
  hospital.fail('/log_hipaa', { status: 503, reason: '', times: 1 });
  expect(await ask(3)).toMatchObject({ status: 503, reason: '' });

  hospital.fail('/log_hipaa', { cut: true, times: 1 });
  await expect(ask(3)).rejects.toThrow();

  const lift = hospital.fail('/log_hipaa', { silent: true, times: 1 });
  const order: string[] = [];
  const slow = ask(4).then(() => order.push('slow'));
  await expect.poll(() => hospital.received('/log_hipaa').length).toBe(6);
  await ask(5).then(() => order.push('quick'));
  lift();
  await slow;
  expect(order).toEqual(['quick', 'slow']);
});
