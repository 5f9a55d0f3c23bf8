import { expect, test } from 'vitest';
import { startOfDay } from '../records/dates';
import {
  type FluidConfig,
  fluidBalance,
  readCategories,
  readEntries,
  readFluidConfig,
  readFluidLayout,
  roundTo,
} from './fluidBalance';
import { shiftColumns, wholeHours } from './shifts';

const march = (day: number, hour: number, minute = 0) => new Date(2024, 2, day, hour, minute);
const columns = (now: Date, settings = {}) =>
  shiftColumns(now, readFluidLayout(settings)).map(({ shift_date, shift_title }) =>
    `${shift_date} ${shift_title.replace(' Shift', '')}`.trim(),
  );

const night = [
  '03/15 24h Total',
  '03/15 Night',
  '03/15 Day',
  '03/15 Morning',
  '03/14 24h Total',
  '03/14 Night',
];

test.each([
  [
    'in the morning',
    march(15, 10),
    {},
    ['03/15 Morning', '03/14 24h Total', '03/14 Night', '03/14 Day', '03/14 Morning'],
  ],
  ['before midnight', march(15, 23, 30), { bShowShift: 'true' }, night],
  ['after midnight', march(16, 3), {}, night],
  ['without the current total', march(15, 23, 30), { bShowDay: false }, night.slice(1)],
  [
    'with totals alone',
    march(15, 10),
    { bShowShift: 0, iHoursBack: 48 },
    ['03/15 24h Total', '03/14 24h Total', '03/13 24h Total'],
  ],
  ['without a look back', march(15, 14), { iHoursBack: 0 }, ['03/15 Morning']],
  ['with 4 hours of it', march(15, 14), { iHoursBack: '4 hours' }, ['03/15 Morning']],
  [
    'in a cycle from 10 to 10',
    march(16, 2, 30),
    { iShiftStart: 10, iHoursBack: 0 },
    ['03/15 24h Total', '03/16 Night', '03/15 Day', '03/15 Morning'],
  ],
  [
    'in a cycle from 20 to 20',
    march(15, 10),
    { iShiftStart: 20, iShiftHours: 12, iHoursBack: 0 },
    ['03/14 24h Total', '03/15 Day', '03/14 Night'],
  ],
  [
    'with 12-hour shifts from 8',
    march(15, 10),
    { iShiftStart: 8, iShiftHours: 12, iHoursBack: 0 },
    ['03/15 Day'],
  ],
  [
    'with 12-hour shifts',
    march(15, 10),
    { iShiftHours: 12 },
    ['03/15 Day', '03/14 24h Total', '03/14 Night', '03/14 Day'],
  ],
  [
    'with settings that make no sense',
    march(15, 23, 30),
    { iShiftHours: 0, iShiftStart: 'noon', iHoursBack: null },
    night,
  ],
  ['with shifts of a negative length', march(15, 23, 30), { iShiftHours: -8, iShiftStart: 31 }, night],
])('the columns of the fluid balance %s', (_when, now, settings, expected) => {
  expect(columns(now, settings)).toEqual(expected);
});

test.each([
  ['begins', new Date(2024, 2, 10, 10), '03/09'],
  ['ends', new Date(2024, 10, 3, 10), '11/02'],
])(
  'when summer time %s, the day before is shown, and each hour belongs to one shift',
  (_what, now, yesterday) => {
    expect(now.getTimezoneOffset(), 'the clock has just changed').not.toBe(
      startOfDay(now, -1).getTimezoneOffset(),
    );
    const shown = shiftColumns(now, readFluidLayout({}));
    expect(shown.map(({ shift_date }) => shift_date).slice(1)).toEqual(Array(4).fill(yesterday));
    const shifts = shown.filter(({ is_cell_total }) => !is_cell_total);
    for (const [index, { start }] of shifts.slice(0, -1).entries()) {
      expect(shifts[index + 1]?.end.getTime()).toBe(start.getTime() - 1000);
    }
  },
);

test('a day has 24 hours, also when its last shift is shorter for that', () => {
  const [total, last, second] = shiftColumns(march(16, 4), readFluidLayout({ iShiftHours: 10 }));
  expect([total, last, second].map(column => column && wholeHours(column))).toEqual([24, 4, 10]);
  expect(last?.end).toEqual(total?.end);
});

