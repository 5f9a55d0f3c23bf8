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

const thousands = /^\s*\d{1,3}(?:[ \u00a0\u202f]\d{3})+(?!\d)/;

/** Of a result such as "<5", "~2.5 mg" or "1 250 mL", without its sign. */
export function measuredNumber(text: string): number | undefined {
  const plain = text.replace(/[><≥≤~+=]/g, '');
  return leadingNumber(plain.replace(thousands, number => number.replace(/\s/g, '')));
}

/** Figures that belong to a unit, as in "7.2 x10^3/uL" and "60 mL/min/1.73 m2". */
const unitFigures = /x?\s*10\s?(?:[*^]\s?-?\d+|\(\d+\)|E\d+|[²³⁴-⁹]+)|\b1[.,]73(?!\d)/gi;

/** What is said of a number that does not count: "4 units (refused)", "6.8 hemolyzed". */
const takenBack =
  /^\D*\d.*(?:\b(?:not|hold|(?:with)?held|error)\b|refus|declin|skip|missed|omitted|cancel|ha?emoly[sz]ed)/is;

/** Whether its first number does not say all: a blood pressure, a span, "1 1/2 tab", "2½", "3+", "2 x 250 mg" or "1 250 mL". */
export function isCompound(value: string): boolean {
  if (takenBack.test(value)) return true;
  const [, rest = ''] = /^\s*[><≥≤~=+-]*\s*[\d.,]+(.*)/s.exec(value) ?? [];
  return /^\+|[¼-¾⅐-⅞]|(?:^|[^a-z\d.,])[.,]?\d/i.test(rest.replace(unitFigures, ''));
}

/** A result's value with the unit that stands beside it, where it names none itself. */
export function amountOf({ value = '', units }: { value?: string; units: string }): string {
  return units && /\d\s*$/.test(value) ? `${value} ${units}` : value;
}

/** "1 g" and "500 mg" have no sum in figures alone; "1 unit", "4 units (late)" and "held" have. */
export function haveOtherUnits(values: readonly string[]): boolean {
  const units = values.map(value =>
    /\d\s*([a-zµμ%][^\s(,;<]*)/i
      .exec(value)?.[1]
      ?.toLowerCase()
      .replace(/(?<=..)s$/, ''),
  );
  return new Set(units.filter(Boolean)).size > 1;
}

/** As flowsheets and fluids show a number: the smaller, the more decimals. */
export function shortNumber(number: number): number {
  return round(number, number >= 100 ? 0 : number >= 10 ? 1 : number >= 0.01 ? 2 : 3);
}
