import { tryAsk } from '../app/ask';
import type { DAXELMobile } from '../app/DAXELMobile';
import { Latest } from '../app/Latest';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { isOn, numberOf, parseRecord } from '../app/reading';
import { blockEnter } from '../chart/blockEnter';
import type { ComponentDefaults, ComponentOptions, Resolve } from '../framework';
import type { TaskListReply } from '../patientlist/resources';
import { readDueOptions, readTasks, type TaskDueOption, type TaskRecord } from '../records/records';
import { _convertCharToAscii } from '../records/storedText';
import { dueDateLabel, noDueDate, taskTime, taskUpdate } from '../records/tasks';
import { onActions } from '../ui';
import { DMHandoffInputTask, maxTaskLength, type TaskRowSurroundings } from './DMHandoffInputTask';
import '../chart/component.css';
import './DMHandoffTaskList.css';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import { textIn } from '../chart/textIn';
import template from './DMHandoffTaskList.html?raw';
import { openDueDates } from './openDueDates';
import { nextTaskTime } from './taskTimes';

interface TaskListData extends EditableData<TaskRecord[]> {
  /** What is being written in the entry line. */
  new_task: { text: string; due_date: string; day_night_ind: number };
  hide_completed_tasks_list: boolean;
  /** Counts the loads. */
  loads: number;
  /** Counts the tasks that were added here. */
  additions: number;
}

const noTask = { text: '', due_date: '', day_night_ind: 0 };
const active = '.k7r-jq-dm-active-tasks';
const entry = '.k7r-dm-task-new';
const entryButtons = '.k7r-dm-task-new .k7r-dm-task-buttons';
const completed = '.k7r-jq-dm-completed-tasks';

const defaults: ComponentDefaults<DMHandoffTaskList> = {
  tagName: 'dm-handoff-tasklist',
  templates: { k7r_tpl_dm_handoff_tasklist: template },
  initList: [{ method: '_fetchInputData', preventRender: true }],
  uiBindings: {
    loads: [active, completed],
    discard_changes: [active, entry, completed],
    additions: [active, entry],
    'new_task.due_date': [entryButtons],
    'new_task.day_night_ind': [entryButtons],
  },
  data: {
    ...editableFlags,
    pending_change: [],
    new_task: noTask,
    hide_completed_tasks_list: true,
    loads: 0,
    additions: 0,
  },
};

let lists = 0;

/**
 * What is to be done for a patient. Only what the user has changed is sent: a colleague may have worked on the other
 * tasks since they were loaded.
 */
