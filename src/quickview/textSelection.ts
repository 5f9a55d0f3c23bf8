import { textOf } from '../app/requests/reading';
import { leadingNumber } from '../app/text/numbers';
import { readDate, startOfDay } from '../records/dates';
import { withoutNoise } from '../results/fluidBalance';
import { type Attributes, integerOf } from './attributes';
import { amountOf, haveOtherUnits, isCompound, measuredNumber } from './decimals';
import { type ChartedResult, type ClinicalElement, hoursBack } from './elements';

/** What a report shows of one element. */
interface ChosenText {
  /** Markup. */
  text: string;
  /** When the result was charted, where it is one. */
  date?: Date;
  /** The kinds of the result, where its value is shown. */
  event_codes?: number[];
}

type Choice = Partial<ChartedResult>;

function earliestOf(limit: string, now: Date): Date | undefined {
  if (limit === 'today') return startOfDay(now);
  return limit === 'yesterday' ? startOfDay(now, -1) : hoursBack(limit, now);
}

/** The element with those of its results that the site wants, and without a value of its own that it doesn't. */
function filtered(element: ClinicalElement, attributes: Attributes, now: Date): ClinicalElement {
  const earliest = earliestOf(textOf(attributes.time_limit ?? '0'), now);
  const isNumericOnly = leadingNumber(textOf(attributes.numeric)) === 1;
  const isMeasured = (value = '') => measuredNumber(value) !== undefined;
  const list = element.list.filter(({ date, value }) => {
    const charted = readDate(date);
    return !(earliest && charted && charted < earliest) && (!isNumericOnly || isMeasured(value));
  });
  const hasWords = isNumericOnly && element.list.some(({ value }) => !isMeasured(value));
  const count = integerOf(attributes, 'count_limit', 0);
  return {
    ...element,
    value: hasWords && !isMeasured(element.value) ? undefined : element.value,
    list: count > 0 ? list.slice(0, count) : list,
  };
}

/** The one with the highest number; of equal ones the newer, and the newest where there is no number. */
function highest(list: readonly ChartedResult[], numberOf: (value: string) => number | undefined) {
  let found: { result: ChartedResult; number: number } | undefined;
  for (const result of list) {
    const number = numberOf(result.value ?? '');
    if (number !== undefined && (!found || number > found.number)) found = { result, number };
  }
  return found?.result ?? list[0];
}

const isAbove = ({ value = '' }: ChartedResult) => /^\s*[>≥]/.test(value);

/** What lies below a number may be anything. */
const highestIn = (value: string) => (/^\s*[<≤]/.test(value) ? undefined : measuredNumber(value));

/** No sum holds it, though it tells of an amount. */
const isUncounted = (value: string) =>
  isCompound(value) || (/\d/.test(value) && measuredNumber(value) === undefined);

function choose({ value, list }: ClinicalElement, relation: string, now: Date): Choice | undefined {
  const [newest, second] = list;
  if (!newest) return { value };
  const lowered = (text: string) => {
    const number = measuredNumber(text);
    return number === undefined ? undefined : -number;
  };
  switch (relation) {
    case 'last':
    case 'default':
      return { ...newest, value };
    case 'prior':
      return second;
    case 'max':
      return highest([...list.filter(isAbove), ...list], highestIn); // ">600" is higher than 600
    case 'min':
      return highest(list, lowered);
    case 'today':
      return (readDate(newest.date) ?? now) < now ? newest : undefined;
    case 'yesterday':
      return list.find(({ date }) => {
        const charted = readDate(date);
        return charted && charted >= startOfDay(now, -1) && charted < startOfDay(now);
      });
    case 'count':
      return { value: String(list.length) };
    case 'sum': {
      const values = list.map(({ value = '' }) => value);
      const amounts = list.map(amountOf);
      const isMixed = haveOtherUnits(amounts);
      if (isMixed || values.some(isUncounted))
        return { value: (isMixed ? amounts : values).filter(Boolean).reverse().join(' + ') };
      const numbers = values.map(value => measuredNumber(value) ?? 0);
      return { value: String(withoutNoise(numbers.reduce((sum, number) => sum + number, 0))) };
    }
    default:
      return newest;
  }
}

const members = ['short_date', 'short_date_time', 'date', 'label', 'units'] as const;
const ofOneResult = ['last', 'prior', 'max', 'min'];

/** Stands between results where all are shown. */
export const arrow = ' &#8594; ';

/** The lines from `startline` on, at most `maxline`; `cutoff` stands for those that follow. */
function linesOf(text: string, attributes: Attributes): string {
  const first = integerOf(attributes, 'startline', 1, 1) - 1;
  const count = integerOf(attributes, 'maxline', 0);
  if (first === 0 && count === 0) return text;
  const lines = text.split('<br>').slice(first);
  if (count === 0 || lines.length <= count) return lines.join('<br>');
  const cutOff = textOf(attributes.cutoff);
  return [...lines.slice(0, count), ...(cutOff ? [cutOff] : [])].join('<br>');
}

/** Chooses one result, a sum of them or all, by the placeholder's `relation`, and of it what `data_value` names. */
export function chooseText(
  element: ClinicalElement | undefined,
  attributes: Attributes,
  now: Date,
): ChosenText {
  if (!element) return { text: '' };
  const relation = textOf(attributes.relation) || 'last';
  const wanted = filtered(element, attributes, now);
  if (relation === 'all') {
    const values = wanted.list.flatMap(({ value }) => value || []);
    return { text: linesOf(values.reverse().join(arrow), attributes) };
  }
  const choice = choose(wanted, relation, now);
  const member = members.find(name => name === attributes.data_value);
  const text = (member ? choice?.[member] : choice?.value) ?? '';
  return {
    text: linesOf(attributes.format === 'flat' ? text.replaceAll('<br>', '; ') : text, attributes),
    date: readDate(choice?.date ?? '') ?? undefined,
    event_codes: choice && !member && ofOneResult.includes(relation) ? element.event_codes : undefined,
  };
}
