import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';

/** What a subscription is wanted for: a result that the user has held down. */
export interface SubscriptionDataElement {
  person_id: number;
  encntr_id: number;
  /** `parent_entity_id` is the code of the result's kind. */
  subscription: { triggers: { parent_entity_id: number }[] };
  fnCallback: null;
  is_from_taphold: true;
}

interface SubscriptionPopupData {
  data_element: SubscriptionDataElement;
}

const defaults: ComponentDefaults<DMSubscriptionPopup> = {
  tagName: 'subscription-popup',
  templates: {
    k7r_tpl_dm_subscription_popup: `<div>
      <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
      <h3>Result</h3><p>Alerts on a result are not part of this version yet.</p>
    </div>`,
  },
};

/** The place of the popup that offers to be told of a patient's next results of one kind. */
export class DMSubscriptionPopup extends ComponentBase<SubscriptionPopupData> {
  constructor(parent: DAXELMobile, data: SubscriptionPopupData, options?: ComponentOptions | null) {
    super('DMSubscriptionPopup', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_subscription_popup');
  }
}
