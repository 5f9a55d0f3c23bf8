import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { markup } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import { DaxelMobileUtilities } from './DaxelMobileUtilities';

const app = { config: {} } as DAXELMobile;
const utilities = new DaxelMobileUtilities(app);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 20, 15, 30) });
  app.config = { const_date_format_us_ind: 0 };
});
afterEach(() => void vi.useRealTimers());

test.each([
  ['03/15/2024', '15/03/2024'],
  ['3/15/2024', '15/3/2024'],
  ['03/15/24 14:30', '15/03/24 14:30'],
  ['03-15-2024 08:00:00', '15-03-2024 08:00:00'],
  ['<b>03/15/2024 08:00</b>', '<b>15/03/2024 08:00</b>'],
  ['05/10', '10/05'],
  ['Given on 03/15 14:30', 'Given on 15/03 14:30'],
  ['Insulin 10-12-14 units since 03/04/24 08:00', 'Insulin 10-12-14 units since 04/03/24 08:00'],
  ['Start: 03/04/2024, Stop: 03/10/2024.', 'Start: 04/03/2024, Stop: 10/03/2024.'],
  ['Start: 03/04/24, Stop: 03/10/24 08:00', 'Start: 04/03/24, Stop: 10/03/24 08:00'],
  ['Start: 03/04/24 with meals, Stop: 03/10/24', 'Start: 04/03/24 with meals, Stop: 10/03/24'],
  ['Dose: 03/04/24 9:00:00, Stop date 03/10/24, 5 tab', 'Dose: 04/03/24 9:00:00, Stop date 10/03/24, 5 tab'],
  ['Given (03/04/2024)\r\n03/05/2024\r\n', 'Given (04/03/2024)\r\n05/03/2024\r\n'],
  ['Power 4/5 since 03/04/24 08:00', 'Power 4/5 since 04/03/24 08:00'],
  ['Given 03/04/2024 08:00, due 03/04 20:00', 'Given 04/03/2024 08:00, due 04/03 20:00'],
  // The second date reads like the first one rewritten.
  ['From 05/12/2024 to 12/05/2024', 'From 12/05/2024 to 05/12/2024'],
])('on a day-first site "%s" reads "%s"', (content, dayFirst) => {
  expect(utilities._parseAndFormatDateContent(content)).toBe(dayFirst);
});

test('figures that are no date, or may be none, stay as they are', () => {
  const same = [
    'Pain 5/10 today',
    'BP 120/80',
    '10/12 08:00 BP 110/12 08:00'.slice(12),
    'Due 12/01/2023 and 3/5/2024',
    'seen 12/05, stable',
    '2024-03-15',
    '02/30',
    '02/29',
    'x03/15/2024 03/15/2024',
    'undefined 03/15/2024',
    'Insulin 10-12-14 units',
    'Insulin 10-12-14 U before meals',
    '10-12-14 subcutaneous',
    '10-12-14',
    'Insulin 10-12-14 IE',
    'Insulin 10-12-14 (units)',
    'Insulin 10/12/14 before meals',
    'Insulin 10/12/14 s.c.',
    'Insulin, start: 10/12/14 units',
    'Pregabalin 05/10/05 pills',
    'Prednisolone 10/05/02 mg',
    'Prednisolone 10/05/02 milligrams',
    'Prednisolone 10/05/02\r\nAspirin',
    'Pain (5/10 08:00)',
    'Prednisolone 10/05/02, then none',
    'Insulin 10-12-14 8 at night',
    '',
    null,
  ];
  expect(same.map(content => utilities._parseAndFormatDateContent(content))).toEqual(same);
  expect(utilities._parseAndFormatDateContent('10/12 08:00 BP 110/12 08:00')).toBe(
    '12/10 08:00 BP 110/12 08:00',
  );
});

test.each([
  ['5/10', '5/10'],
  ['10/05/02', '10/05/02'],
  ['Fell on 04/03/2024', 'Fell on 04/03/2024'],
  ['03/04/2024', '04/03/2024'],
  ['03/04/24 08:00', '04/03/24 08:00'],
])('of what was charted only the record itself has written a date: "%s" reads "%s"', (text, shown) => {
  expect(utilities._parseAndFormatDateContent(text, { isCharted: true })).toBe(shown);
});

