import type { DAXELMobile } from '../app/DAXELMobile';
import { ask, tryAsk } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import { Latest } from '../app/requests/Latest';
import { store } from '../app/requests/store';
import { isSame } from '../chart/joinVersions';
import { type PatientRowRecord, type RowIdentity, readTasks } from '../records/records';
import {
  completeTasks,
  distinctTaskLists,
  openTasks,
  replaceTasks,
  taskListKey,
  taskListRequest,
  tasksOf,
} from '../records/tasks';
import { closeToast, markup } from '../ui';
import type { ListedPatients } from './ListedPatients';
import type { ListNotes } from './ListNotes';
import { completeTasksRequest, PendingTicks, type TickedTasks } from './PendingTicks';

/** Keeps the user from leaving the list with ticks that wait to be saved. */
export const pendingNotice = markup`<p><b><big>There are pending Changes.</big></b></p><p>Please Save or Discard them before exiting this view.</p>`;

/** Where the tasks show. */
interface TaskViews {
  /** Draws the rows anew whose records have changed. */
  refreshRows(isChanged: (row: PatientRowRecord) => boolean): void;
  refreshTaskList(): void;
}

/** The tasks in the rows: ticked here, saved together, and read again when somebody has changed them. */
export class PatientTasks {
  private readonly _ticks = new PendingTicks();
  /** By person: overnight follow-ups that are being ended, and whether that could be stored. */
  readonly endingFollowups = new Map<number, Promise<boolean>>();
  /** Whose last try has failed. */
  readonly unendedFollowups = new Set<number>();
  /** By task list. */
  private readonly _reads = new Map<string, Latest>();
  /** By task list: a lock of the app forgets its ticks. */
  private readonly _drafts = new Map<string, Entry>();
  /** What the page was last told: whether ticks wait to be saved. */
  private _isPendingKnown = false;

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _patients: Pick<ListedPatients, 'all' | 'change'>,
    private readonly _notes: ListNotes,
    private readonly _views: TaskViews,
  ) {}

  /** Whether ticks wait to be saved. */
  get isPending(): boolean {
    return !this._ticks.isEmpty;
  }

  isTicked(row: RowIdentity, taskId: number): boolean {
    return this._ticks.has(row, taskId);
  }

  /** Whether no tick waits to be saved. One that does is told to the user: it keeps them from leaving the list. */
  areSaved(rows = this._patients.all): boolean {
    const waits = this._ticks.lists().some(list => rows.some(row => sharesTasks(row, list.row)));
    if (!waits) return true;
    this._app.showNotification(pendingNotice, { type: 'error' });
    return false;
  }

  tick(row: PatientRowRecord, taskId: number, ticked: boolean): void {
    this._ticks.set(row, taskId, ticked);
    if (ticked) this._draftOf(row).begin();
    this._views.refreshRows(other => other !== row && sharesTasks(other, row));
    this._announce();
  }

  discard(): void {
    const lists = this._ticks.lists();
    this._ticks.clear();
    this._views.refreshRows(row => lists.some(list => sharesTasks(row, list.row)));
    this._announce();
  }

  /** Takes over newly loaded patients. Answers that are older than they are no longer count. */
  loaded(patients: readonly PatientRowRecord[]): void {
    for (const read of this._reads.values()) read.cancel();
    this._ticks.update(patients);
    this._announce();
  }

  /** Completes the ticked tasks. Answers whose are not stored. */
  async save(): Promise<PatientRowRecord[]> {
    closeToast(); // it may tell of the try before
    const uncover = this._app.showLoad();
    const lists = this._ticks.lists();
    const stored = await Promise.all(lists.map(list => this._store(list)));
    const saved = lists.filter((_, index) => stored[index]);
    for (const list of saved) this._ticks.saved(list);
    const reading = saved.length > 0 && this._patients.change(() => this._completed(saved));
    this._announce();
    // The saved lines leave when they have been read again. That must not move others under a finger.
    await Promise.race([reading, new Promise<void>(resolve => this._app.session.after(1000, resolve))]);
    uncover();
    return lists.filter(list => !saved.includes(list)).map(({ row }) => row);
  }

  /** Tells of those whom `save` has answered. It can be read for longer: whose tasks to read again stands nowhere else. */
  tellUnsaved(unsaved: readonly PatientRowRecord[], words: string): void {
    const isTicked = (row: PatientRowRecord) => this._ticks.lists().some(list => sharesTasks(row, list.row));
    const names = (ticked: boolean) =>
      unsaved.flatMap(row => (isTicked(row) === ticked ? row.patient_name : [])).join('; ');
    this._app.showNotification(
      markup`
        <p>${words}</p>
        ${names(true) && markup`<p>Still ticked: <b>${names(true)}</b></p>`}
        ${names(false) && markup`<p>A colleague has changed a task meanwhile. Please read again: <b>${names(false)}</b></p>`}`,
      { type: 'error', timeout: 10_000 },
    );
  }

  /** Reads the tasks of each of the person's task lists again. */
  readAll(personId: number): void {
    const rows = this._patients.all.filter(row => row.person_id === personId);
    void this._read(distinctTaskLists(rows));
  }

  /** Whether the server has stored it. A task that is not what the user has read and ticked is left open, and unticked. */
  private async _store(list: TickedTasks): Promise<boolean> {
    const { _app: parent } = this;
    const { row, taskIds, read } = list;
    const asker = { parent, className: 'DMPatientListItem', draft: this._draftOf(row) };
    const reply = await tryAsk(asker, 'save', '/pt_data/task_list/get', taskListRequest(row));
    if (!reply) return false;
    replaceTasks([...this._patients.all, row], row, reply);
    const open = tasksOf(row).filter(({ task_id }) => taskIds.includes(task_id));
    if (open.length === 0) return true; // by a colleague, or by a try before
    if (!open.every(({ task_id, descr }) => isSame(descr, read.get(task_id)))) {
      this._ticks.saved(list);
      this._refresh(other => sharesTasks(other, row));
      return false;
    }
    const openIds = open.map(({ task_id }) => task_id);
    const payload = completeTasksRequest({ row, taskIds: openIds }, parent.userId ?? 0);
    const { isDone } = await store(asker, 'save', '/pt_data/task_list/update', payload, {
      items: [{ id: [taskListKey(row), ...openIds].join(), name: row.patient_name }],
      look: async items => {
        const tasks = openTasks(readTasks(await ask(parent, '/pt_data/task_list/get', taskListRequest(row))));
        return tasks.some(({ task_id }) => openIds.includes(task_id)) ? [] : items;
      },
    });
    // Colleagues may have written in the list meanwhile: what is ticked next has to be read first.
    if (!isDone) this._refresh(other => sharesTasks(other, row));
    return isDone;
  }

  private _draftOf(row: PatientRowRecord): Entry {
    const key = taskListKey(row);
    const draft = this._drafts.get(key) ?? new Entry('Completion of a task', row.encntr_id);
    this._drafts.set(key, draft);
    return draft;
  }

  private _completed(saved: readonly TickedTasks[]): Promise<void> {
    for (const { row, taskIds } of saved) completeTasks(this._patients.all, row, taskIds);
    this._refresh(row => saved.some(list => sharesTasks(row, list.row)));
    // What is stored for a service stands in the lists of all its teams.
    const others = this._patients.all.filter(row => saved.some(list => isOfOneService(row, list.row)));
    return this._read(distinctTaskLists([...saved.map(({ row }) => row), ...others]));
  }

  /** The rows show each answer as it comes; the Task List view, drawn as a whole, once all are there. */
  private async _read(lists: readonly PatientRowRecord[]): Promise<void> {
    await Promise.all(lists.map(row => this._readOne(row)));
    this._views.refreshTaskList();
  }

  private async _readOne(row: PatientRowRecord): Promise<void> {
    const { _app: parent } = this;
    const key = taskListKey(row);
    const reads = this._reads.get(key) ?? new Latest();
    this._reads.set(key, reads);
    const isLatest = reads.start();
    const resource = '/pt_data/task_list/get';
    const payload = taskListRequest(row);
    try {
      const reply = await ask(parent, resource, payload);
      if (!isLatest()) return;
      replaceTasks(this._patients.all, row, reply);
      this._ticks.update(this._patients.all);
      this._views.refreshRows(other => sharesTasks(other, row));
      this._announce();
    } catch (failure) {
      if (!isLatest()) return;
      parent.reportFailure(String(failure), {
        component: 'DMPatientList',
        method: '_fetchTasks',
        resource,
        payload,
        action: 'retrieve the new task list',
      });
    }
  }

  private _refresh(isChanged: (row: PatientRowRecord) => boolean): void {
    this._views.refreshRows(isChanged);
    this._views.refreshTaskList();
  }

  /** Tells the page when the first tick comes and when the last is gone. */
  private _announce(): void {
    const { isPending } = this;
    const isListed = (row: PatientRowRecord) => this._patients.all.some(other => sharesTasks(other, row));
    const lists = this._ticks.lists();
    const ticked = new Set(lists.map(({ row }) => taskListKey(row)));
    for (const [key, draft] of this._drafts) {
      if (ticked.has(key)) continue;
      draft.strike();
      this._drafts.delete(key);
    }
    const strays = lists.flatMap(({ row }) => (isListed(row) ? [] : [row.patient_name]));
    this._notes.set({ stray_ticks: strays.join('; ') });
    if (isPending === this._isPendingKnown) return;
    this._isPendingKnown = isPending;
    this._app.mediator.broadcast('UpdatePatientItemTask', [isPending]);
  }
}

function sharesTasks(a: RowIdentity, b: RowIdentity): boolean {
  return taskListKey(a) === taskListKey(b);
}

function isOfOneService(a: RowIdentity, b: RowIdentity): boolean {
  return a.person_id === b.person_id && a.encntr_id === b.encntr_id && a.service_cd === b.service_cd;
}
