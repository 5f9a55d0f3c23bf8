import dayjs from 'dayjs';
import { searchable } from '../app/text/searchable';
import { readDate, startOfDay } from '../records/dates';
import type { OvernightFollowupRecord, PatientRowRecord, RowIdentity } from '../records/records';
import { _convertAsciiToChar } from '../records/storedText';
import { noDueDate, tasksOf } from '../records/tasks';
import { type SortDirection, sortBy } from './sorting';

/** One line of the Task List view: a task, or a patient's overnight follow-up. */
export interface TaskListEntry extends RowIdentity {
  /** Only tasks have these four. */
  task_id?: number;
  complete_ind?: number;
  upcoming_ind?: number;
  overdue_ind?: number;
  day_night_ind: number;
  descr: string;
  due_date: string;
  patient_name: string;
  unit: string;
  bed: string;
  location: string;
  overnight_followup?: OvernightFollowupRecord;
  filtered?: boolean;
  /** The row it was made from. */
  patient: PatientRowRecord;
}

/** The lines of all patients, in list order: of each patient the follow-up, then the tasks. */
export function taskEntries(rows: readonly PatientRowRecord[], now: Date): TaskListEntry[] {
  const followupDue = dayjs(startOfDay(now, 1)).format('MM-DD-YY 07:00:00');
  return rows.flatMap(row => {
    const common = {
      person_id: row.person_id,
      encntr_id: row.encntr_id,
      service_cd: row.service_cd,
      team_id: row.team_id,
      sub_team_id: row.sub_team_id,
      patient_name: row.patient_name,
      unit: row.unit,
      bed: row.bed,
      location: row.location,
      patient: row,
    };
    const entries: TaskListEntry[] = tasksOf(row).map(task => ({
      ...common,
      unit: row.disch_ind === 1 ? '-' : row.unit,
      task_id: task.task_id,
      complete_ind: task.complete_ind,
      upcoming_ind: task.upcoming_ind,
      overdue_ind: task.overdue_ind,
      day_night_ind: task.day_night_ind,
      descr: task.descr,
      due_date: task.due_date,
    }));
    if (row.overnight_followup.checked_ind === 1)
      entries.unshift({
        ...common,
        day_night_ind: 1,
        descr: 'Overnight Follow-up',
        due_date: followupDue,
        overnight_followup: row.overnight_followup,
      });
    return entries;
  });
}

const taskSortKeys = ['DUE_DATE', 'PATIENT_NAME', 'DESCRIPTION', 'DAY_NIGHT', 'LOCATION'] as const;

export type TaskSortKey = (typeof taskSortKeys)[number];

export function isTaskSortKey(key: string): key is TaskSortKey {
  return taskSortKeys.some(known => known === key);
}

const sortValues = {
  PATIENT_NAME: (entry: TaskListEntry) => entry.patient_name,
  DESCRIPTION: (entry: TaskListEntry) => entry.descr,
  DAY_NIGHT: (entry: TaskListEntry) => entry.day_night_ind,
  LOCATION: (entry: TaskListEntry) => entry.location,
};

const never = Number.POSITIVE_INFINITY;

/** When a task is due: never, without a date that can be read. */
function dueTime(entry: TaskListEntry): number {
  const date = entry.due_date === noDueDate ? null : readDate(entry.due_date);
  return date?.getTime() ?? never;
}

/** A new list in the given order. By due date, what is due at no time comes last in both directions. */
export function sortTaskEntries(
  entries: readonly TaskListEntry[],
  key: TaskSortKey,
  direction: SortDirection,
): TaskListEntry[] {
  if (key !== 'DUE_DATE') return sortBy(entries, direction, sortValues[key], dueTime);
  const times = new Map(entries.map(entry => [entry, dueTime(entry)]));
  const timeOf = (entry: TaskListEntry) => times.get(entry) ?? never;
  const isDue = (entry: TaskListEntry) => timeOf(entry) !== never;
  return [
    ...sortBy(entries.filter(isDue), direction, timeOf, sortValues.PATIENT_NAME),
    ...entries.filter(entry => !isDue(entry)),
  ];
}

/** The day/night filter and the search each decide alone which lines show; the newest replaces the one before. */
export function filterTaskEntries(
  entries: readonly TaskListEntry[],
  shows: (entry: TaskListEntry) => boolean,
): void {
  for (const entry of entries) entry.filtered = !shows(entry);
}

/** 3 all, 2 day, 1 night, 0 not set */
export function matchesDayNight(filter: number): (entry: TaskListEntry) => boolean {
  return entry => filter === 3 || entry.day_night_ind === filter;
}

/** Seeks the text in all that an entry says and in its ids and numbers. */
export function matchesTaskText(search: string): (entry: TaskListEntry) => boolean {
  const text = searchable(search);
  const holds = (value: string | number | undefined) =>
    value !== undefined && searchable(String(value)).includes(text);
  return entry =>
    holds(entry.descr) ||
    holds(_convertAsciiToChar(entry.descr)) ||
    holds(entry.patient_name) ||
    holds(entry.unit) ||
    holds(entry.bed) ||
    holds(entry.location) ||
    holds(entry.due_date) ||
    holds(entry.day_night_ind) ||
    holds(entry.task_id) ||
    holds(entry.complete_ind) ||
    holds(entry.upcoming_ind) ||
    holds(entry.overdue_ind) ||
    holds(entry.person_id) ||
    holds(entry.encntr_id) ||
    holds(entry.service_cd) ||
    holds(entry.team_id) ||
    holds(entry.sub_team_id);
}
