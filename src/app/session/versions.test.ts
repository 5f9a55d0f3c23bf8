import { expect, test } from 'vitest';
import { compareVersions } from './versions';

test('versions compare part by part', () => {
  const sorted = ['4.9', '4.9.12', '4.10.0', '4.10.1', '4.11', '5.0.0'];
  expect(['4.10.1', '5.0.0', '4.9.12', '4.11', '4.9', '4.10.0'].sort(compareVersions)).toEqual(sorted);
  expect(compareVersions('4.10', '4.10.0')).toBe(0);
});
