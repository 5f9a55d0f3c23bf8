import { parseJson, textOf } from '../app/requests/reading';
import { leadingNumber } from '../app/text/numbers';
import { readDate } from '../records/dates';
import { type Attributes, integerOf } from './attributes';
import { amountOf, haveOtherUnits, isCompound, shortNumber } from './decimals';
import type { ChartedResult, ClinicalElement } from './elements';

/** What stands in a cell when several values were charted in its hour. The first that applies counts. */
interface Choice {
  multiple_show_last?: boolean;
  multiple_sum_value?: boolean;
  /** Up to a limit; a marker stands for more. */
  multiple_show_all?: boolean;
  multiple_show_all_limit?: number;
  /** Markup. */
  multiple_show_all_break?: string;
  multiple_text?: string;
}

export interface FlowsheetOptions extends Required<Choice> {
  /** Element names, one row each. */
  field_list: string[];
  /** Of these, one row for each label. */
  splitByLabelFieldList: string[];
  fieldOptions: ReadonlyMap<string, Choice>;
  column_cnt: number;
  isGlucose: boolean;
}

interface FlowsheetRow {
  label: string;
  /** The values of each hour, to be joined by `separator`. */
  cells: string[][];
  /** Markup. */
  separator: string;
}

interface Flowsheet {
  /** "MM/DD HH:00", the newest first. */
  hours: string[];
  rows: FlowsheetRow[];
}

const sums: Choice = { multiple_show_last: false, multiple_sum_value: true };

const glucose: Partial<FlowsheetOptions> = {
  isGlucose: true,
  column_cnt: 6,
  multiple_show_last: true,
  field_list: [
    'GLUCOSE_Glucose',
    'GLUCOSE_Insulin',
    'GLUCOSE_Meals',
    'GLUCOSE_Carbs',
    'GLUCOSE_Glucocorticoids',
  ],
  splitByLabelFieldList: ['GLUCOSE_Insulin', 'GLUCOSE_Glucocorticoids'],
  fieldOptions: new Map([
    [
      'GLUCOSE_Glucose',
      {
        multiple_show_last: false,
        multiple_show_all: true,
        multiple_show_all_limit: 3,
        multiple_show_all_break: ', ',
      },
    ],
    ['GLUCOSE_Insulin', sums],
    ['GLUCOSE_Glucocorticoids', sums],
  ]),
};

/** None, and a word to the console, when it can't be read. */
function readFields(text: string): string[] {
  if (!text) return [];
  const fields = parseJson(text.replaceAll("'", '"'));
  if (Array.isArray(fields) && fields.length > 0) return fields.map(textOf);
  console.error(`A flowsheet of the quick view has no rows: its field_list is not a JSON list: ${text}`);
  return [];
}

/** In any case, unlike elsewhere. */
function flagOf(attributes: Attributes, name: string, usual: boolean): boolean {
  const text = attributes[name];
  return text === undefined ? usual : textOf(text).trim().toLowerCase() === 'true';
}

export function readFlowsheetOptions(attributes: Attributes): FlowsheetOptions {
  const isGlucose = attributes.specialty_flowsheet === 'GLUCOSEFLOWSHEET';
  return {
    field_list: isGlucose ? [] : readFields(textOf(attributes.field_list)),
    splitByLabelFieldList: [],
    fieldOptions: new Map(),
    column_cnt: integerOf(attributes, 'column_cnt', 3, 1),
    isGlucose,
    multiple_text: textOf(attributes.multiple_text ?? '*MLT'),
    multiple_show_last: flagOf(attributes, 'multiple_show_last', true),
    multiple_sum_value: flagOf(attributes, 'multiple_sum_value', false),
    multiple_show_all: flagOf(attributes, 'multiple_show_all', false),
    multiple_show_all_limit: integerOf(attributes, 'multiple_show_all_limit', 3),
    multiple_show_all_break: textOf(attributes.multiple_show_all_break ?? '<br>'),
    ...(isGlucose && glucose),
  };
}

