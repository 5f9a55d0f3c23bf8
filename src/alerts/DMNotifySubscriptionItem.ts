import type { DAXELMobile } from '../app/DAXELMobile';
import type { RowOptions } from '../chart/EditableRows';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import template from './DMNotifySubscriptionItem.html?raw';
import { openSubscriptionDetails } from './openSubscriptionDetails';
import type { NotifySubscription } from './subscriptionResources';
import { dayOf, patientLine } from './subscriptionTexts';

/** What the user can change of a subscription. */
export interface SubscriptionEdit {
  subscribe_id: number;
  name: string;
  active_ind: number;
  /** As they were read: one that has got others since is not deleted. */
  criteria: string;
}

interface SubscriptionItemData {
  data_element: NotifySubscription;
  /** The list's own record. */
  pending_change: SubscriptionEdit;
  is_from_patient_handoff: boolean;
}

const defaults: ComponentDefaults<DMNotifySubscriptionItem> = {
  templates: { k7r_tpl_dm_notify_subscription_item: template },
  uiBindings: { data_element: true, 'pending_change.active_ind': true },
};

export class DMNotifySubscriptionItem extends ComponentBase<SubscriptionItemData, RowOptions> {
  constructor(parent: DAXELMobile, data: SubscriptionItemData, options: ComponentOptions<RowOptions>) {
    super('DMNotifySubscriptionItem', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_notify_subscription_item', this._buildDataOptionsTpl());
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { data_element: subscription, pending_change, is_from_patient_handoff } = this._data;
    const { subscribe_id, filters, parent_entity_desc, updt_dt_tm } = subscription;
    return {
      is_active: pending_change.active_ind === 1,
      title: parent_entity_desc,
      patient: !is_from_patient_handoff && patientLine(subscription),
      criteria: this.parent.daxelMobileUtilities._getAlertCriteria(subscribe_id, filters),
      updated: dayOf(this.parent, updt_dt_tm),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const { data } = this;
    const box = element.querySelector('input');
    box?.addEventListener('change', () => {
      data.pending_change.active_ind = box.checked ? 1 : 0;
      this.options.onEdited?.();
    });
    element.querySelector('[data-delete]')?.addEventListener('click', () => this.options.onDeleted?.());
    element.querySelector('[data-details]')?.addEventListener('click', () => {
      void openSubscriptionDetails(this, 'ADHOC', this._data.data_element);
    });
  }
}
