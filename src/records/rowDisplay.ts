import dayjs from 'dayjs';
import type { OptionMenuConfig } from '../patientlist/options';
import type { ListView } from '../patientlist/views';
import './bells.css';
import { readDate, wholeMonths } from './dates';
import { type DischargeColour, dischargeColour, dischargeDay } from './discharge';
import type { PatientRowRecord } from './records';

/** What the user's options let a row show in one view. */
export interface RowOptions {
  showsReason: boolean;
  showsAcuity: boolean;
  showsDischarge: boolean;
  showsFollowup: boolean;
  showsTasks: boolean;
  maxTasks: number;
}

export function rowOptions(options: OptionMenuConfig, view: ListView | null): RowOptions {
  const isNight = view === 'Night';
  return {
    showsReason: options.show_admit_reason,
    showsAcuity: isNight ? options.show_acuity_night : options.show_acuity_day,
    showsDischarge: isNight ? options.show_discharge_night : options.show_discharge_day,
    showsFollowup: isNight,
    showsTasks: isNight ? options.show_task_list_night : options.show_task_list_day,
    maxTasks: isNight ? options.max_number_of_tasks_night : options.max_number_of_tasks_day,
  };
}

/** "45y"; in the first year "5m", in the first month "10d". */
export function shortAge({ birth_date, age }: PatientRowRecord, now: Date): string {
  const born = readDate(birth_date);
  if (!born || born > now) return age;
  const months = wholeMonths(born, now);
  if (months >= 12) return `${Math.floor(months / 12)}y`;
  return months > 0 ? `${months}m` : `${dayjs(now).diff(born, 'day')}d`;
}

/** Where the patient is in the stay, and what brought them. */
export function admission(row: PatientRowRecord): { label: string; reason: string } {
  const unknown = 'Unknown reason for admit';
  if (row.disch_ind === 1) return { label: 'Day DC', reason: row.one_liner || unknown };
  if (row.admit_ind === 1) return { label: `Day ${row.admit_day}`, reason: row.one_liner || unknown };
  return { label: 'Preadmit', reason: row.one_liner || '-' };
}

/** By the number in `acuity_ind`; the name is that of the style. */
export const acuityLevels = [
  { name: 'not-set', word: '' },
  { name: 'stable', word: 'Stable' },
  { name: 'watcher', word: 'Watcher' },
  { name: 'unstable', word: 'Unstable' },
  { name: 'discharge', word: 'Discharge' },
] as const;

/** By what `taskBell` tells of a task. */
export const bells = {
  overdue: { colour: 'orange', word: 'Overdue' },
  upcoming: { colour: 'yellow', word: 'Due soon' },
};

interface DischargeSign {
  colour: DischargeColour | null;
  /** Drawn in the dot. */
  icon: 'check' | 'exclamation' | null;
  /** "TDY", "TMR", "05/24" or "Not Set" */
  date: string;
  /** What the dot says, in words. */
  status: string;
}

const statuses = ['not cleared', 'medically cleared', 'barriers', 'barriers'];

/** `inSiteOrder` puts the day first where the site writes dates so. */
export function dischargeSign(
  { disch_plan: plan }: PatientRowRecord,
  now: Date,
  inSiteOrder: (date: string) => string,
): DischargeSign {
  const date = inSiteOrder(plan.disch_date_date).slice(0, 5);
  const dates = {
    none: 'Not Set',
    unreadable: 'Not Set',
    today: 'TDY',
    tomorrow: 'TMR',
    past: date,
    later: date,
  };
  return {
    colour: dischargeColour(plan, now),
    icon: plan.my_status_ind === 1 ? 'check' : plan.my_status_ind === 3 ? 'exclamation' : null,
    date: dates[dischargeDay(plan, now)],
    status: statuses[plan.my_status_ind] ?? 'unknown',
  };
}
