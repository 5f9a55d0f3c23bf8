import { expect, test } from 'vitest';
import { markup, sanitise } from './Markup';

test.each([
  ['a name', (name: string) => markup`<p>78 ${name} 45 F</p>`, 'محمد, أحمد', '78 45'],
  [
    'a name in an element of its own',
    (name: string) => markup`<p>12 <b>${name}</b> 34</p>`,
    'כהן-לוי, דוד',
    '12 34',
  ],
  ['two names', (name: string) => markup`<p>${name} (11), ${name} (22)</p>`, 'محمد', '11 22'],
])('%s from right to left leaves the numbers beside it in their order', (_, show, name, numbers) => {
  const line = show(name).toElement();
  document.body.append(line);
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
  const places: [number, string][] = [];
  const range = document.createRange();
  for (let text = texts.nextNode(); text; text = texts.nextNode())
    for (const { 0: number, index } of (text.textContent ?? '').matchAll(/\d+/g)) {
      range.setStart(text, index);
      range.setEnd(text, index + number.length);
      places.push([range.getBoundingClientRect().left, number]);
    }
  const asSeen = places.sort(([a], [b]) => a - b).map(([, number]) => number);
  expect(asSeen.join(' ')).toBe(numbers);
  expect(line.querySelector('bdi')?.textContent).toBe(name);
  line.remove();
});

test('a text to be changed stays as it is', () => {
  const field = markup`<textarea>محمد 5</textarea>`.toElement() as HTMLTextAreaElement;
  expect(field.value).toBe('محمد 5');
  expect(sanitise('<p>محمد 5</p>').toElement().innerHTML).toBe('محمد 5');
});
