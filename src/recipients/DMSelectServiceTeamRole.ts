import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { type PatientTeamCoverage, readCoverage } from '../contacts/coverage';
import { ComponentBase, type ComponentDefaults, type Resolve, watch } from '../framework';
import { type Choose, CoverageTree } from './CoverageTree';
import { type CoverageKind, type CoverageRow, careTeamRows, offer } from './coverageRows';
import { DMCoverageSelect } from './DMCoverageSelect';
import template from './DMSelectServiceTeamRole.html?raw';
import type { EntityToken } from './EntityToken';

interface PickerData {
  /** Of the patient whom it is about; null when it is about nobody. */
  encntr_id: number | null;
  selections: EntityToken[];
  coverage: PatientTeamCoverage | null;
}

const defaults: ComponentDefaults<DMSelectServiceTeamRole> = {
  templates: { k7r_tpl_dm_service_select: template },
  initList: [{ method: '_fetchTeamCoverage' }],
  dataBindings: { '/^selections/': { methods: ['_updateSelections'] } },
  data: { encntr_id: null, selections: [], coverage: null },
};

/** Offers first who cares for the patient, then everybody else who covers something. */
export class DMSelectServiceTeamRole extends ComponentBase<PickerData> {
  /** Who cares for the patient could not be loaded. */
  private _lacksCareTeams = false;
  private readonly _careTeams: CoverageTree;
  private readonly _all: DMCoverageSelect;

  constructor(
    parent: DAXELMobile,
    select: Choose,
    deselect: Choose,
    data: Partial<PickerData>,
    private readonly _kinds: readonly CoverageKind[],
  ) {
    super('DMSelectServiceTeamRole', defaults, parent, data);
    const { selections } = this._data;
    this._careTeams = new CoverageTree(parent, { selections, select, deselect });
    this._all = new DMCoverageSelect(parent, select, deselect, { selections }, _kinds);
    this._all.init(); // they load together
    this._all.loadRest = () => this._loadAgain();
    const learn = () => this._data.coverage && this._careTeams.update(this._shareCareTeams());
    watch(this._all.data, ([change]) => change?.path === 'full_coverage' && learn(), this);
    this.registerChild(this._all, 'coverage-select');
    this.init();
  }

  /** Not all that it offers could be loaded. */
  get isIncomplete(): boolean {
    return this._lacksCareTeams || this._all.hasFailed;
  }

  async _fetchTeamCoverage(resolve: Resolve): Promise<void> {
    const { encntr_id } = this._data;
    if (encntr_id !== null) {
      // Everybody else can be chosen without it: nobody waits long.
      const options = { action: 'retrieve coverage team info', givesWay: true, timeout: 15_000 };
      const request = { person_id: 0, encntr_id };
      const reply = await tryAsk(this, '_fetchTeamCoverage', '/team/coverage/get', request, options);
      this._data.coverage = reply ? readCoverage(reply) : null;
      this._lacksCareTeams = !reply;
    }
    resolve();
  }

  private async _loadAgain(): Promise<void> {
    if (!this._lacksCareTeams) return;
    await this._fetchTeamCoverage(() => {});
    if (this._data.coverage) this.redraw();
  }

  _updateSelections(resolve: Resolve): void {
    this._careTeams.mark();
    resolve();
  }

  protected override _render(): HTMLElement {
    const rows = this._shareCareTeams();
    const element = this.renderTemplate('k7r_tpl_dm_service_select', {
      has_care_teams: rows.length > 0,
      patient_name: this._data.coverage?.patient_name,
    });
    element.querySelector('[data-slot="care-teams"]')?.replaceWith(this._careTeams.element);
    this._careTeams.show(rows);
    this._careTeams.openFirst();
    return element;
  }

  /** Who stands in where nobody holds a role is known only with everybody else, whose list says the same of these roles. */
  private _shareCareTeams(): CoverageRow[] {
    const teams = this._data.coverage?.teams ?? [];
    const withStandIn = this._all.rolesWithStandIn(teams.map(({ facility_name }) => facility_name));
    const rows = careTeamRows(teams, this.parent.userId, withStandIn);
    this._all.setCareTeams(rows);
    return offer(rows, this._kinds);
  }
}
