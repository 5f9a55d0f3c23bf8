import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, loadingPage, type Resolve } from '../framework';
import { screenClass } from '../start';
import template from './DMPatientListPage.html?raw';
import './DMPatientListPage.css';
import { type OptionMenuConfig, readOptions } from './options';
import type { ListView } from './views';

declare module '../start/classes' {
  interface ScreenClasses {
    DMPatientListPage: typeof DMPatientListPage;
  }
}

/** The list shares this record and adds its own keys to it. */
export interface PatientListPageData {
  view_selected: ListView | null;
  option_menu_config: OptionMenuConfig;
}

const defaults: ComponentDefaults<DMPatientListPage> = {
  tagName: 'patient-list-container',
  templates: { k7r_tpl_dm_patient_list_container: template },
  loadingTemplate: loadingPage,
  initList: [{ method: '_setOptionMenuConfig' }],
  delayInit: true,
  data: { view_selected: null },
};

/** The start page of a signed-in user: the patient list between its header and its footer. */
export class DMPatientListPage extends ComponentBase<PatientListPageData> {
  constructor(parent: DAXELMobile, data?: Partial<PatientListPageData>) {
    super('DMPatientListPage', defaults, parent, data);
  }

  _setOptionMenuConfig(resolve: Resolve): void {
    this.data.option_menu_config = readOptions(localStorage, this.parent.config);
    resolve();
  }

  override _init(): void {
    const PatientList = screenClass('DMPatientList');
    const navPanel = { _refreshListContentRoleSelectors() {} };
    this.registerChild(new PatientList(this.parent, navPanel, this.data), 'patient-list-table');
  }

  override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_patient_list_container', this._data);
  }

  override _afterInDocument(): void {
    this.parent.preventOverScrollOnPageComponent(this, this.jqDom);
  }
}
