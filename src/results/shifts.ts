import dayjs from 'dayjs';
import { startOfDay } from '../records/dates';

/** How a site divides its days. */
export interface ShiftSettings {
  /** The hour at which a cycle of shifts begins. */
  iShiftStart: number;
  iShiftHours: number;
  /** How far back the shifts of earlier cycles are shown. */
  iHoursBack: number;
  /** Whether the shifts have columns, or only their cycles. */
  bShowShift: boolean;
  /** Whether the current cycle has a total once its last shift has begun. */
  bShowDay: boolean;
}

/** A shift, or the whole cycle of them that makes up 24 hours. */
export interface IntakeOutputColumn {
  /** "DD-MM-YYYY HH:mm:ss", like the end: the last second of the span. */
  shift_start: string;
  shift_end: string;
  shift_title: string;
  /** "MM/DD" */
  shift_date: string;
  is_cell_total: boolean;
  /** The same span as instants. */
  start: Date;
  end: Date;
}

/** From the first shift of a cycle on; of a cycle that begins in the evening from the one in which it gets 10 in the morning. */
const titles = ['Morning Shift', 'Day Shift', 'Night Shift'];
const hour = 3_600_000;

function column(start: Date, end: Date, shift_title: string, is_cell_total = false): IntakeOutputColumn {
  const [from, to] = [dayjs(start), dayjs(end)];
  const form = 'DD-MM-YYYY HH:mm:ss';
  return {
    shift_start: from.format(form),
    shift_end: to.format(form),
    shift_title,
    shift_date: from.format('MM/DD'),
    is_cell_total,
    start,
    end,
  };
}

function total(cycle: readonly IntakeOutputColumn[]): IntakeOutputColumn[] {
  const [first, last] = [cycle[0], cycle.at(-1)];
  return first && last ? [column(first.start, last.end, '24h Total', true)] : [];
}

/**
 * The cycle of shifts that holds a moment, or one some days earlier. Shifts begin by the clock, so that on the nights
 * when the clock changes no hour is left out or counted twice.
 */
function shiftsAt(
  moment: Date,
  { iShiftStart, iShiftHours }: ShiftSettings,
  daysEarlier = 0,
): IntakeOutputColumn[] {
  const day = startOfDay(moment, -daysEarlier - (moment.getHours() < iShiftStart ? 1 : 0));
  const at = (hours: number) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), iShiftStart + hours);
  const count = Math.ceil(24 / iShiftHours);
  const first = iShiftStart > 12 ? Math.floor((24 + 10 - iShiftStart) / iShiftHours) : 0;
  return Array.from({ length: count }, (_shift, index) => {
    const place = (index - first + count) % count;
    const title = titles[place + (iShiftHours === 12 ? 1 : 0)] ?? '';
    const end = at(Math.min((index + 1) * iShiftHours, 24)); // the last may be shorter
    return column(at(index * iShiftHours), new Date(end.getTime() - 1000), title);
  });
}

/** The columns of the fluid balance as it stands now: the newest shift first, each cycle's total before its last shift. */
export function shiftColumns(now: Date, settings: ShiftSettings): IntakeOutputColumn[] {
  const { iShiftStart, iShiftHours, iHoursBack, bShowShift, bShowDay } = settings;
  const current = shiftsAt(now, settings);
  const position = Math.floor(((now.getHours() - iShiftStart + 24) % 24) / iShiftHours);
  const begun = current.slice(0, position + 1).reverse();
  const hasTotal = !bShowShift || (bShowDay && begun.length === current.length);
  const columns = [...(hasTotal ? total(current) : []), ...begun];

  const oldest = now.getTime() - iHoursBack * hour;
  for (let days = 1; days <= Math.ceil(iHoursBack / 24); days++) {
    const cycle = shiftsAt(now, settings, days);
    const inSight = cycle.filter(({ end }) => end.getTime() >= oldest).reverse();
    if (inSight.length > 0) columns.push(...total(cycle), ...inSight);
  }
  return bShowShift ? columns : columns.filter(({ is_cell_total }) => is_cell_total);
}

/** How long a column lasts; a shift still under way counts in full. */
export function wholeHours({ start, end }: IntakeOutputColumn): number {
  return Math.floor((end.getTime() + 1000 - start.getTime()) / hour);
}
