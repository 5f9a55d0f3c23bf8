import { readNumber } from '../app/text/numbers';
import { type ClinicalEventResult, isNumeric } from './clinicalEvents';

const marked = /^(?:>{1,2}|<{1,2}|~{1,2}|[><]=|[≥≤])?\s*(-?[\d.,]+)\s*(?:\+{1,2}|-{1,2})?$/;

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

/** Behind a sign: 600 stands for no more than itself, ">600" for anything. */
const isOpen = ({ result_val }: ClinicalEventResult) => /^\s*[><≥≤]/.test(result_val);

/** It may be the smallest or the largest, though it can't be told from others: "1 250" or "2 x 250". */
const isUnread = ({ result_val }: ClinicalEventResult) =>
  /\d/.test(result_val) && numberIgnoringFormat(result_val) === undefined;

/** 98.6 °F is no more than 37 °C, and a row names one unit for both. */
function haveOtherUnits(results: readonly ClinicalEventResult[]): boolean {
  const units = results.map(it => it.result_units_display.replaceAll(/\s/g, '').toLowerCase()); // "mm Hg" is "mmHg"
  return new Set(units.filter(Boolean)).size > 1;
}

/** The results with the smallest and the largest value, the newer of equal ones; none unless both are plain numbers. */
export function rangeOf(
  results: readonly ClinicalEventResult[],
): [ClinicalEventResult, ClinicalEventResult] | undefined {
  if (results.some(isUnread) || haveOtherUnits(results)) return undefined;
  const candidates = [...results.filter(isOpen), ...results];
  const smallest = extreme(candidates, (number, least) => number < least);
  const largest = extreme(candidates, (number, most) => number > most);
  if (!smallest || !largest) return undefined;
  return isNumeric(smallest.result_val) && isNumeric(largest.result_val) ? [smallest, largest] : undefined;
}
