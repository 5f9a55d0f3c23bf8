import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import { type NavFilter, savedNavFilter, writeNavFilter } from '../app/navFilter';
import { part } from '../app/pages/part';
import type { Failure } from '../app/Reports';
import type { RequestHandle } from '../app/requests/Http';
import { Latest } from '../app/requests/Latest';
import type { PatientListRequest } from '../patientlist/resources';
import {
  type PatientListProviderRecord,
  type PatientRowRecord,
  readPatients,
  readProviders,
} from '../records/records';
import { markup, SelectList } from '../ui';
import {
  addRolesSelectedPreviouslyToDisplay,
  type FilteredRole,
  filterProvidersByPatientRolesType,
  sameProviders,
} from './offeredProviders';
import { type RoleFilters, sameTeams } from './records';
import { readRoleFilters, storeRoleFilters } from './roleFilters';

interface RoleFilterSettings {
  /** The teams that the user is choosing. */
  teams(): NavFilter;
  /** "Apply Filter" or "Clear" was tapped. */
  onDone(): void;
  /** A list that had covered the panel has closed. */
  onPageClosed(): void;
}

type ChosenProviders = 'primaryContactProvidersSelected' | 'teamAttendingProvidersSelected';

interface RoleFilter {
  role: FilteredRole;
  chosen: ChosenProviders;
  select: SelectList<number>;
  offered: PatientListProviderRecord[];
}

/** Stands for providers that are on their way. */
const loadingEntry = { value: 0, label: 'Loading...', disabled: true };

