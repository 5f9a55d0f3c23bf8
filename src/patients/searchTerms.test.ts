import { expect, test } from 'vitest';
import { nameTerms } from './searchTerms';

test.each([
  ['Alpha, Beta', ['Alpha', 'Beta']],
  ['Alpha , Beta Gamma', ['Alpha', 'Beta']],
  ['Alpha Beta Gamma, Delta', ['Alpha', 'Delta']],
  [' Beta Alpha ', ['Alpha', 'Beta']],
  ['Gamma Beta Alpha', ['Beta', 'Gamma']],
  ['Alpha', ['Alpha']],
  ['Alpha,', ['Alpha', '']],
  ['Alpha, Beta, Gamma', ['Alpha', 'Beta']],
  ['Beta  Alpha', ['', 'Beta']],
  ['O’Alpha', ["O'Alpha"]],
])('"%s" is searched as %j', (typed, terms) => {
  expect(nameTerms(typed).map(({ term }) => term)).toEqual(terms);
});
