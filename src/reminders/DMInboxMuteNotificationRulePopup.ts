import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { DMConfirmPopup } from '../app/dialogs/DMConfirmPopup';
import { membersOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { ComponentBase, type ComponentDefaults, copyOf, whenTrue } from '../framework';
import { isSameRecord } from '../records/records';
import { closePopup, onTap } from '../ui';
import { currentState } from './currentState';
import './DMInboxMuteNotificationRulePopup.css';
import template from './DMInboxMuteNotificationRulePopup.html?raw';
import { type ReminderSubscription, readSubscription, withMute } from './records';
import { subscriptionUpdated } from './texts';

interface MutePopupData {
  reminder_id: number;
  subscribe_id: number;
  subscription_name: string;
  /** The subscription behind the alert; once it is muted, as the server has it then. */
  subscribe_data: ReminderSubscription;
  person_id?: number;
  patient_name?: string;
  encntr_id?: number;
  subscription_type?: string;
}

interface PopupData extends MutePopupData {
  /** In minutes; 0 for ever, null: none has been tapped. */
  silence_button_selected: number | null;
  /** Turned round after `subscribe_data`. */
  is_reminder_muted: boolean;
}

const defaults: ComponentDefaults<DMInboxMuteNotificationRulePopup> = {
  templates: { k7r_tpl_dm_inbox_mute_rule_popup: template },
  uiBindings: { silence_button_selected: ['.k7r-dm-mute-choices'] },
  data: { silence_button_selected: null, is_reminder_muted: false },
};

/** In minutes. */
export const silences = [
  { label: '15 minutes', value: 15 },
  { label: '1 hour', value: 60 },
  { label: '8 hours', value: 480 },
  { label: '24 hours', value: 1440 },
  { label: 'Indefinitely', value: 0 },
];

/** Keeps the phone silent about what a subscription finds; its alerts still come into the inbox. */
export class DMInboxMuteNotificationRulePopup extends ComponentBase<PopupData> {
  /** The subscription as the server has stored it, also when the popup has been closed by then. */
  readonly muted = whenTrue(this.data, 'is_reminder_muted').then(() => this._data.subscribe_data);

  constructor(parent: DAXELMobile, data: MutePopupData) {
    super('DMInboxMuteNotificationRulePopup', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { subscribe_data, subscription_name, silence_button_selected, ...data } = this._data;
    const { type, subscribe_enabled_list: scopes } = subscribe_data;
    const popup = this.renderTemplate('k7r_tpl_dm_inbox_mute_rule_popup', {
      ...data,
      is_inactive: type === 'ORG' && scopes.length === 0,
      title: subscription_name ? `"${subscription_name}"` : 'AD-HOC',
      silence_buttons: silences.map(it => ({ ...it, selected: it.value === silence_button_selected })),
    });
    onTap(popup, (_, { dataset }) => this._choose(Number(dataset.minutes)), { on: '[data-minutes]' });
    return popup;
  }

  private _choose(minutes: number): void {
    this.data.silence_button_selected = minutes;
    if (minutes) void this._createAndUpdateMuteSubscription(minutes);
    else this.openConfirmationDialog();
  }

  openConfirmationDialog(): void {
    const question = new DMConfirmPopup(this.parent, {
      title: 'Confirm Action',
      text: `You will not receive additional notifications for the "${this._data.subscription_name}" subscription unless it is manually reactivated. Are you sure you want to continue?`,
    });
    this.parent.showPopup(question.render(), true);
    void question.confirmed.then(() => this._createAndUpdateMuteSubscription(0));
  }

  private async _createAndUpdateMuteSubscription(minutes: number): Promise<void> {
    const { parent, _data, data } = this;
    const wanted = withMute(copyOf(_data.subscribe_data), { mute_ind: 1, mute_dt_tm: this._expiry(minutes) });
    const method = '_createAndUpdateMuteSubscription';
    const storing = store(this, method, '/notify/subscription/mute', wanted, {
      items: [{ name: _data.subscription_name || 'AD-HOC' }],
      isDone: ({ status }) => status !== 'FAIL',
      look: async items => ((await this._isStored(wanted)) ? items : []),
      failed: 'Failed to mute the subscription.',
    });
    const { isDone, reply } = await parent.coverWhile(storing);
    data.silence_button_selected = null;
    if (!isDone) return;
    const [stored] = reply?.list ?? [];
    data.subscribe_data = stored ? readSubscription(stored) : wanted;
    data.is_reminder_muted = !_data.is_reminder_muted;
    if (!this.signal.aborted) closePopup();
    parent.showNotification(subscriptionUpdated('muted'), { type: 'success' });
  }

  /** When no answer has come: what is shown is as the server has it by now. */
  private async _isStored(wanted: ReminderSubscription): Promise<boolean> {
    const { reminder_id } = this._data;
    const now = await currentState(this.parent, { reminder_id, reminder_class: '' });
    if (now) this.parent.mediator.broadcast('ReminderChanged', [reminder_id, now]);
    const mute = membersOf(wanted, ['mute_ind', 'mute_dt_tm', 'subscribe_enabled_list']);
    return isSameRecord(mute, now?.subscribe);
  }

  private _expiry(minutes: number): string {
    if (!minutes) return '12/31/2100 23:59:59'; // the month first at every site
    const isDayFirst = Number(this.parent.config.const_date_format_us_ind ?? 1) === 0;
    return dayjs()
      .add(minutes, 'minute')
      .format(isDayFirst ? 'DD/MM/YYYY HH:mm:ss' : 'MM/DD/YYYY HH:mm:ss');
  }
}
