import { expect, test } from 'vitest';
import { numberOf } from '../requests/reading';
import { leadingNumber, readNumber } from './numbers';

test.each([
  ['5.5', 5.5],
  ['5,5', 5.5],
  ['0,125', 0.125],
  ['1,25', 1.25],
  ['1,250', 1250],
  ['-1,250,000.5', -1_250_000.5],
  ['1.250,5', 1250.5],
  [' ,5 ', 0.5],
  ['1e3', 1000],
  ['10,12,14', undefined],
  ['1.2.3', undefined],
  ['<5', undefined],
  ['5 mg', undefined],
  [',', undefined],
  ['', undefined],
])('the text "%s" is the number %s', (text, number) => {
  expect(readNumber(text)).toBe(number);
  expect(numberOf(text)).toBe(number ?? 0);
});

test.each([
  ['5,5 units', 5.5],
  ['1,200 mL', 1200],
  ['5, then 6', 5],
  ['10,12,14 units', undefined],
  ['about 5', undefined],
])('"%s" begins with the number %s', (text, number) => {
  expect(leadingNumber(text)).toBe(number);
});
