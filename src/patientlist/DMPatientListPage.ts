import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { ComponentBase, type ComponentDefaults, loadingPage, type Resolve } from '../framework';
import type { DMNavPanel } from '../navigation/DMNavPanel';
import { screenClass } from '../start';
import { DMPatientListFooter } from './DMPatientListFooter';
import { DMPatientListHeader } from './DMPatientListHeader';
import { DMPatientListOverlay } from './DMPatientListOverlay';
import './DMPatientListPage.css';
import { isIntroductionWanted } from '../navigation/introduction';
import template from './DMPatientListPage.html?raw';
import { type OptionMenuConfig, readOptions } from './options';
import type { ListView } from './views';

/** The overlay and the list share this record and add their own keys to it. */
interface PatientListPageData {
  show_overlay: boolean;
  view_selected: ListView | null;
  option_menu_config: OptionMenuConfig;
}

const defaults: ComponentDefaults<DMPatientListPage> = {
  templates: { k7r_tpl_dm_patient_list_container: template },
  loadingTemplate: loadingPage,
  initList: [{ method: '_setOptionMenuConfig' }],
  uiBindings: { show_overlay: ['.k7r-jq-dm-patient-list-overlay-container'] },
  dataBindings: { show_overlay: { methods: ['_overlayClosed'] } },
  data: { view_selected: null },
};

/** The start page of a signed-in user: the patient list between its header and its footer. */
export class DMPatientListPage extends ComponentBase<PatientListPageData> {
  readonly navPanel: DMNavPanel;
  private _overlay: DMPatientListOverlay | undefined;
  private _header: DMPatientListHeader | undefined;
  private _footer: DMPatientListFooter | undefined;

  constructor(parent: DAXELMobile, data?: Partial<PatientListPageData>) {
    super('DMPatientListPage', defaults, parent, {
      show_overlay: isIntroductionWanted('show_patient_list_overlay'),
      ...data,
    });
    const NavPanel = screenClass('DMNavPanel');
    this.navPanel = new NavPanel(parent, 'PATIENT_LIST');
    this.navPanel.render();
  }

  _setOptionMenuConfig(resolve: Resolve): void {
    this.data.option_menu_config = readOptions(phoneStorage, this.parent.config);
    resolve();
  }

  /** The list comes before the header and the footer, so that it is the first to hear of what concerns them all. */
  protected override _init(): void {
    const { parent, navPanel, data } = this;
    if (data.show_overlay) {
      this._overlay = new DMPatientListOverlay(parent, data);
      this.registerChild(this._overlay, 'patient-list-overlay');
    }
    const PatientList = screenClass('DMPatientList');
    this.registerChild(new PatientList(parent, navPanel, data), 'patient-list-table');
    const { option_menu_config } = data;
    this._header = new DMPatientListHeader(parent, navPanel, { option_menu_config });
    this.registerChild(this._header, 'patient-list-header');
    this._footer = new DMPatientListFooter(parent);
    this.registerChild(this._footer, 'patient-list-footer');
    void tellUnfinished(parent);
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_patient_list_container', this._data);
    element.addEventListener('backkey', press => {
      if (this._closeWhatIsOpen()) press.preventDefault();
    });
    return element;
  }

  /** For the phone's back key. False when the page can be left. */
  private _closeWhatIsOpen(): boolean {
    if (this._data.show_overlay) {
      this._overlay?.close();
      return true;
    }
    const { _header: header, _footer: footer } = this;
    return Boolean(footer?.endSelection() || header?.closeSearch() || header?.warnOfPendingChanges());
  }

  protected override _afterInDocument(): void {
    this.parent.preventOverScrollOnPageComponent(this, this.jqDom);
  }

  _overlayClosed(resolve: Resolve): void {
    this.navPanel.openPanelByPatientListOverlay();
    resolve();
  }
}
