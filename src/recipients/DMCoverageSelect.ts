import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { tryAsk } from '../app/requests/ask';
import { textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, opaque, type Resolve } from '../framework';
import { onActions, SelectList } from '../ui';
import { type Choose, CoverageTree } from './CoverageTree';
import {
  type CoverageKind,
  type CoverageRow,
  forPatient,
  offer,
  rolesWithStandIn,
  serviceRows,
} from './coverageRows';
import template from './DMCoverageSelect.html?raw';
import type { EntityToken } from './EntityToken';
import { readServices, type SummaryService, type TeamServiceSummary } from './summary';

interface CoverageSelectData {
  /** The owner's own list: a change of it shows here. */
  selections: EntityToken[];
  full_coverage: TeamServiceSummary | null;
  is_loading: boolean;
  selected_facility: string;
  /** What the user searches for. */
  service_name: string;
}

const defaults: ComponentDefaults<DMCoverageSelect> = {
  templates: { k7r_tpl_dm_coverage_select: template },
  initList: [{ method: '_fetchFullCoverage', blocks: false }],
  uiBindings: { is_loading: true },
  dataBindings: { '/^selections/': { methods: ['_updateSelections'] } },
  data: {
    selections: [],
    full_coverage: null,
    is_loading: true,
    selected_facility: '',
    service_name: '',
  },
};

/** Offers those who cover something: a facility's services, their teams, the roles of these, and who holds them. */
export class DMCoverageSelect extends ComponentBase<CoverageSelectData> {
  /** What else its page lacks. It comes first: later it would move what is being chosen from. */
  loadRest?: () => Promise<void>;
  private readonly _facility: SelectList<string>;
  private readonly _services: CoverageTree;
  private _rolesOfPatient: readonly CoverageRow[] = [];

  /** A tap only calls one of the two: who is selected then is the owner's affair. */
  constructor(
    parent: DAXELMobile,
    select: Choose,
    deselect: Choose,
    data: Partial<CoverageSelectData>,
    private readonly _kinds: readonly CoverageKind[],
  ) {
    super('DMCoverageSelect', defaults, parent, data);
    this._data.selected_facility ||= textOf(parent.userPrefs.facility_list?.[0]?.name);
    this._facility = new SelectList<string>({
      label: 'Facility:',
      placeholder: 'Choose one...',
      onChange: ([name = '']) => {
        this._data.selected_facility = name;
        this._setServices();
      },
    });
    this._services = new CoverageTree(parent, { selections: this._data.selections, select, deselect });
  }

  get hasFailed(): boolean {
    return !this._data.is_loading && !this._data.full_coverage;
  }

  /** Whom the roles of the patient's care teams reach, once that is known. */
  setCareTeams(teams: readonly CoverageRow[]): void {
    this._rolesOfPatient = teams.flatMap(({ rows }) => rows);
    this._setServices();
  }

  /** Of these facilities; none before `full_coverage` is there. */
  rolesWithStandIn(facilities: readonly string[]): Set<number> {
    const services = [...new Set(facilities)].flatMap(name => this._servicesOf(name));
    return rolesWithStandIn(services, this.parent.userId);
  }

  async _fetchFullCoverage(resolve?: Resolve): Promise<void> {
    const { data } = this;
    data.is_loading = true;
    const rest = this.loadRest?.();
    const request = { user_id: this.parent.userId ?? 0, all_facilities_ind: 1, coverage_ind: 1 } as const;
    const options = { cached: true, timeout: 30_000 };
    const resource = '/team_service/summary/get';
    const summary = await tryAsk(this, '_fetchFullCoverage', resource, request, options);
    await rest;
    if (summary) {
      data.full_coverage = opaque(summary);
      this._facility.options = summary.facilities.map(({ name }) => ({ value: name, label: name }));
      this._facility.values = [data.selected_facility];
      this._setServices();
    }
    data.is_loading = false;
    resolve?.();
  }

  _updateSelections(resolve: Resolve): void {
    this._services.mark();
    resolve();
  }

  protected override _render(): HTMLElement {
    const { is_loading, full_coverage, service_name } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_coverage_select', {
      is_loading,
      has_failed: this.hasFailed,
      full_coverage: !is_loading && full_coverage && { service_name },
    });
    onActions(element, { 'load-coverage': () => this._fetchFullCoverage() });
    if (is_loading || !full_coverage) return element;
    part(element, '[data-slot="facility"]', HTMLElement).replaceWith(this._facility.element);
    part(element, '[data-slot="services"]', HTMLElement).replaceWith(this._services.element);
    const search = part(element, 'input[type="search"]', HTMLInputElement);
    search.addEventListener('input', () => {
      this._data.service_name = search.value.trim();
      this._services.search(this._data.service_name);
    });
    this.parent._jqmEnhance(element);
    return element;
  }

  private _setServices(): void {
    const { selected_facility, service_name } = this._data;
    const rows = serviceRows(this._servicesOf(selected_facility), this.parent.userId);
    this._services.show(offer(forPatient(rows, this._rolesOfPatient), this._kinds));
    this._services.search(service_name);
  }

  private _servicesOf(facility: string): SummaryService[] {
    const { full_coverage } = this._data;
    return readServices(full_coverage?.facilities.find(({ name }) => name === facility)?.services);
  }
}
