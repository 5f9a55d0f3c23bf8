import { expect, test } from 'vitest';
import type { Attributes } from './attributes';
import { fluidRows } from './fluidColumns';
import { readFluidOptions } from './fluidOptions';
import { fluidHeadings, fluidsSince, shownFluids, shownVolume } from './fluidTable';
import { fluid } from './sampleElements';

const morning = '2024-07-22T07:00';
const entries = [
  fluid('Intake::Diet::PO Intake', [100, 200, 300, 400], morning),
  fluid(' intake ::IV::Saline', [10, 20, 30, 40], morning),
  fluid('Intake::Diet ::Tube Feeding', [1, 2, 3, 4], morning),
  fluid('Output::Urine::Urinary Catheter', [500, 600, 700, 800], morning),
  fluid('Balance::Diet::Other', [9000, 0, 0, 0], morning),
];

function show(attributes: Attributes) {
  const now = new Date('2024-07-22T10:00');
  const options = readFluidOptions(attributes, 420);
  const rows = fluidRows(entries, options, now);
  return {
    rows: shownFluids(rows, options).map(({ label, volumes }) => [label, ...volumes]),
    headings: fluidHeadings(rows, options, now, text => text).map(lines => lines.join(' ')),
    since: fluidsSince(rows, text => text),
  };
}

test('types, events and the net are shown; a category when the site asks for it', () => {
  expect(show({}).rows).toEqual([
    ['Intake', 111, 999],
    ['PO Int.', 100, 900],
    ['Tube Feed', 1, 9],
    ['Sal.', 10, 90],
    ['Output', 500, 2100],
    ['Urin Cath', 500, 2100],
    ['Net', -389, -1101],
  ]);
  expect(
    show({ show_categories: '*', show_events: '', abbr_name: 'false' }).rows.map(([name]) => name),
  ).toEqual(['Intake', 'Diet', 'IV', 'Output', 'Urine', 'Net']);
  expect(show({ format: 'LIST', show_categories: '*' }).rows.map(([name]) => name)).toEqual([
    'Intake',
    'PO Int.',
    'Sal.',
    'Tube Feed',
    'Output',
    'Urin Cath',
    'Net',
  ]);
});

test.each([
  [{ show_types: 'Intake' }, 'Intake,PO Int.,Tube Feed,Sal.,Urin Cath'],
  [{ show_types: ' output ' }, 'PO Int.,Tube Feed,Sal.,Output,Urin Cath,Net'],
  [{ show_types: '' }, 'PO Int.,Tube Feed,Sal.,Urin Cath'],
  [{ show_events: 'Intake::*::*' }, 'Intake,PO Int.,Tube Feed,Sal.,Output,Net'],
  [{ show_events: 'Diet::*' }, 'Intake,PO Int.,Tube Feed,Output,Net'],
  [{ show_events: ' po intake ,*::*::*::*' }, 'Intake,PO Int.,Output,Net'],
  [{ show_events: '', show_categories: 'Output::Urine' }, 'Intake,Output,Uri.,Net'],
])('%o leaves %s', (attributes, names) => {
  expect(String(show(attributes).rows.map(([name]) => name))).toBe(names);
});

test.each([
  ['TABLE_THREE_SHIFT', [-389, -378, -367], ['Cur. Shift', '7/21 23:00', '7/21 15:00']],
  ['table_three_full_shift', [-378, -367, -356], ['7/21 23:00', '7/21 15:00', '7/21 07:00']],
  ['TABLE_THREE_DAY', [-389, -1101, 0], ['Tdy', 'Yst', '7/20']],
  ['TABLE_RECENT', [-1490], ['']],
  ['INLINE_SIMPLE_YESTERDAY', [-1101], ['Yst']],
])('%s has the columns %o, headed %o', (display_template, volumes, headings) => {
  const shown = show({
    display_template,
    io_columns: '[{"type":"VOLUME","class":"SHIFT","shift_offset":0}]',
  });
  expect(shown.rows.at(-1)?.slice(1)).toEqual(volumes);
  expect(shown.headings).toEqual(headings);
});

