import dayjs from 'dayjs';
import { numberOf } from '../app/requests/reading';
import type { TaskListReply, TaskListRequest, TaskUpdate } from '../patientlist/resources';
import { readDate, startOfDay } from './dates';
import {
  type HandoffFieldRecord,
  type PatientRowRecord,
  type RowIdentity,
  readTasks,
  type TaskDueOption,
  type TaskRecord,
} from './records';
import './taskTime.css';

/** The due date of a task that has none. */
export const noDueDate = '12-31-2100 23:59:59';

/** How due dates are read; they are written in another form. */
export const dueDateForm = 'MM-DD-YYYY HH:mm:ss';

/** The row's task list, which holds the ids to write it back. */
export function taskField(row: PatientRowRecord): HandoffFieldRecord | undefined {
  return row.handoff_fields[0];
}

export function tasksOf(row: PatientRowRecord): TaskRecord[] {
  return taskField(row)?.tasks ?? [];
}

export function openTasks(tasks: readonly TaskRecord[]): TaskRecord[] {
  return tasks.filter(task => task.complete_ind === 0);
}

const times = [
  { kind: 'unset', icon: 'unset', word: 'Day or night' },
  { kind: 'night', icon: 'moon', word: 'Night' },
  { kind: 'day', icon: 'sun', word: 'Day' },
] as const;

/** By `day_night_ind`: when in the day a task is meant to be done. */
export function taskTime(indicator: number): (typeof times)[number] {
  return times[indicator] ?? times[0];
}

type TaskBell = 'overdue' | 'upcoming' | null;

export function taskBell(task: Partial<Pick<TaskRecord, 'overdue_ind' | 'upcoming_ind'>>): TaskBell {
  if (task.overdue_ind === 1) return 'overdue';
  return task.upcoming_ind === 1 && task.overdue_ind === 0 ? 'upcoming' : null;
}

/** A due date as the server takes it; one that cannot be read becomes an empty text. */
export function writtenDueDate(dueDate: string): string {
  const date = readDate(dueDate);
  return date ? dayjs(date).format('DD-MMM-YYYY HH:mm:ss') : '';
}

/** What choosing the option now would make the task's due date. */
export function optionDueDate(option: TaskDueOption, now: Date): string {
  return dayjs(optionTime(option, now)).format(dueDateForm);
}

/** "Tonight (20:00)" */
export function optionLabel(option: TaskDueOption, now: Date): string {
  return `${option.descr} (${dayjs(optionTime(option, now)).format('HH:mm')})`;
}

/** When a task is due: in a word of the site's own, or as its day and time; empty without a due date. */
export function dueDateLabel(dueDate: string, options: readonly TaskDueOption[], now: Date): string {
  if (dueDate.startsWith(noDueDate.slice(0, 10))) return '';
  const named = options.find(option => optionDueDate(option, now) === dueDate);
  return named ? named.descr : dueDate.replace(/ 00:00:00$|:\d\d$/, '');
}

function optionTime(option: TaskDueOption, now: Date): Date {
  const time = startOfDay(now, option.due_days);
  time.setHours(option.due_hours, option.due_minutes);
  return time;
}

/** Rows of one encounter, service and team show one and the same task list, whatever their sub-team. */
export function taskListKey(row: RowIdentity): string {
  return [row.person_id, row.encntr_id, row.service_cd, row.team_id].join('-');
}

/** One row for each distinct task list, in list order. */
export function distinctTaskLists(rows: readonly PatientRowRecord[]): PatientRowRecord[] {
  const keys = new Set<string>();
  return rows.filter(row => {
    const key = taskListKey(row);
    if (keys.has(key)) return false;
    keys.add(key);
    return true;
  });
}

/** Gives a task list, as the server has just told it, to every row that shows it. */
export function replaceTasks(
  rows: readonly PatientRowRecord[],
  owner: RowIdentity,
  reply: Pick<TaskListReply, 'tasks' | 'data_patient_id'>,
): void {
  const key = taskListKey(owner);
  const tasks = openTasks(readTasks(reply));
  for (const row of rows) {
    const field = taskField(row);
    if (!field || taskListKey(row) !== key) continue;
    field.tasks = tasks.map(task => ({ ...task }));
    field.data_patient_id = numberOf(reply.data_patient_id) || field.data_patient_id; // the first task has begun the list
  }
}

/** Marks tasks as completed in every row that shows the same task list. */
export function completeTasks(
  rows: readonly PatientRowRecord[],
  owner: RowIdentity,
  taskIds: readonly number[],
): void {
  const key = taskListKey(owner);
  for (const row of rows)
    if (taskListKey(row) === key)
      for (const task of tasksOf(row)) if (taskIds.includes(task.task_id)) task.complete_ind = 1;
}

/** Takes a completed task out of all the rows of its patient. */
export function removeTask(rows: readonly PatientRowRecord[], personId: number, taskId: number): void {
  for (const row of rows) {
    const field = taskField(row);
    if (field && row.person_id === personId)
      field.tasks = field.tasks.filter(task => task.task_id !== taskId);
  }
}

/** What names a row's task list in a request. */
export function taskListRequest(row: PatientRowRecord): TaskListRequest {
  return {
    person_id: row.person_id,
    encntr_id: row.encntr_id,
    team_id: row.team_id || 0,
    service_cd: row.service_cd,
    element_type_id: taskField(row)?.element_type_id ?? 0,
  };
}

/** A stored task as it is sent back: its description stays as it was stored. */
export function taskUpdate(task: TaskRecord, changes: Partial<TaskUpdate>): TaskUpdate {
  return {
    task_id: task.task_id,
    descr: task.descr,
    due_date: writtenDueDate(task.due_date),
    sequence: task.sequence,
    complete_ind: task.complete_ind,
    delete_ind: 0,
    day_night_ind: task.day_night_ind,
    ...changes,
  };
}
