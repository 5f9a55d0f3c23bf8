import type { DAXELMobile } from '../app/DAXELMobile';
import { onReturn } from '../app/device/foreground';
import { phoneStorage } from '../app/device/phoneStorage';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { tryAsk } from '../app/requests/ask';
import { numberOf, recordsOf, textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, copyOf, type Resolve } from '../framework';
import { askLayouts } from '../handoff/knownLayouts';
import type { RoleFilters } from '../navigation/records';
import { readRoleFilters } from '../navigation/roleFilters';
import { screenClass } from '../start';
import { closeToast, keepPlace, onTap, pages } from '../ui';
import { buildHeaders, fitColumns } from './columns';
import template from './DMPatientList.html?raw';
import './DMPatientList.css';
import { openSortPopup } from '../navigation/openSortPopup';
import type { PatientListProviderRecord, PatientRowRecord, TeamInfoRecord } from '../records/records';
import { rowOptions } from '../records/rowDisplay';
import { removeTask } from '../records/tasks';
import { DMPatientTaskList } from './DMPatientTaskList';
import { matchesDischarge, matchesText } from './filters';
import { ListedPatients } from './ListedPatients';
import { ListNotes } from './ListNotes';
import { logSeenPatients } from './logSeenPatients';
import type { OptionMenuConfig } from './options';
import { PatientListLoads } from './PatientListLoads';
import { PatientRows } from './PatientRows';
import { PatientSelection } from './PatientSelection';
import { PatientTasks } from './PatientTasks';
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
interface RoleSelectors {
  /** Offers the roles of newly loaded patients as filters. */
  _refreshListContentRoleSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void;
}

/** The page's own record, to which the list adds its keys. */
interface PatientListData {
  view_selected: ListView | null;
  option_menu_config: OptionMenuConfig;
  /** Those that the role filter lets in, in the order on screen; null until they are loaded. */
  patient_list: PatientRowRecord[] | null;
  provider_list: PatientListProviderRecord[] | null;
  team_info: TeamInfoRecord[] | null;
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

const headerRow = '.k7r-dm-patient-list-headers';

const defaults: ComponentDefaults<DMPatientList> = {
  templates: { k7r_tpl_dm_patient_list_container: template },
  initList: [
    { method: '_fetchPatients', blocks: false },
    { method: '_fetchTeamInfo', blocks: false },
  ],
  uiBindings: {
    view_selected: true,
    '/^option_menu_config/': true,
    sort_col_type: [headerRow],
    sort_direction: [headerRow],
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
    sort_col_type: 'PATIENT_NAME',
    sort_direction: 'ASC',
    no_team_selection: false,
    has_errors: false,
    disable_patient_list: false,
    important_ind: 0,
  },
};

const sortChoices: { key: PatientSortKey; label: string; icon: string }[] = [
  { key: 'PATIENT_NAME', label: 'Patient Name', icon: 'person' },
  { key: 'LOCATION', label: 'Location', icon: 'hospital' },
  { key: 'DISCH_PLANNING_DATE', label: 'DC Date', icon: 'calendar' },
  { key: 'DISCH_PLANNING_STATUS', label: 'DC Status', icon: 'circle' },
];

/** The patients of the user's teams: the body of the start page. */
export class DMPatientList extends ComponentBase<PatientListData> {
  private readonly _notes = new ListNotes(this.parent);
  private readonly _patients = new ListedPatients(this.data, () => this._loads.changing());
  private readonly _loads: PatientListLoads = new PatientListLoads(this.parent, this._patients, this._notes, {
    patientsLoaded: (patients, providers) => {
      this._takePatients(patients, providers);
      this.flush();
    },
    teamsLoaded: teams => {
      this._patients.loadTeams(teams);
      this._tellTeams();
    },
    patientsFailed: () => {
      this.data.has_errors = true;
      this.parent.mediator.broadcast('PtListFailed');
    },
    teamsFailed: () => {
      this.data.team_info = null;
      this.data.has_errors = true;
    },
    reloadPatients: () => this._refreshPtList(),
  });
  private readonly _tasks = new PatientTasks(this.parent, this._patients, this._notes, {
    refreshRows: isChanged => this._rows.refresh(isChanged),
    refreshTaskList: () => this._refreshTaskList(),
  });
  private readonly _selection = new PatientSelection(this.parent, this._patients, this._tasks, {
    page: () => this.jqDom.closest<HTMLElement>('.ui-page'),
    rows: () => this._rows,
    reloadPatients: () => this._refreshPtList(),
  });
  private readonly _rows: PatientRows = new PatientRows(this.parent, this, {
    patients: this._patients,
    tasks: this._tasks,
    selection: this._selection,
    options: () => rowOptions(this._data.option_menu_config, this._data.view_selected),
  });
  /** The newest filter, as of now: a discharge that was due yesterday is overdue today. */
  private _shows = () => matchesText('');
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
    // Nothing tells of what colleagues have changed.
    this.own(pages.onChange(page => page.contains(this.jqDom) && this._followTime()));
    this.own(onReturn(() => this._followTime()));
    this.own(parent.session.every(60_000, () => this._loads.keepUp()));
    this.init();
  }

