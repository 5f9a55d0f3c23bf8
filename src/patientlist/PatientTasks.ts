import { ask } from '../app/ask';
import { Latest } from '../app/Latest';
import { markup } from '../ui';
import type { DMPatientList } from './DMPatientList';
import type { DMPatientListItem } from './DMPatientListItem';
import { completeTasksRequest, PendingTicks, type TickedTasks } from './PendingTicks';
import { type PatientRowRecord, type RowIdentity, readTasks } from './records';
import { distinctTaskLists, openTasks, replaceTasks, taskListKey, taskListRequest, tasksOf } from './tasks';

/** Keeps the user from leaving the list with ticks that wait to be saved. */
export const pendingNotice = markup`<p><b><big>There are pending Changes.</big></b></p><p>Please Save or Discard them before exiting this view.</p>`;

/** The tasks in the rows: ticked here, saved together, and read again when somebody has changed them. */
export class PatientTasks {
  /** Shared with the Task List view. */
  readonly pending = new PendingTicks();
  /** By task list. */
  private readonly _reads = new Map<string, Latest>();
  /** What the page was last told: whether ticks wait to be saved. */
  isPendingKnown = false;

  constructor(private readonly _list: DMPatientList) {}

  isTicked(row: RowIdentity, taskId: number): boolean {
    return this.pending.has(row, taskId);
  }

  /** Whether no tick waits to be saved. One that does is told to the user: it keeps them from leaving the list. */
  areSaved(rows = this._list.patients): boolean {
    const waits = this.pending.lists().some(list => rows.some(row => sharesTasks(row, list.row)));
    if (!waits) return true;
    this._list.parent.showNotification(pendingNotice, { type: 'error' });
    return false;
  }

  tick({ ptData }: DMPatientListItem, taskId: number, ticked: boolean): void {
    this.pending.set(ptData, taskId, ticked);
    this._list.rows.refresh(other => other !== ptData && sharesTasks(other, ptData));
    this._announce();
  }

  discard(): void {
    const lists = this.pending.lists();
    this.pending.clear();
    this._list.rows.refresh(row => lists.some(list => sharesTasks(row, list.row)));
    this._announce();
  }

  /** Takes over newly loaded patients. Answers that are older than they are no longer count. */
  loaded(patients: readonly PatientRowRecord[]): void {
    for (const read of this._reads.values()) read.cancel();
    this.pending.update(patients);
    this._announce();
  }

  /** Completes the ticked tasks. Those that could not be stored stay ticked. */
  async save(): Promise<void> {
    const { parent } = this._list;
    const uncover = parent.showLoad();
    const results = await Promise.allSettled(this.pending.lists().map(list => this._save(list)));
    uncover();
    this._announce();
    if (results.some(({ status }) => status === 'rejected'))
      parent.showNotification('An error occurred. Your changes may not have been saved.', { type: 'error' });
    else parent.showNotification('All changes saved successfully.', { type: 'success' });
  }

  /** Reads the tasks of each of the person's task lists again. */
  readAll(personId: number): void {
    const rows = this._list.patients.filter(row => row.person_id === personId);
    for (const row of distinctTaskLists(rows)) this._read(row);
  }

  private async _save(list: TickedTasks): Promise<void> {
    const { parent, patients } = this._list;
    const resource = '/pt_data/task_list/update';
    const request = completeTasksRequest(list, parent.userId ?? 0);
    try {
      await ask(parent, resource, request, { isWrite: true });
    } catch (failure) {
      parent.reportFailure(String(failure), {
        component: 'DMPatientListItem',
        method: 'save',
        resource,
        payload: request,
        action: 'update task',
      });
      throw failure;
    }
    const done = new Set(list.taskIds);
    this.pending.saved(list);
    for (const row of patients)
      if (sharesTasks(row, list.row))
        for (const task of tasksOf(row)) if (done.has(task.task_id)) task.complete_ind = 1;
    this._list.refresh(row => sharesTasks(row, list.row));
    this._read(list.row);
  }

  private _read(row: PatientRowRecord): void {
    const { parent, patients } = this._list;
    const key = taskListKey(row);
    const reads = this._reads.get(key) ?? new Latest();
    this._reads.set(key, reads);
    const isLatest = reads.start();
    const resource = '/pt_data/task_list/get';
    const payload = taskListRequest(row);
    parent.apiCall(
      true,
      resource,
      payload,
      reply => {
        if (!isLatest()) return;
        replaceTasks(patients, row, openTasks(readTasks(reply)));
        this.pending.update(patients);
        this._list.refresh(other => sharesTasks(other, row));
        this._announce();
      },
      failure => {
        if (!isLatest()) return;
        parent.reportFailure(failure, {
          component: 'DMPatientList',
          method: '_fetchTasks',
          resource,
          payload,
          action: 'retrieve the new task list',
        });
      },
      false,
    );
  }

  /** Tells the page when the first tick comes and when the last is gone. */
  private _announce(): void {
    const isPending = !this.pending.isEmpty;
    if (isPending !== this.isPendingKnown)
      this._list.parent.mediator.broadcast('UpdatePatientItemTask', [isPending]);
  }
}

function sharesTasks(a: RowIdentity, b: RowIdentity): boolean {
  return taskListKey(a) === taskListKey(b);
}
