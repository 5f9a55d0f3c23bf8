import dayjs from 'dayjs';
import { readDate } from '../records/dates';
import type { OptionMenuConfig } from './options';

export type Shift = 'Day' | 'Night';
export type ListView = Shift | 'Task List';

export function isListView(text: string | null): text is ListView {
  return text === 'Day' || text === 'Night' || text === 'Task List';
}

/** The moment of a choice as it is stored. */
export function choiceTime(now: Date): string {
  return dayjs(now).format('MM-DD-YYYY hh:mm:ss A');
}

type ShiftStarts = Pick<OptionMenuConfig, 'day_shift_start' | 'night_shift_start'>;

/** Day is strictly between today's two shift starts; any other moment, another day's too, is Night. */
export function shiftAt(moment: Date, starts: ShiftStarts, today: Date): Shift {
  const start = (time: string) =>
    readDate(dayjs(today).format('MM-DD-YYYY ') + time.replace(' ', ':00 '))?.getTime() ?? Number.NaN;
  const seconds = new Date(moment).setMilliseconds(0);
  return seconds > start(starts.day_shift_start) && seconds < start(starts.night_shift_start)
    ? 'Day'
    : 'Night';
}

interface ViewChoice {
  view: ListView;
  current_shift: Shift;
  /** The time of the last choice by hand has served, and is to be forgotten. */
  forgetTime: boolean;
}

/**
 * The view to show when the list opens or its options change. A view chosen by hand lasts through the shift
 * it was chosen in; then the shift decides again.
 */
export function chooseView(
  lastView: ListView | null,
  chosenAt: string | null,
  options: ShiftStarts & Pick<OptionMenuConfig, 'auto_toggle_day_night'>,
  now: Date,
): ViewChoice {
  const shift = shiftAt(now, options, now);
  if (lastView === null) return { view: shift, current_shift: shift, forgetTime: false };
  if (!options.auto_toggle_day_night || lastView === 'Task List')
    return { view: lastView, current_shift: shift, forgetTime: false };

  const chosen = chosenAt === null ? null : readDate(chosenAt);
  const keeps = lastView === shift || (chosen !== null && shiftAt(chosen, options, now) === shift);
  return { view: keeps ? lastView : shift, current_shift: shift, forgetTime: keeps };
}
