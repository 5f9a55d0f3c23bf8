import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { part } from '../app/pages/part';
import { store } from '../app/requests/store';
import { chartOf } from '../chart/PageComponent';
import { loadElements, singleValue } from '../fields/dataElements';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { closeToast, onTap } from '../ui';
import './DMPatientTaskList.css';
import { openHandoff } from '../handoff/openHandoff';
import { openSortPopup } from '../navigation/openSortPopup';
import { type PatientRowRecord, teamLabels } from '../records/records';
import template from './DMPatientTaskList.html?raw';
import { DMPatientTaskListItem } from './DMPatientTaskListItem';
import type { PatientTasks } from './PatientTasks';
import type { SortDirection } from './sorting';
import {
  filterTaskEntries,
  matchesDayNight,
  matchesTaskText,
  sortTaskEntries,
  type TaskListEntry,
  type TaskSortKey,
  taskEntries,
} from './taskEntries';
import { readTaskFilter, readTaskOrder, storeTaskFilter, storeTaskOrder } from './taskListSettings';

const sortChoices: { key: TaskSortKey; label: string; icon: string }[] = [
  { key: 'DUE_DATE', label: 'Due Date', icon: 'calendar' },
  { key: 'PATIENT_NAME', label: 'Patient Name', icon: 'person' },
  { key: 'DESCRIPTION', label: 'Description', icon: 'letters' },
  { key: 'DAY_NIGHT', label: 'Day Night', icon: 'clock' },
  { key: 'LOCATION', label: 'Location', icon: 'hospital' },
];

interface TaskListData {
  has_tasks_checked: boolean;
}

const defaults: ComponentDefaults<DMPatientTaskList> = {
  templates: { k7r_tpl_dm_patient_task_list_container: template },
  uiBindings: { has_tasks_checked: ['.k7r-jq-dm-nav-footer-patient-tasklist-actions-container'] },
};

/** The tasks of all patients on the list, and who is to be followed up overnight. */
export class DMPatientTaskList extends ComponentBase<TaskListData> {
  private _rows: DMPatientTaskListItem[];
  private readonly _formerPlaces: ReadonlyMap<string, number>;

  /** The ticks are the patient list's own: they outlast this view and show in the others. */
  constructor(
    parent: DAXELMobile,
    private readonly _patients: PatientRowRecord[],
    private readonly _tasks: PatientTasks,
    /** In whose place it comes. */
    former?: DMPatientTaskList,
  ) {
    super('DMPatientTaskList', defaults, parent, { has_tasks_checked: _tasks.isPending });
    this._formerPlaces = former?._places ?? new Map();
    const formerRows = new Map(former?._rows.map(row => [row.key, row]));
    const teamLabel = teamLabels(_patients);
    this._rows = taskEntries(_patients, new Date()).map(entry =>
      this._makeRow(entry, teamLabel(entry.patient), formerRows),
    );
    const handlers: MediatorHandlers = {
      onOpenSortTaskListPopup: () => this._openSortTaskListPopup(),
      onSortTaskList: (key, direction) => {
        this._applySort(key, direction);
        this._showRows();
        scrollTo(0, 0); // as the user has just asked
      },
      onTaskListFilter: text => this._taskListFilter(matchesTaskText(text)),
      onShowFilterTasksUpdated: filter => {
        storeTaskFilter(filter);
        this._taskListFilter(matchesDayNight(filter));
      },
      onUpdatePatientItemTask: pending => {
        this.data.has_tasks_checked = pending;
      },
    };
    parent.mediator.add('DMPatientTaskList', handlers, this);
    this.init();
  }

