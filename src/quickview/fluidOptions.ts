import { isRecord, numberOf, parseJson, recordsOf, textOf } from '../app/requests/reading';
import { type Attributes, flagOf, integerOf } from './attributes';

/** LABEL names the rows; each other column has a value for each row. */
export interface IOColumn {
  class: 'LABEL' | 'DAY' | 'SHIFT' | 'RECENT';
  /** How many days before today, or shifts before the one under way. */
  offset: number;
}

export interface FluidOptions {
  /** "Intake"; "Diet" or "Intake::Diet"; "Tea", "Diet::Tea" or "Intake::Diet::Tea". "*" stands for any name. */
  show_types: string[];
  show_categories: string[];
  show_events: string[];
  show_header: boolean;
  /** One cell says since when, in place of a heading for each column. */
  show_io_since: boolean;
  abbr_name: boolean;
  io_columns: IOColumn[];
  /** How many complete shifts a RECENT column adds up, and whether it adds the one under way. */
  io_shift_cnt: number;
  io_shift_partial: boolean;
  /** When a day begins, in minutes from midnight. */
  io_shift_start_minutes: number;
  format: 'table' | 'list';
  format_list_delimiter: string;
  show_label: boolean;
  custom_class: string;
  no_io_text: string;
}

const label: IOColumn = { class: 'LABEL', offset: 0 };
const recent: IOColumn = { class: 'RECENT', offset: 0 };
const day = (offset: number): IOColumn => ({ class: 'DAY', offset });
const shift = (offset: number): IOColumn => ({ class: 'SHIFT', offset });

const inline = (...io_columns: IOColumn[]): Partial<FluidOptions> => ({
  format: 'list',
  show_label: true,
  custom_class: 'report_io_list_no_bold report_io_list_no_border report_io_list_inline',
  io_columns,
});
const table = (...columns: IOColumn[]): Partial<FluidOptions> => ({
  format: 'table',
  io_columns: [label, ...columns],
});

/** By `display_template`. What a preset says counts more than the placeholder's own attributes. */
const presets = new Map<string, Partial<FluidOptions>>([
  ['INLINE_SIMPLE_TODAY', inline(day(0))],
  ['INLINE_SIMPLE_YESTERDAY', inline(day(1))],
  ['INLINE_SIMPLE_TODAY_YESTERDAY', inline(day(0), day(1))],
  ['TABLE_THREE_SHIFT', table(shift(0), shift(1), shift(2))],
  ['TABLE_FOUR_SHIFT', table(shift(0), shift(1), shift(2), shift(3))],
  ['TABLE_THREE_FULL_SHIFT', table(shift(1), shift(2), shift(3))],
  ['TABLE_THREE_SHIFT_AND_YESTERDAY', table(shift(0), shift(1), shift(2), day(1))],
  ['TABLE_THREE_DAY', { ...table(day(0), day(1), day(2)), show_label: false }],
  ['TABLE_RECENT', { ...table(recent), show_io_since: true }],
]);

/** None, and a word to the console, when they can't be read. A column of an unknown kind is left out. */
function readColumns(text: string): IOColumn[] {
  const columns = parseJson(text);
  const [first] = Array.isArray(columns) ? columns : [];
  if (!isRecord(first) || !first.type) {
    console.error(
      `Failed to load intake output table into the quickview report. The content of io_columns is not a JSON list of columns: ${text}`,
    );
    return [];
  }
  return recordsOf(columns).flatMap(column => {
    const [type, name] = [column.type, column.class].map(word => textOf(word).toUpperCase());
    if (type === 'LABEL') return [label];
    if (type !== 'VOLUME') return [];
    if (name === 'DAY') return [day(numberOf(column.day_offset))];
    if (name === 'SHIFT') return [shift(numberOf(column.shift_offset))];
    return name === 'RECENT' ? [recent] : [];
  });
}

export function readFluidOptions(attributes: Attributes, startMinutes: unknown): FluidOptions {
  const listOf = (name: string, usual: string[]) =>
    attributes[name] === undefined ? usual : textOf(attributes[name]).split(',');
  const start = Math.trunc(numberOf(startMinutes));
  return {
    show_types: listOf('show_types', []),
    show_categories: listOf('show_categories', ['']),
    show_events: listOf('show_events', ['*']),
    show_header: flagOf(attributes, 'show_header', true),
    show_io_since: flagOf(attributes, 'show_io_since', false),
    abbr_name: flagOf(attributes, 'abbr_name', true),
    io_columns:
      attributes.io_columns === undefined
        ? [label, day(0), day(1)]
        : readColumns(textOf(attributes.io_columns)),
    io_shift_cnt: integerOf(attributes, 'io_shift_cnt', 3),
    io_shift_partial: flagOf(attributes, 'io_shift_partial', true),
    io_shift_start_minutes: Math.abs(start) < 24 * 60 ? start : 0,
    format: textOf(attributes.format).toLowerCase() === 'list' ? 'list' : 'table',
    format_list_delimiter: textOf(attributes.format_list_delimiter ?? '/'),
    show_label: flagOf(attributes, 'show_label', true),
    custom_class: textOf(attributes.custom_class),
    no_io_text: textOf(attributes.no_io_text ?? 'No IO documented'),
    ...presets.get(textOf(attributes.display_template).toUpperCase()),
  };
}
