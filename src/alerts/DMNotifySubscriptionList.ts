import { byText } from '../app/byText';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask, tryAsk } from '../app/requests/ask';
import { numberOf, recordsOf } from '../app/requests/reading';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import type { PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, copyOf, opaque, type Resolve } from '../framework';
import { DMNotifySubscriptionItem, type SubscriptionEdit } from './DMNotifySubscriptionItem';
import template from './DMNotifySubscriptionList.html?raw';
import { type NotifySubscription, readSubscription, sentFilters } from './subscriptionResources';

/** `pending_change` has a record for each subscription, in the order on screen. */
interface SubscriptionListData extends EditableData<SubscriptionEdit[]> {
  /** False: all of the user's, whoever the patient is. */
  is_from_patient_handoff: boolean;
  data_element: NotifySubscription[];
  input_search_value: string;
  /** Flipped to draw the list again. */
  reload: boolean;
}

const defaults: ComponentDefaults<DMNotifySubscriptionList> = {
  tagName: 'dm-notify-subscription-list',
  templates: { k7r_tpl_dm_notify_subscription_list: template },
  initList: [{ method: '_fetchInputData', preventRender: true }],
  uiBindings: { reload: true, discard_changes: true, input_search_value: true },
  data: {
    ...editableFlags,
    pending_change: [],
    is_from_patient_handoff: true,
    data_element: [],
    input_search_value: '',
    reload: false,
  },
};

/** The user's own subscriptions. What is switched or marked stays so until the server has done it. */
export class DMNotifySubscriptionList extends EditableComponent<SubscriptionListData, SubscriptionEdit[]> {
  private _loading: Promise<void> | undefined;

  constructor(parent: DAXELMobile, data: PageComponentPlace & { is_from_patient_handoff: boolean }) {
    super('DMNotifySubscriptionList', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { api_error, data_element } = this._data;
    const view = { api_error, is_empty: data_element.length === 0 };
    const element = this.renderTemplate('k7r_tpl_dm_notify_subscription_list', view);
    this.fillSlot<DMNotifySubscriptionItem>(element, 'list-subscription-items', former =>
      data_element.flatMap((subscription, index) => {
        const edit = this.data.pending_change[index];
        if (!edit || !this._isFound(subscription)) return [];
        const kept = former.find(({ data }) => data.pending_change === edit);
        return [kept ?? this._createRow(subscription, edit)];
      }),
    );
    return element;
  }

  /** The criteria go back with every save: those of before a change elsewhere would undo it. */
  override async save(): Promise<void> {
    if (!this._data.unsaved_changes) return;
    await this._loading;
    if (this._data.api_error) await this._fetchInputData();
    if (this._data.api_error) throw new Error('The subscriptions could not be loaded');
    await super.save();
  }

  async _fetchInputData(resolve?: Resolve): Promise<void> {
    this._loading = this._readAll();
    await this._loading;
    resolve?.();
  }

  private async _readAll(): Promise<void> {
    const isLatest = this._loads.start();
    const { person_id, encntr_id, is_from_patient_handoff } = this._data;
    const { service_list, team_list } = this.parent.userPrefs;
    const { parent, className } = this;
    const asker = { parent, className }; // a save may wait for the answer when the page has been left
    const reply = await tryAsk(asker, '_fetchInputData', '/subscriptions/read', {
      person_id: is_from_patient_handoff ? person_id : 0,
      encntr_id: is_from_patient_handoff ? encntr_id : 0,
      subscription_type: '',
      service_list: recordsOf(service_list).map(({ code }) => ({ service_cd: numberOf(code) })),
      team_list: recordsOf(team_list).map(({ code }) => ({ team_id: numberOf(code) })),
    });
    if (!isLatest()) return;
    this._setFailed(!reply);
    if (reply) this._show(recordsOf(reply.subscriptions).map(readSubscription));
    this.data.reload = !this._data.reload;
  }

  /** Both requests carry all rows; what has already been done is left out. */
  protected override async _send(edits: SubscriptionEdit[]): Promise<boolean> {
    const updates = edits.flatMap(({ subscribe_id, active_ind, delete_ind }, index) => {
      const filters = sentFilters(this._data.data_element[index]?.filters ?? []);
      return delete_ind ? [] : [{ subscribe_id, active_ind, filters }];
    });
    const deleted = edits.flatMap(({ delete_ind }, index) => {
      const stored = this._stored[index];
      return delete_ind && stored && !stored.delete_ind ? [stored] : [];
    });
    const toDelete = deleted.map(({ subscribe_id }) => ({ subscribe_id }));
    const options = { isWrite: true };
    const results = await Promise.allSettled([
      ask(this.parent, '/subscriptions/update', { subscriptions: updates }, options),
      ask(this.parent, '/subscriptions/delete', { subscriptions: toDelete }, options).then(() => {
        for (const stored of deleted) stored.delete_ind = true; // also when the other half fails
      }),
    ]);
    for (const result of results)
      if (result.status === 'rejected')
        this.parent.reportFailure(result.reason, { component: this.className, method: 'save' });
    return results.every(({ status }) => status === 'fulfilled');
  }

  /** What the user has switched or marked, and the server doesn't have yet, holds for the new records too. */
  private _show(subscriptions: NotifySubscription[]): void {
    const rows = subscriptions.toSorted(byText(it => it.parent_entity_desc.toUpperCase()));
    const former = new Map(this._stored.map(edit => [edit.subscribe_id, edit]));
    const pending = new Map(this._data.pending_change.map(edit => [edit.subscribe_id, edit]));
    const stored = rows.map(({ subscribe_id, active_ind }) => ({
      subscribe_id,
      active_ind,
      delete_ind: false,
    }));
    const edits = stored.map(edit => {
      const before = former.get(edit.subscribe_id);
      const wanted = pending.get(edit.subscribe_id);
      if (!before || !wanted) return { ...edit };
      const isSwitched = wanted.active_ind !== before.active_ind;
      return {
        ...edit,
        active_ind: isSwitched ? wanted.active_ind : edit.active_ind,
        delete_ind: wanted.delete_ind && !before.delete_ind,
      };
    });
    this._data.data_element = opaque(rows.map(row => opaque(row)));
    this._replace(stored, copyOf(edits));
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
