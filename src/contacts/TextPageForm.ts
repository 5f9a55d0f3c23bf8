import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { part } from '../app/pages/part';
import { Entry } from '../app/requests/journal';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { fitText } from '../records/fitText';
import { markup, pages } from '../ui';
import type { ContactData, PageForm } from './contactCards';
import { DMTextPage, lostInMail, type TextPageFailure } from './DMTextPage';
import type { TextPageMessage } from './resources';
import template from './TextPageForm.html?raw';

interface TextPageData extends PageForm, Pick<ContactData, 'encounter' | 'team_id'> {
  recipient_name: string;
}

const defaults: ComponentDefaults<TextPageForm> = {
  templates: { k7r_tpl_dm_text_page_form: template },
};

/** Where a text page is written, and what becomes of it. */
export class TextPageForm extends ComponentBase<TextPageData> {
  private readonly _draft = new Entry('Page', this._data.encounter.encntr_id);
  /** What is sent as the callback number. One that the form began with counts once the user has confirmed it by typing. */
  private _callback = '';
  private _isCallbackTyped = false;
  private _isSending = false;
  /** With the dialog. */
  private _isToLose = false;

  constructor(parent: DAXELMobile, data: TextPageData) {
    super('TextPageForm', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const form = this.renderTemplate('k7r_tpl_dm_text_page_form', this._data);
    const { callback, needsNone, message, send } = controlsOf(form);
    callback.addEventListener('input', () => {
      // Of one that is too long nothing is taken: a part of it would be another number.
      this._callback = callback.value.length <= this._callbackLimit ? callback.value : '';
      this._isCallbackTyped = this._callback !== '';
    });
    needsNone.addEventListener('input', () => {
      this._callback = needsNone.checked ? '' : callback.value;
    });
    message.addEventListener('input', () => this._followMessage(message));
    form.addEventListener('input', () => this._check(form));
    form.addEventListener('submit', event => event.preventDefault());
    send.addEventListener('click', () => void this._send(form));
    this._check(form);
    return form;
  }

  protected override _destroy(): void {
    this._forgetDraft();
    if (!this._isToLose) return;
    const { encounter, recipient_name } = this._data;
    const { message } = controlsOf(this.jqDom);
    const what = `the text page to ${recipient_name} "${message.value}"`;
    // What is told of another card would take the place of this at once: that it was sent, or is lost as well.
    const cards = this.jqDom.closest('main');
    const written = [...(cards?.querySelectorAll('textarea') ?? [])].filter(
      it => it.value !== it.defaultValue,
    );
    tellDropped(this.parent, encounter.full_name, what, cards?.inert || written.length > 1);
  }

  /** The user's own may be longer. */
  private get _callbackLimit(): number {
    return Math.max(20, this._data.callback_number.length);
  }

  private _followMessage(message: HTMLTextAreaElement): void {
    const limit = Math.max(255, message.defaultValue.length); // a site's own text may be longer
    fitText(message, text => text.length <= limit);
    this._isToLose = message.value.trim() !== '' && message.value !== message.defaultValue;
    if (message.value) this._draft.begin();
    else this._forgetDraft();
  }

  private _forgetDraft(): void {
    if (!this.parent.session.ended) this._draft.strike();
  }

  /** Whether it can be sent, and what is wrong with the callback number. */
  private _check(form: HTMLElement): void {
    const { callback, needsNone, hint, message, send } = controlsOf(form);
    const isClear = this._isCallbackTyped || needsNone.checked;
    const isTooLong = callback.value.length > this._callbackLimit;
    const words = isTooLong
      ? `A callback number has ${this._callbackLimit} characters at most.`
      : 'To confirm this number, type it again.';
    if (hint.textContent !== words) hint.textContent = words; // or it is read out at each key
    hint.hidden = !isTooLong && (isClear || callback.value === '');
    send.disabled = this._isSending || !message.value.trim() || !isClear;
  }

  private async _send(form: HTMLElement): Promise<void> {
    this._isSending = true;
    this._check(form);
    this._forgetDraft(); // from now on it is a page on its way
    this._isToLose = false;
    const sending = this._sendPage(this._pageIn(form));
    this._isToLose = !(await inertWhile(sending, form.closest('main') ?? form)); // with the other cards
    if (this._isToLose && !this.signal.aborted) this._draft.begin(); // it still stands there
    this._isSending = false;
    this._check(form);
  }

  private _pageIn(form: HTMLElement): TextPageMessage {
    const { encounter, team_id, recipient_id, team_r_device_flex_id } = this._data;
    const { needsNone, message, isPrivate } = controlsOf(form);
    const urgency = form.querySelector<HTMLInputElement>('[name="urgency"]:checked')?.value ?? '';
    return {
      callback_num: this._callback,
      message: urgency + message.value.trim(),
      sender_id: this.parent.userId ?? 0,
      patient_id: encounter.person_id,
      encntr_id: encounter.encntr_id,
      recipient_id,
      team_r_device_flex_id,
      callback_required_ind: needsNone.checked ? 1 : 0,
      private_ind: isPrivate.checked ? 1 : 0,
      team_id,
    };
  }

  /** False when it is certain that it has not been sent. */
  private async _sendPage(message: TextPageMessage): Promise<boolean> {
    const { parent } = this;
    const { sender_id, recipient_id, team_r_device_flex_id } = message;
    const dialog = pages.active;
    const work = new Promise<TextPageFailure | undefined>(resolve => {
      const done = (_isSent: boolean, failure?: TextPageFailure) => resolve(failure);
      new DMTextPage(parent, sender_id, recipient_id, team_r_device_flex_id, message, done).send();
    });
    const failure = await parent.coverWhile(work);
    if (failure) {
      this._tellFailure(failure, message, dialog === pages.active);
      return failure === '7';
    }
    if (dialog) parent.closePage(dialog);
    parent.showNotification(
      markup`<p><b><big>Message sent.</big></b></p><p>Your message has been sent successfully.</p>`,
      { type: 'success' },
    );
    return true;
  }

  /** Who has left the dialog meanwhile also reads what was not sent, and to whom. */
  private _tellFailure(failure: TextPageFailure, { message }: TextPageMessage, isOpen: boolean): void {
    const persists = 'If this error persists, please contact IT Services.';
    const reasons: Record<TextPageFailure, string[]> = {
      '1': ['Failed to retrieve sender or recipient.', persists],
      '2': ['Carrier data missing.', 'Please contact IT Services.'],
      '3': ['Message text is missing.', 'Please add message text and try again.'],
      '4': [persists],
      '5': [persists],
      '6': [
        `This pager can't take these characters: ${lostInMail(message).join(' ')}`,
        'Please write the message without them and try again.',
      ],
      '7': ['No answer has come. Please make sure that it arrives.'],
    };
    this.parent.showNotification(
      markup`
        <p><b><big>${failure === '7' ? 'Message may not have been sent.' : 'Message not sent.'}</big></b></p>
        ${!isOpen && markup`<p>To ${this._data.recipient_name}: ${message}</p>`}
        ${reasons[failure].map(line => markup`<p>${line}</p>`)}`,
      { type: 'error', timeout: 15_000, untilRead: !isOpen },
    );
  }
}

function controlsOf(form: HTMLElement) {
  return {
    callback: part(form, '.k7r-jq-dm-text-page-callback', HTMLInputElement),
    needsNone: part(form, '.k7r-jq-dm-text-page-no-callback-check', HTMLInputElement),
    hint: part(form, '.k7r-dm-callback-error', HTMLElement),
    message: part(form, '.k7r-jq-dm-text-page-subject', HTMLTextAreaElement),
    isPrivate: part(form, '.k7r-jq-dm-text-page-private-ind', HTMLInputElement),
    send: part(form, '.k7r-jq-dm-contact-provider-send-btn', HTMLButtonElement),
  };
}
