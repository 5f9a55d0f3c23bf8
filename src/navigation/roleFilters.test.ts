import { expect, test } from 'vitest';
import { readProviders } from '../records/records';
import { readRoleFilters, storeRoleFilters } from './roleFilters';

function memory(text: string | null = null) {
  return {
    getItem: () => text,
    setItem: (_key: string, value: string) => {
      text = value;
    },
  };
}

test('a choice of roles comes back to the user who made it, and to nobody else', () => {
  const storage = memory();
  const filters = {
    primaryContactProvidersSelected: readProviders({ providers: [{ parent_entity_id: 2001 }] }),
    teamAttendingProvidersSelected: [],
    teamConfigurationSelected: {
      facility: [],
      service: [],
      team: [{ name: "St. Brigid's", code: 31 }],
      subteam: [],
    },
  };
  storeRoleFilters(storage, 1001, filters);
  expect(readRoleFilters(storage, 1001)).toEqual(filters);
  expect(readRoleFilters(storage, 1002)).toBeNull();
});

test.each([[null], ['{'], ['[]'], ['{"primaryContactProvidersSelected":[{"parent_entity_id":2001}]}']])(
  'a stored text that says nothing of its owner filters nothing: %s',
  text => {
    expect(readRoleFilters(memory(text), 1001)).toBeNull();
  },
);
