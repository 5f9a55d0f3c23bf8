import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import { DMNotifySetAlertCriteriaDialog } from './DMNotifySetAlertCriteriaDialog';
import template from './DMSubscriptionPopup.html?raw';
import { readSubscriptionOptions, type SubscriptionOptions } from './subscriptionResources';

/** What a subscription is wanted for: a result that the user has held down. */
interface SubscriptionDataElement {
  person_id: number;
  encntr_id: number;
  /** `parent_entity_id` is the code of the result's kind. */
  subscription: { triggers: { parent_entity_id: number }[] };
  fnCallback: null;
  is_from_taphold: true;
}

interface SubscriptionPopupData {
  data_element: SubscriptionDataElement;
  /** Absent until they have come. */
  options?: SubscriptionOptions;
  /** They could not be loaded. */
  has_failed?: boolean;
}

const defaults: ComponentDefaults<DMSubscriptionPopup> = {
  templates: { k7r_tpl_dm_subscription_popup: template },
  uiBindings: { options: true, has_failed: true },
};

/** Offers to be told of a patient's next results of one kind. */
export class DMSubscriptionPopup extends ComponentBase<SubscriptionPopupData> {
  constructor(parent: DAXELMobile, data: SubscriptionPopupData, options?: ComponentOptions | null) {
    super('DMSubscriptionPopup', defaults, parent, data, options);
    this.init();
  }

  protected override _init(): void {
    void this._fetchInputData();
  }

  protected override _render(): HTMLElement {
    const { options, has_failed } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_subscription_popup', {
      has_failed,
      is_loading: !options && !has_failed,
      options: options && { title: options.display, id: options.subscription.subscribe_id || null },
    });
    element.querySelector('.ui-button')?.addEventListener('click', event => {
      event.stopPropagation();
      element.querySelector<HTMLElement>('[data-close]')?.click();
      const page = new DMNotifySetAlertCriteriaDialog(this.parent, this._data.data_element);
      this.parent.openPage(page.render(), null, true);
    });
    return element;
  }

  async _fetchInputData(): Promise<void> {
    const { person_id, encntr_id, subscription } = this._data.data_element;
    const request = { person_id, encntr_id, event_cd: subscription.triggers[0]?.parent_entity_id ?? 0 };
    const reply = await tryAsk(this, '_fetchInputData', '/subscription/options/get', request, {
      action: 'load the alert criteria',
    });
    if (reply) this.data.options = readSubscriptionOptions(reply);
    else this.data.has_failed = true;
  }
}
