import { byText } from '../app/byText';
import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { numberOf, recordsOf } from '../app/requests/reading';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import type { PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, opaque } from '../framework';
import { readDate } from '../records/dates';
import { DMNotifySubscriptionItem, type SubscriptionEdit } from './DMNotifySubscriptionItem';
import template from './DMNotifySubscriptionList.html?raw';
import { type NotifySubscription, readSubscription, sentFilters } from './subscriptionResources';

/** By `subscribe_id`. */
type SubscriptionEdits = Record<string, SubscriptionEdit>;

interface SubscriptionListData extends EditableData<SubscriptionEdits, NotifySubscription[]> {
  /** False: all of the user's, whoever the patient is. */
  is_from_patient_handoff: boolean;
  input_search_value: string;
}

const defaults: ComponentDefaults<DMNotifySubscriptionList> = {
  tagName: 'dm-notify-subscription-list',
  templates: { k7r_tpl_dm_notify_subscription_list: template },
  initList: [{ method: '_fetchValue', preventRender: true }],
  uiBindings: { data_element: true, discard_changes: true, api_error: true, input_search_value: true },
  data: {
    ...editableFlags,
    pending_change: {},
    is_from_patient_handoff: true,
    data_element: [],
    input_search_value: '',
  },
};

/** The user's own subscriptions. What is switched or marked stays so until the server has done it. */
export class DMNotifySubscriptionList extends EditableComponent<
  SubscriptionListData,
  SubscriptionEdits,
  NotifySubscription[]
> {
  constructor(parent: DAXELMobile, data: PageComponentPlace & { is_from_patient_handoff: boolean }) {
    super('DMNotifySubscriptionList', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { api_error, data_element = [] } = this._data;
    const view = { api_error, is_empty: data_element.length === 0 };
    const element = this.renderTemplate('k7r_tpl_dm_notify_subscription_list', view);
    this.fillSlot<DMNotifySubscriptionItem>(element, 'list-subscription-items', former =>
      data_element.flatMap(subscription => {
        const edit = this.data.pending_change[subscription.subscribe_id];
        if (!edit || !this._isFound(subscription)) return [];
        const kept = former.find(({ data }) => data.pending_change === edit);
        return [kept ?? this._createRow(subscription, edit)];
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
    const found = recordsOf(reply.subscriptions).map(it => opaque(readSubscription(it)));
    return opaque(found.toSorted(byText(it => it.parent_entity_desc.toUpperCase())));
  }

  protected override _read(subscriptions: NotifySubscription[]): SubscriptionEdits {
    const edits = subscriptions.map(({ subscribe_id, active_ind, updt_dt_tm }) => {
      const written = readDate(updt_dt_tm)?.getTime() ?? 0;
      return [subscribe_id, { active_ind, written, delete_ind: false }] as const;
    });
    return Object.fromEntries(edits);
  }

  /** Both requests carry all rows, with the criteria that were just read. */
  protected override async _send(edits: SubscriptionEdits): Promise<boolean> {
    const updates = (this._data.data_element ?? []).flatMap(({ subscribe_id, filters }) => {
      const edit = edits[subscribe_id];
      return edit ? [{ subscribe_id, active_ind: edit.active_ind, filters: sentFilters(filters) }] : [];
    });
    const deleted = Object.keys(this._stored).filter(id => !(id in edits));
    const toDelete = deleted.map(id => ({ subscribe_id: Number(id) }));
    const options = { isWrite: true };
    const results = await Promise.all([
      tryAsk(this, 'save', '/subscriptions/update', { subscriptions: updates }, options),
      tryAsk(this, 'save', '/subscriptions/delete', { subscriptions: toDelete }, options),
    ]);
    return results.every(result => result !== undefined);
  }

  protected override _sent(): void {
    void this._fetchValue();
  }

  private _isFound({ parent_entity_desc, patient_name }: NotifySubscription): boolean {
    const text = this._data.input_search_value.toUpperCase();
    return [parent_entity_desc, patient_name].some(name => name.toUpperCase().includes(text));
  }

  private _createRow(data_element: NotifySubscription, pending_change: SubscriptionEdit) {
    const { is_from_patient_handoff } = this._data;
    const data = { data_element, pending_change, is_from_patient_handoff };
    return new DMNotifySubscriptionItem(this.parent, data, { onEdited: () => this._edited() });
  }
}
