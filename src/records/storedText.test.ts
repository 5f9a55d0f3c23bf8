import { expect, test } from 'vitest';
import { _convertAsciiToChar, _convertCharToAscii, cutToStored } from './storedText';

test('what people type comes back from the health record as they typed it', () => {
  const typed = 'K = 5.1; "O\'Neil" owes $5 & says <b>2^3 \\ 4</b> 👩‍⚕️\nnext line';
  const stored = _convertCharToAscii(typed);
  expect(stored).not.toMatch(/[$='"^\\\r\n]/);
  expect(_convertAsciiToChar(stored)).toBe(typed);
  expect(_convertCharToAscii(stored)).toBe(stored);
  expect(_convertAsciiToChar(_convertCharToAscii('a\r\nb<br>c'))).toBe('a\nb\nc');
});

test.for([
  ['letters', 'x'.repeat(12), 'x'.repeat(10)],
  ['a sign takes the room of its stored form', '12345$6', '12345$'],
  ['a sign that does not fit', '123456$7', '123456'],
  ['a line break', 'a\nb', 'a'],
  ['a pasted line break', 'a\r\nb', 'a'],
  ['a break of another client, whose beginning fits', '12<br>3', '12<br'],
  ['half an emoji is none', '12345678👩‍⚕️', '12345678'],
  ['a letter and its accent', `123456789e\u0301`, '123456789'],
])('a text is cut to ten stored units: %s', ([, text = '', cut]) => {
  expect(cutToStored(text, 10)).toBe(cut);
});

test('a pasted book is cut before the test runs out of time', () => {
  expect(cutToStored('= "ward" \n'.repeat(100_000), 20_000).length).toBeGreaterThan(5000);
});
