import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import type { RowOptions } from '../chart/EditableRows';
import { lockFields } from '../chart/lockFields';
import { onNewDay } from '../chart/onNewDay';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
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

/** What the rows of a list share. */
export interface TaskRowSurroundings {
  readonly showsDayNight: boolean;
  readonly dueOptions: readonly TaskDueOption[];
}

const buttons = ['.k7r-dm-task-buttons'];

const defaults: ComponentDefaults<DMHandoffInputTask> = {
  templates: { k7r_tpl_dm_handoff_item_task: template },
  uiBindings: {
    // As others have changed them: the user's own edits are on screen already.
    descr: ['textarea'],
    complete_ind: true,
    due_date: buttons,
    day_night_ind: buttons,
    upcoming_ind: buttons,
    overdue_ind: buttons,
  },
};

/** One task. It writes into its list's own record. */
export class DMHandoffInputTask extends ComponentBase<TaskRecord, RowOptions> {
  constructor(
    parent: DAXELMobile,
    task: TaskRecord,
    private readonly _list: TaskRowSurroundings,
    options: ComponentOptions<RowOptions>,
  ) {
    super('DMHandoffInputTask', defaults, parent, task, options);
    this.init();
  }

  protected override _init(): void {
    onNewDay(this, () => this.redraw(...buttons));
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_item_task', this._buildDataOptionsTpl());
    if (parts) this.jqDom.className = element.className; // its colour, too
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this.options.isReadOnly) lockFields(element);
  }

  _buildDataOptionsTpl() {
    const { _data: task } = this;
    const bell = taskBell(task);
    const isCompleted = task.complete_ind === 1;
    const label = dueDateLabel(task.due_date, this._list.dueOptions, new Date());
    return {
      text: _convertAsciiToChar(task.descr),
      is_completed: isCompleted,
      is_open: !isCompleted,
      bell: !isCompleted && bell && bells[bell],
      due_date: this.parent.daxelMobileUtilities._parseAndFormatDateContent(label),
      time: this._list.showsDayNight && taskTime(task.day_night_ind),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const { onEdited, onDeleted } = this.options;
    const change = (changes: Partial<TaskRecord>) => {
      Object.assign(this.data, changes);
      onEdited?.();
    };
    element.querySelector('input')?.addEventListener('change', ({ currentTarget }) => {
      this._data.complete_ind = (currentTarget as HTMLInputElement).checked ? 1 : 0;
      onEdited?.();
    });
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => {
        this._data.descr = _convertCharToAscii(textIn(area, maxTaskLength));
        onEdited?.();
      });
    }
    onActions(element, {
      due: () => this._chooseDueDate(due_date => change({ due_date })),
      time: () => change({ day_night_ind: nextTaskTime(this._data.day_night_ind) }),
      delete: () => onDeleted?.(),
    });
  }

  private _chooseDueDate(onChosen: (dueDate: string) => void): void {
    const at = this.jqDom.querySelector('[data-action="due"]');
    const { _data: task } = this;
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
