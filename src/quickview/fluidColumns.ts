import dayjs from 'dayjs';
import { readDate } from '../records/dates';
import type { FluidOptions, IOColumn } from './fluidOptions';
import type { QuickViewIOEntry, QuickViewShiftVolume } from './resources';

/** What went in or out in one column, and the span that it covers, as far as that is known. */
type ColumnVolume = QuickViewShiftVolume;

/** An entry whose `shift_io` holds one volume for each column that isn't the label's. */
export type FluidRow = QuickViewIOEntry;

const form = 'MM/DD/YYYY HH:mm:ss';

function sumOf(shifts: readonly QuickViewShiftVolume[]): number {
  return shifts.reduce((sum, { volume }) => sum + volume, 0);
}

/** Days begin and end by the clock, also when it changes. The last minute before the next begins is in none. */
function volumeOfDay(shifts: readonly QuickViewShiftVolume[], daysAgo: number, now: Date, start: number) {
  const at = (minutes: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo, 0, minutes);
  const [from, to] = [at(start), at(start + 24 * 60 - 1)];
  const isWithin = ({ start_date }: QuickViewShiftVolume) => {
    const began = readDate(start_date);
    return began !== null && began >= from && began <= to;
  };
  const [start_date, end_date] = [from, to].map(date => dayjs(date).format(form));
  return { start_date, end_date, volume: sumOf(shifts.filter(isWithin)) };
}

function volumeOf(
  shifts: readonly QuickViewShiftVolume[],
  { class: kind, offset }: IOColumn,
  now: Date,
  { io_shift_cnt, io_shift_partial, io_shift_start_minutes }: FluidOptions,
): ColumnVolume {
  const nothing = { start_dt_tm: '', end_dt_tm: '', start_date: '', end_date: '', volume: 0 };
  if (kind === 'DAY') {
    const {
      start_date = '',
      end_date = '',
      volume,
    } = volumeOfDay(shifts, offset, now, io_shift_start_minutes);
    return { start_dt_tm: start_date, end_dt_tm: end_date, start_date, end_date, volume };
  }
  if (kind === 'SHIFT') return shifts[offset] ?? nothing;
  const recent = shifts.slice(io_shift_partial ? 0 : 1, io_shift_cnt + 1);
  const last = shifts[io_shift_partial ? 0 : 1];
  if (!last) return nothing;
  const { start_dt_tm, start_date } = recent.at(-1) ?? last;
  return { ...last, start_dt_tm, start_date, volume: sumOf(recent) };
}

/** The entries with a volume for each column, as it stands now. */
export function fluidRows(
  entries: readonly QuickViewIOEntry[],
  options: FluidOptions,
  now: Date,
): FluidRow[] {
  const columns = options.io_columns.filter(column => column.class !== 'LABEL');
  return entries.map(entry => ({
    ...entry,
    shift_io: columns.map(column => volumeOf(entry.shift_io, column, now, options)),
  }));
}
