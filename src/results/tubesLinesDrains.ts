import type { DateOptions } from '../app/DaxelMobileUtilities';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { readDate } from '../records/dates';
import { roundTo } from './fluidBalance';
import type { TubeLineDrainItem } from './resources';

export const readTubesLinesDrains = listOf(
  recordReader<TubeLineDrainItem>({
    type: numberOf,
    description: textOf,
    created_dt_tm: textOf,
    shift_io: listOf(recordReader({ intake: numberOf, output: numberOf })),
  }),
);

interface TubeLineDrainEntry {
  description: string;
  inserted: string;
  /** Intake and, in brackets, output of the last three shifts; empty without either. */
  intakeOutput: string;
}

function lastDay(shifts: TubeLineDrainItem['shift_io']): string {
  const sum = (volumes: number[]) =>
    roundTo(
      volumes.reduce((total, volume) => total + Math.max(volume, 0), 0),
      6,
    );
  const intake = sum(shifts.slice(0, 3).map(shift => shift.intake));
  const output = sum(shifts.slice(0, 3).map(shift => shift.output));
  return [intake && String(intake), output && `(${output})`].filter(Boolean).join(' / ');
}

/** The entries of each kind, the earliest insertion first; `localDates` puts dates into the site's order. */
export function tubesLinesDrains(
  items: readonly TubeLineDrainItem[],
  localDates: (text: string, options?: DateOptions) => string,
): Record<'lines' | 'tubes' | 'drains', TubeLineDrainEntry[]> {
  const time = ({ created_dt_tm }: TubeLineDrainItem) =>
    readDate(created_dt_tm)?.getTime() ?? Number.MAX_SAFE_INTEGER;
  const sorted = items.toSorted((a, b) => time(a) - time(b));
  const entries = (fits: (type: number) => boolean) =>
    sorted
      .filter(({ type }) => fits(type))
      .map(({ description, created_dt_tm, shift_io }) => {
        const [first = '', ...rest] = description.split(' ');
        const isCharted = !/^\d+\/\d+\/\d+$/.test(first); // "5/16" may be a size
        return {
          description: [localDates(first, { isCharted }), ...rest].join(' ') || 'No description',
          inserted: localDates(created_dt_tm) || '–',
          intakeOutput: lastDay(shift_io),
        };
      });
  return {
    lines: entries(type => type === 2),
    tubes: entries(type => type === 1),
    drains: entries(type => type !== 1 && type !== 2),
  };
}
