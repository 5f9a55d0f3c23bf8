import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { decodeAndValidateHTML } from '../app/text/decodeAndValidateHTML';
import { siteGround } from '../app/text/siteGround';
import { tellSideways } from '../app/text/tellSideways';
import { ComponentBase, type ComponentDefaults, whenTrue } from '../framework';
import { showPatient } from '../messagecenter/showPatient';
import type { Normalcy } from '../results/clinicalEvents';
import { withNormalcy } from '../results/normalcyMark';
import { screenClass } from '../start';
import { closePopup, onActions, onTap } from '../ui';
import { byGravity } from './gravity';
import './DMReminderPopup.css';
import template from './DMReminderPopup.html?raw';
import { add, mayBeAdded, proposalOf } from './proposals';
import type { ReminderAction, ReminderOrder } from './records';
import { named } from './texts';

export interface ReminderPopupData {
  /** "RESULT" shows events and orders, "ORDER" and "GENERAL_ALERT" a title, any other a text and its actions. */
  reminder_type: string;
  /** "CRITICAL_RESULT" can be acknowledged, rejected and forwarded; "FOLDER_RESULT" endorsed. */
  reminder_class: string;
  subscribe_id: number;
  person_id: number;
  /** 0: there is no chart to open. */
  encntr_id: number;
  encntr_class: string;
  disch_dt_tm?: string;
  /** As the alert names the patient, until the health record has answered. */
  patient_name: string;
  reminder_title?: string;
  reminder_subtitle?: string;
  reminder_text?: string;
  events?: ShownEvent[];
  /** Is endorsed where there are no `events`. */
  event_id?: number;
  orders?: ReminderOrder[];
  actions?: ReminderAction[];
  /** Both: an older result has come once more, changed, at `modified_dt_tm`. */
  resent?: number;
  modified?: number;
  modified_dt_tm?: string;
  /** The site's own markup in place of all else, in base64. */
  tpl_inbox_detail?: string;
}

interface ShownEvent {
  event_id: number;
  desc: string;
  value: string;
  units: string;
  performed_dt_tm: string;
  normalcy: Normalcy;
}

type CriticalAction = 'ACKNOWLEDGE' | 'REJECT' | 'FORWARD';

interface PopupData extends Required<Omit<ReminderPopupData, 'disch_dt_tm'>> {
  disch_dt_tm?: string;
  /** Each flag is turned round after its action has been chosen or done. */
  critical_action_selected: CriticalAction | '';
  is_critical_action_selected: boolean;
  folder_action_selected: 'ENDORSE' | '';
  is_folder_action_selected: boolean;
  is_adding: boolean;
}

const defaults: ComponentDefaults<DMReminderPopup> = {
  templates: { k7r_tpl_dm_reminder_popup: template },
  uiBindings: { is_adding: ['.k7r-dm-reminder-actions'] },
  data: {
    reminder_title: '',
    reminder_subtitle: '',
    reminder_text: '',
    events: [],
    event_id: 0,
    orders: [],
    actions: [],
    resent: 0,
    modified: 0,
    modified_dt_tm: '',
    tpl_inbox_detail: '',
    critical_action_selected: '',
    is_critical_action_selected: false,
    folder_action_selected: '',
    is_folder_action_selected: false,
    is_adding: false,
  },
};

/** An alert in its standard form: whose it is, what it tells, and what can be done about it. */
export class DMReminderPopup extends ComponentBase<PopupData> {
  /** What the user wants to do with a critical result: who has opened the popup opens the page for it. */
  readonly criticalAction = whenTrue(this.data, 'is_critical_action_selected').then(
    () => this._data.critical_action_selected,
  );
  /** Resolves once the server has stored it, also when the popup has been closed by then. */
  readonly endorsed = whenTrue(this.data, 'is_folder_action_selected');

  constructor(parent: DAXELMobile, data: ReminderPopupData) {
    super('DMReminderPopup', defaults, parent, data);
    const { person_id, encntr_id, encntr_class, patient_name: person_name } = data;
    const patient = { person_id, encntr_id, encntr_class, person_name };
    if (person_id) showPatient(this, patient, { show_more_details_content_as_popup: false });
    this.init();
  }

  protected override _render(): HTMLElement {
    const popup = this.renderTemplate('k7r_tpl_dm_reminder_popup', this._buildDataOptionsTpl());
    const detail = popup.querySelector<HTMLElement>('.k7r-dm-reminder-detail');
    if (detail) tellSideways(detail);
    onActions(popup, {
      chart: () => this._openChart(),
      acknowledge: () => this._chooseCritical('ACKNOWLEDGE'),
      reject: () => this._chooseCritical('REJECT'),
      forward: () => this._chooseCritical('FORWARD'),
      endorse: () => void this._performActionOnResult(),
    });
    onTap(popup, (_, { dataset }) => void this._add(Number(dataset.reminderAction)), {
      on: '[data-reminder-action]',
    });
    return popup;
  }

