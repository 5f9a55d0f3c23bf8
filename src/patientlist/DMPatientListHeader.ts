import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { part } from '../app/pages/part';
import { isOn } from '../app/requests/reading';
import type { AvailabilityStatus } from '../app/session/sessionResources';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { DMNavPanel } from '../navigation/DMNavPanel';
import { readRoleFilters, roleFilterText } from '../navigation/roleFilters';
import { SearchField } from '../navigation/SearchField';
import { screenClass } from '../start';
import { announce, keepPlace, onActions } from '../ui';
import { addPatientPresets } from './addPatientPresets';
import '../navigation/mainHeader.css';
import './DMPatientListHeader.css';
import type { TeamInfoRecord } from '../records/records';
import template from './DMPatientListHeader.html?raw';
import { DMPatientListViewSelect, type ViewSelectData } from './DMPatientListViewSelect';
import type { PatientListNotes } from './events';
import { dischargeFilterFaces, sortFace, taskFilterFaces } from './headerFaces';
import { pendingNotice } from './PatientTasks';
import { notMemberNotice, readOnlyTeams } from './selection';
import { type PatientSortKey, readPatientOrder, type SortDirection } from './sorting';
import type { TaskSortKey } from './taskEntries';
import { readTaskFilter, readTaskOrder } from './taskListSettings';

interface HeaderData extends ViewSelectData {
  /** 0 all, 1 gray, 2 green, 3 red, 4 blue */
  discharge_plan_filter: number;
  /** 3 all, 2 day, 1 night, 0 not set */
  show_filtered_tasks: number;
  /** Whether the search field is closed. */
  hide_sort_filter: boolean;
  is_task_view: boolean;
  sort_type: PatientSortKey | TaskSortKey;
  sort_direction: SortDirection;
  /** False while patients are being selected. */
  hide_action_menu_left: boolean;
  number_of_selected_patients: number;
  all_checkboxes_selected: boolean;
  availability_status: AvailabilityStatus | undefined;
  /** Whose patients alone the list shows; a filter stays on over sign-ins, and must not hide patients unseen. */
  role_filter: string;
  team_security_warn: boolean;
  notes: PatientListNotes | null;
}

const left = ['.k7r-jq-dm-header-left'];
const right = ['.k7r-jq-dm-header-right'];
const banner = ['.k7r-jq-dm-header-banner'];

const defaults: ComponentDefaults<DMPatientListHeader> = {
  templates: { k7r_tpl_dm_header: template },
  uiBindings: {
    discharge_plan_filter: right,
    show_filtered_tasks: right,
    hide_sort_filter: right,
    is_task_view: right,
    sort_type: right,
    sort_direction: right,
    hide_action_menu_left: [...left, ...right],
    number_of_selected_patients: left,
    all_checkboxes_selected: left,
    availability_status: left,
    role_filter: banner,
    team_security_warn: banner,
    notes: banner,
  },
  data: {
    discharge_plan_filter: 0,
    show_filtered_tasks: 3,
    hide_sort_filter: true,
    is_task_view: false,
    sort_type: 'PATIENT_NAME',
    sort_direction: 'ASC',
    hide_action_menu_left: true,
    number_of_selected_patients: 0,
    all_checkboxes_selected: false,
    role_filter: '',
    team_security_warn: false,
    notes: null,
  },
};

/** The bar above the list: search, filters, order, the choice of view, and patients to add. */
export class DMPatientListHeader extends ComponentBase<HeaderData> {
  teamInfo: TeamInfoRecord[] = [];
  /** Whether it is yet to come for the teams that the user has now. */
  private _isTeamInfoDue = true;
  patient_list_has_pending_changes = false;
  private readonly _search = new SearchField(this, '#k7r-dm-header-search', 1000, text => {
    if (text) scrollTo(0, 0); // to the first that matches
    this._searchFor(text);
  });
  private readonly _actions: Record<string, () => void> = {
    menu: () => this.navPanel.openPanel(),
    filter: () => this._stepFilter(),
    sort: () =>
      this.parent.mediator.broadcast(this._data.is_task_view ? 'OpenSortTaskListPopup' : 'OpenSortListPopup'),
    search: () => this._toggleSearch(),
    add: () => this._addPatient(),
    explain: () => this._explainReadOnly(),
    reload: () => this.parent.mediator.broadcast('RequestToReloadPatients'),
  };

