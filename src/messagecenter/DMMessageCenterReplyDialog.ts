import type { DAXELMobile } from '../app/DAXELMobile';
import { isOnScreen } from '../app/pages/pageCopies';
import { part } from '../app/pages/part';
import { tryAsk } from '../app/requests/ask';
import { Entry, mayBeDone } from '../app/requests/journal';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { store, tellUndone } from '../app/requests/store';
import { tellDropped } from '../chart/tellDropped';
import { textIn } from '../chart/textIn';
import { tellUnsent } from '../conversations/unsent';
import { ComponentBase, type ComponentDefaults, copyOf, type Resolve } from '../framework';
import { readDate } from '../records/dates';
import { closeToast, markup, onActions } from '../ui';
import './DMMessageCenterReplyDialog.css';
import template from './DMMessageCenterReplyDialog.html?raw';
import type { MessageData } from './messages';
import { labelOf } from './named';
import { noteText } from './noteText';
import { type DateChoice, noDate, replyDate, writtenDate } from './ReplyDate';
import { everybodyOn } from './replyRecipients';
import { replyText, storedReply } from './replyText';
import type { ActionRequest } from './resources';
import { showPatient } from './showPatient';

interface ReplyData extends MessageData {
  /** What can be asked of the recipients; null until it is known. */
  data_element: ActionRequest[] | null;
  message_text: string;
  /** False: the reply goes to the sender alone. */
  is_all_recipient_selected: boolean;
  actions_selected: number[];
  remind_on: DateChoice;
  due_on: DateChoice;
  /** Nobody is reminded after it was due. */
  is_reminder_late: boolean;
  is_sending: boolean;
}

const defaults: ComponentDefaults<DMMessageCenterReplyDialog> = {
  templates: { k7r_tpl_dm_message_center_reply_dialog: template },
  initList: [{ method: '_fetchMessageActions', blocks: false }],
  uiBindings: {
    data_element: ['.k7r-dm-reply-actions'],
    message_text: ['footer'],
    is_all_recipient_selected: ['footer'],
    is_sending: ['footer'],
    is_reminder_late: ['.k7r-dm-reply-fault'],
  },
  data: {
    data_element: null,
    message_text: '',
    is_all_recipient_selected: false,
    actions_selected: [],
    is_reminder_late: false,
    is_sending: false,
  },
};

const resource = '/message_center/message/reply';

/** In its stored form. */
const max_length = 250;

const readActions = listOf(recordReader<ActionRequest>({ action_cd: numberOf, action: textOf }));

/** The page that answers a message, to its sender or to all who are on it. */
export class DMMessageCenterReplyDialog extends ComponentBase<ReplyData> {
  readonly draft = new Entry('Reply to a message', this._data.encntr_id);

  constructor(parent: DAXELMobile, data: MessageData & Partial<ReplyData>) {
    super('DMMessageCenterReplyDialog', defaults, parent, { remind_on: noDate(), due_on: noDate(), ...data });
    if (data.person_id) showPatient(this, data);
    if (this._data.message_text) this._note();
    this.init();
  }

  async _fetchMessageActions(resolve: Resolve): Promise<void> {
    const { task_type } = this._data;
    const reply = await tryAsk(this, '_fetchMessageActions', '/message_center/action/get', { task_type });
    if (reply) this.data.data_element = readActions(reply.list);
    resolve();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_message_center_reply_dialog', this._buildDataOptionsTpl());
    this._setupEvents(page);
    if (!parts) this._showDates(page);
    return page;
  }

  _buildDataOptionsTpl() {
    const { recipients, message_detail, data_element, actions_selected, ...data } = this._data;
    const isMain = ({ to_prsnl_id, cc_ind }: (typeof recipients)[number]) =>
      cc_ind === 0 && to_prsnl_id !== data.sender_id;
    const everybody = everybodyOn(this._data).map(({ name }) => name);
    return {
      ...data,
      main_recipients: recipients
        .filter(isMain)
        .map(({ to_prsnl_name }) => to_prsnl_name)
        .filter(Boolean)
        .join('; '),
      everybody: recipients.length > 0 && everybody.filter(Boolean).join('; '),
      actions: data_element?.map(action => ({
        ...action,
        is_selected: actions_selected.includes(action.action_cd),
      })),
      history: noteText(message_detail.msg_text),
      can_send: this._validateUnsavedChanges() && !data.is_sending,
    };
  }

  _setupEvents(page: HTMLElement): void {
    onActions(page, {
      back: () => this.parent.closePage(this.jqDom),
      cancel: () => this._finish(),
      send: () => {
        if (!this._validateUnsavedChanges()) return;
        if (this._checkDates()) this._confirmReply();
      },
    });
    part(page, 'textarea', HTMLTextAreaElement).addEventListener('input', ({ target }) => {
      if (!(target instanceof HTMLTextAreaElement)) return;
      this.data.message_text = textIn(target, max_length, storedReply);
      this._note();
    });
    page.addEventListener('change', ({ target }) => {
      if (this._data.is_reminder_late) this._validateDateLogic(); // one of them may have been switched off
      if (!(target instanceof HTMLInputElement)) return;
      if (target.name === 'recipients') this.data.is_all_recipient_selected = target.value === 'all';
      if (target.name !== 'action') return;
      const code = Number(target.value);
      const others = this._data.actions_selected.filter(selected => selected !== code);
      this._data.actions_selected = target.checked ? [...others, code] : others;
    });
  }

