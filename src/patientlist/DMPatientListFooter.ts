import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { isOn } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { screenClass } from '../start';
import { onActions } from '../ui';
import template from './DMPatientListFooter.html?raw';
import { notMemberNotice, readOnlyTeamsOf, selectedRows } from './selection';

interface FooterData {
  show_save_discard_buttons: boolean;
  /** False while patients are being selected, which goes before all else. */
  hide_action_menu_left: boolean;
  patient_selected: boolean;
}

const content = ['.k7r-jq-dm-patient-list-footer'];

const defaults: ComponentDefaults<DMPatientListFooter> = {
  templates: { k7r_tpl_dm_patient_list_footer: template },
  uiBindings: {
    show_save_discard_buttons: content,
    hide_action_menu_left: content,
    patient_selected: content,
  },
  data: { show_save_discard_buttons: false, hide_action_menu_left: true, patient_selected: false },
};

/** The bar below the list: the tabs, or what can be done with ticked tasks and selected patients. */
export class DMPatientListFooter extends ComponentBase<FooterData> {
  private readonly _actions: Record<string, () => void> = {
    save: () => this.parent.mediator.broadcast('RequestToSaveChanges'),
    discard: () => this.parent.mediator.broadcast('RequestToDiscardChanges'),
    remove: () => this.parent.mediator.broadcast('RequestToRemovePatients'),
    'sign-out': () => this._signOut(),
    cancel: () => this.endSelection(),
  };

  constructor(parent: DAXELMobile) {
    super('DMPatientListFooter', defaults, parent);
    this.init();
  }

  protected override _init(): void {
    const NavFooter = screenClass('DMNavFooter');
    const tabs = new NavFooter(this.parent, {}, { selected_page: 'PT_LIST', full_footer_mode: false });
    this.registerChild(tabs, 'nav-footer');

    const clear = () => this._clearFooter();
    const handlers: MediatorHandlers = {
      onUpdatePatientItemTask: pending => {
        this.data.show_save_discard_buttons = pending;
        if (!pending) this._clearFooter();
      },
      onOpenLeftActionMenu: hidden => {
        this.data.hide_action_menu_left = hidden;
      },
      onCountTotalNumberOfSelectedPatients: selected => {
        this.data.patient_selected = selected > 0;
      },
      onCloseProviderSignout: clear,
      onCloseRemovePatient: clear,
      onNewUnreadItemsCount: (unread, important) => {
        tabs.data.unread_items_count = unread;
        tabs.data.important_ind = important;
      },
    };
    this.parent.mediator.add('DMPatientListFooter', handlers, this);
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { hide_action_menu_left, show_save_discard_buttons, patient_selected } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_patient_list_footer', {
      patient_selected,
      is_selecting: !hide_action_menu_left,
      is_saving: hide_action_menu_left && show_save_discard_buttons,
      is_navigating: hide_action_menu_left && !show_save_discard_buttons,
    });
    if (!parts) onActions(element, this._actions);
    return element;
  }

  /** Ends the selection once those who hear of the same event are done with it. */
  _clearFooter(): void {
    this.timeout(() => {
      this.endSelection();
    }, 100);
  }

  /** Whether patients were being selected. */
  endSelection(): boolean {
    if (this._data.hide_action_menu_left) return false;
    this.data.hide_action_menu_left = true;
    this.parent.mediator.broadcast('CloseLeftActionMenu');
    return true;
  }

  private _signOut(): void {
    const page = this.parent.jqPtListPage;
    if (!page) return;
    const { mediator, userPrefs } = this.parent;
    const closed = readOnlyTeamsOf(
      selectedRows(mediator.broadcast('GetPatientList') ?? []),
      mediator.broadcast('GetTeamInfo') ?? [],
      isOn(userPrefs.team_read_only_sec),
    );
    if (closed.length > 0) {
      this.parent.showNotification(notMemberNotice(closed), { type: 'error' });
      return;
    }
    const ProviderHandoff = screenClass('DMProviderHandoff');
    const handoff = new ProviderHandoff(this.parent, page);
    this.parent.openPage(handoff.render(), () => handoff.end(), true);
  }
}
