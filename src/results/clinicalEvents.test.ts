import { expect, test } from 'vitest';
import { isNumeric, normalcyOf, readClinicalEvents } from './clinicalEvents';
import { numberIgnoringFormat, rangeOf } from './resultRange';

const eventOf = (results: object[], members = {}) => {
  const [event] = readClinicalEvents([{ ...members, results }]);
  if (!event) throw new Error('No event was read');
  return event;
};
const valuesOf = (...values: string[]) => eventOf(values.map(result_val => ({ result_val }))).results;

test('plain numbers are told from all that only looks like one', () => {
  for (const value of ['12', '-0.5', ' 7 ', '', '5.', '1e3', '1,200', '5,5'])
    expect(isNumeric(value), value).toBe(true);
  for (const value of ['<0.5', '12 H', 'Pending', '.', '1.2.3']) expect(isNumeric(value), value).toBe(false);
});

test.each([
  [{ critical_ind: 1, normalcy_ind: 0 }, '9', 'critical'],
  [{ normalcy_ind: 1 }, '2.9', 'low'],
  [{ normalcy_ind: 1 }, '2,9', 'low'],
  [{ normalcy_ind: 1 }, '5.1', 'abnormal'],
  [{ normalcy_ind: 1 }, '<2', 'abnormal'],
  [{ normalcy_ind: 1 }, '', 'abnormal'],
  [{ normalcy_ind: 0 }, '2.9', 'normal'],
  [{ normalcy_ind: 2 }, '2.9', ''],
  [{ normalcy_ind: '1', critical_ind: '1' }, '2.9', 'critical'],
  [{ normalcy_ind: '', critical_ind: '' }, '2.9', ''],
  [{}, '2.9', ''],
])('a result with %o and the value "%s" is marked "%s"', (flags, result_val, mark) => {
  const event = eventOf([{ ...flags, result_val }], { normal_low: '3.5' });
  expect(event.results.map(result => normalcyOf(result, event))).toEqual([mark]);
});

test('a number is found in what a laboratory puts around it, with its sign', () => {
  const numbers = ['-3', '>>120', '1,250,000', '~ .5', '7+', '-1.5 --', '<-2', '5.', '12 H', '1,25', ''];
  expect(numbers.map(numberIgnoringFormat)).toEqual([
    -3,
    120,
    1_250_000,
    0.5,
    7,
    -1.5,
    -2,
    5,
    undefined,
    1.25,
    undefined,
  ]);
});

test.each([
  [
    ['7', '12', '9'],
    ['7', '12'],
  ],
  [
    ['2', '-3'],
    ['-3', '2'],
  ],
  [
    ['Pending', '4', '', '6'],
    ['4', '6'],
  ],
  [['3', '<0.5'], undefined],
  [['600', '>600', '180'], undefined],
  [['250', '≥600', '180'], undefined],
  [['250', '1 250', '180'], undefined],
  [
    ['5,5', '1,200', '6'],
    ['5,5', '1,200'],
  ],
  [['Clear'], undefined],
  [[], undefined],
])('the range of %j is %j', (values, range) => {
  expect(rangeOf(valuesOf(...values))?.map(({ result_val }) => result_val)).toEqual(range);
});

test('of two equal largest values the range has the newer', () => {
  const results = valuesOf('5', '8', '8.0', '5.0');
  expect(rangeOf(results)).toEqual([results[0], results[1]]);
});

test.each([
  ['degC', undefined],
  ['Deg F ', '98.2'],
  ['', '98.2'],
])('beside 98.6 DegF a value in "%s" makes the range begin at %s', (units, least) => {
  const values = [
    { result_val: '98.6', result_units_display: 'DegF' },
    { result_val: '98.2', result_units_display: units },
  ];
  const [event] = readClinicalEvents([{ results: values }]);
  expect(rangeOf(event?.results ?? [])?.[0].result_val).toBe(least);
});
