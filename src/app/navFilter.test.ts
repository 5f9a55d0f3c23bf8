import { expect, test } from 'vitest';
import { readNavFilter, writeNavFilter } from './navFilter';

const empty = { facility: [], service: [], team: [], subteam: [] };

test('a name with an apostrophe survives, also beside codes with decimals', () => {
  const filter = {
    ...empty,
    facility: [{ name: "St. Brigid's", code: '103,104' }],
    team: [{ name: 'A', code: 7 }],
  };
  const saved = writeNavFilter(filter);
  expect(readNavFilter(saved)).toEqual(filter);
  expect(readNavFilter(saved.replace('7', '7.00'))).toEqual(filter);
});

test('reads what older versions saved', () => {
  const saved = "{'NAV_FILTER':{'SERVICE':[{'NAME':'Medicine','CODE':21}],'TEAM':[]}}";
  expect(readNavFilter(saved)).toEqual({ ...empty, service: [{ name: 'Medicine', code: 21 }] });
});

test.each([undefined, '', 'none', '[]', '{"nav_filter":null}', {}, 7])('%s is no choice', saved => {
  expect(readNavFilter(saved)).toEqual(empty);
});
