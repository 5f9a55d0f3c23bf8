import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import { lockFields } from '../chart/lockFields';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults, copyOf } from '../framework';
import type { TaskDueOption, TaskRecord } from '../records/records';
import { bells } from '../records/rowDisplay';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import { dueDateLabel, taskBell, taskTime } from '../records/tasks';
import { onActions } from '../ui';
import template from './DMHandoffInputTask.html?raw';
import { openDueDates } from './openDueDates';
import { nextTaskTime } from './taskTimes';

/** In stored units. */
export const maxTaskLength = 250;

interface TaskRowData {
  /** As it is stored; a new one as it was added. */
  data_element: TaskRecord;
  /** As the user has it now. */
  pending_change: TaskRecord;
  /** It is on its way to the server, and has no id yet by which a change could follow it. */
  is_locked: boolean;
}

/** What the rows of a list share. */
export interface TaskRowSurroundings {
  readonly showsDayNight: boolean;
  readonly dueOptions: readonly TaskDueOption[];
  /** The user has changed the row. */
  taskEdited(): void;
}

const buttons = ['.k7r-dm-task-buttons'];

const defaults: ComponentDefaults<DMHandoffInputTask> = {
  tagName: 'list-item-task',
  templates: { k7r_tpl_dm_handoff_item_task: template },
  uiBindings: {
    is_locked: true,
    'pending_change.delete_ind': true,
    'pending_change.due_date': buttons,
    'pending_change.day_night_ind': buttons,
  },
  data: { is_locked: false },
};

/** One task with what the user has changed in it. The list sends it. */
export class DMHandoffInputTask extends ComponentBase<TaskRowData> {
  /** Where it stands until the list is loaded again, whatever the user ticks. */
  readonly isInCompleted: boolean;

  constructor(
    parent: DAXELMobile,
    task: TaskRecord,
    private readonly _list: TaskRowSurroundings,
    edits: Partial<TaskRecord> = {},
  ) {
    const pending_change = { ...copyOf(task), ...edits };
    super('DMHandoffInputTask', defaults, parent, { data_element: task, pending_change });
    this.isInCompleted = task.complete_ind === 1;
    this.init();
  }

  /** What differs from what is stored. An emptied description does not: no task is without one. */
  get edits(): Partial<TaskRecord> {
    const { data_element: stored, pending_change: pending } = this._data;
    const { descr, due_date, complete_ind, delete_ind, day_night_ind } = pending;
    const values = { descr: descr || stored.descr, due_date, complete_ind, delete_ind, day_night_ind };
    const changed = Object.entries(values).filter(([name, value]) => Reflect.get(stored, name) !== value);
    return Object.fromEntries(changed);
  }

  get isNew(): boolean {
    return this._data.data_element.task_id === 0;
  }

  /** The task as the user wants it, when that is not stored yet. */
  get changed(): TaskRecord | undefined {
    const { data_element, is_locked } = this._data;
    const { edits } = this;
    const isWanted = this.isNew ? !is_locked && !edits.delete_ind : Object.keys(edits).length > 0;
    return isWanted ? { ...data_element, ...edits } : undefined;
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_item_task', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    if (this._data.is_locked) lockFields(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { pending_change: task } = this._data;
    const bell = taskBell(task);
    const isCompleted = task.complete_ind === 1;
    const label = dueDateLabel(task.due_date, this._list.dueOptions, new Date());
    return {
      text: _convertAsciiToChar(task.descr),
      is_deleted: task.delete_ind === 1,
      is_completed: isCompleted,
      is_open: !isCompleted,
      bell: !isCompleted && bell && bells[bell],
      due_date: this.parent.daxelMobileUtilities._parseAndFormatDateContent(label),
      time: this._list.showsDayNight && taskTime(task.day_night_ind),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const change = (changes: Partial<TaskRecord>) => {
      Object.assign(this.data.pending_change, changes);
      this._list.taskEdited();
    };
    element.querySelector('input')?.addEventListener('change', ({ currentTarget }) => {
      change({ complete_ind: (currentTarget as HTMLInputElement).checked ? 1 : 0 });
    });
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => {
        const text = textIn(area, maxTaskLength);
        change({ descr: _convertCharToAscii(text) });
      });
    }
    onActions(element, {
      due: () => this._chooseDueDate(due_date => change({ due_date })),
      time: () => change({ day_night_ind: nextTaskTime(this._data.pending_change.day_night_ind) }),
      delete: () => change({ delete_ind: 1 }),
    });
  }

  private _chooseDueDate(onChosen: (dueDate: string) => void): void {
    const at = this.jqDom.querySelector('[data-action="due"]');
    const { pending_change: task } = this._data;
    if (!at) return;
    openDueDates(this.parent, {
      at,
      options: this._list.dueOptions,
      dueDate: task.due_date,
      isOverdue: taskBell(task) === 'overdue',
      onChosen,
    });
  }
}
