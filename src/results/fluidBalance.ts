import { isOn, listOf, numberOf, recordOf, recordReader, textOf, wordOf } from '../app/requests/reading';
import { readDate } from '../records/dates';
import { type IntakeOutputColumn, type ShiftSettings, shiftColumns, wholeHours } from './shifts';

type FluidType = 'Intake' | 'Output';

export interface IntakeOutputCategory {
  type: string;
  category: string;
}

/** A recorded volume. */
export interface IntakeOutputEntry extends IntakeOutputCategory {
  /** What was given or measured, within the category. */
  event: string;
  /** "MM/DD/YYYY HH:mm:ss" */
  date: string;
  /** Millilitres. */
  volume: number;
}

/** How a site lays out its fluid balance. */
interface FluidLayout extends ShiftSettings {
  /** Whether each category is followed by what was recorded in it. */
  bShowEvent: boolean;
}

export interface FluidConfig {
  /** The category that the urine rate follows. */
  urine_cat: string;
  disp_rate: boolean;
  /** Kilograms. */
  weight: number;
  /** The decimals to which a volume is rounded before it is added. */
  precision: number;
  user_config: FluidLayout;
}

interface IntakeOutputRow {
  name: string;
  type: FluidType | '';
  /** One for each column; null where there is none. */
  values: (number | null)[];
  is_total_row?: boolean;
  is_event_row?: boolean;
}

export const readCategories = listOf(recordReader<IntakeOutputCategory>({ type: wordOf, category: wordOf }));

export const readEntries = listOf(
  recordReader<IntakeOutputEntry>({
    type: wordOf,
    category: wordOf,
    event: wordOf,
    date: textOf,
    volume: numberOf,
  }),
);

/** A setting that makes no sense gives way to the usual one. */
export function readFluidLayout(settings: Record<string, unknown>): FluidLayout {
  const whole = (name: string, usual: number, least = Number.NEGATIVE_INFINITY, most = Number.MAX_VALUE) => {
    const number = Number.parseInt(textOf(settings[name]), 10);
    return number >= least && number <= most ? number : usual;
  };
  const on = (name: string, usual: boolean) =>
    name in settings ? isOn(settings[name]) || settings[name] === 'true' : usual;
  return {
    iShiftStart: whole('iShiftStart', 7, 0, 23),
    iShiftHours: whole('iShiftHours', 8, 1),
    iHoursBack: whole('iHoursBack', 24),
    bShowShift: on('bShowShift', true),
    bShowDay: on('bShowDay', true),
    bShowEvent: on('bShowEvent', false),
  };
}

/** Of a reply's options only those with a layout count. */
export function readFluidConfig(options: unknown, layout: FluidLayout): FluidConfig {
  const given = recordOf(options);
  return {
    urine_cat: wordOf(given.urine_cat),
    disp_rate: isOn(given.disp_rate),
    weight: numberOf(given.weight),
    precision: textOf(given.precision) === '' ? 2 : numberOf(given.precision),
    user_config: layout,
  };
}

/** Moves the decimal point in the written number, so that 1.005 keeps its last digit. */
function movePoint(number: number, places: number): number {
  const [digits, exponent = '0'] = String(number).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
}

export function roundTo(number: number, decimals: number): number {
  return movePoint(Math.round(movePoint(number, decimals)), -decimals);
}

/** What sums of fractions leave behind, as in 0.30000000000000004, counts for nothing. */
export function withoutNoise(number: number): number {
  return Number(number.toPrecision(12));
}

/** As a cell shows it: at most one decimal, and none from 100 on. */
function shownVolume(sum: number): number {
  const volume = withoutNoise(sum);
  return Math.abs(volume) > 99.9 ? Math.trunc(volume) : roundTo(volume, 1);
}

/** What the entries add up to in each column that holds their dates. */
function sumUp(
  entries: readonly IntakeOutputEntry[],
  columns: readonly IntakeOutputColumn[],
  precision: number,
) {
  const dated = entries.flatMap(({ date, volume }) => {
    const moment = readDate(date);
    return moment ? [{ moment, volume: roundTo(volume, precision) }] : [];
  });
  return columns.map(({ start, end }) =>
    dated.reduce((sum, { moment, volume }) => (moment >= start && moment <= end ? sum + volume : sum), 0),
  );
}

function urineRates(
  volumes: readonly number[],
  columns: readonly IntakeOutputColumn[],
  { weight, precision }: FluidConfig,
): (number | null)[] {
  return columns.map((column, index) => {
    if (weight <= 0) return null;
    const rate = (volumes[index] ?? 0) / (weight * wholeHours(column));
    return precision > 0 ? roundTo(rate, Math.min(precision + 1, 3)) : rate;
  });
}

const namesOf = (names: string[]) => [...new Set(names)];

/** The rows of one type, and their totals; a type without categories has none. */
function rowsOf(
  type: FluidType,
  columns: readonly IntakeOutputColumn[],
  { entries, categories }: Fluids,
  config: FluidConfig,
): { rows: IntakeOutputRow[]; totals: number[] } {
  const isOfType = (it: IntakeOutputCategory) => it.type.toLowerCase() === type.toLowerCase();
  const recorded = entries.filter(isOfType);
  const rows: IntakeOutputRow[] = [];
  let totals: number[] = [];
  for (const category of namesOf(categories.filter(isOfType).map(it => it.category))) {
    const own = recorded.filter(entry => entry.category === category);
    const values = sumUp(own, columns, config.precision);
    totals = values.map((value, index) => value + (totals[index] ?? 0));
    rows.push({ name: category, type, values });
    if (config.disp_rate && category === config.urine_cat) {
      rows.push({ name: 'Urine Rate (ml/kg/h)', type, values: urineRates(values, columns, config) });
    }
    if (!config.user_config.bShowEvent) continue;
    for (const event of namesOf(own.map(entry => entry.event))) {
      if (!event || event === category) continue;
      const ofEvent = own.filter(entry => entry.event === event);
      const volumes = sumUp(ofEvent, columns, config.precision);
      rows.push({ name: event, type, values: volumes, is_event_row: true });
    }
  }
  return { rows, totals };
}

export interface Fluids {
  entries: readonly IntakeOutputEntry[];
  categories: readonly IntakeOutputCategory[];
}

/** The fluid balance as it stands now. */
export function fluidBalance(
  fluids: Fluids,
  config: FluidConfig,
  now: Date,
): { columns: IntakeOutputColumn[]; rows: IntakeOutputRow[] } {
  const columns = shiftColumns(now, config.user_config);
  const intake = rowsOf('Intake', columns, fluids, config);
  const output = rowsOf('Output', columns, fluids, config);
  const net = columns.map((_column, index) => (intake.totals[index] ?? 0) - (output.totals[index] ?? 0));
  const rows: IntakeOutputRow[] = [
    { name: 'Intake (ml)', type: 'Intake', values: intake.totals, is_total_row: true },
    ...intake.rows,
    { name: 'Output (ml)', type: 'Output', values: output.totals, is_total_row: true },
    ...output.rows,
    { name: 'Net (ml)', type: '', values: net, is_total_row: true },
  ];
  return {
    columns,
    rows: rows.map(row => ({
      ...row,
      values: row.values.map(value => (value === null ? null : shownVolume(value))),
    })),
  };
}
