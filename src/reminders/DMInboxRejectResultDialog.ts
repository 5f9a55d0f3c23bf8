import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import { type ComponentDefaults, whenTrue } from '../framework';
import type { EntityToken } from '../recipients/EntityToken';
import { fitText } from '../records/fitText';
import { type Markup, markup } from '../ui';
import type { CriticalResultDialogData } from './criticalResult';
import { DMInboxForwardDialog } from './DMInboxForwardDialog';
import template from './DMInboxRejectResultDialog.html?raw';
import { EarlierAnswers } from './EarlierAnswers';
import { type ForwardingData, ForwardingPage, forwardingData, namesOf } from './ForwardingPage';

type Reason = 'NOT-PATIENT' | 'OFF-SERVICE' | 'OTHER';

interface RejectData extends ForwardingData {
  reject_reason_selected: Reason | null;
  reject_reason_description: string;
  all_required_done: boolean;
  /** True once the server has stored it. */
  is_reject_action_confirmed: boolean;
}

const defaults: ComponentDefaults<DMInboxRejectResultDialog> = {
  templates: { k7r_tpl_dm_inbox_reject_result_dialog: template },
  uiBindings: {
    reject_reason_selected: ['.k7r-dm-reject-reason'],
    is_reject_action_confirmed: ['.k7r-dm-reject-reason', '.k7r-jq-dm-page-footer'],
    all_required_done: ['.k7r-jq-dm-page-footer'],
    '/^participant_list/': ['.k7r-jq-dm-page-footer'],
    is_sending: ['.k7r-jq-dm-page-footer'],
  },
  data: {
    ...forwardingData,
    reject_reason_selected: null,
    reject_reason_description: '',
    all_required_done: false,
    is_reject_action_confirmed: false,
  },
};

const reasons: { value: Reason; label: string }[] = [
  { value: 'NOT-PATIENT', label: 'Not my patient' },
  { value: 'OFF-SERVICE', label: "I'm off service / not on call" },
  { value: 'OTHER', label: 'Other' },
];

/** On this page a clinician refuses a critical result, and may say who shall get it instead. */
export class DMInboxRejectResultDialog extends ForwardingPage<RejectData> {
  readonly stored = whenTrue(this.data, 'is_reject_action_confirmed');
  private readonly _earlier = new EarlierAnswers(this, 'reject');

  constructor(parent: DAXELMobile, data: CriticalResultDialogData) {
    super('DMInboxRejectResultDialog', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { reminder_type, reject_reason_selected: chosen, ...data } = this._data;
    const isRejected = data.is_reject_action_confirmed;
    const form = this.renderTemplate('k7r_tpl_dm_inbox_reject_result_dialog', {
      ...data,
      is_rejected: isRejected,
      reasons: reasons.map(reason => ({ ...reason, is_chosen: reason.value === chosen })),
      is_other: chosen === 'OTHER',
    });
    this._setupEvents(form);
    const title = `Reject Critical ${reminder_type === 'NOTE' ? 'Note' : 'Result'}`;
    const canConfirm = isRejected ? data.participant_list.length > 0 : data.all_required_done;
    const isCritical = data.status_ind === 4;
    return this._renderPage({ title, canConfirm }, form, ...(isCritical ? [this._sendTo()] : []));
  }

  _setupEvents(form: HTMLElement): void {
    for (const button of form.querySelectorAll<HTMLInputElement>('[name="reason"]'))
      button.addEventListener('change', () => this._choose(button.value as Reason));
    const other = form.querySelector('textarea');
    if (!other) return;
    blockEnter(other);
    other.addEventListener('input', () => {
      fitText(other, text => text.length <= 255);
      this._data.reject_reason_description = other.value;
      this._validateRequiredFields();
    });
  }

  private _choose(reason: Reason): void {
    this._earlier.look();
    if (reason !== 'OTHER') this._data.reject_reason_description = '';
    this.data.reject_reason_selected = reason;
    this._validateRequiredFields();
  }

  _validateRequiredFields(): void {
    const { reject_reason_selected: reason, reject_reason_description } = this._data;
    this.data.all_required_done = reason !== null && (reason !== 'OTHER' || reject_reason_description !== '');
  }

  protected override async _confirm(): Promise<void> {
    const people = await this._whoGetsIt();
    if (!people) return;
    // What has been rejected is only forwarded at the next try.
    if (this._data.is_reject_action_confirmed) await this._forwardResult(people);
    else await this._earlier.send(() => void this._send(people));
  }

  protected override _pageFor(participant_list: EntityToken[]): DMInboxForwardDialog {
    return new DMInboxForwardDialog(this.parent, { ...this._data, participant_list });
  }

  private async _send(people: readonly EntityToken[]): Promise<void> {
    if (this._data.participant_list.length > 0) this._setAwaited(true);
    if (!(await this._cover(this._reject(people)))) return;
    if (people.length > 0) await this._forwardResult(people);
    else this._leave();
  }

  private async _reject(people: readonly EntityToken[]): Promise<boolean> {
    const { parent, _data: data } = this;
    const { reminder_id, event_id, user_id, reject_reason_selected, reject_reason_description } = data;
    const request = {
      reminder_id,
      event_id,
      user_id,
      rejected_reason: reject_reason_selected ?? '',
      rejected_reason_text: reject_reason_description,
      reject_prsnl_id: user_id,
      dismissed_ind: 1,
      update_message_center_ind: 1,
    } as const;
    const isThere = () => this._isMarked('rejected_ind');
    const { outcome, words } = await this._store('_reject', '/reminder/critical/reject', request, isThere);
    const about = `reject ${reminder_id}`;
    const tell = (title: string, more: Markup) =>
      markup`${this.whose}<p><b><big>${title}</big></b></p>${more}`;
    if (outcome === 'done') {
      this.data.is_reject_action_confirmed = true;
      const message = tell('Reminder rejected.', markup`<p>The reminder has been rejected successfully.</p>`);
      parent.showNotification(message, { type: 'success', about });
      return true;
    }
    if (outcome === 'refused') this._setAwaited(false); // it is still this user's own
    const message = tell(
      'Failed to reject the reminder.',
      markup`<p>${words}</p>
        ${people.length > 0 && markup`<p>It has not been forwarded to ${namesOf(people)}.</p>`}
        <p>Please verify your internet connection is active and try again.</p>
        ${parent.supportLines}`,
    );
    if (this._isOnScreen) parent.showNotification(message, { type: 'error', about, timeout: 8000 });
    else this._tellUntilRead(message, { about });
    return false;
  }
}
