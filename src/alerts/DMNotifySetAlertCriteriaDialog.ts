import type { DAXELMobile } from '../app/DAXELMobile';
import type { AlertCriteriaFilter } from '../app/DaxelMobileUtilities';
import { part } from '../app/pages/part';
import { tryAsk } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import { membersOf, recordOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { readNumber } from '../app/text/numbers';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, copyOf } from '../framework';
import { screenClass } from '../start';
import { closeToast, onActions, plainDigits } from '../ui';
import { type Criteria, filtersOf, lacksAmount, readCriteria } from './criteria';
import template from './DMNotifySetAlertCriteriaDialog.html?raw';
import './DMNotifySetAlertCriteriaDialog.css';
import { criteriaRows, medicationRows } from './criteriaRows';
import { isActiveWith, newSubscription, ownSubscription } from './ownSubscription';
import {
  type NotifySubscription,
  readSubscriptionOptions,
  type SentFilter,
  type SubscriptionOptions,
  sentFilters,
} from './subscriptionResources';

interface AlertCriteriaData {
  person_id: number;
  encntr_id: number;
  /** What is watched, and the criteria so far. */
  subscription: { triggers: { parent_entity_id: number }[]; filters?: AlertCriteriaFilter[] };
  /** Gets the confirmed criteria. Without it the page itself stores them. */
  fnCallback: ((filters: SentFilter[]) => void) | null;
  /** A result has been held down: the user's own subscription to it is changed. */
  is_from_taphold?: boolean;
  dialog_type?: 'medication';
}

interface PageData extends AlertCriteriaData {
  /** Absent until they have come. */
  options: SubscriptionOptions | undefined;
  /** They could not be loaded. */
  has_failed: boolean;
  /** As the controls say them now. */
  criteria: Criteria;
  display_advanced: boolean;
  /** The criteria have changed, and make a rule. */
  unsaved_changes: boolean;
}

const defaults: ComponentDefaults<DMNotifySetAlertCriteriaDialog> = {
  templates: { k7r_tpl_dm_notify_set_alert_criteria: template },
  uiBindings: {
    options: true,
    has_failed: ['main'],
    display_advanced: ['main'],
    unsaved_changes: ['footer'],
  },
  data: {
    options: undefined,
    has_failed: false,
    criteria: readCriteria([], []),
    display_advanced: false,
    unsaved_changes: false,
  },
};

/** Which results of one kind a clinician wants to be told of. */
export class DMNotifySetAlertCriteriaDialog extends ComponentBase<PageData> {
  private _original: SentFilter[] = [];
  /** What the hospital tells of the user's own subscription. An update says no more: it would empty the rest. */
  private _told: (typeof updatedFields)[number][] = [];
  /** Changed, and neither confirmed nor saved. */
  readonly draft = new Entry('Subscription', this._data.encntr_id);
  /** Confirmed, on its way to the hospital, or not wanted. */
  private _isSettled = false;

  constructor(parent: DAXELMobile, data: AlertCriteriaData) {
    // The caller's record stays as it is until the criteria are confirmed.
    super('DMNotifySetAlertCriteriaDialog', defaults, parent, copyOf(data));
    this._showPatient();
    this.init();
  }

  protected override _init(): void {
    void this._fetchSubscriptionOptions();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_notify_set_alert_criteria', view);
    if (!parts) this._setupEvents(element);
    return element;
  }

  private _showPatient(): void {
    const { person_id, encntr_id } = this._data;
    if (!person_id) return;
    const whose = { person_id, encntr_id, listed_name: this._listedName, is_member_team: true };
    const Banner = screenClass('DMHandoffBanner');
    this.registerChild(
      new Banner(this.parent, { ...whose, hide_code_status_section: true }),
      'handoff-banner',
    );
  }

  private get _listedName(): string | undefined {
    const patients = this.parent.mediator.broadcast('GetPatientList') ?? [];
    return patients.find(row => row.encntr_id === this._data.encntr_id)?.patient_name;
  }

  _buildDataOptionsTpl() {
    const { options, has_failed, criteria, display_advanced, unsaved_changes, is_from_taphold } = this._data;
    const isActive = this._hasActive();
    return {
      has_failed,
      is_loading: !options && !has_failed,
      can_save: unsaved_changes,
      main_action: is_from_taphold ? (isActive ? 'Update' : 'Save') : 'Confirm',
      can_delete: isActive,
      content: options && {
        display: options.display,
        ...(this._isMedication ? medicationRows(options, criteria) : criteriaRows(options, criteria)),
        all: criteria.all,
        trend: this._trendOptions(criteria),
        is_trend_open: display_advanced || criteria.increases || criteria.decreases,
        active: isActive && {
          since: this.parent.daxelMobileUtilities._parseAndFormatDateContent(
            options.subscription.added_dt_tm,
          ),
        },
      },
    };
  }

