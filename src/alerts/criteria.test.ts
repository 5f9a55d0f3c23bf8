import { expect, test } from 'vitest';
import { filtersOf, lacksAmount, readCriteria } from './criteria';
import type { SentFilter } from './subscriptionResources';

const offered = ['CRITICAL', 'ABNORMAL', 'HIGH', 'LOW', 'LESS_THAN', 'GREATER_THAN', 'ALL'].map(type => ({
  type,
  default_value: type === 'GREATER_THAN' ? 5.5 : null,
}));
const value = (type: string, number: number) => ({ class: 'RESULT_VAL', type, value: number });
const trend = (type: string, number: number) => ({ class: 'RESULT_TREND', type, value: number });

test.for<[string, SentFilter[]]>([
  ['everything', [value('ALL', 1)]],
  [
    'flags and thresholds',
    [value('CRITICAL', 1), value('LOW', 1), value('GREATER_THAN', 6), value('LESS_THAN', 3)],
  ],
  ['a fall in percent', [trend('TREND_VALUE', 10), trend('TREND_PERCENT', 1)]],
  [
    'a change of abnormal values since the admission',
    [
      trend('TREND_ABNORMAL_ONLY', 1),
      trend('TREND_SINCE_ADM', 1),
      trend('TREND_VALUE', 2.5),
      trend('TREND_NUMERIC', 2),
    ],
  ],
  [
    'a rise within some hours',
    [
      value('HIGH', 1),
      trend('TREND_ABNORMAL_ONLY', 1),
      trend('TREND_HOURS_BACK', 36),
      trend('TREND_VALUE', 2),
      trend('TREND_PERCENT', 0),
    ],
  ],
])('criteria are shown and sent as they were stored: %s', ([, filters]) => {
  expect(filtersOf(readCriteria(filters, offered), offered)).toEqual(filters);
});

test('no rule comes out of a threshold or a change that nobody gave a number', () => {
  const criteria = readCriteria([], offered);
  expect(filtersOf(criteria, offered)).toEqual([]);
  expect(criteria.thresholds.GREATER_THAN).toEqual({ isWanted: false, value: 5.5 });
  expect(
    filtersOf({ ...criteria, thresholds: { LESS_THAN: { isWanted: true, value: null } } }, offered),
  ).toBeUndefined();
  expect(lacksAmount({ ...criteria, decreases: true })).toBe(true);
  expect(lacksAmount({ ...criteria, decreases: true, amount: 5 })).toBe(false);
});
