import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMPatientListItem.html?raw';
import './DMPatientListItem.css';
import { isSameRecord, longWord, type PatientRowRecord, rowKey, type TaskRecord } from '../records/records';
import {
  acuityLevels,
  admission,
  bells,
  dischargeSign,
  type RowOptions,
  shortAge,
} from '../records/rowDisplay';
import { _convertAsciiToChar } from '../records/storedText';
import { openTasks, taskBell, tasksOf } from '../records/tasks';
import type { ListedPatients } from './ListedPatients';
import type { PatientTasks } from './PatientTasks';

interface RowData {
  show_all_tasks: boolean;
}

/** What a row asks of its list. */
interface ListOfRow {
  readonly patients: Pick<ListedPatients, 'teamLabel'>;
  readonly tasks: Pick<PatientTasks, 'isTicked'>;
  options(): RowOptions;
}

const defaults: ComponentDefaults<DMPatientListItem> = {
  // Its indentation would be thousands of empty texts in a long list.
  templates: { k7r_tpl_dm_patient_list_item: template.replace(/\n\s*/g, '') },
  uiBindings: { show_all_tasks: true },
  data: { show_all_tasks: false },
};

/** One patient on one team, in the Day and Night views. The list handles what is done to it. */
export class DMPatientListItem extends ComponentBase<RowData> {
  private _team = '';

  constructor(
    parent: DAXELMobile,
    public ptData: PatientRowRecord,
    private readonly _list: ListOfRow,
  ) {
    super('DMPatientListItem', defaults, parent);
    this.init();
  }

  /** The patient's name, and the team where other rows are the same patient's: for controls that only a screen reader names. */
  get whose(): string {
    const { patient_name } = this.ptData;
    return this._team ? `${patient_name}, ${this._team}` : patient_name;
  }

  toggleTasks(): void {
    this.data.show_all_tasks = !this._data.show_all_tasks;
  }

  select(selected: boolean): void {
    this.ptData.selected = selected;
    const box = this.jqDom.querySelector<HTMLInputElement>('.k7r-jq-dm-pt-list-cell-select-checkbox');
    if (box) box.checked = selected;
  }

  /** Puts a newly loaded record in the place of the former one, unless the row would look different with it. */
  takes(record: PatientRowRecord): boolean {
    if (!isSameRecord(record, this.ptData) || this._list.patients.teamLabel(record) !== this._team)
      return false;
    this.ptData = record;
    return true;
  }

  protected override _render(): HTMLElement {
    this._team = this._list.patients.teamLabel(this.ptData);
    return this.renderTemplate('k7r_tpl_dm_patient_list_item', this._buildDataOptionsTpl(new Date()));
  }

  _buildDataOptionsTpl(now: Date) {
    const { ptData: row } = this;
    const { showsReason, showsAcuity, showsDischarge, showsFollowup } = this._list.options();
    const { label, reason } = admission(row);
    const isDischarged = row.disch_ind === 1;
    const { daxelMobileUtilities } = this.parent;
    const inSiteOrder = (date: string) => daxelMobileUtilities._parseAndFormatDateContent(date);
    return {
      person_id: row.person_id,
      team_id: row.team_id,
      sub_team_id: row.sub_team_id,
      key: rowKey(row),
      selected: row.selected,
      select_disabled: row.select_disabled,
      patient_name: row.patient_name,
      letters: longWord(row.patient_name),
      whose: this.whose,
      is_discharged: isDischarged,
      gender: row.gender.charAt(0).toUpperCase(),
      age: shortAge(row, now),
      unit: isDischarged ? '-' : row.unit,
      room: isDischarged ? '-' : row.room,
      team: this._team,
      day_label: label,
      reason: showsReason && reason,
      acuity: showsAcuity && acuityLevels[row.acuity_ind ?? -1],
      discharge: showsDischarge && dischargeSign(row, now, inSiteOrder),
      is_followed_up: showsFollowup && row.overnight_followup.checked_ind === 1,
      ...this._taskOptions(),
    };
  }

  /** The tasks as lines, or how many there are. */
  private _taskOptions() {
    const { showsTasks, maxTasks } = this._list.options();
    const isTaskList = this.ptData.handoff_fields[0]?.col_type === 'TASKLIST';
    const all = isTaskList ? tasksOf(this.ptData) : [];
    if (!showsTasks || all.length === 0) {
      const open = openTasks(all).length;
      const bell = mostUrgentBell(all);
      return { task_count: (open > 0 || bell) && { open, bell } };
    }
    // Completed tasks take up lines too, and must not push an open one out of reach.
    const openBelow = openTasks(all.slice(maxTasks));
    const hasMore = openBelow.length > 0;
    const showsAll = hasMore && this._data.show_all_tasks;
    return {
      has_task_lines: true,
      has_more_tasks: hasMore,
      show_all_tasks: showsAll,
      task_total: all.length,
      bell_below: mostUrgentBell(openBelow),
      tasks: (showsAll ? all : all.slice(0, maxTasks)).map(task => {
        const urgency = taskBell(task);
        const isSaved = task.complete_ind === 1;
        return {
          task_id: task.task_id,
          text: _convertAsciiToChar(task.descr),
          bell: urgency && bells[urgency],
          is_saved: isSaved,
          is_completed: isSaved || this._list.tasks.isTicked(this.ptData, task.task_id),
        };
      }),
    };
  }
}

function mostUrgentBell(tasks: readonly TaskRecord[]) {
  const found = tasks.map(taskBell);
  return found.includes('overdue') ? bells.overdue : found.includes('upcoming') ? bells.upcoming : null;
}
