import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { part } from '../app/pages/part';
import { tryAsk } from '../app/requests/ask';
import { isOn, numberOf, parseRecord } from '../app/requests/reading';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { readDueOptions, readTasks, type TaskDueOption, type TaskRecord } from '../records/records';
import { _convertCharToAscii } from '../records/storedText';
import { dueDateLabel, noDueDate, taskTime, taskUpdate } from '../records/tasks';
import { type Markup, onActions } from '../ui';
import { DMHandoffInputTask, maxTaskLength, type TaskRowSurroundings } from './DMHandoffInputTask';
import '../chart/component.css';
import './DMHandoffTaskList.css';
import type { EditableData } from '../chart/EditableComponent';
import { EditableRows } from '../chart/EditableRows';
import { onNewDay } from '../chart/onNewDay';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import { changedRows, type Rows } from '../chart/rows';
import template from './DMHandoffTaskList.html?raw';
import { openDueDates } from './openDueDates';
import { nextTaskTime } from './taskTimes';

interface TaskLists {
  tasks: TaskRecord[];
  task_due_dates: TaskDueOption[];
  data_patient_id: number;
}

interface TaskListData extends EditableData<Rows<TaskRecord>, TaskLists> {
  /** What is being written in the entry line. */
  new_task: { text: string; due_date: string; day_night_ind: number };
  hide_completed_tasks_list: boolean;
}

const noTask = { text: '', due_date: '', day_night_ind: 0 };
const active = '.k7r-jq-dm-active-tasks';
const entry = '.k7r-dm-task-new';
const entryButtons = '.k7r-dm-task-new .k7r-dm-task-buttons';
const completed = '.k7r-jq-dm-completed-tasks';

const defaults: ComponentDefaults<DMHandoffTaskList> = {
  templates: { k7r_tpl_dm_handoff_tasklist: template },
  uiBindings: {
    'new_task.due_date': [entryButtons],
    'new_task.day_night_ind': [entryButtons],
  },
  data: {
    pending_change: {},
    new_task: noTask,
    hide_completed_tasks_list: true,
  },
};

/**
 * What is to be done for a patient. Only what the user has changed is sent: a colleague may have worked on the other
 * tasks since they were loaded.
 */
export class DMHandoffTaskList
  extends EditableRows<TaskListData, TaskRecord, TaskLists>
  implements TaskRowSurroundings
{
  readonly showsDayNight: boolean;
  protected override readonly _kind = {
    id: 'task_id',
    edits: ['descr', 'due_date', 'complete_ind', 'day_night_ind'],
    date: 'due_date',
  } as const;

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
      if (isOwn) void this._fetchValue();
    };
    parent.mediator.listen(this, { onReloadTasksList });
    this.init();
  }

  protected override _init(): void {
    onNewDay(this, () => this.redraw(entryButtons));
  }

  get dueOptions(): readonly TaskDueOption[] {
    return this._data.data_element?.task_due_dates ?? [];
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_tasklist', this._buildDataOptionsTpl());
    const onEdited = () => this._compared();
    const fill = (slot: string, isCompleted: boolean) =>
      this.fillSlot<DMHandoffInputTask>(element, slot, former =>
        this._rowsIn(
          former,
          (task, options) => new DMHandoffInputTask(this.parent, task, this, { ...options, onEdited }),
          name => this._isCompleted(name) === isCompleted,
        ),
      );
    fill(active, false);
    fill(`${completed} ul`, true);
    this.parent._jqmEnhance(element);
    this._setupEvents(element, !parts);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, new_task, hide_completed_tasks_list } = this._data;
    return {
      title: comp_def.header_title,
      new_task,
      due_date: this._dueText(new_task.due_date),
      time: this.showsDayNight && taskTime(new_task.day_night_ind),
      completed: Object.keys(this._stored).filter(name => this._isCompleted(name)).length,
      hide_completed_tasks_list,
    };
  }

  _setupEvents(element: HTMLElement, isWhole: boolean): void {
    this._followEntry(part(element, entry, HTMLElement), maxTaskLength, text => {
      this._data.new_task.text = text;
    });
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
    });
  }

  private _chooseDueDate(): void {
    const at = this.jqDom.querySelector(`${entry} [data-action="due"]`);
    if (!at) return;
    openDueDates(this.parent, {
      at,
      options: this.dueOptions,
      dueDate: this._data.new_task.due_date,
      isNew: true,
      onChosen: dueDate => {
        this.data.new_task.due_date = dueDate;
      },
    });
  }

  private _dueText(dueDate: string): string {
    const label = dueDateLabel(dueDate, this.dueOptions, new Date());
    return this.parent.daxelMobileUtilities._parseAndFormatDateContent(label);
  }

  protected override async _load(): Promise<TaskLists | undefined> {
    const { element_type_id } = this._data.comp_def.daxel_options;
    const request = { ...chartOf(this._data), element_type_id: numberOf(element_type_id) };
    const reply = await tryAsk(this._asker, '_fetchInputData', '/pt_data/task_list/get', request);
    if (!reply) return undefined;
    const data_patient_id = numberOf(reply.data_patient_id);
    return { tasks: readTasks(reply), task_due_dates: readDueOptions(reply), data_patient_id };
  }

  /** Without those that are marked as deleted. */
  protected override _readRows({ tasks }: TaskLists): TaskRecord[] {
    return tasks.filter(({ delete_ind }) => delete_ind !== 1);
  }

  protected override async _send(tasks: Rows<TaskRecord>): Promise<boolean> {
    const { element_type_id, storage_level = '' } = this._data.comp_def.daxel_options;
    const request = {
      ...chartOf(this._data),
      element_type_id: numberOf(element_type_id),
      storage_level,
      data_patient_id: this._data.data_element?.data_patient_id ?? 0,
      value: '' as const,
      tasks: changedRows(this._stored, tasks).map(({ row, isDeleted }) =>
        taskUpdate(row, { delete_ind: isDeleted ? 1 : 0 }),
      ),
    };
    const reply = await tryAsk(this, 'save', '/pt_data/task_list/update', request, { isWrite: true });
    return reply !== undefined;
  }

  protected override _sent(): void {
    this.parent.mediator.broadcast('TaskListUpdate', [this._data.person_id]);
    this.redraw(); // what is completed now moves
    void this._fetchValue();
  }

  protected override _shown(value: unknown, member: string): string | Markup {
    if (member === 'due_date') return this._dueText(String(value)) || 'No due date';
    return member === 'day_night_ind' ? taskTime(Number(value)).word : super._shown(value, member);
  }

  protected override get _entry(): string {
    return this._data.new_task.text;
  }

  protected override _newRow(): TaskRecord {
    const { text, due_date, day_night_ind } = this._data.new_task;
    return {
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
  }

  protected override _clearEntry(): void {
    this._data.new_task = { ...noTask };
  }

  /** A task stays where it is until it is stored, whatever the user ticks. */
  private _isCompleted(name: string): boolean {
    return this._stored[name]?.complete_ind === 1;
  }
}
