import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { facilityItems } from '../teams/teamLists';
import { onActions } from '../ui';
import { AddPatientDialog } from './AddPatientDialog';
import template from './DMAddPatient.html?raw';
import { DMPatientSelect } from './DMPatientSelect';
import type { EncounterSearchRecord, PatientSearchRecord } from './foundPatients';

/** What the page has chosen at its start. */
export interface AddPatientPresets {
  facility_name?: string;
  service_cd?: number;
  team_id?: number;
  sub_team_id?: number;
}

const defaults: ComponentDefaults<DMAddPatient> = {
  templates: { k7r_tpl_dm_patient_search_page: template },
};

/** Searches for a patient, and adds the one who is picked to a team's list. */
export class DMAddPatient extends ComponentBase {
  readonly patientSearch: DMPatientSelect;
  private readonly _picks = new Latest();

  /** When a patient has been added, the previous page comes back. */
  constructor(
    parent: DAXELMobile,
    readonly jqPreviousPage: HTMLElement | null,
    readonly defaultSelections: AddPatientPresets = {},
  ) {
    super('DMAddPatient', defaults, parent);
    this.patientSearch = new DMPatientSelect(parent, (...pick) => void this._openConfirmAddPatient(...pick));
    this.registerChild(this.patientSearch, 'patient-select');
    this.init();
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_patient_search_page');
    onActions(page, { back: () => this.parent.goBack() });
    return page;
  }

  async _openConfirmAddPatient(
    patient: PatientSearchRecord,
    encounter: EncounterSearchRecord,
  ): Promise<void> {
    const { parent, jqPreviousPage, defaultSelections: presets } = this;
    const isLatest = this._picks.start();
    const answer = tryAsk(
      this,
      '_openConfirmAddPatient',
      '/facility/list/get',
      {},
      { action: 'retrieve facility list' },
    );
    const facilities = await parent.coverWhile(answer, this.jqDom);
    if (!facilities || !isLatest() || !this.jqDom.matches('.ui-active')) return;
    const dialog = new AddPatientDialog(
      parent,
      { patient, encounter },
      {
        facilities: facilityItems(facilities),
        presets,
        onAdded: () => {
          if (dialog.signal.aborted) return; // the user has left it, and may be searching for the next patient
          const isAwaited = dialog.jqDom.matches('.ui-active');
          if (isAwaited && jqPreviousPage) parent.goBack(jqPreviousPage);
          else for (const page of [dialog.jqDom, this.jqDom]) parent.closePage(page);
        },
      },
    );
    parent.showDialog(dialog.render());
  }
}
