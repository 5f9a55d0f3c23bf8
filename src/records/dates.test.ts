import { expect, test } from 'vitest';
import { readDate, readWrittenDate } from './dates';

test.each(['3/5/2024', '3-5-2024', '03/05/24', '03-05-2024', '03/05/2024 '])('"%s" is a date', text => {
  expect(readDate(text)).toEqual(new Date(2024, 2, 5));
});

test('a date that a blank has moved is none: its first letters would name another day or hour', () => {
  expect(readDate(' 03/05/2024 18:05')).toBeNull();
});

test('a moment is read as records write it', () => {
  const written = [
    '3/5/2024 8:30',
    '2024-03-05T08:30:00',
    '2024-03-05 08:30',
    '05-MAR-2024 08:30',
    'March 5, 2024 08:30',
  ];
  for (const text of written) expect(readWrittenDate(text), text).toEqual(new Date(2024, 2, 5, 8, 30));
});

test('words and single numbers are no date', () => {
  const words = ['soon', 'Post-op day 3', 'Postponed 2', 'Marked 5, 2024x', '2024', '5/10', '13/40/2024', ''];
  for (const text of words) expect(readWrittenDate(text), text).toBeNull();
});
