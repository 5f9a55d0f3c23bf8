import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, opaque } from '../framework';
import template from './DMNotifyPopup.html?raw';
import './DMNotifyPopup.css';
import type { NotifySubscription } from './subscriptionResources';
import { patientLine, type SubscriptionHistoryEntry } from './subscriptionTexts';

interface NotifyPopupData {
  subscription_type: 'ADHOC' | 'TEMPLATE';
  data_element: NotifySubscription;
  history_list: SubscriptionHistoryEntry[];
}

const defaults: ComponentDefaults<DMNotifyPopup> = {
  templates: { k7r_tpl_dm_notify_subscription_popup: template },
};

/** All about one subscription, and the alerts that it has raised. */
export class DMNotifyPopup extends ComponentBase<NotifyPopupData> {
  constructor(parent: DAXELMobile, { data_element, history_list, ...data }: NotifyPopupData) {
    super('DMNotifyPopup', defaults, parent, {
      ...data,
      data_element: opaque({ ...data_element }),
      history_list: opaque([...history_list]),
    });
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_notify_subscription_popup', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { subscription_type, data_element: subscription, history_list } = this._data;
    const { subscribe_id, filters, description, parent_entity_desc, expire_type } = subscription;
    const isAdHoc = subscription_type === 'ADHOC';
    return {
      title: isAdHoc ? parent_entity_desc : description,
      adhoc: isAdHoc && { patient: patientLine(subscription), expires: expire_type || 'Undefined' },
      criteria: this.parent.daxelMobileUtilities._getAlertCriteria(subscribe_id, filters),
      rule: !isAdHoc && {
        triggers: subscription.qual_activity === 'NEW_PATIENT' ? [] : subscription.triggers,
      },
      history: history_list.map(({ reminder_label, reminder_dt_tm, reminder_text, patient_name }) => ({
        reminder_label,
        at: reminder_dt_tm || 'Unknown date',
        about: [reminder_text, patient_name && `for ${patient_name}`].filter(Boolean).join(' '),
      })),
      has_history: history_list.length > 0,
      subscribe_id,
    };
  }
}
