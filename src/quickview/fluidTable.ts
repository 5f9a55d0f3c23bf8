import dayjs from 'dayjs';
import { readDate, startOfDay } from '../records/dates';
import { round, shortNumber } from './decimals';
import type { FluidRow } from './fluidColumns';
import type { FluidOptions, IOColumn } from './fluidOptions';
import { shortenWords } from './shortenWords';

type Level = 'type' | 'category' | 'event';

export interface ShownFluidRow {
  level: Level;
  label: string;
  volumes: number[];
}

const wordOf = (text: string) => text.trim().toLowerCase();

/** `names` begins with the name at the filter's own level; those above it follow. */
function matches(filter: string, names: readonly string[]): boolean {
  const parts = filter.split('::').map(wordOf).reverse();
  return parts.length <= 3 && parts.every((part, index) => part === '*' || part === names[index]);
}

/** Whether the site shows a row: each level has filters of its own. */
function isShown(row: Pick<FluidRow, 'type' | 'category' | 'event'>, level: Level, options: FluidOptions) {
  const names = [row.event, row.category, row.type].map(wordOf);
  const [filters, ownNames] = {
    event: [options.show_events, names] as const,
    category: [options.show_categories, names.slice(1)] as const,
    type: [options.show_types, names.slice(2)] as const,
  }[level];
  return filters.length === 0 || filters.some(filter => matches(filter, ownNames));
}

const add = (a: readonly number[], b: readonly number[]) => a.map((value, index) => value + (b[index] ?? 0));
const volumesOf = ({ shift_io }: FluidRow) => shift_io.map(({ volume }) => volume);

function shownLabel(text: string, { abbr_name }: FluidOptions): string {
  return !abbr_name || /^(intake|output|net)$/i.test(text) ? text : shortenWords(text, 4);
}

/** What went in, what came out and the difference, as far as the site shows it; a table also has categories. */
export function shownFluids(rows: readonly FluidRow[], options: FluidOptions): ShownFluidRow[] {
  const isTable = options.format === 'table';
  const none = rows[0]?.shift_io.map(() => 0) ?? [];

  const sideOf = (type: 'Intake' | 'Output') => {
    const own = rows.filter(row => wordOf(row.type) === wordOf(type));
    const sumOf = (some: readonly FluidRow[]) => some.map(volumesOf).reduce(add, none);
    const events = (some: readonly FluidRow[]): ShownFluidRow[] =>
      some
        .filter(row => isShown(row, 'event', options))
        .map(row => ({ level: 'event', label: shownLabel(row.event, options), volumes: volumesOf(row) }));
    const category = (name: string): ShownFluidRow[] => {
      const some = own.filter(row => row.category.trim() === name);
      const hasRow = isShown({ type, category: name, event: '' }, 'category', options);
      const row = { level: 'category' as const, label: shownLabel(name, options), volumes: sumOf(some) };
      return [...(hasRow ? [row] : []), ...events(some)];
    };
    const names = [...new Set(own.map(row => row.category.trim()))];
    return { volumes: sumOf(own), rows: isTable ? names.flatMap(category) : events(own) };
  };
  const totalOf = (label: string, type: string, volumes: number[]): ShownFluidRow[] =>
    isShown({ type, category: type, event: type }, 'type', options)
      ? [{ level: 'type', label, volumes }]
      : [];

  const [intake, output] = [sideOf('Intake'), sideOf('Output')];
  const net = add(
    intake.volumes,
    output.volumes.map(volume => -volume),
  );
  return [
    ...totalOf('Intake', 'Intake', intake.volumes),
    ...intake.rows,
    ...totalOf('Output', 'Output', output.volumes),
    ...output.rows,
    ...totalOf('Net', 'Output', net),
  ];
}

/** A table has no room for more than one decimal. */
export function shownVolume(volume: number, { format }: FluidOptions): number {
  const short = shortNumber(volume);
  return format === 'table' ? round(short, 1) : short;
}

const shortDate = (date: Date, localDates: (text: string) => string) =>
  localDates(dayjs(date).format('MM/DD')).replace(/\b0(?=\d)/g, '');

/** The lines of each column's heading. `localDates` puts the day first where the site wants that. */
export function fluidHeadings(
  rows: readonly FluidRow[],
  options: FluidOptions,
  now: Date,
  localDates: (text: string) => string,
): string[][] {
  const columns = options.io_columns.filter(column => column.class !== 'LABEL');
  const dateOf = (date: Date) => shortDate(date, localDates);
  const startOf = (index: number) =>
    rows.map(({ shift_io }) => readDate(shift_io[index]?.start_date ?? '')).find(date => date !== null);
  return columns.map(({ class: kind, offset }: IOColumn, index) => {
    if (kind === 'DAY' && offset >= 0) return [['Tdy', 'Yst'][offset] ?? dateOf(startOfDay(now, -offset))];
    if (kind !== 'SHIFT') return [''];
    const start = startOf(index);
    if (offset === 0) return ['Cur.', 'Shift'];
    return start ? [dateOf(start), dayjs(start).format('HH:mm')] : ['Prior', 'Shift'];
  });
}

/** Since when the first column counts: "7/21 23:00". */
export function fluidsSince(rows: readonly FluidRow[], localDates: (text: string) => string): string {
  const start = readDate(rows[0]?.shift_io[0]?.start_date ?? '');
  return start ? `${shortDate(start, localDates)} ${dayjs(start).format('H:mm')}` : '';
}