  /** Whether there is anything to send, and somebody to get it. */
  _validateUnsavedChanges(): boolean {
    return this._data.message_text !== '' && this._chosen.length > 0;
  }

  /** Some messages name no sender. */
  private get _chosen(): { person_id: number; cc_ind: number }[] {
    const { is_all_recipient_selected, sender_id } = this._data;
    const chosen = is_all_recipient_selected
      ? everybodyOn(this._data)
      : [{ person_id: sender_id, cc_ind: 0 }];
    return chosen
      .filter(({ person_id }) => person_id > 0)
      .map(({ person_id, cc_ind }) => ({ person_id, cc_ind }));
  }

  /** When the app is locked before it is sent, its user reads so after the next sign-in. */
  private _note(): void {
    if (this._data.message_text) this.draft.begin();
    else this.draft.strike();
  }

  /** What is wrong stands beside the dates until it has been mended. */
  _validateDateLogic(): boolean {
    const { remind_on, due_on } = this._data;
    const [remind, due] = [remind_on, due_on].map(date => readDate(writtenDate(date)));
    this.data.is_reminder_late = Boolean(remind && due && remind > due);
    return !this._data.is_reminder_late;
  }

  /** Brings in sight what is wrong. */
  private _checkDates(): boolean {
    const isRight = this._validateDateLogic();
    if (!isRight) {
      this.flush();
      part(this.jqDom, '[data-key="advanced"]', HTMLDetailsElement).open = true;
      part(this.jqDom, '.k7r-dm-reply-fault', HTMLElement).scrollIntoView({ block: 'nearest' });
    }
    return isRight;
  }

  /** Nobody can look whether a reply has arrived whose answer was lost. */
  private _confirmReply(): void {
    const { parent } = this;
    if (!mayBeDone(resource, this._data.notification_uid)) void this._replyMessage();
    else
      parent.showConfirm(
        'It is not known whether your last reply to this message was sent. Do you want to send this one?',
        true,
        isMeant => void (isMeant && this._replyMessage()),
      );
  }

  async _replyMessage(): Promise<void> {
    const { parent, _data: data } = this;
    if (data.is_sending) return;
    closeToast(this); // it may tell of the try before
    this.data.is_sending = true;
    const { message_text } = data;
    const request = {
      delete_ind: 0 as const,
      original_task_uid: data.notification_uid,
      person_id: data.person_id,
      encntr_id: data.encntr_id,
      msg_subject: `Re: ${data.subject}`,
      msg_text: replyText(message_text),
      reminder_dt_tm: writtenDate(data.remind_on),
      due_dt_tm: writtenDate(data.due_on),
      recipients: this._chosen,
      action_request_list: data.actions_selected.map(action_request_cd => ({ action_request_cd })),
    };
    const name = labelOf({ patient_name: data.person_name, subject: data.subject });
    const sent = [{ id: data.notification_uid, name }];
    const saving = store(this, '_replyMessage', resource, request, { items: sent });
    const { isDone, items } = await parent.coverWhile(saving, this.jqDom);
    this.data.is_sending = false;
    if (isDone) {
      // Who has gone on without waiting may have written more.
      if (data.message_text === message_text) this._finish();
      parent.mediator.broadcast('MessageCenterItemUpdated');
      const words = 'Message reply successfully sent.';
      parent.showNotification(markup`<p><b><big>${words}</big></b></p><p>${name}</p>`, {
        type: 'success',
      });
    } else if (this.signal.aborted) this._tellUnsent(name, items[0]?.outcome === 'unknown');
    else tellUndone(parent, 'Failed to reply message.', items, false, !isOnScreen(this.jqDom), this);
  }

  /** Nothing that is written here is needed any more. */
  private _finish(): void {
    if (!this._data.is_sending) this._data.message_text = '';
    this.parent.closePage(this.jqDom);
  }

  protected override _destroy(): void {
    const { parent, _data: data } = this;
    if (parent.session.ended || data.is_sending) return;
    this.draft.strike();
    if (data.message_text) tellDropped(parent, data.person_name, `the reply "${data.message_text}"`);
  }

  /** The page has been left meanwhile: what was written there comes back. */
  private _tellUnsent(name: string, isUnknown: boolean): void {
    const { parent } = this;
    const reopen = () => {
      const page = new DMMessageCenterReplyDialog(parent, copyOf(this._data));
      this.draft.strike();
      parent.openPage(page.render(), null, true);
    };
    const remark = isUnknown ? 'No answer has come: it may have been sent all the same.' : '';
    tellUnsent(parent, name, reopen, () => this.draft.strike(), remark);
  }

  private _showDates(page: HTMLElement): void {
    const { parent, _data: data } = this;
    const check = () => void this._checkDates();
    page
      .querySelector('[data-slot="dates"]')
      ?.replaceWith(
        replyDate(parent, 'Remind On', data.remind_on, check),
        replyDate(parent, 'Due On', data.due_on, check),
      );
  }
}
