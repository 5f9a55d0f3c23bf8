import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { taskDateOf } from './taskDate';

const tomorrow = dayjs().add(1, 'day').format('MM-DD-YYYY');

test.each([
  ['3', `${tomorrow} 07:00:00`],
  ['6', `${tomorrow} 23:59:00`],
  ['12-31-2027', '12-31-2027'],
  ['02-30-2027', undefined],
  ['7', undefined],
  [undefined, undefined],
])('a site that writes %s means %s', (text, date) => {
  expect(taskDateOf(text)).toBe(date);
});
