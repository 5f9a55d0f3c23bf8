import { expect, onTestFinished, test } from 'vitest';
import '../app/icons';
import { markup } from '../ui';
import { withNormalcy } from './normalcyMark';

test.each([
  { place: 'amid a line', value: '18.2', after: ' on 01/02' },
  { place: 'at the end of a text', value: 'Potassium in the blood 6.8 mmol/L', after: '' },
])('however narrow the line, the sign of a critical value stands beside it: $place', ({ value, after }) => {
  const line = markup`<p>White cells ${withNormalcy(value, 'critical')}${after}</p>`.toElement();
  document.body.append(line);
  onTestFinished(() => line.remove());
  const text = document.createRange();
  text.selectNodeContents(line.querySelector('.k7r-dm-normalcy-value') ?? line);
  const distances = Array.from({ length: 100 }, (_, step) => {
    line.style.width = `${110 + 2 * step}px`;
    const sign = line.querySelector('svg')?.getBoundingClientRect();
    const end = [...text.getClientRects()].at(-1);
    return Math.hypot((sign?.left ?? 0) - (end?.right ?? 0), (sign?.bottom ?? 0) - (end?.bottom ?? 0));
  });
  expect(Math.max(...distances)).toBeLessThan(8);
});
