import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { savedNavFilter } from '../app/navFilter';
import { ComponentBase, type ComponentDefaults, copyOf, opaque, type Resolve } from '../framework';
import type { RoleFilters } from '../navigation/records';
import { readRoleFilters } from '../navigation/roleFilters';
import { screenClass } from '../start';
import { closeToast, keepPlace, markup, onTap } from '../ui';
import { buildHeaders, fitColumns, type PreparedColumn, prepareColumns, sortableColumns } from './columns';
import template from './DMPatientList.html?raw';
import './DMPatientList.css';
import { openSortPopup } from '../navigation/openSortPopup';
import {
  isSameRecord,
  type PatientListProviderRecord,
  type PatientRowRecord,
  readPatients,
  readProviders,
  readTeams,
  type TeamInfoRecord,
  teamLabels,
} from '../records/records';
import { type RowOptions, rowOptions } from '../records/rowDisplay';
import { removeTask } from '../records/tasks';
import { DMPatientTaskList } from './DMPatientTaskList';
import type { PatientListNotes } from './events';
import { applyFilter, filterByRoleProviders, matchesDischarge, matchesText } from './filters';
import { logSeenPatients } from './logSeenPatients';
import type { OptionMenuConfig } from './options';
import { PatientListLoads } from './PatientListLoads';
import { PatientRows } from './PatientRows';
import { PatientSelection } from './PatientSelection';
import { PatientTasks } from './PatientTasks';
import type { PatientListReply } from './resources';
import { selectAgain, selectedRows, withoutRows } from './selection';
import {
  isPatientSortKey,
  type PatientSortKey,
  readPatientOrder,
  type SortDirection,
  sortPatients,
  storePatientOrder,
} from './sorting';
import type { ListView } from './views';

/** What the list asks of the page's navigation panel. */
export interface RoleSelectors {
  /** Offers the roles of newly loaded patients as filters. */
  _refreshListContentRoleSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void;
}

/** The page's own record, to which the list adds its keys. */
export interface PatientListData {
  view_selected: ListView | null;
  option_menu_config: OptionMenuConfig;
  /** Those that the role filter lets in, in the order on screen; null until they are loaded. */
  patient_list: PatientRowRecord[] | null;
  provider_list: PatientListProviderRecord[] | null;
  team_info: TeamInfoRecord[] | null;
  col_list: PreparedColumn[] | null;
  sort_col_type: PatientSortKey;
  sort_direction: SortDirection;
  no_team_selection: boolean;
  has_errors: boolean;
  disable_patient_list: boolean;
  /** 1 while the inbox holds unread critical results. */
  important_ind: number;
}

/** What stands in the list's place. "hidden": the role filter lets nobody in. */
type Body = 'loading' | 'failed' | 'empty' | 'hidden' | 'tasks' | 'rows';

const defaults: ComponentDefaults<DMPatientList> = {
  templates: { k7r_tpl_dm_patient_list_container: template },
  initList: [
    { method: '_fetchPatients', blocks: false },
    { method: '_fetchTeamInfo', blocks: false },
  ],
  uiBindings: {
    view_selected: true,
    '/^option_menu_config/': true,
    important_ind: ['.k7r-dm-patient-list-inbox-critical-results-banner-container'],
  },
  dataBindings: {
    patient_list: { methods: ['_showPatients'], after: true },
    team_info: { methods: ['_showPatients'], after: true },
    has_errors: { methods: ['_showPatients'], after: true },
    view_selected: { methods: ['_forgetRows'] },
    '/^option_menu_config/': { methods: ['_forgetRows'] },
  },
  data: {
    patient_list: null,
    provider_list: null,
    team_info: null,
    col_list: null,
    sort_col_type: 'PATIENT_NAME',
    sort_direction: 'ASC',
    no_team_selection: false,
    has_errors: false,
    disable_patient_list: false,
    important_ind: 0,
  },
};

const sortIcons: Partial<Record<PatientSortKey, string>> = {
  PATIENT_NAME: 'person',
  LOCATION: 'hospital',
  DISCH_PLANNING_DATE: 'calendar',
  DISCH_PLANNING_STATUS: 'circle',
};

