import { expect, test } from 'vitest';
import { messagingFirst, readProviderEntries, searchTerms, withPresence } from './providerDirectory';

test.each([
  ['Alpha Bravo', ['BRAVO', 'ALPHA']],
  ['Bravo, Alpha', ['BRAVO', 'ALPHA']],
  ['Bravo, Alpha C', ['BRAVO', 'ALPHAC']],
  ['Alpha Charlie Bravo', ['CHARLIE', 'ALPHA']],
  ['bravo', ['BRAVO']],
  ['Bravo ', ['', 'BRAVO']],
  ["D'Alpha-Bravo", ['DALPHABRAVO']],
  ['', []],
])('"%s" is searched as %j', (typed, terms) => {
  expect(searchTerms(typed)).toEqual(terms);
});

test('users of messages come first; who cannot be told from nobody is left out', () => {
  const entry = (person_id: unknown, mobile_messaging_enabled_ind?: number) => ({
    person_id,
    full_name: `P${person_id}`,
    mobile_messaging_enabled_ind,
  });
  const read = readProviderEntries([
    entry(1, 0),
    entry(2, 1),
    entry(3),
    entry('4', 1),
    entry(undefined),
    entry(''),
  ]);
  expect(messagingFirst(read).map(provider => provider.person_id)).toEqual([4, 2, 1, 3]);
  expect(readProviderEntries([{ person_id: 5 }, null])).toEqual([]);
});

test.each([undefined, null, ''])('an indicator of %s does not say that somebody has no messages', unset => {
  const [read] = readProviderEntries([
    { person_id: 1, full_name: 'One', mobile_messaging_enabled_ind: unset },
  ]);
  expect(read).toMatchObject({ mobile_messaging_enabled_ind: undefined });
});

test('presence belongs to the person whose id it names, whatever the form of the id', () => {
  const providers = readProviderEntries([
    { person_id: 1, full_name: 'One' },
    { person_id: 2, full_name: 'Two' },
  ]);
  const users = [{ user_id: '2', availability_status: 'AWAY', avatar_file: '2.jpg' }, { user_id: 3 }];
  expect(withPresence(providers, users).map(it => [it.availability_status, it.avatar_file])).toEqual([
    [null, null],
    ['AWAY', '2.jpg'],
  ]);
});