  override flush(): void {
    super.flush();
    this._showPatients();
    super.flush();
    this._rows.flush();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_patient_list_container', this._buildDataOptionsTpl());
    this.fillSlot(element, 'inbox-critical-results-banner', () => {
      const Banner = screenClass('DMInboxCriticalResultsBanner');
      return new Banner(this.parent, { is_inbox: false });
    });
    if (!parts) this._renderList(element);
    if (!parts || parts.includes(headerRow)) this._renderHeaders(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (element === this.jqDom) this._tellRendered();
  }

  protected override _destroy(): void {
    this._headerSize.disconnect();
  }

  // What it hears of

  private _answerEvents(): void {
    const { _patients: patients, _selection: selection, _tasks: tasks } = this;
    const handlers: MediatorHandlers = {
      onGetPatientList: () => patients.copy(),
      onGetTeamInfo: () => patients.copyOfTeams(),

      onUserPrefsUpdated: () => {
        if (this._loads.areOfOtherTeams) this._forgetPatients();
        this._fetchTeamInfo();
        this._refreshPtList();
      },
      // Where none have come the user knows, and tries again there: nobody is interrupted in a chart.
      onRequestToReloadPatients: () => (patients.areLoaded ? this._refreshPtList() : this._loads.changing()),
      onPatientAdded: () => this._refreshPtList(),
      onDischargePlanItemUpdate: () => this._refreshPtList(),

      onNavPanelReload: isReloading => this._disable(isReloading),
      onPatientListViewUpdated: view => this._changeView(view),
      onOptionMenuConfigUpdated: options =>
        this._rows.keepPatient(() => {
          this.data.option_menu_config = options;
          this.flush();
        }),
      onNewUnreadItemsCount: (_unread, important) => {
        this.data.important_ind = important;
        keepPlace(this._rows.element, () => this.flush());
      },

      onNewPtListFilter: text => this._filter(() => matchesText(text)),
      onUpdatePtListDischargeFilter: filter => this._filter(() => matchesDischarge(filter, new Date())),
      onNavPanelRoleFilterSelected: (_patients, filters) => this._filterByRoles(filters),
      onOpenSortListPopup: () => this._openSortListPopup(),

      onChangeSelectedPatients: selected => selection.selectAll(selected),
      onCloseLeftActionMenu: () => selection.end(),
      onRequestToRemovePatients: () => selection.confirmRemoval(),
      onHandoffSelectedPatients: (role, provider) => void selection.signOut(role, provider),

      onRequestToSaveChanges: () => void this._saveTicks(),
      onRequestToDiscardChanges: () => tasks.discard(),
      onTaskListUpdate: personId => patients.change(() => tasks.readAll(personId)),
      onTaskCompletedFromTaskView: (patient, taskId) =>
        patients.change(() => {
          removeTask(patients.all, patient.person_id, taskId);
          this._rows.refresh(row => row.person_id === patient.person_id);
        }),
      onOvernightFollowupUpdated: (personId, checked, elementTypeId) =>
        this._update(
          row =>
            row.person_id === personId &&
            (elementTypeId
              ? row.overnight_followup.element_type_id === elementTypeId
              : this._patients.listed.includes(row)), // the Task List view ends no other
          row => {
            row.overnight_followup.checked_ind = checked;
          },
        ),
      onChangeAcuityInd: (level, personId, teamId) =>
        this._update(
          row => row.person_id === personId && (row.team_id || 0) === (teamId || 0),
          row => {
            row.acuity_ind = level || 0;
          },
        ),
    };
    this.parent.mediator.add('DMPatientList', handlers, this);
  }

  private _update(
    isMeant: (row: PatientRowRecord) => boolean,
    change: (row: PatientRowRecord) => void,
  ): void {
    this._patients.change(() => {
      for (const row of this._patients.all.filter(isMeant)) change(row);
      this._rows.refresh(isMeant);
      this._refreshTaskList();
    });
  }

  private async _saveTicks(): Promise<void> {
    const unsaved = await this._tasks.save();
    if (unsaved.length === 0)
      this.parent.showNotification('All changes saved successfully.', { type: 'success' });
    else this._tasks.tellUnsaved(unsaved, 'An error occurred. Your changes may not have been saved.');
  }

  private _disable(isDisabled: boolean): void {
    this.data.disable_patient_list = isDisabled;
    this.jqDom.querySelector('.k7r-jq-dm-patient-list-table-container')?.toggleAttribute('inert', isDisabled);
  }

  private _changeView(view: ListView): void {
    const isTaskList = view === 'Task List';
    if (isTaskList && this._selection.isOpen) this._selection.close();
    const wasTaskList = this._data.view_selected === 'Task List';
    this._rows.keepPatient(() => {
      this.data.view_selected = view;
      if (wasTaskList) this._applyStoredSort(); // patients loaded there are in the server's order
      this.flush(); // who chose the view covers the page until then
    });
    if (isTaskList !== wasTaskList && this._patients.areLoaded) scrollTo(0, 0); // there is no place in common
  }

  private _filter(shows: typeof this._shows): void {
    if (!this._patients.areLoaded) return;
    this._shows = shows;
    this._patients.filter(shows());
    if (this._selection.isOpen) this._selection.count();
  }

  /** Of the event only the choice of roles counts: its patients are an older copy. */
  private _filterByRoles(filters: RoleFilters): void {
    if (!this._patients.areLoaded) return;
    this._patients.filterByRoles(filters);
    if (this._selection.isOpen) this._selection.count();
  }

  // What it loads

  /** Without the teams, too, the list would go on loading for ever. */
  _refreshPtList(): void {
    if (this._data.has_errors && !this._data.team_info) this._fetchTeamInfo();
    this.data.has_errors = false;
    this._fetchPatients();
  }

  _fetchPatients(resolve?: Resolve): void {
    void this._loads.patients(resolve);
  }

  _fetchTeamInfo(resolve?: Resolve): void {
    void this._loads.teams(resolve);
  }

  private _takePatients(patients: PatientRowRecord[], providers: PatientListProviderRecord[]): void {
    const { userId, userPrefs, mediator } = this.parent;
    this._refreshRoleFilteringSelectors(patients, providers);
    this._patients.load(patients, providers);
    this._shows = () => matchesText(''); // until the header filters them again
    this._rows.renew(patients);

    this._patients.filterByRoles(readRoleFilters(phoneStorage, userId));
    this.data.no_team_selection = this._patients.listed.length === 0 && !userPrefs.nav_history?.length;
    if (this._data.view_selected !== 'Task List') this._applyStoredSort();

    this._tasks.loaded(patients);
    if (this._selection.isOpen) this._selection.count();
    logSeenPatients(this.parent, this._patients.listed);
    mediator.broadcast('PtListLoaded', [this._patients.copy()]);
    askLayouts(this.parent, this._patients.listed);
    void this._nameSubTeams();
  }

  /** Who is listed for a team and for a part of it would stand there twice in the same words. */
  private async _nameSubTeams(): Promise<void> {
    const { dividedTeams } = this._patients;
    if (dividedTeams.length === 0) return;
    const request = { team_list: dividedTeams.join() };
    const reply = await tryAsk(this, '_nameSubTeams', '/sub_team/list/get', request);
    if (!reply) return;
    const parts = recordsOf(reply.sub_team_list).filter(({ name }) => name !== 'None'); // the whole team
    this._patients.nameSubTeams(new Map(parts.map(({ code, name }) => [numberOf(code), textOf(name)])));
    this._rows.refresh(row => Boolean(row.sub_team));
    this._refreshTaskList();
  }

  private _refreshRoleFilteringSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void {
    this.navPanel._refreshListContentRoleSelectors(copyOf(patients), copyOf(providers));
  }

  /** Those of other teams must not pass for the ones that are on their way. */
  private _forgetPatients(): void {
    this._rows.clear();
    this._patients.forget();
  }

  private _tryAgain(): void {
    closeToast(); // it tells of the failure
    this._refreshPtList();
  }

  // The order of the patients

  /** Sorts by a column. Without a direction the current column turns round, and another one starts ascending. */
  _applySort(colType: string, sortDirection?: SortDirection): void {
    if (!isPatientSortKey(colType)) {
      throw new TypeError(
        `DMPatientList::_applySort() cannot continue. Encountered an invalid column type '${colType}'.`,
      );
    }
    const { sort_col_type, sort_direction } = this._data;
    const turned = colType === sort_col_type && sort_direction === 'ASC' ? 'DSC' : 'ASC';
    const direction = sortDirection ?? turned;
    this.data.sort_col_type = colType;
    this.data.sort_direction = direction;
    const { providers } = this._patients;
    this._patients.sort(rows => sortPatients(rows, colType, direction, providers, new Date()));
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
    openSortPopup(this.parent, {
      title: 'Patient List Sort',
      question: 'How would you like to sort the patient list?',
      group: 'patient-list-sort',
      idPrefix: 'k7r-',
      buttonClass: 'k7r-jq-pt-list-sort',
      choices: sortChoices,
      ...readPatientOrder(this.parent.username),
      onSort: (key, direction) => this._sortAnew(key, direction),
    });
  }

  // What it shows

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
    this._rows.clear();
    resolve();
  }