function numberIn(value: string): number | undefined {
  return isCompound(value) ? undefined : leadingNumber(value);
}

/** No sum holds it, though it tells of an amount. */
const isUncounted = (value: string) => /\d/.test(value) && numberIn(value) === undefined;

/** A number without its unit, and in few decimals; anything else as it was charted. */
export function shownValue(value: string): string {
  const number = numberIn(value);
  return number === undefined ? value : String(shortNumber(number));
}

/** Of the values of one hour, the newest first. */
function cellOf(results: Row['results'], own: Choice, common: Required<Choice>): string[] {
  const values = results.map(({ value }) => value);
  if (values.length < 2) return values.map(shownValue);
  const numbers = values.map(numberIn).filter(number => number !== undefined);
  for (const rule of [own, common]) {
    if (rule.multiple_show_last) return values.slice(0, 1).map(shownValue);
    if (rule.multiple_sum_value && numbers.length > 0)
      return [
        values.some(isUncounted) || haveOtherUnits(results.map(amountOf))
          ? rule.multiple_text || common.multiple_text
          : String(shortNumber(numbers.reduce((sum, number) => sum + number))),
      ];
    if (!rule.multiple_show_all) continue;
    if (values.length > (rule.multiple_show_all_limit ?? Number.POSITIVE_INFINITY))
      return [rule.multiple_text || common.multiple_text];
    return values.map(shownValue);
  }
  return [common.multiple_text];
}

const prefixes = /CBC_|CHEM_|CHEM7_|CHEM10_|GLUCOSE_|ANTICOAG_|VTE_/g;

interface Row {
  field: string;
  label: string;
  results: { hour: string; time: number; value: string; units: string }[];
}

const byLabel = (list: readonly ChartedResult[]) =>
  [...new Set(list.map(({ label }) => label))].sort((a, b) => a.localeCompare(b));

function rowsOf(elements: ReadonlyMap<string, ClinicalElement>, options: FlowsheetOptions): Row[] {
  const row = (field: string, name: string, list: readonly ChartedResult[]): Row => ({
    field,
    label: (options.isGlucose ? name.replace(/^insulin /i, '') : name).replace(prefixes, ''),
    results: list
      .flatMap(({ date, value, units }) => {
        const time = readDate(date)?.getTime();
        return time && value ? [{ time, hour: date.slice(0, 'MM/DD/YYYY HH'.length), value, units }] : [];
      })
      .sort((a, b) => b.time - a.time),
  });
  return options.field_list.flatMap(field => {
    const list = elements.get(field)?.list ?? [];
    if (!options.splitByLabelFieldList.includes(field)) return [row(field, field, list)];
    return byLabel(list).map(label =>
      row(
        field,
        label,
        list.filter(result => result.label === label),
      ),
    );
  });
}

/** A row for each element that has results in the newest hours, a column for each of these hours. */
export function flowsheet(
  elements: ReadonlyMap<string, ClinicalElement>,
  options: FlowsheetOptions,
): Flowsheet {
  const rows = rowsOf(elements, options);
  const newest = rows.flatMap(({ results }) => results).sort((a, b) => b.time - a.time);
  const hours = [...new Set(newest.map(({ hour }) => hour))].slice(0, options.column_cnt);
  return {
    hours: hours.map(hour => `${hour.slice(0, 5)} ${hour.slice(-2)}:00`),
    rows: rows
      .map(({ field, label, results }) => {
        const own = options.fieldOptions.get(field) ?? {};
        return {
          label,
          separator: own.multiple_show_all_break || options.multiple_show_all_break,
          cells: hours.map(hour => {
            const charted = results.filter(result => result.hour === hour);
            return cellOf(charted, own, options);
          }),
        };
      })
      .filter(({ cells }) => cells.some(cell => cell.length > 0)),
  };
}
