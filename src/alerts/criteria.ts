import type { SentFilter } from './subscriptionResources';

/** What a clinician wants to be told of, as the controls of the criteria page show it. */
export interface Criteria {
  /** Everything: excludes all others. */
  all: boolean;
  /** The wanted kinds that need no number, such as "CRITICAL". */
  flags: string[];
  /** Kinds with a threshold, wanted or not; null while there is no number. */
  thresholds: Record<string, { isWanted: boolean; value: number | null }>;
  increases: boolean;
  decreases: boolean;
  /** How much a value has to change. */
  amount: number | null;
  unit: 'TREND_PERCENT' | 'TREND_NUMERIC';
  /** Only abnormal values, of the last hours or since the admission. */
  abnormal_only: boolean;
  since: 'hours' | 'admission' | null;
  hours: number;
}

const thresholdTypes = new Set(['GREATER_THAN', 'LESS_THAN', 'DOSE_EXCEEDS', 'DOSE_INCREASE']);
const flagTypes = new Set(['CRITICAL', 'ABNORMAL', 'HIGH', 'LOW']);
const both = 2;

/** `offered` are the criteria of the event, with the number that each starts from. */
export function readCriteria(
  filters: readonly SentFilter[],
  offered: readonly { type: string; default_value: number | null }[],
): Criteria {
  const numberIn = (type: string) => filters.find(filter => filter.type === type)?.value;
  const thresholds = offered
    .filter(({ type }) => thresholdTypes.has(type))
    .map(({ type, default_value }) => {
      const value = numberIn(type);
      return [type, { isWanted: value !== undefined, value: value ?? default_value }];
    });
  const unit = filters.some(({ type }) => type === 'TREND_NUMERIC') ? 'TREND_NUMERIC' : 'TREND_PERCENT';
  const direction = numberIn(unit);
  const hours = numberIn('TREND_HOURS_BACK');
  return {
    all: numberIn('ALL') !== undefined,
    flags: filters.map(({ type }) => type).filter(type => flagTypes.has(type)),
    thresholds: Object.fromEntries(thresholds),
    increases: direction !== undefined && direction !== 1,
    decreases: direction === 1 || direction === both,
    amount: numberIn('TREND_VALUE') ?? 0,
    unit,
    abnormal_only: numberIn('TREND_ABNORMAL_ONLY') === 1,
    since: hours !== undefined ? 'hours' : numberIn('TREND_SINCE_ADM') !== undefined ? 'admission' : null,
    hours: Math.trunc(hours ?? 0) || 24,
  };
}

/** In the order in which the event offers them. Nothing: a wanted threshold has no number. */
export function filtersOf(
  criteria: Criteria,
  offered: readonly { type: string }[],
  kind: 'RESULT_VAL' | 'MED_ADMIN' = 'RESULT_VAL',
): SentFilter[] | undefined {
  if (criteria.all) return [{ class: kind, type: 'ALL', value: 1 }];
  const { flags, thresholds } = criteria;
  const wanted = offered.filter(({ type }) => flags.includes(type));
  const filters = wanted.map(({ type }) => ({ class: kind as string, type, value: 1 }));
  for (const type of thresholdTypes) {
    const threshold = thresholds[type];
    if (!threshold?.isWanted) continue;
    if (threshold.value === null) return undefined;
    filters.push({ class: kind, type, value: threshold.value });
  }
  return [...filters, ...trendFilters(criteria)];
}

function trendFilters(criteria: Criteria): SentFilter[] {
  const { increases, decreases, amount, unit, abnormal_only, since, hours } = criteria;
  if (!increases && !decreases) return [];
  const trend = (type: string, value: number) => ({ class: 'RESULT_TREND', type, value });
  return [
    ...(abnormal_only && since
      ? [
          trend('TREND_ABNORMAL_ONLY', 1),
          since === 'hours' ? trend('TREND_HOURS_BACK', Math.trunc(hours)) : trend('TREND_SINCE_ADM', 1),
        ]
      : []),
    trend('TREND_VALUE', amount ?? 0),
    trend(unit, increases && decreases ? both : decreases ? 1 : 0),
  ];
}

/** A change without an amount would tell of every result, or of none. */
export function lacksAmount(criteria: Criteria): boolean {
  const { increases, decreases, abnormal_only, since, amount } = criteria;
  return (increases || decreases || abnormal_only || since !== null) && !amount;
}