  protected override _init(): void {
    if (this._rows.length === 0) return;
    const { key, direction } = readTaskOrder();
    this._applySort(key, direction);
    filterTaskEntries(this._entries, matchesDayNight(readTaskFilter()));
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_patient_task_list_container', this._data);
    element
      .querySelector('.k7r-jq-dm-nav-footer-patient-tasklist-save-btn')
      ?.addEventListener('click', () => this._save());
    element
      .querySelector('.k7r-jq-dm-nav-footer-patient-tasklist-cancel-btn')
      ?.addEventListener('click', () => this._cancel());
    if (parts) return element;

    const list = part(element, 'ul', HTMLElement);
    list.addEventListener('change', ({ target }) => {
      const row = this._rowAt(target);
      if (row && target instanceof HTMLInputElement) this._boxChanged(row, target.checked);
    });
    onTap(
      list,
      (_, target) => {
        const row = this._rowAt(target);
        if (row) openHandoff(this.parent, row.entry.patient);
      },
      { on: '.k7r-jq-dm-patient-task-list-item-open-quickview' },
    );
    this._showRows(element);
    return element;
  }

  /**
   * The tasks in sight stay there when others above them have left or come. A tap that was on its way then would hit
   * another patient's task: it does nothing.
   */
  protected override _afterInDocument(): void {
    const drawn = this._places;
    const isRead = ([key, top]: [string, number]) => top > 0 && top < innerHeight && drawn.has(key);
    const shifts = [...this._formerPlaces].filter(isRead).map(([key, top]) => (drawn.get(key) ?? top) - top);
    const [least = 0] = shifts.sort((a, b) => Math.abs(a) - Math.abs(b)); // one that was put off is not followed
    if (least && scrollY > 0) scrollBy(0, least); // a step of none would end a smooth scroll
    const end = Math.max(...this._formerPlaces.values()) + 10;
    const hasMoved = [...this._places].some(
      ([key, top]) =>
        top < end && Math.abs(top - (this._formerPlaces.get(key) ?? Number.POSITIVE_INFINITY)) >= 10,
    );
    const atRest = { pointerEvents: 'none' };
    if (hasMoved) for (const { element } of this._rows) element.animate([atRest, atRest], 400);
  }

  /** Where the rows stand on screen; not those that a search or filter hides. */
  private get _places(): Map<string, number> {
    const shown = this._rows.filter(({ element }) => element.isConnected);
    return new Map(shown.map(({ key, element }) => [key, element.getBoundingClientRect().top]));
  }

  private _makeRow(
    entry: TaskListEntry,
    team: string,
    former: ReadonlyMap<string, DMPatientTaskListItem>,
  ): DMPatientTaskListItem {
    const row = new DMPatientTaskListItem(entry, this._isTicked(entry), team, former);
    const ending = row.isFollowup && this._tasks.endingFollowups.get(entry.person_id);
    if (ending) void row.waitFor(ending);
    return row;
  }

  private get _entries(): TaskListEntry[] {
    return this._rows.map(row => row.entry);
  }

  private _rowAt(target: EventTarget | null): DMPatientTaskListItem | undefined {
    return this._rows.find(row => target instanceof Node && row.element.contains(target));
  }

  /** Puts the rows that show into the list, in their order. */
  private _showRows(element = this.jqDom): void {
    const shown = this._rows.filter(row => !row.entry.filtered);
    part(element, 'ul', HTMLElement).replaceChildren(...shown.map(row => row.element));
    part(element, '.ui-empty', HTMLElement).hidden = shown.length > 0;
    const hidden = this._rows.length - shown.length;
    part(element, '.ui-empty b', HTMLElement).textContent =
      hidden > 0 ? 'No task matches your search or filter.' : 'Your task list is empty.';
    part(element, '.k7r-dm-patient-task-list-hidden', HTMLElement).textContent =
      hidden > 0 ? `Tasks hidden by your search or filter: ${hidden}` : '';
    this.parent.mediator.broadcast('PtTaskListRendered', [this._entries.map(entry => ({ ...entry }))]);
  }

  // Order and filters