  private get _body(): Body {
    const { patient_list, team_info, has_errors, view_selected } = this._data;
    if (!patient_list || !team_info) return has_errors ? 'failed' : 'loading';
    if (patient_list.length === 0) return this._patients.all.length > 0 ? 'hidden' : 'empty';
    return view_selected === 'Task List' ? 'tasks' : 'rows';
  }

  _buildDataOptionsTpl() {
    const { sort_col_type, sort_direction } = this._data;
    return {
      ...this._data,
      body: { [this._body]: true },
      headers: buildHeaders(sort_col_type, sort_direction),
    };
  }

  private _renderList(element: HTMLElement): void {
    this.fillSlot(
      element,
      'patient-task-list-item',
      ([former]: DMPatientTaskList[]) =>
        new DMPatientTaskList(this.parent, this._patients.copy(), this._tasks, former),
    );

    // First out of the document, where many rows move faster.
    element.querySelector('patient-rows')?.replaceWith(this._rows.element);
    const { patient_list: patients } = this._data;
    this._drawn = { body: this._body, patients };
    if (this._body === 'rows') this._showRows(patients ?? []);

    element
      .querySelector('.k7r-jq-dm-patient-list-try-again')
      ?.addEventListener('click', () => this._tryAgain());
  }

  private _renderHeaders(element: HTMLElement): void {
    this._headerSize.disconnect();
    const headers = element.querySelector<HTMLElement>(headerRow);
    if (!headers) return;
    this._headerSize.observe(headers);
    onTap(headers, (_, button) => this._sortAnew(button.getAttribute('col_type') ?? ''), { on: 'button' });
  }

