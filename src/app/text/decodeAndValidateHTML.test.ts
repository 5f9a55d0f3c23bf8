import { expect, test } from 'vitest';
import { decodeAndValidateHTML } from './decodeAndValidateHTML';

const decoded = (text: string) => decodeAndValidateHTML(btoa(text)).toString();

test('markup that is well-formed comes back as it was written', () => {
  const text = '<p class="due">Call the <b>ward</b>, 20\xb0 &lt; 21\xb0</p>';
  expect(decoded(text)).toBe(text);
  expect(decodeAndValidateHTML(`${btoa('<p>a</p>').replace(/=+$/, '')}\n`).toString()).toBe('<p>a</p>');
});

test('what is not base64 or not well-formed is empty', () => {
  const unusable = ['plain text', '<p>one</p><p>two</p>', '<p>line<br></p>', '<p>a&nbsp;b</p>', ''];
  expect(unusable.map(decoded)).toEqual(unusable.map(() => ''));
  expect(decodeAndValidateHTML('%%%')).toBe('');
});

test('well-formed markup loses what could run, or pass for a button of the app', () => {
  expect(decoded('<p data-close="" data-reminder-action="5">Due</p>')).toBe('<p>Due</p>');
  expect(decoded('<p onclick="steal()">Due<img src="x" onerror="steal()"/></p>')).toBe(
    '<p>Due<img src="x"></p>',
  );
  expect(decoded('<script>steal()</script>')).toBe('');
});