  constructor(
    parent: DAXELMobile,
    readonly navPanel: Pick<DMNavPanel, 'openPanel'>,
    data: Pick<HeaderData, 'option_menu_config'>,
  ) {
    super('DMPatientListHeader', defaults, parent, {
      ...data,
      availability_status: parent.userPrefs.availability_status,
    });
    this.init();
  }

  /** What comes and goes above the rows leaves the finger the one it was on. */
  override flush(): void {
    const rows = this.jqDom.closest('.ui-page')?.querySelector<HTMLElement>('main ul');
    if (rows) keepPlace(rows, () => super.flush());
    else super.flush();
  }

  protected override _init(): void {
    this._listen();
    this.registerChild(new DMPatientListViewSelect(this.parent, this.data), 'view-select-menu-button');
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_header', this._buildDataOptionsTpl());
    if (parts) return element;

    part(element, '.k7r-jq-dm-header-center', HTMLElement).append(this._search.element);
    onActions(element, this._actions);
    element.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement) || target.id !== 'k7r-dm-header-select-all') return;
      this.parent.mediator.broadcast('ChangeSelectedPatients', [target.checked]);
      this.data.all_checkboxes_selected = target.checked;
    });
    return element;
  }

  /** Whether a search was open. */
  closeSearch(): boolean {
    const isOpen = !this._data.hide_sort_filter;
    if (isOpen) this._toggleSearch();
    return isOpen;
  }

  /** Whether ticked tasks wait to be saved, which the user is then told. */
  warnOfPendingChanges(): boolean {
    if (this.patient_list_has_pending_changes) this.parent.showNotification(pendingNotice, { type: 'error' });
    return this.patient_list_has_pending_changes;
  }

  _buildDataOptionsTpl() {
    const { _data: data } = this;
    const { is_task_view: isTaskView } = data;
    return {
      ...data,
      is_not_disturb_status_selected: data.availability_status === 'DO_NOT_DISTURB',
      has_view_select: isTaskView || data.hide_action_menu_left,
      filter: isTaskView
        ? taskFilterFaces[data.show_filtered_tasks]
        : dischargeFilterFaces[data.discharge_plan_filter],
      sort: sortFace(data.sort_type, data.sort_direction),
    };
  }

  private _listen(): void {
    const checkTeams = () => this._checkTeamSecurityAddRemovePatient();
    const endSelection = () => {
      this.data.all_checkboxes_selected = false;
      this.data.hide_action_menu_left = true;
    };
    const handlers: MediatorHandlers = {
      onHasPendingChanges: () => this.patient_list_has_pending_changes,
      onTeamInfoLoaded: teams => {
        this.teamInfo = teams;
        this._isTeamInfoDue = false;
        checkTeams();
      },
      onUserPrefsUpdated: () => {
        this._endDischargeFilter();
        this._isTeamInfoDue = true;
        checkTeams();
      },
      onUserJoinTeam: () => {
        this.data.team_security_warn = false;
      },
      onPatientListViewUpdated: view => {
        this.data.view_selected = view;
        this.data.is_task_view = view === 'Task List';
        this._readStored();
      },
      // Newly loaded patients and newly built tasks come unfiltered.
      onPtListLoaded: () => {
        this.data.role_filter = roleFilterText(readRoleFilters(phoneStorage, this.parent.userId));
        this._filterPatientsAgain();
      },
      onPtListNoted: notes => {
        this.data.notes = notes;
      },
      onNavPanelRoleFilterSelected: (_patients, filters) => {
        const filter = roleFilterText(filters);
        if (filter && filter !== this._data.role_filter) scrollTo(0, 0); // the panel tells it whenever it closes
        this.data.role_filter = filter;
      },
      onPtListRendered: (_patients, _list, view) => {
        if (view !== 'Task List') return;
        if (this._search.text) this._searchFor(this._search.text);
        // Nobody noted a filter that was chosen while no tasks were on screen.
        else if (this._data.show_filtered_tasks !== readTaskFilter()) this._sendFilter();
      },
      onTaskListSortUpdated: (key, direction) => {
        this.data.sort_type = key;
        this.data.sort_direction = direction;
      },
      onUpdatePatientItemTask: pending => {
        this.patient_list_has_pending_changes = pending;
      },
      onOpenLeftActionMenu: hidden => {
        this.data.hide_action_menu_left = hidden;
      },
      onCloseLeftActionMenu: endSelection,
      onRequestToRemovePatients: endSelection,
      onCountTotalNumberOfSelectedPatients: (selected, shown) => {
        if (selected > 0 && selected !== this._data.number_of_selected_patients)
          announce(selected === 1 ? '1 patient selected' : `${selected} patients selected`);
        this.data.number_of_selected_patients = selected;
        this.data.all_checkboxes_selected = selected > 0 && selected === shown;
      },
      onAvailabilityStatusChanged: status => {
        this.data.availability_status = status;
      },
      onDischargePlanItemUpdate: () => this._endDischargeFilter(),
    };
    this.parent.mediator.add('DMPatientListHeader', handlers, this);
  }

  /** Order and filter as the list of this view has them. */
  private _readStored(): void {
    const { is_task_view: isTaskView } = this._data;
    const { key, direction } = isTaskView ? readTaskOrder() : readPatientOrder(this.parent.username);
    this.data.sort_type = key;
    this.data.sort_direction = direction;
    if (isTaskView) this.data.show_filtered_tasks = readTaskFilter();
    this._search.label = isTaskView ? 'Search task list' : 'Search patient list';
  }

  // Search and filters

  private _toggleSearch(): void {
    const isOpening = this._data.hide_sort_filter;
    this.data.hide_sort_filter = !isOpening;
    if (isOpening) this._search.open();
    else this._search.close();
  }

  private _searchFor(text: string): void {
    const { mediator } = this.parent;
    if (this._data.is_task_view) mediator.broadcast('TaskListFilter', [text]);
    else if (text.length !== 1) mediator.broadcast('NewPtListFilter', [text]);
    // A search replaces the filter; when it ends, the filter that the header still shows holds again.
    const { is_task_view, show_filtered_tasks, discharge_plan_filter } = this._data;
    if (text === '' && (is_task_view ? show_filtered_tasks !== 3 : discharge_plan_filter !== 0))
      this._sendFilter();
  }

  private _filterPatientsAgain(): void {
    const { is_task_view, discharge_plan_filter } = this._data;
    if (!is_task_view && this._search.text.length > 1) this._searchFor(this._search.text);
    else if (discharge_plan_filter !== 0)
      this.parent.mediator.broadcast('UpdatePtListDischargeFilter', [discharge_plan_filter]);
  }

  /** Also for the patients on screen: they stay there when no others can be loaded. */
  private _endDischargeFilter(): void {
    if (this._data.discharge_plan_filter === 0) return;
    this.data.discharge_plan_filter = 0;
    this.parent.mediator.broadcast('UpdatePtListDischargeFilter', [0]);
    this._filterPatientsAgain();
  }

  private _stepFilter(): void {
    const { data } = this;
    if (data.is_task_view) data.show_filtered_tasks = (data.show_filtered_tasks + 3) % 4;
    else data.discharge_plan_filter = (data.discharge_plan_filter + 1) % 5;
    scrollTo(0, 0);
    this._sendFilter();
  }

  private _sendFilter(): void {
    const { is_task_view, show_filtered_tasks, discharge_plan_filter } = this._data;
    const { mediator } = this.parent;
    if (is_task_view) mediator.broadcast('ShowFilterTasksUpdated', [show_filtered_tasks]);
    else mediator.broadcast('UpdatePtListDischargeFilter', [discharge_plan_filter]);
  }

  // Patients to add, and who may

  /** A secured team's list is read-only for those who are not on the team. */
  _checkTeamSecurityAddRemovePatient(): void {
    this.data.team_security_warn = this._closedTeams().length > 0;
  }

  private _closedTeams(): TeamInfoRecord[] {
    return readOnlyTeams(this.teamInfo, isOn(this.parent.userPrefs.team_read_only_sec));
  }

  private _explainReadOnly(): void {
    const TeamSecurityWarn = screenClass('DMTeamSecurityWarn');
    const warning = new TeamSecurityWarn(this.parent, { team_info: this.teamInfo, is_patient_list: true });
    this.parent.showPopup(warning.render(), true);
  }

  private _addPatient(): void {
    const closed = this._closedTeams();
    if (closed.length > 0) {
      this.parent.showNotification(notMemberNotice(closed), { type: 'error' });
      return;
    }
    if (this._isTeamInfoDue) {
      this.parent.showNotification('Your teams are still loading. Please try again in a moment.');
      return;
    }
    if (this.warnOfPendingChanges()) return;
    const selections = this.parent.mediator.broadcast('GetTeamSelections');
    const AddPatient = screenClass('DMAddPatient');
    const page = new AddPatient(this.parent, this.parent.jqPtListPage, addPatientPresets(selections));
    this.parent.openPage(page.render(), null, true);
  }
}