export class DMHandoffTaskList
  extends EditableComponent<TaskListData, TaskRecord[]>
  implements TaskRowSurroundings
{
  readonly showsDayNight: boolean;
  dueOptions: readonly TaskDueOption[] = [];
  private _rows: DMHandoffInputTask[] = [];
  /** New tasks on their way to the server. */
  private _sentRows: DMHandoffInputTask[] = [];
  private _dataPatientId = 0;
  private readonly _loads = new Latest();

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffTaskList', defaults, parent, data, options);
    const { comp_options } = data.comp_def;
    this.showsDayNight = comp_options
      ? Boolean(parseRecord(comp_options).show_day_night)
      : isOn(parent.config.const_task_list_show_day_night);
    const { person_id, service_cd, team_id } = chartOf(data);
    const onReloadTasksList: MediatorHandlers['onReloadTasksList'] = list => {
      const isOwn =
        list.person_id === person_id && list.service_cd === service_cd && (list.team_id || 0) === team_id;
      if (isOwn) void this._fetchInputData();
    };
    parent.mediator.add(`DMHandoffTaskList ${++lists}`, { onReloadTasksList }, this);
    this.init();
  }

  protected override get _entry(): string {
    return this._data.new_task.text;
  }

  override discard(): void {
    if (this._data.unsaved_changes) {
      this._data.new_task = { ...noTask };
      this._rows = this._rows
        .filter(row => !row.isNew || row._data.is_locked)
        .map(row => (row.isNew ? row : new DMHandoffInputTask(this.parent, row._data.data_element, this)));
    }
    super.discard();
  }

  taskEdited(): void {
    this._compareRows();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_tasklist', this._buildDataOptionsTpl());
    const rowsIn = (isCompleted: boolean) => this._rows.filter(row => row.isInCompleted === isCompleted);
    this.fillSlot(element, active, () => rowsIn(false));
    this.fillSlot(element, `${completed} ul`, () => rowsIn(true));
    this.parent._jqmEnhance(element);
    this._setupEvents(element, !parts);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, new_task, hide_completed_tasks_list, loads } = this._data;
    const label = dueDateLabel(new_task.due_date, this.dueOptions, new Date());
    return {
      // A list that fails to load again still shows what it has.
      has_loaded: loads > 0,
      title: comp_def.header_title,
      new_task,
      due_date: this.parent.daxelMobileUtilities._parseAndFormatDateContent(label),
      time: this.showsDayNight && taskTime(new_task.day_night_ind),
      completed: this._rows.filter(row => row.isInCompleted).length,
      hide_completed_tasks_list,
    };
  }

  _setupEvents(element: HTMLElement, isWhole: boolean): void {
    const area = element.querySelector<HTMLTextAreaElement>(`${entry} textarea`);
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => this._takeText(area));
    }
    element.querySelector(`${completed} details`)?.addEventListener('toggle', ({ currentTarget }) => {
      this._data.hide_completed_tasks_list = !(currentTarget as HTMLDetailsElement).open;
    });
    if (!isWhole) return;
    const { data } = this;
    onActions(element, {
      due: () => this._chooseDueDate(),
      time: () => {
        data.new_task.day_night_ind = nextTaskTime(data.new_task.day_night_ind);
      },
      add: () => this._add(),
    });
  }

  private _takeText(area: HTMLTextAreaElement): void {
    const text = textIn(area, maxTaskLength);
    this._data.new_task.text = text;
    const add = this.jqDom.querySelector<HTMLButtonElement>('[data-action="add"]');
    if (add) add.disabled = !text;
    this._compared();
  }

  private _chooseDueDate(): void {
    const at = this.jqDom.querySelector(`${entry} [data-action="due"]`);
    if (!at) return;
    openDueDates(this.parent, {
      at,
      options: this.dueOptions,
      dueDate: '',
      onChosen: dueDate => {
        this.data.new_task.due_date = dueDate;
      },
    });
  }

  protected override _add(): void {
    const { text, due_date, day_night_ind } = this._data.new_task;
    if (!text) return;
    const task: TaskRecord = {
      task_id: 0,
      descr: _convertCharToAscii(text),
      due_date: due_date || noDueDate,
      sequence: 0,
      complete_ind: 0,
      delete_ind: 0,
      day_night_ind,
      upcoming_ind: 0,
      overdue_ind: 0,
    };
    this._rows.push(new DMHandoffInputTask(this.parent, task, this));
    this._data.new_task = { ...noTask };
    this.data.additions += 1;
    this._compareRows();
  }

  async _fetchInputData(resolve?: Resolve): Promise<void> {
    const isLatest = this._loads.start();
    const { element_type_id } = this._data.comp_def.daxel_options;
    const reply = await tryAsk(this, '_fetchInputData', '/pt_data/task_list/get', {
      ...chartOf(this._data),
      element_type_id: numberOf(element_type_id),
    });
    if (isLatest()) {
      if (reply) this._setListTasks(reply);
      this.data.api_error = !reply;
    }
    resolve?.();
  }

  /** What the user is changing stays as it is, on top of what has been loaded. */
  private _setListTasks(reply: TaskListReply): void {
    const edits = new Map(this._rows.map(row => [row._data.data_element.task_id, row.edits]));
    const added = this._rows.filter(row => row.isNew && (row.changed || this._sentRows.includes(row)));
    this.dueOptions = readDueOptions(reply);
    this._dataPatientId = numberOf(reply.data_patient_id);
    const loaded = readTasks(reply).map(
      task => new DMHandoffInputTask(this.parent, task, this, edits.get(task.task_id)),
    );
    this._rows = [...loaded, ...added];
    this.data.loads += 1;
    this._compareRows();
  }

  /** What is to be saved: the tasks that the user has changed. */
  private _compareRows(): void {
    this._data.pending_change = this._rows.flatMap(row => row.changed ?? []);
    this._compared();
  }

  protected override async _send(tasks: TaskRecord[]): Promise<boolean> {
    const { element_type_id, storage_level = '' } = this._data.comp_def.daxel_options;
    this._sentRows = this._rows.filter(row => row.isNew && row.changed);
    for (const row of this._sentRows) row.data.is_locked = true;
    const request = {
      ...chartOf(this._data),
      element_type_id: numberOf(element_type_id),
      storage_level,
      data_patient_id: this._dataPatientId,
      value: '' as const,
      tasks: tasks.map(task => taskUpdate(task, { delete_ind: task.delete_ind })),
    };
    const reply = await tryAsk(this, 'save', '/pt_data/task_list/update', request, { isWrite: true });
    if (!reply) for (const row of this._sentRows) row.data.is_locked = false;
    this._sentRows = [];
    return reply !== undefined;
  }

  protected override _sent(tasks: TaskRecord[]): void {
    const stored = new Map(tasks.map(task => [task.task_id, task]));
    for (const { isNew, _data } of this._rows)
      if (!isNew) Object.assign(_data.data_element, stored.get(_data.data_element.task_id));
    this._stored = [];
    this._compareRows();
    this.parent.mediator.broadcast('TaskListUpdate', [this._data.person_id]);
  }

  /** New tasks get their ids. Nobody has to wait for that. */
  protected override _afterSave(): void {
    void this._fetchInputData();
  }
}
