import { expect, test } from 'vitest';
import { placeToCut } from './placeToCut';

test.each([
  ['Heparin 1250 units', 10, 'Heparin '],
  ['Heparin 25 000 units', 10, 'Heparin '],
  ['Insulin 10-12-14 units', 13, 'Insulin '],
  ['Warfarin 1/2 tab', 10, 'Warfarin '],
  ['BP 120/80', 6, 'BP '],
  ['Digoxin .25 mg', 9, 'Digoxin '],
  ['Heparin 1250 units', 12, 'Heparin 1250'],
  ['Na 131 &#8594; 138', 10, 'Na 131 '],
  ['07/25/2024 09:00', 5, '07/25'],
  ['07/25/2024 09:00', 8, '07/25/'],
  ['07/25/24 09:00', 5, '07/25'],
  ['abcdef', 3, 'abc'],
  ['Call if HR <baseline or BP >180', 24, 'Call if HR <baseline or '],
])('"%s" is cut at %i as "%s"', (text, position, beginning) => {
  expect(text.slice(0, placeToCut(text, position))).toBe(beginning);
});