const entry = (type: string, category: string, time: string, volume: unknown, event = '') => ({
  type,
  category,
  event,
  date: `03/${time}:00`,
  volume,
});

function balance(entries: object[], config: Partial<FluidConfig> = {}, categories = ['Oral', 'IV', 'Urine']) {
  const fluids = {
    entries: readEntries(entries),
    categories: readCategories(
      categories.map(category => ({ type: category === 'Urine' ? ' OUTPUT ' : 'intake', category })),
    ),
  };
  const settings = { ...readFluidConfig({}, readFluidLayout({})), ...config };
  const { rows } = fluidBalance(fluids, settings, march(15, 10));
  return Object.fromEntries(rows.map(({ name, values }) => [name, values]));
}

test('a volume counts in its shift and in the total of its cycle, to the second', () => {
  const rows = balance([
    entry('Intake', 'Oral', '14/2024 07:00', 100),
    entry('Intake ', ' Oral ', '14/2024 14:59', '50'),
    entry('Intake', 'IV', '14/2024 15:00', 1.005),
    entry('Output', 'Urine', '15/2024 07:00', 300.96),
    entry('Output', 'Urine', '13/2024 23:00', 999),
    entry('Intake', 'Not listed', '15/2024 08:00', 999),
    entry('Intake', 'Oral', 'yesterday', 999),
    entry('Intake', 'Oral', '15/2024 08:00', 'a cup'),
  ]);
  expect(rows).toEqual({
    'Intake (ml)': [0, 151, 0, 1, 150],
    Oral: [0, 150, 0, 0, 150],
    IV: [0, 1, 0, 1, 0],
    'Output (ml)': [300, 0, 0, 0, 0],
    Urine: [300, 0, 0, 0, 0],
    'Net (ml)': [-300, 151, 0, 1, 150],
  });
});

test('the urine rate counts whole shifts and adds to no total; without a weight there is none', () => {
  const entries = [
    entry('Output', 'Urine', '15/2024 08:00', 350, 'Catheter'),
    entry('Output', 'Urine', '14/2024 08:00', 400, 'Urine'),
    entry('Output', 'Urine', '14/2024 16:00', 800, 'Void'),
  ];
  const config = { urine_cat: 'Urine', disp_rate: true, weight: 50 };
  const rows = balance(entries, { ...config, user_config: readFluidLayout({ bShowEvent: 1 }) });
  expect(rows['Urine Rate (ml/kg/h)']).toEqual([0.9, 1, 0, 2, 1]);
  expect(rows['Output (ml)']).toEqual([350, 1200, 0, 800, 400]);
  expect(Object.keys(rows).slice(4)).toEqual([
    'Urine',
    'Urine Rate (ml/kg/h)',
    'Catheter',
    'Void',
    'Net (ml)',
  ]);
  expect(balance(entries, { ...config, weight: 0 })['Urine Rate (ml/kg/h)']).toEqual([
    null,
    null,
    null,
    null,
    null,
  ]);
});

test('a patient without fluids has a balance of nothing', () => {
  expect(balance([], {}, [])).toEqual({ 'Intake (ml)': [], 'Output (ml)': [], 'Net (ml)': [0, 0, 0, 0, 0] });
});

test('volumes are rounded as they are written, and shown with a decimal only below 100', () => {
  expect([roundTo(1.005, 2), roundTo(-12.25, 1), roundTo(1e-7, 2)]).toEqual([1.01, -12.2, 0]);
  const shown = (volume: number) => balance([entry('Intake', 'Oral', '15/2024 08:00', volume)]).Oral?.[0];
  expect([12.25, -12.25, 99.95, 150.96, -150.96].map(shown)).toEqual([12.3, -12.2, 99, 150, -150]);
  const drips = Array.from({ length: 10 }, () => entry('Intake', 'IV', '15/2024 08:00', 30.7));
  expect(balance(drips)['Intake (ml)']?.[0], 'the phone adds up 306.99999999999994').toBe(307);
});
