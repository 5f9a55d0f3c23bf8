import { expect, test } from 'vitest';
import { writePayload } from './payload';

test.each<[string, unknown, string]>([
  [
    'integers of records are reals, those of lists stay',
    { id: 123, below: -5, dose: 1.5, ids: [1, 2], rows: [{ id: 7 }], large: 2 ** 40 },
    '{"id":123.00,"below":-5.00,"dose":1.5,"ids":[1,2],"rows":[{"id":7.00}],"large":1099511627776.00}',
  ],
  ['free text keeps its figures', { text: 'set "K":5 and 7' }, '{"text":"set \\"K\\":5 and 7"}'],
  [
    'a record written into a member is a record',
    { nav_filter: '{"team":[{"code":31,"name":"5"}]}', text: '{not json' },
    '{"nav_filter":"{\\"team\\":[{\\"code\\":31.00,\\"name\\":\\"5\\"}]}","text":"{not json"}',
  ],
  [
    'a caret goes as a reference where readers decode it, else not at all',
    { descr: '10^9', name: 'a^b 2^3', msg_subject: 'Plt 20 x10^9/L' },
    '{"descr":"10&#94;9","name":"ab 23","msg_subject":"Plt 20 x10E9/L"}',
  ],
  [
    'missing values are left out as JSON does',
    { a: undefined, b: null, c: [undefined, true], d: new Date(0) },
    '{"b":null,"c":[null,true],"d":"1970-01-01T00:00:00.000Z"}',
  ],
])('%s', (_name, payload, text) => {
  expect(writePayload(payload)).toBe(text);
});
