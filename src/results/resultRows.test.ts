import { expect, onTestFinished, test, vi } from 'vitest';
import { DaxelMobileUtilities } from '../app/DaxelMobileUtilities';
import type { ComponentDefinition } from '../chart/resources';
import { readClinicalEvents } from './clinicalEvents';
import { readOptions } from './componentOptions';
import { ResultDisplay, type ResultOptions, resultOptions } from './resultRows';

/** At a site that writes the day first, unless `dayFirst` says otherwise. */
function display(options: Partial<ResultOptions> = {}, dayFirst = true) {
  const app = { config: { const_date_format_us_ind: dayFirst ? 0 : 1 } };
  const utilities = new DaxelMobileUtilities(app as DaxelMobileUtilities['parent']);
  return new ResultDisplay({ ...resultOptions, ...options }, (text, how) =>
    utilities._parseAndFormatDateContent(text, how),
  );
}

const at = '03/04/2024 10:15:20';
const sodium = (value: string, more = {}) => ({
  result_val: value,
  result_units_display: 'mmol/L',
  event_end_date: at,
  event_disp: 'Sodium',
  event_id: 7,
  event_cd: 70,
  ...more,
});

test('groups have a heading where they begin, and only in the order that has groups', () => {
  const events = readClinicalEvents([
    { grouper_disp: 'Chemistry', results: [sodium('140'), sodium('136')] },
    { grouper_disp: 'Vitals', results: [] },
    { grouper_disp: 'Vitals', label: 'Pulse', results: [{ result_val: '71' }] },
    { grouper_disp: 'Vitals', label: 'Pulse', results: [{ result_val: '72', event_disp: '' }] },
  ]);
  const rows = display().resultRows(events);
  expect(rows.map(({ heading, name }) => [heading, name])).toEqual([
    ['Chemistry', 'Sodium'],
    ['Vitals', 'Pulse'],
    [undefined, ''],
  ]);
  expect(rows[0]).toMatchObject({ units: 'mmol/L', event_id: 7, event_cd: 70, date: '04/03/24 10:15' });
  expect(rows[0]?.range?.map(({ text }) => text)).toEqual(['136', '140']);
  const ungrouped = display({ sortOrder: 'ALPHA' }).resultRows(events);
  expect(ungrouped.map(({ heading }) => heading)).toEqual([undefined, undefined, undefined]);
});

test('a medication shows what was given, and whether its order still runs', () => {
  const given = (emar_iv_event: string, emar_result_val: string) => ({
    event_class: 'MED',
    order_status: 'Discontinued',
    results: [{ result_val: '3', emar_iv_event, emar_result_val }],
  });
  const events = readClinicalEvents([
    given('Rate Change', '10 mL'),
    given('', '5 mg'),
    given('Bolus', ''),
    given('', ''),
  ]);
  const rows = display({ displayDCOrdersInactive: true }).resultRows(events);
  expect(rows.map(({ value }) => value.text)).toEqual(['Rate Change: 10 mL', '5 mg', 'Bolus', '']);
  expect(rows.every(({ range, is_inactive }) => !range && is_inactive)).toBe(true);
});

test('blanks behind its words make no order inactive, and give no value a second name', () => {
  const order = { event_class: 'MED ', order_status: 'Ordered ', event: 'Sodium ' };
  const options = { displayDCOrdersInactive: true, showResultEventDisp: true, displayResultType: 'event' };
  const events = readClinicalEvents([{ ...order, results: [sodium('140', { event_disp: 'Sodium ' })] }]);
  expect(display(options).resultRows(events)[0]).toMatchObject({ is_inactive: false, value: { name: '' } });
});

test.each([
  [{}, 'Tablets 10/05/02\r\nsince 03/05/2024', 'Tablets 10/05/02\nsince 03/05/2024', ''],
  [{}, '03/05/2024', '05/03/2024', ''],
  [{}, '5/10', '5/10', ''],
  [{ showResultUnits: true }, '5', '5', 'mmol/L'],
  [{ showResultUnits: true }, '5 mmol/L', '5 mmol/L', ''],
])('with %o the value %j reads %j', (options, value, text, units) => {
  const [row] = display(options).resultRows(readClinicalEvents([{ results: [sodium(value)] }]));
  expect(row?.value).toMatchObject({ text, units, name: '' });
});

test('a value has its own name above it where the site calls the event otherwise', () => {
  const events = readClinicalEvents([{ label: 'Na', event: 'Sodium', results: [sodium('140')] }]);
  const name = (displayResultType: string) =>
    display({ showResultEventDisp: true, displayResultType }).resultRows(events)[0]?.value.name;
  expect(['label', 'event', 'event_disp'].map(name)).toEqual(['Sodium', '', '']);
});

test('a site can write its dates in a form of its own', () => {
  const events = readClinicalEvents([
    { results: [sodium('1')] },
    { results: [sodium('1', { event_end_date: '' })] },
  ]);
  const dates = (options = {}, dayFirst?: boolean) =>
    display(options, dayFirst)
      .resultRows(events)
      .map(({ date }) => date);
  expect(dates({ displayDateFormat: 'MM/DD HH:mm' })).toEqual(['03/04 10:15', '']);
  expect(dates({}, false)).toEqual(['03/04/24 10:15', '']);
});

test('documents stand in the order of their dates, to the second', () => {
  const on = (event_end_date: string) => ({ event_end_date, event_title_text: event_end_date.slice(3) });
  const events = readClinicalEvents([
    { event_class: 'DOCUMENT', results: [on('03/03/2024 09:00:00'), on('12/30/2023 09:00:00')] },
    { event_class: 'MICRO', results: [on('03/04/2024 08:00:01')] },
    { event_class: 'TXT', results: [on('03/04/2024 08:00:02'), on('')] },
  ]);
  const rows = display().documentRows(events);
  expect(rows.map(({ title, is_note }) => [title, is_note])).toEqual([
    ['04/2024 08:00:02', false],
    ['04/2024 08:00:01', true],
    ['03/2024 09:00:00', true],
    ['30/2023 09:00:00', true],
    ['', false],
  ]);
});

test('the options of a component: its layout entry, with either spelling, over the common ones, over the usual ones', () => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => complaint.mockRestore());
  const definition = (comp_options: string, daxel_options = {}) =>
    ({ header_title: 'Labs', comp_options, daxel_options }) as ComponentDefinition;
  const read = (...given: Parameters<typeof definition>) => readOptions(resultOptions, definition(...given));
  expect(read('')).toEqual(resultOptions);
  expect(complaint).not.toHaveBeenCalled();
  expect(read('{"sortOrder": "ALPHA"')).toEqual(resultOptions);
  expect(complaint).toHaveBeenCalledOnce();
  const common =
    '{"sortOrder":"ALPHA","eventSet":"LABS","lookBackValue":"72","showValueWrap":"1","showGrouper":0}';
  expect(read(common, { sortorder: 'DATE', lookBackValue: 12 })).toEqual({
    ...resultOptions,
    sortOrder: 'DATE',
    eventSet: 'LABS',
    lookBackValue: 12,
    showValueWrap: true,
    showGrouper: false,
  });
});
