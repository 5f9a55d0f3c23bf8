import { expect, test } from 'vitest';
import { buildHeaders, columns, fitColumns } from './columns';

const sum = (widths: number[]) => widths.reduce((total, width) => total + width, 0);
const widths = (listWidth: number) => fitColumns(listWidth).map(column => column.width);

test('of sixteen columns those have a header by which the list can be sorted', () => {
  expect(columns.map(column => column.type).join()).toBe(
    'ACUITY,PATIENT_NAME,GENDER,AGE,UNIT,ROOM,DIAGNOSIS,PRIMARY_CONTACT,MRN,LOCATION,PRIMARY_TEAM,TEAM,' +
      'CONSULT,DISCH_PLANNING_DATE,DISCH_PLANNING_STATUS,TEAM_ATTENDING',
  );
  const headers = buildHeaders('MRN', 'DSC');
  expect(headers).toHaveLength(7);
  expect(headers.filter(header => header.order)).toEqual([
    { width: 100, name: 'FIN', type: 'MRN', order: 'descending' },
  ]);
});

// The list's width less 320 pixels of padding is what the columns can take.
test.each([
  ['a phone', 375, 890],
  ['just enough room', 1610, 1290],
  ['ten pixels too few, of which rounding leaves six', 1600, 1286],
])('fits the columns to %s', (_name, listWidth, total) => {
  expect(sum(widths(listWidth))).toBe(total);
});

test('in a wide list all columns grow but the acuity, which has a limit', () => {
  const wide = fitColumns(4000);
  expect(wide[0]?.width).toBe(80);
  expect(sum(wide.map(column => column.width))).toBeGreaterThan(3660);
  expect(wide.slice(1).every((column, index) => column.width > (columns[index + 1]?.width ?? 0))).toBe(true);
  expect(widths(4000)).toEqual(wide.map(column => column.width));
});
