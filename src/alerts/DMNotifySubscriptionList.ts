import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Entry, entryOf } from '../app/requests/journal';
import { numberOf, recordsOf } from '../app/requests/reading';
import { byText } from '../app/text/byText';
import { searchable } from '../app/text/searchable';
import type { EditableData } from '../chart/EditableComponent';
import { EditableRows } from '../chart/EditableRows';
import type { PageComponentPlace } from '../chart/PageComponent';
import { changedRows, type Rows } from '../chart/rows';
import { type ComponentDefaults, opaque } from '../framework';
import { DMNotifySubscriptionItem, type SubscriptionEdit } from './DMNotifySubscriptionItem';
import template from './DMNotifySubscriptionList.html?raw';
import { criteriaKey } from './ownSubscription';
import { type NotifySubscription, readNotifySubscription, sentFilters } from './subscriptionResources';

interface SubscriptionListData extends EditableData<Rows<SubscriptionEdit>, NotifySubscription[]> {
  /** False: all of the user's, whoever the patient is. */
  is_from_patient_handoff: boolean;
  input_search_value: string;
}

const defaults: ComponentDefaults<DMNotifySubscriptionList> = {
  templates: { k7r_tpl_dm_notify_subscription_list: template },
  uiBindings: { data_element: true, api_error: true, input_search_value: true },
  data: {
    pending_change: {},
    is_from_patient_handoff: true,
    data_element: [],
    input_search_value: '',
  },
};

/** The user's own subscriptions. What is switched or marked stays so until the server has done it. */
export class DMNotifySubscriptionList extends EditableRows<
  SubscriptionListData,
  SubscriptionEdit,
  NotifySubscription[]
> {
  override readonly draft = new Entry('Subscription', this._data.encntr_id);
  protected override readonly _kind = {
    id: 'subscribe_id',
    edits: ['name', 'active_ind', 'criteria'],
  } as const;

  constructor(parent: DAXELMobile, data: PageComponentPlace & { is_from_patient_handoff: boolean }) {
    super('DMNotifySubscriptionList', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { api_error, data_element = [], is_from_patient_handoff } = this._data;
    const view = { api_error, is_empty: data_element.length === 0 };
    const element = this.renderTemplate('k7r_tpl_dm_notify_subscription_list', view);
    const { onEdited } = this._rowOptions;
    this.fillSlot<DMNotifySubscriptionItem>(element, 'list-subscription-items', former =>
      Object.entries(this.data.pending_change).flatMap(([name, pending_change]) => {
        const subscription = data_element.find(it => it.subscribe_id === pending_change.subscribe_id);
        if (!subscription || !this._isFound(subscription)) return [];
        const data = { data_element: subscription, pending_change, is_from_patient_handoff };
        const options = { onEdited, onDeleted: () => this._delete(name) };
        return this._rowOf(former, data, () => new DMNotifySubscriptionItem(this.parent, data, options));
      }),
    );
    return element;
  }

  protected override async _load(): Promise<NotifySubscription[] | undefined> {
    const { person_id, encntr_id, is_from_patient_handoff } = this._data;
    const { service_list, team_list } = this.parent.userPrefs;
    const reply = await tryAsk(this._asker, '_fetchInputData', '/subscriptions/read', {
      person_id: is_from_patient_handoff ? person_id : 0,
      encntr_id: is_from_patient_handoff ? encntr_id : 0,
      subscription_type: '',
      service_list: recordsOf(service_list).map(({ code }) => ({ service_cd: numberOf(code) })),
      team_list: recordsOf(team_list).map(({ code }) => ({ team_id: numberOf(code) })),
    });
    if (!reply) return undefined;
    const found = recordsOf(reply.subscriptions).map(it => opaque(readNotifySubscription(it)));
    return opaque(found.toSorted(byText(it => it.parent_entity_desc.toUpperCase())));
  }

  protected override _readRows(subscriptions: NotifySubscription[]): SubscriptionEdit[] {
    return subscriptions.map(({ subscribe_id, parent_entity_desc: name, active_ind, filters }) => {
      return { subscribe_id, name, active_ind, criteria: criteriaKey(filters) };
    });
  }

  /** Both requests carry all rows, with the criteria that were just read. */
  protected override async _send(rows: Rows<SubscriptionEdit>): Promise<boolean> {
    const updates = Object.values(rows).map(({ subscribe_id, active_ind }) => {
      const own = this._data.data_element?.find(it => it.subscribe_id === subscribe_id);
      return { subscribe_id, active_ind, filters: sentFilters(own?.filters ?? []) };
    });
    const deleted = changedRows(this._stored, rows).filter(({ isDeleted }) => isDeleted);
    const removal = { subscriptions: deleted.map(({ row }) => ({ subscribe_id: row.subscribe_id })) };
    const entry = entryOf('/subscriptions/delete', removal); // one may fail where the other is done
    const results = await Promise.all([
      tryAsk(this, 'save', '/subscriptions/update', { subscriptions: updates }, { isWrite: true }),
      tryAsk(this, 'save', '/subscriptions/delete', removal, { isWrite: true, entry }),
    ]);
    return results.every(result => result !== undefined);
  }

  protected override _sent(): void {
    void this._fetchValue();
  }

  private _isFound({ parent_entity_desc, patient_name }: NotifySubscription): boolean {
    const text = searchable(this._data.input_search_value);
    return [parent_entity_desc, patient_name].some(name => searchable(name).includes(text));
  }
}
