import { expect, test } from 'vitest';
import { _getOption } from './options';

test('a flag is on when the options name it or set it to true or 1', () => {
  const on = [
    'read_only',
    'read_only=1',
    'READ_ONLY=TRUE',
    'x,read_only;y',
    'a-read_only',
    'read_only=0,read_only',
  ];
  const off = ['', 'read_only=false', 'read_only=0', 'read_only=10', 'read_only_x', 'xread_only', null];
  expect(on.filter(options => !_getOption(options, 'read_only', false))).toEqual([]);
  expect(off.filter(options => _getOption(options, 'read_only', true))).toEqual([]);
});

test('a number or a text is read from the first option that begins with the name', () => {
  expect(_getOption('rows_max=5,rows=3', 'rows', 1)).toBe(5);
  expect(_getOption('rows= ,x', 'rows', 7)).toBe(7);
  expect(_getOption('rows=many', 'rows', 7)).toBeNaN();
  expect(_getOption('title=,rows=3', 'title', 'Meds')).toBe('');
  expect(_getOption('title=a=b', 'title')).toBe('a');
  expect(_getOption('rows=3, title=b', 'title', 'Meds')).toBe('Meds');
  expect(_getOption(undefined, 'title')).toBeNull();
});