const shift = (shift_offset: number) =>
  JSON.stringify([{ type: 'label' }, { type: 'x' }, { type: 'volume', class: 'shift', shift_offset }]);
const recent = { io_columns: '[{"type":"VOLUME","class":"RECENT"}]' };
test.each([
  [{ io_columns: shift(1) }, -378],
  [{ io_columns: shift(9) }, 0],
  [{ ...recent, io_shift_cnt: '2 shifts' }, -1134],
  [{ ...recent, io_shift_cnt: '10' }, -1490],
  [{ ...recent, io_shift_partial: 'false' }, -1101],
  [{ ...recent, io_shift_partial: 'false', io_shift_cnt: '0' }, 0],
])('%o adds up to %d', (attributes, volume) => {
  expect(show(attributes).rows.at(-1)?.slice(1)).toEqual([volume]);
});

// Shifts that begin at 23:00, 15:00 and 07:00, the newest first; their volumes tell which ones have been added.
test.each([
  ['in the night its shift counts for yesterday', '2024-07-22T03:00', 420, '2024-07-21T23:00', [0, 111]],
  ['a day may begin in the evening before', '2024-07-22T10:00', '-60', '2024-07-22T07:00', [11, 100]],
  ['a setting out of range is midnight', '2024-07-22T10:00', 1500, '2024-07-22T07:00', [1, 110]],
  ['summer time begins', '2024-03-10T20:00', 420, '2024-03-10T23:00', [111, 0]],
  ['the day after', '2024-03-11T08:00', 420, '2024-03-11T07:00', [1, 110]],
  ['winter time begins', '2024-11-03T10:00', 420, '2024-11-03T07:00', [1, 110]],
  ['the last minute before a day is in none', '2024-07-22T10:00', 421, '2024-07-22T07:00:30', [0, 110]],
])('%s', (_what, now, start, newest, volumes) => {
  const options = readFluidOptions({}, start);
  const rows = fluidRows([fluid('Intake::A::B', [1, 10, 100], newest)], options, new Date(now));
  expect(rows[0]?.shift_io.map(({ volume }) => volume)).toEqual(volumes);
});

test('shifts that are missing count for nothing, whatever the first entry has', () => {
  const some = [fluid('Intake::A::B', [], morning), fluid('Intake::A::C', [1, 2], morning)];
  const options = readFluidOptions({ ...recent, show_events: '' }, 420);
  const rows = fluidRows(some, options, new Date('2024-07-22T10:00'));
  expect(shownFluids(rows, options).map(({ volumes }) => volumes)).toEqual([[3], [0], [3]]);
  expect(fluidRows(some, readFluidOptions({ io_columns: '[' }, 0), new Date())[1]?.shift_io).toEqual([]);
});

test.each([
  [5.549, 5.6, 5.55],
  [12.25, 12.3, 12.3],
  [-0.25, -0.3, -0.25],
  [0.004, 0, 0.004],
  [-12.3456, -12.3, -12.346],
  [1234.56, 1235, 1235],
  [0.1 + 0.2, 0.3, 0.3],
])('%d ml stand as %d in a table, as %d in a list', (volume, inTable, inList) => {
  expect(shownVolume(volume, readFluidOptions({}, 0))).toBe(inTable);
  expect(shownVolume(volume, readFluidOptions({ format: 'list' }, 0))).toBe(inList);
});

test('all dates over a table stand in the order of the site', () => {
  const options = readFluidOptions({ display_template: 'TABLE_THREE_SHIFT' }, 420);
  const rows = fluidRows(entries, options, new Date('2024-07-22T10:00'));
  const dayFirst = (text: string) => text.split('/').reverse().join('/');
  expect(fluidHeadings(rows, options, new Date('2024-07-22T10:00'), dayFirst)[1]).toEqual(['21/7', '23:00']);
  expect(show({ display_template: 'TABLE_RECENT' }).since).toBe('7/21 7:00');
  expect(fluidsSince(rows, dayFirst)).toBe('22/7 7:00');
});
