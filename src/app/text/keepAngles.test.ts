import { expect, test } from 'vitest';
import { isFormatted, keepAngles } from './keepAngles';

test.each([
  'K <normal range. Stop heparin',
  'Call if urine <output goal of 30 ml/h or K >5',
  'INR <2, <low-dose> heparin, a < b',
  '<LLOQ',
  'Code status: <select>, K 6.1',
])('"%s" is a plain text', text => {
  expect(isFormatted(text)).toBe(false);
  const shown = document.createElement('div');
  shown.innerHTML = keepAngles(text);
  expect(shown.textContent).toBe(text);
});

test.each([
  '<p class="a > b">K<br/>2.9</p>',
  '<table><tr><td>Troponin</td><td title="<0.04">0.03</td></tr></table>',
  '<TD nowrap>K</TD><o:p></o:p>',
  '<svg><path d="M0 0"></path></svg>',
  '<select><option>No<option selected>Yes</select>',
  'K &lt; 5 &#8594; 6',
])('"%s" is formatted', text => {
  expect(isFormatted(text)).toBe(true);
  expect(keepAngles(text)).toBe(text);
});

test('a stray sign among tags is a sign', () => {
  expect(keepAngles('<b>K</b> <low <i>now</i>')).toBe('<b>K</b> &lt;low <i>now</i>');
});