  _applySort(key: TaskSortKey, direction: SortDirection): void {
    storeTaskOrder(key, direction);
    const rows = new Map(this._rows.map(row => [row.entry, row]));
    this._rows = sortTaskEntries(this._entries, key, direction).flatMap(entry => rows.get(entry) ?? []);
    this.parent.mediator.broadcast('TaskListSortUpdated', [key, direction]);
  }

  _openSortTaskListPopup(): void {
    openSortPopup(this.parent, {
      title: 'Task List Sort',
      question: 'How would you like to sort the task list?',
      group: 'patient-task-list-sort',
      idPrefix: 'k7r-sort-task-list-by-',
      buttonClass: 'k7r-jq-task-list-sort',
      choices: sortChoices,
      ...readTaskOrder(),
      // Another view may have taken the place of this one by then, with newly read tasks.
      onSort: (key, direction) => this.parent.mediator.broadcast('SortTaskList', [key, direction]),
    });
  }

  _taskListFilter(shows: (entry: TaskListEntry) => boolean): void {
    filterTaskEntries(this._entries, shows);
    this._showRows();
  }

  // Ticks

  private _isTicked({ task_id, patient }: TaskListEntry): boolean {
    return task_id !== undefined && this._tasks.isTicked(patient, task_id);
  }

  private _boxChanged({ entry }: DMPatientTaskListItem, checked: boolean): void {
    if (entry.task_id === undefined) void this._endFollowup(entry.person_id);
    else {
      this._tasks.tick(entry.patient, entry.task_id, checked);
      this._showTicks();
    }
  }

  /** A task shows more than once when its patient stands on the list with several sub-teams. */
  private _showTicks(): void {
    for (const row of this._rows) if (!row.isFollowup) row.tick(this._isTicked(row.entry));
  }

  private _cancel(): void {
    this._tasks.discard();
    this._showTicks();
  }

  private async _save(): Promise<void> {
    const unsaved = await this._tasks.save();
    if (unsaved.length > 0)
      this._tasks.tellUnsaved(
        unsaved,
        'An error occurred. Your changes may not have been saved. Please, try again. If the problem persist, please contact IT.',
      );
  }

  // Overnight follow-up

  /** Ends the follow-up in all of the patient's charts. */
  private async _endFollowup(personId: number): Promise<void> {
    const { endingFollowups, unendedFollowups } = this._tasks;
    if (unendedFollowups.delete(personId)) closeToast(); // it may tell of the try before
    const charts = this._patients.filter(patient => patient.person_id === personId);
    const ending = Promise.all(charts.map(chart => this._updateOvernightFollowup(chart, ''))).then(
      stored => !stored.includes(false),
    );
    endingFollowups.set(personId, ending);
    for (const row of this._rows)
      if (row.isFollowup && row.entry.person_id === personId) void row.waitFor(ending);
    const isStored = await ending;
    endingFollowups.delete(personId);
    if (isStored) this.parent.mediator.broadcast('OvernightFollowupUpdated', [personId, 0]);
    else unendedFollowups.add(personId);
  }

  async _updateOvernightFollowup(patient: PatientRowRecord, value: 'checked' | ''): Promise<boolean> {
    const { element_type_id, element_type, data_patient_id } = patient.overnight_followup;
    const update = {
      object_index: 1,
      element_type_id,
      element_type,
      storage_level: '',
      data_meaning: '',
      data_patient_id,
      values: singleValue(value),
    };
    const request = { ...chartOf(patient), elements: [update] };
    const { isDone } = await store(this, '_updateOvernightFollowup', '/pt_data/input/update', request, {
      items: [{ id: JSON.stringify(request), name: patient.patient_name }],
      failed: 'Failed to update Overnight Followup.',
      look: async items => {
        const asker = { parent: this.parent, className: this.className }; // another view may have taken the place of this one
        const found = await loadElements(asker, '_updateOvernightFollowup', patient, [element_type_id]);
        if (!found) throw new Error('The element could not be read');
        return found.elements[0]?.value === value ? items : [];
      },
    });
    return isDone;
  }
}
