import { expect, onTestFinished, test } from 'vitest';
import '../app/icons';
import { markup } from '../ui';
import { withNormalcy } from './normalcyMark';

test('however narrow the line, the sign of a critical value stands beside it', () => {
  const line = markup`<p>White cells ${withNormalcy('18.2', 'critical')} on 01/02</p>`.toElement();
  document.body.append(line);
  onTestFinished(() => line.remove());
  const value = document.createRange();
  value.selectNodeContents(line.querySelector('.k7r-dm-normalcy')?.firstChild ?? line);
  const distances = Array.from({ length: 60 }, (_, step) => {
    line.style.width = `${60 + 2 * step}px`;
    const sign = line.querySelector('svg')?.getBoundingClientRect();
    return Math.abs((sign?.left ?? 0) - value.getBoundingClientRect().right);
  });
  expect(Math.max(...distances)).toBeLessThan(6);
});
