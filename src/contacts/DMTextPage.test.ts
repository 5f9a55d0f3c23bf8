import { expect, test } from 'vitest';
import type { AnyResource } from '../../demo/hospital/types';
import { ask } from '../app/requests/ask';
import { signedInApp } from '../testing/signedInApp';
import { DMTextPage } from './DMTextPage';
import type { TextPageCarrier, TextPageMessage } from './resources';

/** At a site with these carriers changed. A device's id stands for the device, any other for a provider. */
async function sendPage(
  recipient: number,
  text = 'Call 4E',
  change: (carriers: TextPageCarrier[]) => void = () => {},
  fail?: { status?: number; body?: string },
) {
  const { app, hospital } = await signedInApp();
  app.config = await ask(app, '/config/get', {});
  change(app.config.carriers ?? []);
  if (fail) await hospital.fail('POST /relay', { status: 200, ...fail });
  const isDevice = recipient > 9999;
  const message: TextPageMessage = {
    callback_num: '555-0199',
    message: text,
    sender_id: 1001,
    patient_id: 5101,
    encntr_id: 6101,
    recipient_id: isDevice ? 0 : recipient,
    team_r_device_flex_id: isDevice ? recipient : 0,
    callback_required_ind: 0,
    private_ind: 1,
    team_id: 31,
  };
  const { recipient_id, team_r_device_flex_id } = message;
  const result = await new Promise(resolve =>
    new DMTextPage(app, 1001, recipient_id, team_r_device_flex_id, message, (...result) =>
      resolve(result.join(' ')),
    ).send(),
  );
  const received = <R extends AnyResource>(resource: R) => hospital.received(resource);
  return { result, hospital, received };
}

test('a relay gets the page as forms in a form, without anything of the session', async () => {
  const { result, hospital, received } = await sendPage(2001, 'BP 120/80, 50% & "stable" + é');
  expect(result).toBe('true');
  const [exchange] = await hospital.exchanges('POST /relay');
  expect([...new URLSearchParams(exchange?.body).keys()]).toEqual([
    'options',
    'message',
    'recipient',
    'sender',
  ]);
  expect(exchange?.headers).toMatchObject({
    'content-type': expect.stringMatching(/^application\/x-www-form-urlencoded/),
  });
  expect(Object.keys(exchange?.headers ?? {})).not.toContain('authorization');
  expect(exchange?.request.message).toEqual({
    callback_num: '555-0199',
    message: 'BP 120/80, 50% & "stable" + é',
    sender_id: '1001',
    patient_id: '5101',
    encntr_id: '6101',
    recipient_id: '2001',
    team_r_device_flex_id: '0',
    callback_required_ind: '0',
    private_ind: '1',
    team_id: '31',
  });
  expect(exchange?.request.recipient).toMatchObject({ carrier_account: '5550002001' });
  await expect.poll(() => received('/text_pages/log/add')).toMatchObject([{ status: 'T1001' }]);
});

test.each<[string, number, string]>([
  ['the chat service, which knows the hospital by its code', 2003, 'TigerText:T1001'],
  ["a team's device", 31520, 'T1001'],
])('%s', async (_, recipient, status) => {
  const { result, received } = await sendPage(recipient);
  expect(result).toBe('true');
  await expect.poll(() => received('/text_pages/log/add')).toMatchObject([{ status }]);
});

test('e-mail takes a page whole or not at all', async () => {
  const altered = await sendPage(2002, 'BP 120/80');
  expect(altered.result).toBe('false 6');
  expect(await altered.received('/pt_list/text_page/send')).toEqual([]);

  const { result, received } = await sendPage(2002, "Call O'Brien: <4E> & 5W");
  expect(result).toBe('true');
  expect(await received('/pt_list/text_page/send')).toMatchObject([
    { message: "Call O'Brien: <4E> & 5W", recipient_id: 2002 },
  ]);
});

const withRelay = (address: string) => (carriers: TextPageCarrier[]) => {
  for (const carrier of carriers) carrier.server_address = address;
};
const overheard = withRelay('http://relay.example.org/pages');

test.each<[string, Parameters<typeof sendPage>, string, string[]]>([
  ['nobody to page', [0], 'false 1', ['Missing data error 1']],
  ['a provider without a pager', [2005], 'false 2', ['Missing carrier data']],
  ['no text', [2001, ''], 'false 3', ['Message missing']],
  ['a relay that fails', [2001, 'Call', undefined, { status: 500 }], 'false 7', ['Missing data error 4']],
  [
    'a relay that refuses',
    [2001, 'Call', undefined, { body: '{"status":"ERROR"}' }],
    'false 4',
    ['Missing data error 4'],
  ],
  [
    'a relay that takes it in words of its own',
    [2001, 'Call', undefined, { body: '{"status":"Accepted","data":{"trackingNumber":"T7"}}' }],
    'true',
    ['T7'],
  ],
  [
    "a gateway's page in place of its answer",
    [2001, 'Call', undefined, { body: '<html>' }],
    'false 7',
    ['Missing data error 4'],
  ],
  [
    'a chat service that refuses',
    [2003, 'Call', undefined, { body: '{"status":"FAIL"}' }],
    'false 4',
    ['Missing data error 4'],
  ],
  ['no relay anywhere', [2001, 'Call', withRelay('')], 'false 4', ['Missing data error 4']],
  ['a relay over plain http', [2001, 'Call', overheard], 'false 4', ['Missing data error 4']],
  ['a carrier that the app cannot reach', [2004], 'false 4', []],
])('%s', async (_, args, expected, statuses) => {
  const { result, received } = await sendPage(...args);
  expect(result).toBe(expected);
  await expect
    .poll(async () => (await received('/text_pages/log/add')).map(({ status }) => status))
    .toEqual(statuses);
  expect(await received('/pt_list/text_page/send')).toEqual([]);
});
