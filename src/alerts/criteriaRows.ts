import type { Criteria } from './criteria';
import type { ResultQualifier, SubscriptionOptions } from './subscriptionResources';

const thresholdRows = [
  { type: 'GREATER_THAN', label: '>', name: 'Greater than' },
  { type: 'LESS_THAN', label: '<', name: 'Less than' },
];

/** The criteria that an event offers, as rows. */
export function criteriaRows({ result_qual }: SubscriptionOptions, criteria: Criteria) {
  const flags = result_qual
    .filter(({ type }) => ['CRITICAL', 'ABNORMAL', 'HIGH', 'LOW'].includes(type))
    .map(offer => ({
      type: offer.type,
      name: offer.type.charAt(0) + offer.type.slice(1).toLowerCase(),
      reference: referenceOf(offer),
      checked: criteria.flags.includes(offer.type),
    }));
  const thresholds = rowsFor(thresholdRows, result_qual, criteria);
  return {
    flags: flags.length > 0 && { rows: flags },
    thresholds: thresholds.length > 0 && { title: 'Greater/Lesser Than Results:', rows: thresholds },
    offers_all: result_qual.some(({ type }) => type === 'ALL'),
    all_label: 'results',
  };
}

/** The same for what is given to the patient. */
export function medicationRows({ result_qual }: SubscriptionOptions, criteria: Criteria) {
  const rows = rowsFor(
    [
      { type: 'GREATER_THAN', label: 'Dose Given >', name: 'Dose Given' },
      { type: 'DOSE_EXCEEDS', label: '24-hour Dose Exceeds', name: '24-hour Dose Exceeds' },
      { type: 'DOSE_INCREASE', label: '24-hour Dose Increasing by', name: '24-hour Dose Increasing by' },
    ],
    result_qual,
    criteria,
  );
  return {
    flags: false,
    thresholds: rows.length > 0 && { title: 'Doses:', rows },
    offers_all: true,
    all_label: 'administration results',
  };
}

function rowsFor(
  rows: { type: string; label: string; name: string }[],
  offered: readonly ResultQualifier[],
  { thresholds }: Criteria,
) {
  return rows.flatMap(row => {
    const offer = offered.find(({ type }) => type === row.type);
    const threshold = thresholds[row.type];
    if (!offer || !threshold) return [];
    const { isWanted: checked, value } = threshold;
    const units = row.type === 'DOSE_INCREASE' ? '%' : offer.reference_units;
    return [{ ...row, units, checked, value: value ?? '', lacks_number: checked && value === null }];
  });
}

/** The range that a flag means. A number of 0 is none. */
function referenceOf(offer: ResultQualifier): string {
  const { type, reference_units: units, reference_value_freetext: text } = offer;
  if (type === 'ABNORMAL') return text && `(${text})`;
  const low = offer.reference_value_low ? `${offer.reference_value_low} ${units}` : '';
  const high = offer.reference_value_high ? `${offer.reference_value_high} ${units}` : '';
  switch (offer.reference_value_ind) {
    case 1:
      return low;
    case 2:
      return high;
    case 3:
      return [low, high].filter(Boolean).join(', ');
    default:
      return text;
  }
}
