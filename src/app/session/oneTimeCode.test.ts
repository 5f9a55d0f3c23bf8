import { expect, test } from 'vitest';
import { oneTimeCode } from './oneTimeCode';

// The examples of RFC 6238 for SHA-1, with the last six of their eight digits.
test.each([
  [59, '287082'],
  [1111111109, '081804'],
  [1111111111, '050471'],
  [1234567890, '005924'],
  [2000000000, '279037'],
  [20000000000, '353130'],
])('the code at %d seconds is %s', (seconds, code) => {
  expect(oneTimeCode('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ', seconds * 1000)).toBe(code);
});

test('an empty secret has its codes, an unreadable one has none', () => {
  expect(oneTimeCode('')).toMatch(/^\d{6}$/);
  expect(() => oneTimeCode('not base 32!')).toThrow();
});
