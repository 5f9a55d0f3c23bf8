import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { type PatientTeamCoverage, readCoverage } from '../contacts/coverage';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { type Choose, CoverageTree } from './CoverageTree';
import { type CoverageKind, careTeamRows, offer } from './coverageRows';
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
  lacksCareTeams = false;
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
    this.registerChild(this._all, 'coverage-select');
    this.init();
  }

  async _fetchTeamCoverage(resolve: Resolve): Promise<void> {
    const { encntr_id } = this._data;
    if (encntr_id !== null) {
      // Everybody else can be chosen without it: nobody waits long.
      const options = { action: 'retrieve coverage team info', timeout: 15_000 };
      const request = { person_id: 0, encntr_id };
      const reply = await tryAsk(this, '_fetchTeamCoverage', '/team/coverage/get', request, options);
      this._data.coverage = reply ? readCoverage(reply) : null;
      this.lacksCareTeams = !reply;
    }
    resolve();
  }

  _updateSelections(resolve: Resolve): void {
    this._careTeams.mark();
    resolve();
  }

  protected override _render(): HTMLElement {
    const { coverage } = this._data;
    const teams = careTeamRows(coverage?.teams ?? [], this.parent.userId);
    this._all.setCareTeams(teams);
    const rows = offer(teams, this._kinds);
    const element = this.renderTemplate('k7r_tpl_dm_service_select', {
      has_care_teams: rows.length > 0,
      patient_name: coverage?.patient_name,
    });
    element.querySelector('[data-slot="care-teams"]')?.replaceWith(this._careTeams.element);
    this._careTeams.show(rows);
    this._careTeams.openFirst();
    return element;
  }
}
