import { expect, test } from 'vitest';
import type { DAXELMobile } from '../app/DAXELMobile';
import { DaxelMobileUtilities } from '../app/DaxelMobileUtilities';
import { smartText } from './smartData';

const now = new Date(2024, 0, 22, 10);
const counted = {
  days: 4,
  keep_days: 0,
  days_target_default: 22,
  reason_to_keep: 'Obstruction',
  reason_to_keep_dt_tm: '01/21/2024 08:00:00',
};
const order = { status: 'Ordered', order_desc: 'Wrist', end_dt_tm: '01/21/2024 09:05:00' };
const results = [
  {
    event_end_dt_tm: '/Date(2023-12-31T08:57:00.000-07:00)/',
    result_val: '3.9',
    result_units_display: 'mmol/L',
  },
  { event_end_dt_tm: '/Date(2024-01-02T08:57:00.000-07:00)/', result_val: '4.4', result_units_display: '' },
];

test.for<[string, string, unknown, string, string?]>([
  ['QM', 'uc', { list: [counted] }, 'Day 4 of 22 Obstruction: 1/21'],
  [
    'QM',
    'UC',
    { list: [{ ...counted, keep_days: 10, reason_to_keep_dt_tm: '' }] },
    'Day 4 of 10 Obstruction',
  ],
  ['QM', 'UC', {}, ''],
  ['QM', 'CL', { list: [counted] }, 'Day 4 Obstruction: 1/21'],
  ['QM', 'CL', { list: [{ ...counted, reason_to_keep: '' }] }, ''],
  ['QM', 'VTE', { medication_name: '', mechanical_name: 'Stockings' }, 'Stockings'],
  ['QM', 'SEPSIS', { ews: 2 }, 'EWS: 2'],
  ['QM', 'SEPSIS', { ews: '4' }, 'EWS: 4', 'yellow'],
  ['QM', 'SEPSIS', { ews: 5 }, 'EWS: 5', 'red'],
  ['QM', 'SEPSIS', { ews: 0 }, ''],
  ['QM', 'RESTRAINT', { active_cnt: 1, list: [order] }, 'Wrist 01/21'],
  [
    'QM',
    'RESTRAINT',
    { active_cnt: 1, dc_cnt: 1, list: [{ ...order, status: 'Discontinued', order_desc: 'Vest' }, order] },
    'Wrist 01/21',
  ],
  ['QM', 'RESTRAINT', { active_cnt: '3' }, 'Multiple active orders'],
  [
    'QM',
    'RESTRAINT',
    { active_cnt: 0, dc_cnt: 2, list: [{ ...order, end_dt_tm: '01/19/2024 09:00:00' }, order] },
    'DC: Wrist 01/21 09:05',
  ],
  ['QM', 'RESTRAINT', {}, ''],
  ['MED', '', { list: [{ name: 'Heparin' }, { name: 'Warfarin' }] }, 'Heparin, Warfarin'],
  [
    'MED',
    '',
    { list: [{ name: 'Heparin', discontinued_ind: 1 }, { name: 'Warfarin' }] },
    "Warfarin, DC'ED: Heparin",
  ],
  ['ORDER', 'CATALOG', {}, ''],
  ['RESULT', '', { results }, '4.4'],
  ['RESULT', '', { results: results.slice(0, 1) }, '3.9 mmol/L'],
  ['OTHER', '', { list: [{ name: 'Heparin' }] }, ''],
])('%s %s of %o reads "%s"', ([option_class, option_type, reply, text, mark]) => {
  const smart = smartText({ option_class, option_type }, reply, date => date, now);
  expect([smart.text, smart.mark]).toEqual([text, mark]);
});

test.for<[string, unknown, string]>([
  ['CL', { list: [{ ...counted, reason_to_keep_dt_tm: '01/04/2024 08:00:00' }] }, 'Day 4 Obstruction: 4/1'],
  ['RESTRAINT', { active_cnt: 1, list: [order] }, 'Wrist 21/01'],
  ['RESTRAINT', { active_cnt: 0, dc_cnt: 1, list: [order] }, 'DC: Wrist 21/01 09:05'],
])('where the day stands first, %s of %o reads "%s"', ([option_type, reply, text]) => {
  const utilities = new DaxelMobileUtilities({ config: { const_date_format_us_ind: 0 } } as DAXELMobile);
  const localDates = (date: string) => utilities._parseAndFormatDateContent(date);
  expect(smartText({ option_class: 'QM', option_type }, reply, localDates, now).text).toBe(text);
});
