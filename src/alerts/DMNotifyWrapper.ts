import type { DAXELMobile } from '../app/DAXELMobile';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, watch } from '../framework';
import { closeToast, onActions } from '../ui';
import { DMNotifyComponent } from './DMNotifyComponent';
import template from './DMNotifyWrapper.html?raw';

const defaults: ComponentDefaults<DMNotifyWrapper> = {
  templates: { k7r_tpl_dm_notify_wrapper: template },
  uiBindings: { unsaved_changes: ['footer'] },
  data: { unsaved_changes: false },
};

const noChart = {
  person_id: 0,
  encntr_id: 0,
  service_cd: 0,
  team_id: 0,
  sub_team_id: 0,
  page_id: 0,
  comp_def: {
    comp_class: '',
    header_title: 'Ad-Hoc Subscriptions',
    comp_options: '',
    daxel_options: {},
    banner_ind: 0,
    related_elements: [],
  },
};

/** All of the user's subscriptions on a page of their own. */
export class DMNotifyWrapper extends ComponentBase<{ unsaved_changes: boolean }> {
  private readonly _notifyComponent: DMNotifyComponent;
  /** On its way to the hospital, or not wanted. */
  private _isSettled = false;

  constructor(parent: DAXELMobile) {
    super('DMNotifyWrapper', defaults, parent);
    const component = new DMNotifyComponent(parent, { ...noChart, is_from_patient_handoff: false });
    this._notifyComponent = component;
    const follow = () => {
      this.data.unsaved_changes = component._data.unsaved_changes;
    };
    watch<object>(component.data, follow, this);
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_notify_wrapper', this._data);
    this.fillSlot(element, 'notify-component', () => this._notifyComponent);
    if (!parts)
      onActions(element, {
        back: () => this.parent.closePage(this.jqDom),
        cancel: () => {
          this._isSettled = true;
          this.parent.closePage(this.jqDom);
        },
        save: () => void this._save(),
      });
    return element;
  }

  /** Who goes back must not wait for alerts that were switched on, and never saved. */
  protected override _destroy(): void {
    const { parent, _data: data } = this;
    if (data.unsaved_changes && !this._isSettled) tellDropped(parent, '', 'the page of your subscriptions');
  }

  private async _save(): Promise<void> {
    closeToast(); // it may tell of the try before
    this._isSettled = true;
    const work = this._notifyComponent.save().catch(() => {}); // it has told the user
    await this.parent.coverWhile(work, this.jqDom);
    this._isSettled = false;
  }
}
