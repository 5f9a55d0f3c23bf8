import type { PatientRowRecord, RowIdentity } from '../records/records';
import { openTasks, taskField, taskListKey, taskListRequest, tasksOf, taskUpdate } from '../records/tasks';
import type { TaskListUpdateRequest } from './resources';

/** The ticked tasks of one task list, in the order they were ticked. */
export interface TickedTasks {
  /** A row that shows the list, as last loaded. */
  readonly row: PatientRowRecord;
  readonly taskIds: readonly number[];
  /** What each of them said when it was ticked. */
  readonly read: ReadonlyMap<number, string>;
}

/**
 * Tasks that are ticked and not yet saved. They are kept here and not on the rows, so that they outlast
 * every redraw, filter and reload until they are saved or discarded.
 */
export class PendingTicks {
  private _lists = new Map<string, { row: PatientRowRecord; read: Map<number, string> }>();

  get isEmpty(): boolean {
    return this._lists.size === 0;
  }

  lists(): TickedTasks[] {
    return [...this._lists.values()].map(({ row, read }) => ({
      row,
      taskIds: [...read.keys()],
      read: new Map(read),
    }));
  }

  has(row: RowIdentity, taskId: number): boolean {
    return this._lists.get(taskListKey(row))?.read.has(taskId) ?? false;
  }

  set(row: PatientRowRecord, taskId: number, ticked: boolean): void {
    const key = taskListKey(row);
    const list = this._lists.get(key) ?? { row, read: new Map() };
    const text = tasksOf(row).find(task => task.task_id === taskId)?.descr;
    if (ticked) list.read.set(taskId, text ?? '');
    else list.read.delete(taskId);
    this._keep(key, list);
  }

  /** Forgets ticks that the server has stored. Those made since stay. */
  saved({ row, taskIds }: TickedTasks): void {
    for (const taskId of taskIds) this.set(row, taskId, false);
  }

  clear(): void {
    this._lists.clear();
  }

  /**
   * Takes over newly loaded rows. A tick whose task a colleague has completed or deleted has done its work;
   * the ticks of patients who are not in these rows wait on.
   */
  update(rows: readonly PatientRowRecord[]): void {
    for (const row of rows) {
      const key = taskListKey(row);
      const list = this._lists.get(key);
      if (!list) continue;
      const open = new Set(openTasks(tasksOf(row)).map(task => task.task_id));
      this._keep(key, { row, read: new Map([...list.read].filter(([taskId]) => open.has(taskId))) });
    }
  }

  private _keep(key: string, list: { row: PatientRowRecord; read: Map<number, string> }): void {
    if (list.read.size > 0) this._lists.set(key, list);
    else this._lists.delete(key);
  }
}

/**
 * Completes the ticked tasks and names no others: the server leaves those as they are, whatever a colleague
 * has done to them since they were loaded.
 */
export function completeTasksRequest(
  { row, taskIds }: Pick<TickedTasks, 'row' | 'taskIds'>,
  userId: number,
): TaskListUpdateRequest {
  const tasks = new Map(tasksOf(row).map(task => [task.task_id, task]));
  const field = taskField(row);
  const { person_id, encntr_id, service_cd, team_id, element_type_id } = taskListRequest(row);
  return {
    person_id,
    encntr_id,
    user_id: userId,
    service_cd,
    team_id,
    element_type_id,
    storage_level: field?.storage_level ?? '',
    data_patient_id: field?.data_patient_id ?? 0,
    value: '',
    tasks: taskIds.flatMap(taskId => {
      const task = tasks.get(taskId);
      return task ? [taskUpdate(task, { complete_ind: 1 })] : [];
    }),
  };
}
