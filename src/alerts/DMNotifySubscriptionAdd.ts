import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import { numberOf, textOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { tellDropped } from '../chart/tellDropped';
import { DMInboxSelectRegarding } from '../conversations/DMInboxSelectRegarding';
import {
  ComponentBase,
  type ComponentDefaults,
  copyOf,
  loadingPageOf,
  type Resolve,
  watch,
} from '../framework';
import { onActions } from '../ui';
import { DMNotifySetAlertCriteriaDialog } from './DMNotifySetAlertCriteriaDialog';
import { DMNotifySetEventCode } from './DMNotifySetEventCode';
import template from './DMNotifySubscriptionAdd.html?raw';
import { isActiveWith, newSubscription, ownSubscription } from './ownSubscription';
import type { SentFilter, SubscriptionTrigger } from './subscriptionResources';

interface NewSubscription {
  person_id: number;
  encntr_id: number;
  patient_name: string;
  triggers: SubscriptionTrigger[];
  filters: SentFilter[];
}

interface SubscriptionAddData {
  encntr_id: number;
  is_from_patient_handoff: boolean;
  new_subscription: NewSubscription;
}

const nobody: NewSubscription = { person_id: 0, encntr_id: 0, patient_name: '', triggers: [], filters: [] };

const defaults: ComponentDefaults<DMNotifySubscriptionAdd> = {
  templates: { k7r_tpl_dm_notify_subscription_add: template },
  initList: [{ method: '_fetchEncounterInfo', preventRender: true }],
  uiBindings: { new_subscription: ['main', 'footer'] },
  data: { new_subscription: nobody },
};

/** A new subscription: first the patient, then the event, then the criteria. */
export class DMNotifySubscriptionAdd extends ComponentBase<SubscriptionAddData> {
  /** Complete, and not saved: who has confirmed the criteria may take it for saved, and wait for alerts in vain. */
  readonly draft = new Entry('Subscription');
  /** On its way to the hospital, or not wanted. */
  private _isSettled = false;

  constructor(parent: DAXELMobile, data: Pick<SubscriptionAddData, 'encntr_id' | 'is_from_patient_handoff'>) {
    super('DMNotifySubscriptionAdd', defaults, parent, data);
    watch<object>(this.data, () => this._note(), this);
  }

  protected override _renderLoading(): HTMLElement {
    return loadingPageOf('Create New Ad-Hoc Subscription');
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_notify_subscription_add', view);
    if (!parts)
      onActions(element, {
        back: () => this._leave(),
        cancel: () => {
          this._isSettled = true;
          this.draft.strike();
          this._leave();
        },
        patient: () => this._pickPatient(),
        event: () => this._pickEvent(),
        criteria: () => this._pickCriteria(),
        'no-patient': () => this._change(nobody),
        'no-event': () => this._change({ triggers: [], filters: [] }),
        'no-criteria': () => this._change({ filters: [] }),
        save: () => void this.save(),
      });
    return element;
  }

  _buildDataOptionsTpl() {
    const { person_id, encntr_id, patient_name, triggers, filters } = this._data.new_subscription;
    const [event] = triggers;
    const hasCriteria = filters.length > 0;
    return {
      patient: person_id !== 0 && { name: patient_name, id: encntr_id || '' },
      event: event && { name: event.parent_entity_desc, id: event.parent_entity_id },
      criteria: hasCriteria && { name: this.parent.daxelMobileUtilities._getAlertCriteria(0, filters) },
      can_save: person_id !== 0 && encntr_id !== 0 && !!event && hasCriteria,
    };
  }

  /** The patient of the chart that it was opened from. */
  async _fetchEncounterInfo(resolve: Resolve): Promise<void> {
    const { encntr_id, is_from_patient_handoff } = this._data;
    if (is_from_patient_handoff && encntr_id) {
      const options = { action: 'load the patient' };
      const reply = await tryAsk(this, '_fetchEncounterInfo', '/encounter/info/get', { encntr_id }, options);
      const person_id = numberOf(reply?.person_id);
      if (person_id) {
        const patient_name = textOf(reply?.full_name);
        this._data.new_subscription = { ...copyOf(nobody), person_id, encntr_id, patient_name };
      }
    }
    resolve();
  }

  async save(): Promise<void> {
    if (!this._buildDataOptionsTpl().can_save) return;
    const { parent } = this;
    const { person_id, encntr_id, patient_name, filters, triggers } = copyOf(this._data.new_subscription);
    const request = {
      ...newSubscription(parent),
      parent_entity_name: 'EVENT_CD' as const,
      parent_entity_id: 0, // the event stands among the triggers
      qual_activity: 'ANY_RESULT' as const,
      person_id,
      encntr_id,
      meaning: '' as const,
      description: '' as const,
      filters,
      triggers: triggers.map(({ parent_entity_name, parent_entity_id }) => ({
        parent_entity_name,
        parent_entity_id,
      })),
    };
    const saving = store(this, 'save', '/subscription/create', request, {
      items: [{ id: JSON.stringify([encntr_id, triggers]), name: patient_name }],
      failed: 'There was an error while adding the new subscription.',
      look: async items => {
        const event_cd = triggers[0]?.parent_entity_id;
        const own = await ownSubscription(parent, { person_id, encntr_id, event_cd });
        return isActiveWith(own, filters) ? items : [];
      },
    });
    this._isSettled = true;
    const { isDone } = await parent.coverWhile(saving, this.jqDom);
    this._isSettled = isDone;
    if (!isDone) {
      if (this.signal.aborted) void this.draft.tell();
      return;
    }
    this.draft.strike();
    parent.showNotification('The subscription was added successfully. ', { type: 'success' });
    parent.mediator.broadcast('SubscriptionsChanged');
    this._leave();
  }

  protected override _destroy(): void {
    if (this.parent.session.ended || this._isSettled || !this._buildDataOptionsTpl().can_save) return;
    this.draft.strike();
    tellDropped(this.parent, this._data.new_subscription.patient_name, 'the new subscription');
  }

  private _pickPatient(): void {
    const { parent } = this;
    const picker = new DMInboxSelectRegarding(
      parent,
      ({ person_id, display_name }, { encntr_id }) => {
        this._change({ ...nobody, person_id, encntr_id, patient_name: display_name });
        parent.closePage(page);
      },
      {
        select_encounter: true,
        title: 'Select patient',
        sub_header: 'Who is this notification for?',
      },
    );
    const page = picker.render();
    parent.openPage(page, null, true);
  }

  private _pickEvent(): void {
    const page = new DMNotifySetEventCode(this.parent, trigger => this._change({ triggers: [trigger] }));
    this.parent.openPage(page.render(), null, true);
  }

  private _pickCriteria(): void {
    const { person_id, encntr_id, triggers, filters } = this._data.new_subscription;
    const page = new DMNotifySetAlertCriteriaDialog(this.parent, {
      person_id,
      encntr_id,
      subscription: { triggers, filters },
      fnCallback: confirmed => this._change({ filters: confirmed }),
    });
    this.parent.openPage(page.render(), null, true);
  }

  private _change(change: Partial<NewSubscription>): void {
    this.data.new_subscription = { ...this._data.new_subscription, ...copyOf(change) };
  }

  private _note(): void {
    if (this._buildDataOptionsTpl().can_save) this.draft.begin(this._data.new_subscription.encntr_id);
    else this.draft.strike();
  }

  private _leave(): void {
    this.parent.closePage(this.jqDom);
  }
}
