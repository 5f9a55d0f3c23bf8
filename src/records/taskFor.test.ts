import { expect, test } from 'vitest';
import { taskFor } from './taskFor';

const long = `increase the heparin ${'carefully '.repeat(22)}`;

test.each([
  [
    'increase the heparin rate to 1250 units/h, and repeat the TSH',
    'F/U increase the heparin rate to 1250 units/h, and repeat the TSH',
  ],
  [`${long}to 1250 units/h, then 900`, `F/U ${long}to…`],
  [`${long}to 12.5 10^9/L at 0.45%`, `F/U ${long}to…`],
  [`${long}slowly over days`, `F/U ${long}slowly…`],
])('a proposed task cuts no number: %s', (text, task) => {
  expect(taskFor(text)).toBe(task);
});
