import { expect, test } from 'vitest';
import { countsAsNumber, fishboneDays, shownLabValue } from './batteries';
import { elementsNamed, hoursBack } from './elements';
import { flowsheet, readFlowsheetOptions, shownValue } from './flowsheet';
import type { QuickViewElement } from './resources';
import { element } from './sampleElements';
import { chooseText } from './textSelection';

const at = (text: string) => new Date(text);

test.each([
  ['0', '2024-07-22T10:00', '2024-07-22T00:00'],
  ['6', '2024-07-22T10:00', '2024-07-21T18:00'],
  ['24h', '2024-07-22T10:00', '2024-07-20T00:00'],
  ['12.5', '2024-07-22T10:00', '2024-07-20T12:00'],
  ['24', '2024-03-11T00:30', '2024-03-09T00:00'], // the day before had 23 hours
  ['24', '2024-11-04T23:30', '2024-11-02T00:00'], // and this one 25
  ['today', '2024-07-22T10:00', undefined],
])('a limit of %s hours at %s reaches back to %s', (limit, now, earliest) => {
  expect(hoursBack(limit, at(now))).toEqual(earliest && at(earliest));
});

test('of elements with one name the last counts; what is missing or odd in them is nothing', () => {
  const reply = {
    element: [
      element('K', [['07/22/2024 06:00:00', '4']]),
      null,
      { element_name: 'K', list: [null, { value: 5 }], result: [{ event_cd: 1 }, { event_cd: 2 }] },
      { element_name: 'constructor', list: 'none', io: [null, { shift_io: [null, { volume: '7' }] }] },
    ] as unknown as QuickViewElement[],
  };
  const found = elementsNamed(reply, ['K', 'constructor', 'toString']);
  expect(found.get('K')?.list).toMatchObject([{ value: '5', event_cd: 2 }]);
  expect(found.get('constructor')?.io[0]?.shift_io.map(({ volume }) => volume)).toEqual([0, 7]);
  expect(found.size).toBe(2);
  expect(elementsNamed({}, ['K']).size).toBe(0);
});

test.each([
  ['150.6', '151'],
  ['12.34', '12.3'],
  ['0.5', '0.5'],
  ['0.004', '0.004'],
  ['0', '0'],
  ['-2', '-2'],
  ['-0.0004', '0'],
  ['1.005', '1.01'],
  ['12.5 mg', '12.5'],
  ['1,200 mL', '1200'],
  ['>5', '>5'],
  ['120/80', '120/80'],
  ['5-10', '5-10'],
  ['3,5', '3.5'],
  ['3, 5', '3, 5'],
  ['10,12,14 units', '10,12,14 units'],
  ['1 250 mL', '1 250 mL'],
  ['2 x 250 mg', '2 x 250 mg'],
  ['3+', '3+'],
  ['1 1/2 tab', '1 1/2 tab'],
  ['4 units (refused)', '4 units (refused)'],
  ['4 units withheld', '4 units withheld'],
  ['4 units (declined)', '4 units (declined)'],
  ['4 units skipped', '4 units skipped'],
  ['6.8 hemolyzed', '6.8 hemolyzed'],
  ['98 mg/dL (handheld meter)', '98'],
  ['2½ units', '2½ units'],
  ['4 to 6 units', '4 to 6 units'],
  ['60 mL/min/1.73 m2', '60'],
  ['5.5 10*9/L', '5.5'],
  ['5.5 x10(3)/mcL', '5.5'],
  ['5.5 x10E3/uL', '5.5'],
  ['5.5 10³/µL', '5.5'],
  ['60 mL/min/1.73m2', '60'],
  ['7.2 x10^3/uL', '7.2'],
])('a flowsheet shows %s as %s', (value, shown) => {
  expect(shownValue(value)).toBe(shown);
});

const hour = (hours: number, minutes = 0) =>
  `07/22/2024 ${String(hours).padStart(2, '0')}:${String(minutes).padStart(2, '0')}:00`;

function cells(attributes: object, ...elements: QuickViewElement[]) {
  const options = readFlowsheetOptions({ field_list: "['CHEM_K','CHEM_Na']", ...attributes });
  const { hours, rows } = flowsheet(elementsNamed({ element: elements }, options.field_list), options);
  return { hours, rows: rows.map(row => [row.label, ...row.cells.map(cell => cell.join(row.separator))]) };
}

test('the newest hours of all rows are the columns; a row without results in them is left out', () => {
  const k = element('CHEM_K', [
    [hour(9, 30), '4.1'],
    [hour(9), '4.2'],
    ['soon', '9'],
    [hour(7), '4'],
  ]);
  const na = element('CHEM_Na', [
    [hour(8), '140'],
    [hour(2), '139'],
  ]);
  expect(cells({}, k, na)).toEqual({
    hours: ['07/22 09:00', '07/22 08:00', '07/22 07:00'],
    rows: [
      ['K', '4.1', '', '4'],
      ['Na', '', '140', ''],
    ],
  });
  expect(cells({ column_cnt: '1' }, k, na).rows).toEqual([['K', '4.1']]);
});

