import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { isOn, isUnset, recordsOf, textOf } from '../app/requests/reading';
import { byText } from '../app/text/byText';
import { searchable } from '../app/text/searchable';
import { ComponentBase, type ComponentDefaults, opaque, type Resolve } from '../framework';
import { DMNotifyTemplateItem, type TemplateSubscriptionElement } from './DMNotifyTemplateItem';
import template from './DMNotifyTemplateList.html?raw';
import { readNotifySubscription } from './subscriptionResources';

interface TemplateListData {
  data_element: TemplateSubscriptionElement[];
  input_search_value: string;
  api_error: boolean;
}

const defaults: ComponentDefaults<DMNotifyTemplateList> = {
  templates: { k7r_tpl_dm_handoff_notify_template_list: template },
  initList: [{ method: '_fetchInputData', preventRender: true }],
  uiBindings: { input_search_value: true },
  data: { data_element: [], input_search_value: '', api_error: false },
};

/** The site's rules, and which of them the user holds active. They are activated elsewhere. */
export class DMNotifyTemplateList extends ComponentBase<TemplateListData> {
  private readonly _loads = new Latest();
  /** Ends the first step. A load that has been overtaken leaves that to the newer one. */
  private _resolve: Resolve | undefined;

  constructor(parent: DAXELMobile) {
    super('DMNotifyTemplateList', defaults, parent);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { api_error, data_element, input_search_value } = this._data;
    const view = { api_error, is_empty: data_element.length === 0 };
    const element = this.renderTemplate('k7r_tpl_dm_handoff_notify_template_list', view);
    const text = searchable(input_search_value);
    this.fillSlot(element, 'list-template-items', () =>
      data_element
        .filter(({ description }) => searchable(description).includes(text))
        .map(rule => new DMNotifyTemplateItem(this.parent, rule)),
    );
    return element;
  }

  async _fetchInputData(resolve = this._resolve): Promise<void> {
    this._resolve = resolve;
    const isLatest = this._loads.start();
    const [rules, held] = await Promise.all([
      tryAsk(this, '_fetchInputData', '/subscriptions/read', { subscription_type: 'TEMPLATE' }),
      tryAsk(this, '_fetchInputData', '/subscriptions/templates/user/read', {}),
    ]);
    if (!isLatest()) return;
    this._data.api_error = !rules || !held;
    if (rules && held) {
      const activations = recordsOf(held.active_sub_tpl);
      const elements = recordsOf(rules.subscriptions)
        .filter(({ active_ind }) => isUnset(active_ind) || isOn(active_ind))
        .map(readNotifySubscription)
        .map(rule => {
          const activation = activations.find(it => Number(it.subscribe_id) === rule.subscribe_id);
          const activated_dt_tm = textOf(activation?.updt_dt_tm);
          return opaque({ ...rule, is_activated: activation !== undefined, activated_dt_tm });
        });
      elements.sort(byText(({ description }) => description.toUpperCase()));
      this._data.data_element = opaque(elements);
    }
    this.redraw();
    resolve?.();
  }
}