/** The patients of the user's teams: the body of the start page. */
export class DMPatientList extends ComponentBase<PatientListData> {
  /** All that were loaded, in the order on screen. */
  patients: PatientRowRecord[] = [];
  /** Names the team of a patient who is listed more than once. */
  teamLabel = teamLabels([]);
  readonly rows = new PatientRows(this);
  readonly tasks = new PatientTasks(this);
  readonly selection = new PatientSelection(this);
  private readonly _loads = new PatientListLoads(this);
  /** Whose patients were asked for: the saved choice of teams. */
  private _teams: string | undefined;
  private _loadedAt = new Date();
  private _notes: PatientListNotes = { is_loading: false, outdated_since: '', stray_ticks: '' };
  private _drawn: { body?: Body; patients?: readonly PatientRowRecord[] | null } = {};
  private readonly _headerSize = new ResizeObserver(([entry]) =>
    this._applyColWidths(entry?.contentRect.width ?? 0),
  );

  constructor(
    parent: DAXELMobile,
    readonly navPanel: RoleSelectors,
    data: Pick<PatientListData, 'view_selected' | 'option_menu_config'>,
  ) {
    super('DMPatientList', defaults, parent, data);
    this._answerEvents();
    // A row says "today" and "tomorrow". A phone may sleep past midnight, and its timers with it.
    this.own(parent.session.every(60_000, () => this._followDay()));
    this.init();
  }

