import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMPatientList.html?raw';
import type { OptionMenuConfig } from './options';
import type { PatientListProviderRecord, PatientRowRecord } from './records';
import type { ListView } from './views';

declare module '../start/classes' {
  interface ScreenClasses {
    DMPatientList: typeof DMPatientList;
  }
}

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
  patient_list: PatientRowRecord[] | null;
}

const defaults: ComponentDefaults<DMPatientList> = {
  tagName: 'patient-list-table',
  templates: { k7r_tpl_dm_patient_list_container: template },
  data: { patient_list: null },
};

/** The patients of the user's teams: the body of the start page. */
export class DMPatientList extends ComponentBase<PatientListData> {
  constructor(
    parent: DAXELMobile,
    readonly navPanel: RoleSelectors,
    data: Pick<PatientListData, 'view_selected' | 'option_menu_config'>,
  ) {
    super('DMPatientList', defaults, parent, data);
    this.init();
  }

  override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_patient_list_container', this._data);
  }
}
