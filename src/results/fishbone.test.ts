import { expect, test } from 'vitest';
import { readClinicalEvents } from './clinicalEvents';
import { batteryDate, fishboneValues } from './fishbone';

const today = new Date(2024, 2, 4);
const yesterday = new Date(2024, 2, 3);

/** "04 06:10 140" is a value of 4 March. */
const chem = (event: string, ...charted: string[]) => ({
  class: 'CHEM7',
  event,
  results: charted.map(text => {
    const [day, time, ...value] = text.split(' ');
    return { event_end_date: `03/${day}/2024 ${time}:00`, result_val: value.join(' ') };
  }),
});

test.each([
  ['a number before what is still to come', ['04 08:00 Pending', '04 06:00 140'], '140'],
  ['the newest result, also one without a number', ['04 06:00 >600', '04 00:05 140'], 'Note*'],
  ['a newer limit in words', ['04 06:00 Greater than 600', '04 00:05 140'], 'Note*'],
  ['an earlier number before an empty value', ['04 08:00 ', '04 06:00 140'], '140'],
  ['what is still to come', ['04 08:00 in progress'], 'Pend*'],
  ['a number before a newer comment', ['04 08:00 See comment', '04 06:00 5.9'], '5.9'],
  ['the newest result, also where an hour has one digit', ['04 14:00 6.8', '04 9:30 4.1'], '6.8'],
  ['a comment', ['04 08:00 Hemolyzed, redrawn'], 'Note*'],
  ['a limit', ['04 08:00 <0.5'], 'Note*'],
  ['nothing of the day before', ['03 23:59 140'], undefined],
  ['nothing for an empty value', ['04 08:00 '], undefined],
])('a place of the diagram shows %s', (_what, charted, text) => {
  const events = readClinicalEvents([chem('CHEM_NA', ...charted)]);
  expect(fishboneValues(events, ['CHEM7'], today).get('chem_na')?.text).toBe(text);
});

test('a critical result keeps its sign, whatever stands there and whatever was before', () => {
  const looks = ['>600', 'Pending', '', '7.2'].map(result_val => {
    const before = { event_end_date: '03/04/2024 00:05:00', result_val: '140', normalcy_ind: 0 };
    const critical = { event_end_date: '03/04/2024 06:00:00', result_val, critical_ind: 1 };
    const events = readClinicalEvents([{ class: 'CHEM7', event: 'chem_k', results: [critical, before] }]);
    const value = fishboneValues(events, ['CHEM7'], today).get('chem_k');
    return [value?.text, value?.look, batteryDate(events, 'CHEM7', today)];
  });
  expect(looks).toEqual(['Note*', 'Pend*', '–', '7.2'].map(text => [text, 'critical', '03/04/2024 06:00']));
});

test('of two events for one place the newer result counts, of one time the later event', () => {
  const events = readClinicalEvents([
    chem('CHEM_NA', '04 06:00 140', '03 06:00 138'),
    chem('Chem_Na', '04 05:00 139'),
    chem('CHEM_K', '04 06:00 4.1'),
    chem('CHEM_K', '04 14:00 6.8', '04 05:00 4'),
    chem('CHEM_K', '04 14:00 6.9'),
    { ...chem('CHEM_CA', '04 06:00 9.1'), class: 'CHEM10' },
  ]);
  const texts = (day: Date) =>
    [...fishboneValues(events, ['CHEM7'], day)].map(([place, { text }]) => [place, text]);
  expect(texts(today)).toEqual([
    ['chem_na', '140'],
    ['chem_k', '6.9'],
  ]);
  expect(texts(yesterday)).toEqual([['chem_na', '138']]);
});

test.each([
  ['one time', [chem('CHEM_NA', '04 06:10 140'), chem('CHEM_K', '04 06:10 4')], '03/04/2024 06:10'],
  ['two times', [chem('CHEM_NA', '04 06:10 140'), chem('CHEM_K', '04 07:00 4')], 'Multiple Result Dates'],
  [
    'the first newest',
    [chem('CHEM_NA', '04 14:00 140', '04 06:10 139'), chem('CHEM_K', '04 14:00 4')],
    '03/04/2024 14:00',
  ],
  [
    'an older one later',
    [chem('CHEM_K', '04 14:00 4'), chem('CHEM_NA', '04 14:00 140', '04 06:10 139')],
    'Multiple Result Dates',
  ],
  [
    'words and empty values aside',
    [chem('CHEM_NA', '04 14:00 ', '04 08:00 Pending', '04 06:10 139')],
    '03/04/2024 06:10',
  ],
  ['nothing', [chem('CHEM_NA', '03 06:10 140')], 'No results found'],
])('the date of a battery: %s', (_what, events, date) => {
  expect(batteryDate(readClinicalEvents(events), 'CHEM7', today)).toBe(date);
});