/** Narrows the patient list to the patients of chosen primary contacts and team attendings. */
export class RoleFilterSelectors {
  readonly element = markup`
    <section class="k7r-dm-nav-roles" aria-label="Role filters">
      <div class="ui-buttons">
        <button type="button" class="ui-button" data-apply>Apply Filter</button>
        <button type="button" class="ui-button" data-clear>Clear</button>
      </div>
    </section>`.toElement();
  /** The choice, and the teams for which the providers on offer were asked. */
  roleFiltersSelected: RoleFilters = {
    primaryContactProvidersSelected: [],
    teamAttendingProvidersSelected: [],
    teamConfigurationSelected: {},
  };
  /** As the patient list loaded them. */
  unfilteredListPatients: PatientRowRecord[] = [];
  /** The choice that the patient list got last. */
  private _applied = this.roleFiltersSelected;
  /** Whether somebody was chosen before the latest change: that can be applied and cleared as well. */
  private _hadChoice = false;
  private readonly _fetches = new Latest();
  private _request: RequestHandle | undefined;
  private readonly _filters = [
    this._filter('Primary Contact (filter):', 'PRIMARY_CONTACT', 'primaryContactProvidersSelected'),
    this._filter('Team Attending (filter):', 'TEAM_ATTENDING', 'teamAttendingProvidersSelected'),
  ];

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _settings: RoleFilterSettings,
  ) {
    this.element.prepend(...this._filters.map(({ select }) => select.element));
    this._button('apply').addEventListener('click', () => _settings.onDone());
    this._button('clear').addEventListener('click', () => this._clear());
    this.show();
  }

  /** Offers the providers of newly loaded patients. The patient list goes on with the stored choice. */
  _refreshListContentRoleSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void {
    for (const filter of this._filters) if (filter.select.isOpen) this._take(filter); // or its ticks would go
    const { roleFiltersSelected: choice, _applied: former } = this;
    this.unfilteredListPatients = patients;
    this._endFetch();
    this._offer(patients, providers, savedNavFilter(this._app.userPrefs));
    this._applied = this.roleFiltersSelected;
    // What the user is choosing meanwhile stays, and stays on offer.
    for (const filter of this._filters) {
      const { chosen, offered } = filter;
      if (sameProviders(choice[chosen], former[chosen])) continue;
      this.roleFiltersSelected = { ...this.roleFiltersSelected, [chosen]: choice[chosen] };
      filter.offered = addRolesSelectedPreviouslyToDisplay(offered, choice[chosen]);
    }
    this.show();
  }

  show(): void {
    const hasService = this._settings.teams().service.length > 0;
    const isLoading = this._request !== undefined;
    for (const { select, chosen, offered } of this._filters) {
      const providers = this.roleFiltersSelected[chosen];
      const options = (isLoading ? providers : offered).map(provider => ({
        value: provider.parent_entity_id,
        label: provider.full_name,
      }));
      select.options = isLoading ? [...options, loadingEntry] : options;
      select.values = providers.map(provider => provider.parent_entity_id);
      if (providers.length > 1) select.text = '[Multiple]';
      // With other teams in mind, a tap asks for their providers first.
      select.disabled = !hasService || (options.length === 0 && (isLoading || !this._isOutdated()));
      select.element.ariaBusy = String(isLoading);
    }
    const canApply = hasService && (this._hasChoice() || this._hadChoice);
    this._button('apply').disabled = !canApply;
    this._button('clear').disabled = !canApply;
  }

  /** Has the patient list follow the choice. */
  apply(): void {
    this._hadChoice = false;
    // Nobody is on offer while others are on their way: who was chosen can be unchosen all the same.
    if (!this._request && this._filters.every(({ select }) => select.disabled)) return;
    const isUnchanged = this._filters.every(({ chosen }) => {
      const providers = this.roleFiltersSelected[chosen];
      return providers.length > 0 && sameProviders(providers, this._applied[chosen]);
    });
    if (isUnchanged) return;
    const { mediator, userId } = this._app;
    this._applied = this.roleFiltersSelected;
    mediator.broadcast('NavPanelRoleFilterSelected', [this.unfilteredListPatients, this.roleFiltersSelected]);
    storeRoleFilters(phoneStorage, userId, this.roleFiltersSelected);
  }

  /** Keeps the choice for the patients of the teams that are being set. */
  store(): void {
    const teamConfigurationSelected = this._settings.teams();
    storeRoleFilters(phoneStorage, this._app.userId, {
      ...this.roleFiltersSelected,
      teamConfigurationSelected,
    });
  }

  private _filter(label: string, role: FilteredRole, chosen: ChosenProviders): RoleFilter {
    const select = new SelectList<number>({
      label,
      multiple: true,
      labelChoosesAlone: true,
      onTap: () => this._open(filter),
      onClosed: (changed, asPage) => {
        if (changed) this._take(filter);
        if (!asPage) return;
        this._settings.onPageClosed();
        select.button.focus();
      },
    });
    const filter: RoleFilter = { role, chosen, select, offered: [] };
    return filter;
  }

  private _button(name: 'apply' | 'clear'): HTMLButtonElement {
    return part(this.element, `[data-${name}]`, HTMLButtonElement);
  }

  private _hasChoice(): boolean {
    return this._filters.some(({ chosen }) => this.roleFiltersSelected[chosen].length > 0);
  }

  /** Whether the providers on offer are those of other teams than the user is choosing. */
  private _isOutdated(): boolean {
    const { teamConfigurationSelected: teams } = this.roleFiltersSelected;
    return teams.service !== undefined && !sameTeams(teams, this._settings.teams());
  }

  private _open({ select }: RoleFilter): void {
    if (this._isOutdated() && !this._request) this._fetchNewProviders();
    else select.open();
  }

  private _take({ select, chosen, offered }: RoleFilter): void {
    const values = select.values;
    this._hadChoice ||= this._hasChoice();
    this.roleFiltersSelected = {
      ...this.roleFiltersSelected,
      [chosen]: offered.filter(provider => values.includes(provider.parent_entity_id)),
    };
    this.show();
  }

  private _clear(): void {
    this.roleFiltersSelected = {
      ...this.roleFiltersSelected,
      primaryContactProvidersSelected: [],
      teamAttendingProvidersSelected: [],
    };
    this._hadChoice = false;
    this.show();
    this._settings.onDone();
  }

  private _offer(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
    teams: NavFilter,
  ): void {
    const stored = readRoleFilters(phoneStorage, this._app.userId);
    this.roleFiltersSelected = {
      primaryContactProvidersSelected: stored?.primaryContactProvidersSelected ?? [],
      teamAttendingProvidersSelected: stored?.teamAttendingProvidersSelected ?? [],
      teamConfigurationSelected: teams,
    };
    for (const filter of this._filters) {
      const assigned = filterProvidersByPatientRolesType(patients, providers, filter.role);
      filter.offered = addRolesSelectedPreviouslyToDisplay(assigned, this.roleFiltersSelected[filter.chosen]);
    }
    this.show();
  }

  /** Asks who cares for the patients of the teams that the user is choosing. */
  private _fetchNewProviders(): void {
    const { _app: app } = this;
    const teams = this._settings.teams();
    const payload: PatientListRequest = { mobile_ind: 1, nav_filter: writeNavFilter(teams) };
    const isLatest = this._fetches.start();
    this._request = app.apiCall(
      true,
      '/pt_list/get',
      payload,
      reply => {
        if (!isLatest()) return;
        this._endFetch();
        this._offer(readPatients(reply), readProviders(reply), teams);
      },
      failure => {
        if (isLatest()) this._fetchFailed(failure, payload);
      },
      false,
    );
    this.show();
  }

  private _fetchFailed(failure: Failure, payload: object): void {
    const { _app: app } = this;
    this._endFetch();
    this.show();
    app.reportFailure(failure, {
      component: 'DMNavPanel',
      method: '_fetchNewProviders',
      resource: '/pt_list/get',
      payload,
    });
    app.showNotification(
      markup`<p><b><big>Failed to update role filters.</big></b></p><p>An error has occurred while the roles were being updated.</p>${app.supportLines}`,
      { type: 'error' },
    );
  }

  /** What still comes of a request is dropped. */
  private _endFetch(): void {
    this._fetches.cancel();
    this._request?.abort();
    this._request = undefined;
  }
}