  private _showRows(patients: readonly PatientRowRecord[]): void {
    this._drawn.patients = patients;
    this._rows.show(patients.filter(row => !row.filtered));
  }

  private _refreshTaskList(): void {
    if (this._patients.areLoaded && this._data.view_selected === 'Task List') this._patients.show();
  }

  private _tellRendered(): void {
    const { patient_list, team_info, view_selected } = this._data;
    const { mediator } = this.parent;
    if (!patient_list || !team_info) return;
    this._tellTeams();
    if (patient_list.length > 0)
      mediator.broadcast('PtListRendered', [this._patients.copy(), this.jqDom, view_selected]);
    else mediator.broadcast('PtListEmptied');
  }

  private _tellTeams(): void {
    this.parent.mediator.broadcast('TeamInfoLoaded', [this._patients.copyOfTeams()]);
  }

  /** For who comes back to the list. */
  private _followTime(): void {
    if (!this._loads.areOld) return;
    if (this.parent.password) this._refreshPtList();
    else this._loads.outdate(); // who has put off the password comes back here, and would be asked for it again at once
  }

  private _followDay(): void {
    if (!this._patients.areLoaded || !this._rows.isOfAnotherDay) return;
    const { sort_col_type, sort_direction } = this._data;
    this._loads.tellAge();
    this._filter(this._shows);
    this._applySort(sort_col_type, sort_direction);
  }

  /** Fits the columns' headers to their row. */
  private _applyColWidths(width: number): void {
    for (const column of fitColumns(width)) {
      const cell = this.jqDom.querySelector<HTMLElement>(`[col_type="${column.type}"]`);
      if (cell) cell.style.width = `${column.width}px`;
    }
  }
}
