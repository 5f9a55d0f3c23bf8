import { leadingNumber } from '../app/text/numbers';
import { roundTo, withoutNoise } from '../results/fluidBalance';

/** Half away from zero. */
export function round(number: number, decimals: number): number {
  const size = roundTo(withoutNoise(Math.abs(number)), decimals);
  return number < 0 && size > 0 ? -size : size;
}

export function leadingInteger(text: string): number | undefined {
  const number = leadingNumber(text);
  return number === undefined ? undefined : Math.trunc(number);
}

/** Of a result such as "<5" or "~2.5 mg", without its sign. */
export function measuredNumber(text: string): number | undefined {
  return leadingNumber(text.replace(/[><~+=]/g, ''));
}

/** As flowsheets and fluids show a number: the smaller, the more decimals. */
export function shortNumber(number: number): number {
  return round(number, number >= 100 ? 0 : number >= 10 ? 1 : number >= 0.01 ? 2 : 3);
}