  override flush(): void {
    super.flush();
    this._showPatients();
    super.flush();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_patient_list_container', this._buildDataOptionsTpl());
    this.fillSlot(element, 'inbox-critical-results-banner', () => {
      const Banner = screenClass('DMInboxCriticalResultsBanner');
      return new Banner(this.parent, { is_inbox: false });
    });
    if (!parts) this._renderList(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (element === this.jqDom) this._tellRendered();
  }

  protected override _destroy(): void {
    this._headerSize.disconnect();
  }

  // What others ask of it

  /** What the user's options let the rows show in this view. */
  get rowOptions(): RowOptions {
    return rowOptions(this._data.option_menu_config, this._data.view_selected);
  }

  isTicked(row: PatientRowRecord, taskId: number): boolean {
    return this.tasks.isTicked(row, taskId);
  }

  get page(): HTMLElement | null {
    return this.jqDom.closest<HTMLElement>('.ui-page');
  }

  get hasPatients(): boolean {
    return this._data.patient_list !== null;
  }

  get listed(): readonly PatientRowRecord[] {
    return this._data.patient_list ?? [];
  }

  get teams(): readonly TeamInfoRecord[] {
    return this._data.team_info ?? [];
  }

  get providers(): readonly PatientListProviderRecord[] {
    return this._data.provider_list ?? [];
  }

  /** The answer to a running load may lack what changes now: then the list is asked for once more. */
  change<T>(change: () => T): T | undefined {
    if (this._loads.isLoading) this._fetchPatients();
    return this.hasPatients ? change() : undefined;
  }

  /** Takes removed patients out. */
  drop(rows: readonly PatientRowRecord[]): void {
    this.change(() => {
      this.patients = withoutRows(this.patients, rows);
      this.teamLabel = teamLabels(this.patients);
      this._show(withoutRows(this._data.patient_list ?? [], rows));
    });
  }

  /** Shows what has changed within some records. */
  refresh(isChanged: (row: PatientRowRecord) => boolean): void {
    this.rows.refresh(isChanged);
    this.refreshTaskList();
  }

  refreshTaskList(): void {
    const { patient_list, view_selected } = this._data;
    if (patient_list && view_selected === 'Task List') this._show(patient_list);
  }

  patientsFailed(): void {
    if (this.hasPatients) {
      this._note({ is_loading: false, outdated_since: dayjs(this._loadedAt).format('HH:mm') });
      return;
    }
    this.data.has_errors = true;
    this.parent.mediator.broadcast('PtListFailed');
  }

  offerRetry(): void {
    this.data.team_info = null;
    this.data.has_errors = true;
  }

  showStrayTicks(names: readonly string[]): void {
    this._note({ stray_ticks: names.join('; ') });
  }

  // What it hears of

  private _answerEvents(): void {
    const { parent, selection, tasks } = this;
    const handlers: MediatorHandlers = {
      onGetPatientList: () => this._copyOfPatients(),
      onGetTeamInfo: () => this._copyOfTeams(),

      onUserPrefsUpdated: () => {
        if (savedTeams(parent) !== this._teams) this._forgetPatients();
        this._fetchTeamInfo();
        this._refreshPtList();
      },
      onRequestToReloadPatients: () => this._refreshPtList(),
      onPatientAdded: () => this._refreshPtList(),
      onDischargePlanItemUpdate: () => this._refreshPtList(),

      onNavPanelReload: isReloading => this._disable(isReloading),
      onPatientListViewUpdated: view => this._changeView(view),
      onOptionMenuConfigUpdated: options => {
        this.data.option_menu_config = options;
      },
      onNewUnreadItemsCount: (_unread, important) => {
        this.data.important_ind = important;
        keepPlace(this.rows.element, () => this.flush());
      },

      onNewPtListFilter: text => this._filter(matchesText(text)),
      onUpdatePtListDischargeFilter: filter => this._filter(matchesDischarge(filter, new Date())),
      onNavPanelRoleFilterSelected: (_patients, filters) => this._filterByRoles(filters),
      onOpenSortListPopup: () => this._openSortListPopup(),

      onChangeSelectedPatients: selected => selection.selectAll(selected),
      onCloseLeftActionMenu: () => selection.end(),
      onRequestToRemovePatients: () => selection.confirmRemoval(),
      onHandoffSelectedPatients: (role, provider) => void selection.signOut(role, provider),

      onRequestToSaveChanges: () => void this._saveTicks(),
      onRequestToDiscardChanges: () => tasks.discard(),
      onTaskListUpdate: personId => this.change(() => tasks.readAll(personId)),
      onTaskCompletedFromTaskView: (patient, taskId) =>
        this.change(() => {
          removeTask(this.patients, patient.person_id, taskId);
          this.rows.refresh(row => row.person_id === patient.person_id);
        }),
      onOvernightFollowupUpdated: (personId, checked, elementTypeId) =>
        this.change(() => {
          const isMeant = (row: PatientRowRecord) =>
            row.person_id === personId &&
            (!elementTypeId || row.overnight_followup.element_type_id === elementTypeId);
          for (const row of this.patients.filter(isMeant)) row.overnight_followup.checked_ind = checked;
          this.refresh(isMeant);
        }),
      onChangeAcuityInd: (level, personId, teamId) =>
        this.change(() => {
          const isMeant = (row: PatientRowRecord) =>
            row.person_id === personId && (row.team_id || 0) === (teamId || 0);
          for (const row of this.patients.filter(isMeant)) row.acuity_ind = level || 0;
          this.refresh(isMeant);
        }),
    };
    this.parent.mediator.add('DMPatientList', handlers, this);
  }

  private async _saveTicks(): Promise<void> {
    const unsaved = await this.tasks.save();
    if (unsaved.length === 0)
      this.parent.showNotification('All changes saved successfully.', { type: 'success' });
    else
      this.parent.showNotification(
        markup`<p>An error occurred. Your changes may not have been saved.</p>${this.tasks.adviceFor(unsaved)}`,
        { type: 'error' },
      );
  }

  private _disable(isDisabled: boolean): void {
    this.data.disable_patient_list = isDisabled;
    this.jqDom.querySelector('.k7r-jq-dm-patient-list-table-container')?.toggleAttribute('inert', isDisabled);
  }

  private _changeView(view: ListView): void {
    if (view === 'Task List' && this.selection.isOpen) this.selection.close();
    const wasTaskList = this._data.view_selected === 'Task List';
    this.data.view_selected = view;
    if (wasTaskList) this._applyStoredSort(); // patients loaded there are in the server's order
    this.flush(); // who chose the view covers the page until then
  }

  private _filter(shows: (row: PatientRowRecord) => boolean): void {
    if (!this._data.patient_list) return;
    applyFilter(this.patients, shows);
    this._show(this._data.patient_list);
    if (this.selection.isOpen) this.selection.count();
  }

  /** Of the event only the choice of roles counts: its patients are an older copy. */
  private _filterByRoles(filters: RoleFilters): void {
    if (!this._data.patient_list) return;
    this._show(byRoles(this.patients, filters));
    if (this.selection.isOpen) this.selection.count();
  }

  // What it loads

  _refreshPtList(): void {
    this.data.has_errors = false;
    this._fetchPatients();
  }

  /** Those on screen stay there until the new ones have come. */
  _fetchPatients(resolve?: Resolve): void {
    this._teams = savedTeams(this.parent);
    this._note({ is_loading: this.hasPatients });
    this._loads.patients(reply => this._takePatients(reply), resolve);
  }

  private _takePatients(reply: PatientListReply): void {
    const { userId, userPrefs } = this.parent;
    const patients = readPatients(reply);
    const providers = readProviders(reply);
    this._refreshRoleFilteringSelectors(patients, providers);
    selectAgain(patients, selectedRows(this.listed));
    this.patients = patients;
    this.teamLabel = teamLabels(patients);
    this.rows.renew(patients);
    this._loadedAt = new Date();
    this._note({ is_loading: false, outdated_since: '' });
    this.data.col_list = prepareColumns();
    this.data.provider_list = providers;

    const filters = readRoleFilters(phoneStorage, userId);
    this._show(filters ? byRoles(patients, filters) : patients);
    this.data.no_team_selection = this._data.patient_list?.length === 0 && !userPrefs.nav_history?.length;
    if (this._data.view_selected !== 'Task List') this._applyStoredSort();

    this.tasks.loaded(patients);
    if (this.selection.isOpen) this.selection.count();
    logSeenPatients(this.parent, this._data.patient_list ?? []);
    this.parent.mediator.broadcast('PtListLoaded', [this._copyOfPatients()]);
  }

  private _refreshRoleFilteringSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void {
    this.navPanel._refreshListContentRoleSelectors(copyOf(patients), copyOf(providers));
  }

  _fetchTeamInfo(resolve?: Resolve): void {
    this._loads.teams(reply => {
      if (!Array.isArray(reply.team_list) && this.parent.userPrefs.team_list?.length)
        throw new Error('The answer holds no team_list.');
      this.data.team_info = readTeams(reply);
      this.parent.mediator.broadcast('TeamInfoLoaded', [this._copyOfTeams()]);
    }, resolve);
  }

  /** Those of other teams must not pass for the ones that are on their way. */
  private _forgetPatients(): void {
    this.rows.clear();
    this.data.patient_list = null;
    this.data.team_info = null;
  }

  private _tryAgain(): void {
    closeToast(); // it tells of the failure
    if (!this._data.team_info) this._fetchTeamInfo();
    this._refreshPtList();
  }

  private _note(notes: Partial<PatientListNotes>): void {
    const next = { ...this._notes, ...notes };
    if (isSameRecord(next, this._notes)) return;
    this._notes = next;
    this.parent.mediator.broadcast('PtListNoted', [{ ...this._notes }]);
  }

  // The order of the patients

  /** Sorts by a column. Without a direction the current column turns round, and another one starts ascending. */
  _applySort(colType: string, sortDirection?: SortDirection): void {
    if (!isPatientSortKey(colType)) {
      throw new TypeError(
        `DMPatientList::_applySort() cannot continue. Encountered an invalid column type '${colType}'.`,
      );
    }
    const { sort_col_type, sort_direction, patient_list, provider_list } = this._data;
    const turned = colType === sort_col_type && sort_direction === 'ASC' ? 'DSC' : 'ASC';
    const direction = sortDirection ?? turned;
    this.data.sort_col_type = colType;
    this.data.sort_direction = direction;
    this.patients = sortPatients(this.patients, colType, direction, provider_list ?? [], new Date());
    const letIn = new Set(patient_list);
    if (patient_list) this._show(this.patients.filter(row => letIn.has(row)));
    const { username, mediator } = this.parent;
    storePatientOrder(username, colType, direction);
    mediator.broadcast('TaskListSortUpdated', [colType, direction]);
  }

  /** As the user has just asked: what comes first is to be seen. */
  private _sortAnew(colType: string, direction?: SortDirection): void {
    this._applySort(colType, direction);
    scrollTo(0, 0);
  }

  private _applyStoredSort(): void {
    const { key, direction } = readPatientOrder(this.parent.username);
    this._applySort(key, direction);
  }

  _openSortListPopup(): void {
    const { sort_col_type, sort_direction, col_list } = this._data;
    openSortPopup(this.parent, {
      title: 'Patient List Sort',
      question: 'How would you like to sort the patient list?',
      group: 'patient-list-sort',
      idPrefix: 'k7r-',
      buttonClass: 'k7r-jq-pt-list-sort',
      choices: (col_list ?? []).flatMap(({ col_type, col_name }) =>
        isPatientSortKey(col_type) && sortableColumns.has(col_type)
          ? [{ key: col_type, label: col_name, icon: sortIcons[col_type] ?? '' }]
          : [],
      ),
      key: sort_col_type,
      direction: sort_direction,
      onSort: (key, direction) => this._sortAnew(key, direction),
    });
  }

  // What it shows

  /** Puts patients on screen, in this order. */
  private _show(rows: readonly PatientRowRecord[]): void {
    this.data.patient_list = opaque([...rows]);
  }

  /** Shows the patients as they are now: among the rows that are there, where nothing else moves, or in a new view. */
  _showPatients(resolve?: Resolve): void {
    const { _drawn: drawn, _body: body } = this;
    const { patient_list: patients } = this._data;
    if (patients && body === 'rows' && drawn.body === 'rows') {
      if (patients !== drawn.patients) {
        this._showRows(patients);
        this._tellRendered();
      }
    } else if (body !== drawn.body || patients !== drawn.patients) this.redraw();
    resolve?.();
  }

  /** Rows are drawn anew where they show something else: in another view, with other options. */
  _forgetRows(resolve: Resolve): void {
    this.rows.clear();
    resolve();
  }

  private get _body(): Body {
    const { patient_list, team_info, has_errors, view_selected } = this._data;
    if (!patient_list || !team_info) return has_errors ? 'failed' : 'loading';
    if (patient_list.length === 0) return this.patients.length > 0 ? 'hidden' : 'empty';
    return view_selected === 'Task List' ? 'tasks' : 'rows';
  }

  _buildDataOptionsTpl() {
    const { col_list, sort_col_type, sort_direction } = this._data;
    return {
      ...this._data,
      body: { [this._body]: true },
      // The rows have no columns of their own: a header is there to sort by.
      headers: buildHeaders(col_list ?? [], sort_col_type, sort_direction).filter(header =>
        isPatientSortKey(header.col_type),
      ),
    };
  }

  private _renderList(element: HTMLElement): void {
    this.fillSlot(
      element,
      'patient-task-list-item',
      () => new DMPatientTaskList(this.parent, this._copyOfPatients(), this.tasks),
    );

    // First out of the document, where many rows move faster.
    element.querySelector('patient-rows')?.replaceWith(this.rows.element);
    const { patient_list: patients } = this._data;
    this._drawn = { body: this._body, patients };
    if (this._body === 'rows') this._showRows(patients ?? []);

    this._headerSize.disconnect();
    const headers = element.querySelector<HTMLElement>('.k7r-dm-patient-list-headers');
    if (headers) {
      this._headerSize.observe(headers);
      onTap(headers, (_, button) => this._sortAnew(button.getAttribute('col_type') ?? ''), { on: 'button' });
    }
    element
      .querySelector('.k7r-jq-dm-patient-list-try-again')
      ?.addEventListener('click', () => this._tryAgain());
  }

  private _showRows(patients: readonly PatientRowRecord[]): void {
    this._drawn.patients = patients;
    this.rows.show(patients.filter(row => !row.filtered));
  }

  private _tellRendered(): void {
    const { patient_list, team_info, view_selected } = this._data;
    const { mediator } = this.parent;
    if (!patient_list || !team_info) return;
    mediator.broadcast('TeamInfoLoaded', [this._copyOfTeams()]);
    if (patient_list.length > 0)
      mediator.broadcast('PtListRendered', [this._copyOfPatients(), this.jqDom, view_selected]);
    else mediator.broadcast('PtListEmptied');
  }

  private _followDay(): void {
    if (this._data.patient_list && this.rows.isOfAnotherDay) this._show(this._data.patient_list);
  }

  /** Fits the columns' headers to their row. */
  private _applyColWidths(width: number): void {
    for (const column of fitColumns(this._data.col_list ?? [], width)) {
      const cell = this.jqDom.querySelector<HTMLElement>(`[col_type="${column.col_type}"]`);
      if (cell) cell.style.width = `${column.width}px`;
    }
  }

  private _copyOfPatients(): PatientRowRecord[] {
    return copyOf(this._data.patient_list ?? []);
  }

  private _copyOfTeams(): TeamInfoRecord[] {
    return copyOf(this._data.team_info ?? []);
  }
}

/** Tells one choice from another, however it is written. */
function savedTeams({ userPrefs }: DAXELMobile): string {
  const { facility, service, team, subteam } = savedNavFilter(userPrefs);
  return JSON.stringify(
    [facility, service, team, subteam].map(level => level.map(({ code }) => code).sort()),
  );
}

function byRoles(rows: readonly PatientRowRecord[], filters: RoleFilters): PatientRowRecord[] {
  const { primaryContactProvidersSelected, teamAttendingProvidersSelected } = filters;
  return filterByRoleProviders(rows, primaryContactProvidersSelected, teamAttendingProvidersSelected);
}