test('dates stay as they are on every other site', () => {
  for (const config of [
    {},
    { const_date_format_us_ind: 1 as const },
    { const_date_format_us_ind: '1' as const },
  ]) {
    app.config = config;
    expect(utilities._parseAndFormatDateContent('03/15/2024')).toBe('03/15/2024');
  }
});

test('an inbox row shows the time today, the day this year and the month before that', () => {
  const dates = [
    '05/20/2026 09:05:00',
    '03/04/2026 10:00:00',
    '12/31/2025 23:59:00',
    '01/02/2027 08:00:00',
    'soon',
    undefined,
  ];
  const labels = () => dates.map(date => utilities._addDateFormatByCriteria(date));
  expect(labels()).toEqual(['09:05', '04/03', "12 '25", '02/01', '', '']);
  app.config = {};
  expect(labels()).toEqual(['09:05', 'Mar 04', "Dec '25", 'Jan 02', '', '']);
  expect(utilities._addDateFormatByCriteria(dayjs('2026-05-20T07:08').toDate())).toBe('07:08');
  vi.setSystemTime('2027-01-01T06:00');
  expect(utilities._addDateFormatByCriteria('12/31/2026 23:40:00')).toBe('Dec 31');
});

test.each([
  [
    [
      ['GREATER_THAN', 10],
      ['LESS_THAN', 2.5],
    ],
    0,
    '> 10;< 2.5',
  ],
  [[['CRITICAL'], ['HIGH'], ['DOSE_INCREASE', 20]], 0, 'critical;high;24hr Dose Increasing by 20%'],
  [
    [
      ['TREND_VALUE', 5],
      ['TREND_PERCENT', 0],
      ['TREND_HOURS_BACK', 24],
    ],
    0,
    'TRENDING: Increase 5%;Last 24 hours;',
  ],
  [
    [['TREND_VALUE', 3], ['TREND_NUMERIC', 2], ['TREND_ABNORMAL_ONLY'], ['TREND_SINCE_ADM']],
    0,
    'TRENDING: Increase & Decrease 3;Abnormal Only - Since admission;',
  ],
  [
    [['TREND_VALUE', 0], ['TREND_PERCENT', 1], ['TREND_HOURS_BACK', 8], ['LOW']],
    0,
    'low;TRENDING: Last 8 hours;',
  ],
  [
    [
      ['DOSE_EXCEEDS', 0],
      ['SOMETHING_NEW', 1],
    ],
    25,
    'all',
  ],
  [[], 1, ''],
  [null, 2, 'all'],
] satisfies [[string, number?][] | null, number, string][])(
  'the alert criteria of %j, subscription %i: %s',
  (filters, id, words) => {
    expect(
      utilities._getAlertCriteria(
        id,
        filters?.map(([type, value]) => ({ type, value })),
      ),
    ).toBe(words);
  },
);

test('a result that is held down calls back, with a spinner at the finger meanwhile', async () => {
  vi.useRealTimers();
  const table =
    markup`<div><button class="result" event-cd="12">K 2.9</button><button>Other</button></div>`.toElement();
  document.body.append(table);
  const held: (string | null)[] = [];
  const stop = utilities._addTapholdEvent(table, '.result', ({ event }) =>
    held.push(event.getAttribute('event-cd')),
  );
  const spinner = () => document.querySelector('.k7r-dm-patient-list-taphold-spinner');

  await page.getByRole('button', { name: 'Other' }).click({ delay: 900 });
  await page.getByRole('button', { name: 'K 2.9' }).click();
  expect(held).toEqual([]);
  await Promise.all([
    page.getByRole('button', { name: 'K 2.9' }).click({ delay: 900 }),
    vi.waitFor(() => expect(spinner()).not.toBeNull()),
  ]);
  expect(held).toEqual(['12']);
  expect(spinner()).toBeNull();

  stop();
  await page.getByRole('button', { name: 'K 2.9' }).click({ delay: 900 });
  expect(held).toEqual(['12']);
  table.remove();
});