  _setupEvents(element: HTMLElement): void {
    // Nothing is drawn afresh while a number is typed, nor when its field is left: the tap that leaves it must land.
    element.addEventListener('input', ({ target }) => {
      if (target instanceof HTMLInputElement && target.inputMode) this._typed(target);
    });
    element.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement && target.inputMode) {
        target.value = String(this._typed(target) ?? target.value);
      } else if (target instanceof HTMLInputElement || target instanceof HTMLSelectElement)
        this._chosen(target);
    });
    onActions(element, {
      back: () => this._leave(),
      cancel: () => {
        this._settle();
        this._leave();
      },
      advanced: () => {
        this.data.display_advanced = true;
        this._compare();
      },
      load: () => {
        closeToast(); // it tells of the try before
        void this._fetchSubscriptionOptions();
      },
      save: () => this._main(),
      delete: () => void this._delete(),
    });
  }

  async _fetchSubscriptionOptions(): Promise<void> {
    const { subscription, is_from_taphold } = this._data;
    this.data.has_failed = false;
    const resource = '/subscription/options/get';
    const reply = await tryAsk(this, '_fetchSubscriptionOptions', resource, this._watched, {
      action: 'load the alert criteria',
    });
    this.data.has_failed = !reply;
    if (!reply) return;
    const options = readSubscriptionOptions(reply);
    const { active_ind, filters } = options.subscription;
    const own = active_ind === 1 ? filters : []; // an inactive one tells the user of nothing
    this._original = sentFilters(is_from_taphold ? own : (subscription.filters ?? []));
    const told = recordOf(reply.subscription);
    this._told = updatedFields.filter(name => told[name] !== undefined && told[name] !== null);
    this._data.criteria = readCriteria(this._original, options.result_qual);
    this.data.options = options;
  }

  /** What the criteria are for the hospital; nothing while a threshold has no number. */
  _getSubscriptionFilters(): SentFilter[] | undefined {
    const { criteria, options } = this._data;
    const kind = this._isMedication ? 'MED_ADMIN' : 'RESULT_VAL';
    return options && filtersOf(criteria, options.result_qual, kind);
  }

  _validateSubscriptionFilterChanges(filters: SentFilter[] | undefined): boolean {
    return !!filters && filters.length > 0 && JSON.stringify(filters) !== JSON.stringify(this._original);
  }

  private get _watched(): RequestOf<'/subscription/options/get'> {
    const { person_id, encntr_id, subscription } = this._data;
    const event = Number(subscription.triggers[0]?.parent_entity_id ?? 0);
    return { person_id, encntr_id, ...(this._isMedication ? { order_id: event } : { event_cd: event }) };
  }

  private get _isMedication(): boolean {
    return this._data.dialog_type === 'medication';
  }

  /** An inactive one counts as none. */
  private _hasActive(): boolean {
    const { is_from_taphold, options } = this._data;
    const { subscribe_id = 0, active_ind } = options?.subscription ?? {};
    return !!is_from_taphold && subscribe_id !== 0 && active_ind === 1;
  }

  private _trendOptions({ amount, unit, hours, since, ...criteria }: Criteria) {
    const hasDirection = criteria.increases || criteria.decreases;
    return {
      ...criteria,
      amount: amount ?? '',
      is_numeric: unit === 'TREND_NUMERIC',
      hours,
      is_hours: since === 'hours',
      is_admission: since === 'admission',
      has_direction: hasDirection,
      can_limit: hasDirection && criteria.abnormal_only,
    };
  }

  /** Takes over a number as it is typed, and returns what counts. Nothing: it is none, and the field says so. */
  private _typed(field: HTMLInputElement): number | undefined {
    const { criteria } = this._data;
    const [kind, type = ''] = field.name.split(':');
    const typed = readNumber(plainDigits(field.value));
    const number = kind === 'hours' && typed !== undefined ? Math.trunc(typed) || 24 : typed;
    const threshold = criteria.thresholds[type];
    if (threshold) threshold.value = number ?? null;
    // Who types a number waits for its alert, also without a tap on the box beside it.
    if (threshold && number !== undefined && !criteria.all) {
      threshold.isWanted = true;
      part(this.jqDom, `[name="threshold:${type}"]`, HTMLInputElement).checked = true;
    }
    if (kind === 'amount') criteria.amount = number ?? null;
    if (kind === 'hours') criteria.hours = number ?? 24;
    field.ariaInvalid = String(number === undefined);
    this._compare();
    return number;
  }

  private _chosen(control: HTMLInputElement | HTMLSelectElement): void {
    const { criteria, options } = this._data;
    if (!options) return;
    const { name, value } = control;
    const isChecked = control instanceof HTMLInputElement && control.checked;
    const [kind, type = ''] = name.split(':');
    if (isChecked)
      Object.assign(criteria, kind === 'all' ? readCriteria([], options.result_qual) : { all: false });
    switch (kind) {
      case 'all':
        criteria.all = isChecked;
        break;
      case 'flag':
        criteria.flags = criteria.flags.filter(flag => flag !== type);
        if (isChecked) criteria.flags.push(type);
        break;
      case 'threshold':
        Object.assign(criteria.thresholds[type] ?? {}, { isWanted: isChecked });
        break;
      case 'unit':
        criteria.unit = value === 'TREND_NUMERIC' ? value : 'TREND_PERCENT';
        break;
      case 'since':
        criteria.since = value === 'admission' ? 'admission' : 'hours';
        break;
      case 'increases':
      case 'decreases':
      case 'abnormal_only':
        criteria[kind] = isChecked;
        if (!criteria.increases && !criteria.decreases) criteria.abnormal_only = false;
        if (!criteria.abnormal_only) criteria.since = null;
        break;
    }
    this.redraw('main');
    this._compare();
  }

  private _compare(): void {
    this.flush(); // a field that held no number, and needs none, is in order again once it is drawn afresh
    const isReadable = !this.jqDom.querySelector('[aria-invalid="true"]');
    const canSave = isReadable && this._validateSubscriptionFilterChanges(this._getSubscriptionFilters());
    if (canSave) this.draft.begin();
    else this.draft.strike();
    this.data.unsaved_changes = canSave;
  }

  private _main(): void {
    const { criteria, fnCallback, is_from_taphold, unsaved_changes } = this._data;
    const filters = this._getSubscriptionFilters();
    if (!filters || !unsaved_changes) return;
    if (lacksAmount(criteria)) {
      this.parent.showNotification('Please enter by how much the result has to change.', { type: 'error' });
      return;
    }
    closeToast(); // it may tell of the try before
    if (is_from_taphold) void this._store(filters);
    else {
      this._settle();
      fnCallback?.(filters);
      this._leave();
    }
  }

  private _store(filters: SentFilter[]): Promise<void> {
    const { options, person_id, encntr_id, subscription } = this._data;
    const isStored = (own: NotifySubscription) => isActiveWith(own, filters);
    if (options && this._hasActive()) {
      const own = membersOf(options.subscription, this._told);
      const request = { subscriptions: [{ ...own, filters }] };
      return this._run('/subscriptions/update', request, isStored, 'updated', 'updating the subscription');
    }
    const request = {
      ...newSubscription(this.parent),
      parent_entity_name: this._isMedication ? ('ORDER_ID' as const) : ('EVENT_CD' as const),
      parent_entity_id: Number(subscription.triggers[0]?.parent_entity_id ?? 0),
      qual_activity: this._isMedication ? ('MED_RESULTED' as const) : ('ANY_RESULT' as const),
      person_id,
      encntr_id,
      filters,
    };
    return this._run('/subscription/create', request, isStored, 'added', 'adding the new subscription');
  }

  private _delete(): Promise<void> {
    const subscribe_id = this._data.options?.subscription.subscribe_id ?? 0;
    const request = { subscriptions: [{ subscribe_id }] };
    const isGone = (own: NotifySubscription) => own.subscribe_id !== subscribe_id;
    return this._run('/subscriptions/delete', request, isGone, 'removed', 'removing the subscription');
  }

  /** Leaves the page when the server has done it, and only this page. */
  private async _run<R extends '/subscription/create' | '/subscriptions/update' | '/subscriptions/delete'>(
    resource: R,
    request: RequestOf<R>,
    hasWorked: (own: NotifySubscription) => boolean,
    done: string,
    doing: string,
  ): Promise<void> {
    const { parent } = this;
    const name = [this._listedName, this._data.options?.display].filter(Boolean).join(': ');
    const saving = store(this, 'save', resource, request, {
      items: [{ id: JSON.stringify(this._watched), name, encntr_id: this._data.encntr_id }],
      failed: `There was an error while ${doing}.`,
      look: async items => (hasWorked(await ownSubscription(parent, this._watched)) ? items : []),
    });
    this._isSettled = true;
    const { isDone } = await parent.coverWhile(saving, this.jqDom);
    this._isSettled = isDone;
    if (!isDone) {
      if (this.signal.aborted) void this.draft.tell();
      else this._compare(); // who wanted to remove it may have changed nothing
      return;
    }
    this.draft.strike();
    parent.showNotification(`The subscription was ${done} successfully. `, { type: 'success' });
    parent.mediator.broadcast('SubscriptionsChanged');
    this._leave();
  }

  protected override _destroy(): void {
    const { parent, _data: data } = this;
    if (parent.session.ended || this._isSettled || !data.unsaved_changes) return;
    this.draft.strike();
    tellDropped(parent, this._listedName, `the alert criteria of ${data.options?.display}`);
  }

  private _settle(): void {
    this._isSettled = true;
    this.draft.strike();
  }

  private _leave(): void {
    this.parent.closePage(this.jqDom);
  }
}

/** What an update says of a subscription beside its criteria. */
const updatedFields = [
  'subscribe_id',
  'parent_entity_name',
  'parent_entity_id',
  'sub_parent_entity_name',
  'sub_parent_entity_id',
  'qual_activity',
  'qual_scope',
  'qual_severity',
  'active_ind',
  'expire_type',
  'expire_dt_tm',
] as const;
