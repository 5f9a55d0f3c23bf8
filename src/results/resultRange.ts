import { readNumber } from '../app/text/numbers';
import { type ClinicalEventResult, isNumeric } from './clinicalEvents';

const marked = /^(?:>{1,2}|<{1,2}|~{1,2})?\s*(-?[\d.,]+)\s*(?:\+{1,2}|-{1,2})?$/;

/** The number in a charted value: 120 in ">>120", 1250 in "1,250", -3 in "-3". Nothing in words. */
export function numberIgnoringFormat(value: string): number | undefined {
  const number = marked.exec(value.trim())?.[1];
  return number ? readNumber(number) : undefined;
}

function extreme(
  results: readonly ClinicalEventResult[],
  isBeyond: (number: number, most: number) => boolean,
): ClinicalEventResult | undefined {
  let found = results[0];
  let most: number | undefined;
  for (const result of results) {
    const number = numberIgnoringFormat(result.result_val);
    if (number === undefined || (most !== undefined && !isBeyond(number, most))) continue;
    most = number;
    found = result;
  }
  return found;
}

/** The results with the smallest and the largest value, the newer of equal ones; none unless both are plain numbers. */
export function rangeOf(
  results: readonly ClinicalEventResult[],
): [ClinicalEventResult, ClinicalEventResult] | undefined {
  const smallest = extreme(results, (number, least) => number < least);
  const largest = extreme(results, (number, most) => number > most);
  if (!smallest || !largest) return undefined;
  return isNumeric(smallest.result_val) && isNumeric(largest.result_val) ? [smallest, largest] : undefined;
}
