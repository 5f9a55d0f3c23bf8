import type { DAXELMobile } from '../app/DAXELMobile';
import { ChangedElsewhere, notSaved } from '../chart/notSaved';
import type { DMHandoffPageComponent, PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { pageComponentFlags } from '../chart/PageComponent';
import { ComponentBase, type ComponentDefaults, type ComponentOptions, watch } from '../framework';
import template from './DMNotifyComponent.html?raw';
import { DMNotifySubscriptionAdd } from './DMNotifySubscriptionAdd';
import { DMNotifySubscriptionList } from './DMNotifySubscriptionList';
import { DMNotifyTemplateList } from './DMNotifyTemplateList';
import '../chart/component.css';
import './DMNotifyComponent.css';

interface NotifyData extends PageComponentData {
  /** False on the page of all subscriptions. */
  is_from_patient_handoff: boolean;
}

const defaults: ComponentDefaults<DMNotifyComponent> = {
  templates: { k7r_tpl_dm_notify_component: template },
  data: { ...pageComponentFlags, is_from_patient_handoff: true },
};

/** What the user is told of: subscriptions of their own, and the site's rules. */
export class DMNotifyComponent extends ComponentBase<NotifyData> implements DMHandoffPageComponent {
  private readonly _subscriptionList: DMNotifySubscriptionList;
  private readonly _templateList: DMNotifyTemplateList;
  private _stopSearch = () => {};

  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace & { is_from_patient_handoff?: boolean },
    options?: ComponentOptions,
  ) {
    super('DMNotifyComponent', defaults, parent, data, options);
    const { is_from_patient_handoff, ...place } = this._data;
    this._subscriptionList = new DMNotifySubscriptionList(parent, {
      ...place,
      ...pageComponentFlags,
      is_from_patient_handoff,
    });
    this._templateList = new DMNotifyTemplateList(parent);
    const follow = () => {
      this.data.unsaved_changes = this._subscriptionList._data.unsaved_changes;
    };
    watch<object>(this._subscriptionList.data, follow, this);
    const onSubscriptionsChanged = () => {
      void this._subscriptionList._fetchValue();
      void this._templateList._fetchInputData();
    };
    parent.mediator.listen(this, { onSubscriptionsChanged });
    this.init();
  }

  async save(): Promise<void> {
    if (!this._subscriptionList._data.unsaved_changes) return;
    try {
      await this._subscriptionList.save();
    } catch (failure) {
      const told =
        failure instanceof ChangedElsewhere
          ? notSaved([failure])
          : 'There was an error while updating the notify component. Error: Subscription_List SAVE ERROR';
      this.parent.showNotification(told, { type: 'error' });
      throw failure;
    }
    this.parent.showNotification('The notify component was updated successfully. ', { type: 'success' });
    void this._templateList._fetchInputData();
  }

  discard(): void {
    this._subscriptionList.discard();
  }

  retry(): void {
    if (this._subscriptionList._data.api_error) void this._subscriptionList._fetchValue();
    if (this._templateList._data.api_error) void this._templateList._fetchInputData();
  }

  protected override _render(): HTMLElement {
    const { is_from_patient_handoff, comp_def } = this._data;
    const title = is_from_patient_handoff && comp_def.header_title;
    const element = this.renderTemplate('k7r_tpl_dm_notify_component', { title });
    this.parent._jqmEnhance(element);
    this.fillSlot(element, 'notify-subscription-list', () => this._subscriptionList);
    this.fillSlot(element, 'notify-template-list', () => this._templateList);
    const field = element.querySelector('input');
    field?.addEventListener('input', () => this._search(field.value.trim()));
    element.querySelector('[data-add]')?.addEventListener('click', () => this._openNew());
    return element;
  }

  protected override _destroy(): void {
    this._subscriptionList.destroy();
    this._templateList.destroy();
  }

  /** A moment after the last letter. */
  private _search(text: string): void {
    this._stopSearch();
    this._stopSearch = this.timeout(() => {
      this._subscriptionList.data.input_search_value = text;
      this._templateList.data.input_search_value = text;
    }, 300);
  }

  private _openNew(): void {
    const { encntr_id, is_from_patient_handoff } = this._data;
    const page = new DMNotifySubscriptionAdd(this.parent, { encntr_id, is_from_patient_handoff });
    this.parent.openPage(page.render(), null, true);
  }
}
