import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMNotifyTemplateItem.html?raw';
import { openSubscriptionDetails } from './openSubscriptionDetails';
import type { NotifySubscription } from './subscriptionResources';
import { dayOf, ruleCriteria, ruleTrigger } from './subscriptionTexts';

/** A rule of the site. */
export interface TemplateSubscriptionElement extends NotifySubscription {
  /** Whether the user holds it active, and since when. */
  is_activated: boolean;
  activated_dt_tm: string;
}

const defaults: ComponentDefaults<DMNotifyTemplateItem> = {
  templates: { k7r_tpl_dm_handoff_notify_template_item: template },
};

export class DMNotifyTemplateItem extends ComponentBase<{ data_element: TemplateSubscriptionElement }> {
  constructor(parent: DAXELMobile, data_element: TemplateSubscriptionElement) {
    super('DMNotifyTemplateItem', defaults, parent, { data_element });
    this.init();
  }

  protected override _render(): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_handoff_notify_template_item', view);
    element.addEventListener('click', () => {
      void openSubscriptionDetails(this, 'TEMPLATE', this._data.data_element);
    });
    return element;
  }

  _buildDataOptionsTpl() {
    const { data_element: rule } = this._data;
    return {
      is_activated: rule.is_activated,
      title: rule.description,
      trigger: ruleTrigger(rule),
      criteria: ruleCriteria(rule.filters),
      activated: dayOf(this.parent, rule.activated_dt_tm).replaceAll('-', '/'),
    };
  }
}
