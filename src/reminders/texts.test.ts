import { expect, test } from 'vitest';
import { withUnits } from './texts';

test.each([
  ['6.8', 'mmol/L', '6.8mmol/L'],
  ['150', '10^9/L', '150 10^9/L'],
])('%s of %s reads %s', (value, units, text) => {
  expect(withUnits({ value, units })).toBe(text);
});