const sum = { multiple_show_last: 'false', multiple_sum_value: 'true' };
const all = { multiple_show_last: 'false', multiple_show_all: ' TRUE ' };
test.each([
  [{}, ['3', '2'], '3'],
  [{ multiple_show_last: 'no' }, ['3', '2'], '*MLT'],
  [sum, ['3', '2'], '5'],
  [sum, ['0.1', '0.2', 'free text'], '0.3'],
  [sum, ['4', '5,5'], '9.5'],
  [sum, ['4', '2 x 250 mg'], '*MLT'],
  [sum, ['4', '>5'], '*MLT'],
  [sum, ['1 g', '500 mg'], '*MLT'],
  [sum, ['1 unit', 'held', '4 units (late)'], '5'],
  [sum, ['1 unit', '4 units not given'], '*MLT'],
  [all, ['3', '2'], '3<br>2'],
  [{ ...all, multiple_show_all_break: '; ', multiple_text: 'many' }, ['4', '3', '2'], '4; 3; 2'],
  [{ ...all, multiple_text: 'many' }, ['4', '3', '2', '1'], 'many'],
])('with %o an hour of %o shows %s', (attributes, values, shown) => {
  const k = element(
    'CHEM_K',
    values.map((value, index) => [hour(9, 50 - index), value]),
  );
  expect(cells(attributes, k).rows).toEqual([['K', shown]]);
});

test('1 and 500 are not added up where one is charted in g, the other in mg', () => {
  const dose = element('CHEM_K', [
    [hour(9, 30), '500'],
    [hour(9), '1'],
  ]);
  Object.assign(dose.list?.[1] ?? {}, { units: 'g' });
  expect(cells(sum, dose).rows).toEqual([['K', '*MLT']]);
  const found = elementsNamed({ element: [dose] }, ['CHEM_K']).get('CHEM_K');
  expect(chooseText(found, { relation: 'sum' }, at('2024-07-22T10:00')).text).toBe('1 g + 500 mg');
});

test('a glucose flowsheet adds up each insulin by itself', () => {
  const glucose = element('GLUCOSE_Glucose', [
    [hour(9, 30), '180'],
    [hour(9, 20), '200'],
    [hour(8, 3), '90'],
    [hour(8, 2), '91'],
    [hour(8, 1), '92'],
    [hour(8), '93'],
  ]);
  const insulin = element('GLUCOSE_Insulin', [
    [hour(9, 31), '2', 'Insulin Lispro'],
    [hour(9, 1), '3', 'Insulin Lispro'],
    [hour(8), '10', 'Insulin Glargine'],
  ]);
  const preset = { specialty_flowsheet: 'GLUCOSEFLOWSHEET', column_cnt: '1' };
  expect(cells(preset, glucose, insulin).rows).toEqual([
    ['Glucose', '180, 200', '*MLT'],
    ['Glargine', '', '10'],
    ['Lispro', '5', ''],
  ]);
});

test.each([
  ['140', true],
  ['4.1', true],
  ['+5', true],
  ['<0.5', true],
  ['~2.5', true],
  ['>600', true],
  ['<1', true],
  ['1,200', true],
  ['5,5', true],
  ['1 000', true],
  ['6.8 (H)', true],
  ['pending', false],
  [undefined, false],
])('whether a fishbone takes %s: %s', (value, isTaken) => {
  expect(countsAsNumber(value)).toBe(isTaken);
});

test.each([
  ['140.6', '141'],
  ['19.96', '20'],
  ['4.25', '4.3'],
  ['1.999', '2'],
  ['0.50', '0.5'],
  ['<0.5', '<0.5'],
  ['1000+', '1000+'],
])('a fishbone shows %s as %s', (value, shown) => {
  expect(shownLabValue(value)).toBe(shown);
});

const names = ['Na', 'K', 'Ca'];
function days(elements: QuickViewElement[], timeLimit = 'today', now = '2024-07-22T15:00') {
  const found = fishboneDays(elementsNamed({ element: elements }, names), names, timeLimit, at(now));
  return [found.today, found.yesterday].map(
    battery => battery && Object.fromEntries([...battery.results].map(([name, { value }]) => [name, value])),
  );
}

test('a fishbone shows the most complete battery of today, and of yesterday, the later of equal ones', () => {
  const yesterday = '07/21/2024 23:59:59';
  const na = element('Na', [
    [hour(14), '141'],
    [hour(6), '140'],
    [yesterday, '138'],
    ['07/20/2024 08:00:00', '1'],
  ]);
  const k = element('K', [
    [hour(14), '>600'],
    [hour(6), '4'],
    [yesterday, '3'],
  ]);
  const ca = element('Ca', [['07/22/2024 00:00:00', '9']]);
  expect(days([na, k, ca])).toEqual([
    { Na: '141', K: '>600' },
    { Na: '138', K: '3' },
  ]);
  expect(days([na])).toEqual([{ Na: '141' }, { Na: '138' }]);
  expect(days([ca])).toEqual([{ Ca: '9' }, undefined]);
  expect(days([na, k], '0')).toEqual([{ Na: '141', K: '>600' }, undefined]);
  expect(days([na], 'today', '2024-07-23T00:00')).toEqual([undefined, { Na: '141' }]);
});

test('a value keeps the event behind it when another is left out', () => {
  const k = element('K', [
    [hour(9), 'hemolyzed'],
    [hour(8), '4'],
  ]);
  const { today } = fishboneDays(elementsNamed({ element: [k] }, names), names, '', at('2024-07-22T10:00'));
  expect(today?.results.get('K')).toMatchObject({ value: '4', event_id: 901, event_cd: 101 });
});