  /** What comes late of the patient moves no button: the one beside it may place an order. */
  protected override _afterInDocument(): void {
    const { offsetHeight = 0 } = this.jqDom.querySelector<HTMLElement>('.k7r-dm-handoff-banner') ?? {};
    this.jqDom.style.setProperty('--patient-height', `${offsetHeight}px`);
  }

  _buildDataOptionsTpl() {
    const { reminder_type, reminder_class, actions, is_adding, ...data } = this._data;
    const detail = data.tpl_inbox_detail && decodeAndValidateHTML(data.tpl_inbox_detail);
    const isResult = reminder_type === 'RESULT';
    const hasTitle = ['GENERAL_ALERT', 'ORDER'].includes(reminder_type);
    const isFolder = reminder_class === 'FOLDER_RESULT';
    return {
      ...data,
      whose: !data.person_id && data.patient_name, // without a banner
      detail,
      detail_ground: siteGround(detail),
      result: !detail &&
        isResult && {
          events: byGravity(data.events, ({ normalcy }) => normalcy).map(event => ({
            ...event,
            text: withNormalcy([event.desc, event.value, event.units].join(' ').trim(), event.normalcy),
          })),
          is_modified: isOn(data.resent) && isOn(data.modified),
          is_outdated: !isOn(data.resent) && isOn(data.modified),
        },
      title: !detail && hasTitle,
      proposal: !detail &&
        !isResult &&
        !hasTitle && {
          buttons: actions
            .map((action, place) => {
              const proposal = proposalOf(action);
              return { ...action, place, is_locked: is_adding || (proposal && mayBeAdded(data, proposal)) };
            })
            .filter(({ display_type }) => display_type === 'BUTTON'),
          is_compact: actions.length > 2,
        },
      offers_chart: !detail && data.encntr_id > 0,
      is_critical: !detail && reminder_class === 'CRITICAL_RESULT',
      is_folder: !detail && isFolder && this._eventIds().length > 0,
      id_label: isFolder
        ? `Event Id: ${this._eventIds().join(', ')}`
        : data.subscribe_id > 0 && `Subscribe Id: ${data.subscribe_id}`,
    };
  }

  private _openChart(): void {
    const { person_id, encntr_id, encntr_class, disch_dt_tm } = this._data;
    closePopup();
    const OpenHandoffUtility = screenClass('DMOpenHandoffUtility');
    const visit = { person_id, encntr_id, encntr_class, disch_dt_tm };
    void new OpenHandoffUtility(this.parent, visit).openHandoffPage();
  }

  private _chooseCritical(action: CriticalAction): void {
    closePopup();
    this.data.critical_action_selected = action;
    this.data.is_critical_action_selected = !this._data.is_critical_action_selected;
  }

  private _eventIds(): number[] {
    const { events, event_id } = this._data;
    return (events.length > 0 ? events.map(event => event.event_id) : [event_id]).filter(Boolean);
  }

  async _performActionOnResult(): Promise<void> {
    const { parent } = this;
    const { patient_name: name, encntr_id } = this._data;
    const list = this._eventIds().map(event_id => ({ event_id }));
    closePopup();
    const request = {
      action_person_id: parent.userId ?? 0,
      action_dt_tm: dayjs().format('MM/DD/YYYY HH:mm:ss'),
      comments: '',
      list,
    };
    const resource = '/message_center/results_fyi/review';
    const storing = store(this, '_performActionOnResult', resource, request, {
      items: [{ id: this._eventIds().join(), name, encntr_id }],
      failed: 'Failed to review result, this item will not be removed from Message Center.',
    });
    const { isDone } = await parent.coverWhile(storing);
    if (!isDone) return;
    this.data.folder_action_selected = 'ENDORSE';
    this.data.is_folder_action_selected = !this._data.is_folder_action_selected;
    const message = named(name, 'Successfully endorsed result.');
    parent.showNotification(message, { type: 'success' });
  }

  /** One at a time: a second tap would add it twice. By its place, as several may have one id, or none. */
  private async _add(place: number): Promise<void> {
    const { data, _data, parent } = this;
    const action = _data.actions[place];
    const proposal = action && proposalOf(action);
    if (!proposal || _data.is_adding || mayBeAdded(_data, proposal)) return;
    if (!proposal.code) {
      const text = `This alert does not say which ${proposal.what} to add.`;
      parent.showNotification(text, { type: 'warning' });
      return;
    }
    data.is_adding = true;
    const isDecided = await add(this, _data, proposal);
    data.is_adding = false;
    if (isDecided && !this.signal.aborted) closePopup();
  }
}
