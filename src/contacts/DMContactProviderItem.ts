import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { part } from '../app/pages/part';
import { Entry } from '../app/requests/journal';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { fitText } from '../records/fitText';
import { markup, pages } from '../ui';
import type { ContactCardRecord, ContactData, PageForm } from './contactCards';
import './DMContactProviderItem.css';
import template from './DMContactProviderItem.html?raw';
import { DMTextPage, lostInMail, type TextPageFailure } from './DMTextPage';
import type { TextPageMessage } from './resources';

interface ContactItemData extends Pick<ContactData, 'encounter' | 'team_id'> {
  card: ContactCardRecord;
  /** Another card of the dialog is the open one. */
  many_devices: boolean;
}

const defaults: ComponentDefaults<DMContactProviderItem> = {
  templates: { k7r_tpl_dm_contact_provider_item: template },
};

const icons: Record<ContactCardRecord['kind'], string> = {
  Pager: 'pager',
  Contact: 'information',
  'Hot Pager': 'pager',
  Landline: 'phone',
  'Alternate Contact Info': 'address-card',
  'Public Team Contacts': 'contacts',
};

/** One way to reach somebody: a form for a text page, or what is known of a pager, a telephone or a desk. */
export class DMContactProviderItem extends ComponentBase<ContactItemData> {
  /** What is sent as the callback number. One that the form began with counts once the user has confirmed it by typing. */
  private _callback = '';

  constructor(parent: DAXELMobile, data: ContactItemData) {
    super('DMContactProviderItem', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { card, many_devices } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_contact_provider_item', {
      ...this._buildDataOptionsTpl(),
      form: card.form,
      show_pager_warning: card.show_pager_warning,
      many_devices,
    });
    const form = element.querySelector('form');
    if (card.form && form) this._setupForm(form, card.form);
    return element;
  }

  private _buildDataOptionsTpl() {
    const { kind, name, text, form } = this._data.card;
    const facts = this._facts();
    return {
      icon: icons[kind],
      title: name ? `${kind} - ${name}` : kind,
      facts,
      lines: facts.length === 0 && text,
      is_not_enabled: (kind === 'Pager' || kind === 'Contact') && !form,
      device_not_verified: kind === 'Hot Pager' && !form && name,
    };
  }

  private _facts(): { label: string; value: string }[] {
    const { kind, name, number, text, form } = this._data.card;
    const fact = (label: string, value: string) => ({ label, value });
    const textIf = (label: string) => (text ? [fact(label, text)] : []);
    switch (kind) {
      case 'Pager':
      case 'Contact':
        return [
          fact(form ? 'Page Recipient:' : 'Full Name:', name),
          fact('Pager Number:', number),
          ...textIf('Additional Contact Info:'),
        ];
      case 'Hot Pager':
        return [...textIf('Pager Description:'), fact('Pager Number:', number)];
      case 'Landline':
        return [...textIf('Description:'), fact('Number:', number)];
      default:
        return [];
    }
  }

  private _setupForm(form: HTMLFormElement, whom: PageForm): void {
    const subject = part(form, '.k7r-jq-dm-text-page-subject', HTMLTextAreaElement);
    const send = part(form, '.k7r-jq-dm-contact-provider-send-btn', HTMLButtonElement);
    const isCallbackClear = this._followCallback(form);
    let isSending = false;
    const checkButton = () => {
      send.disabled = isSending || !subject.value.trim() || !isCallbackClear();
    };

    const { encntr_id, full_name } = this._data.encounter;
    const draft = new Entry('Page', encntr_id);
    const forget = () => this.parent.session.ended || draft.strike();
    let isToLose = false; // with the dialog
    this.own(() => {
      forget();
      if (isToLose) tellDropped(this.parent, full_name, `the text page "${subject.value}"`);
    });
    const length = Math.max(255, subject.value.length); // a site's own text may be longer
    subject.addEventListener('input', () => {
      fitText(subject, text => text.length <= length);
      isToLose = subject.value.trim() !== '' && subject.value !== subject.defaultValue;
      if (subject.value) draft.begin();
      else forget();
    });
    form.addEventListener('input', checkButton);
    form.addEventListener('submit', event => event.preventDefault());
    send.addEventListener('click', async () => {
      isSending = true;
      checkButton();
      forget(); // from now on it is a page on its way
      isToLose = false;
      const sending = this._send(this._pageIn(form, whom));
      isToLose = !(await inertWhile(sending, form.closest('main') ?? form)); // with the other cards
      isSending = false;
      checkButton();
    });
  }

  /** Answers whether a number has been typed, or none is needed. */
  private _followCallback(form: HTMLFormElement): () => boolean {
    const callback = part(form, '.k7r-jq-dm-text-page-callback', HTMLInputElement);
    const needsNone = part(form, '.k7r-jq-dm-text-page-no-callback-check', HTMLInputElement);
    const hint = part(form, '.k7r-dm-callback-error', HTMLElement);
    const limit = Math.max(20, callback.value.length); // the user's own may be longer
    let isTyped = false;
    const tellWhy = () => {
      const { length } = callback.value;
      const why =
        length > limit
          ? `A callback number has ${limit} characters at most.`
          : 'To confirm this number, type it again.';
      if (hint.textContent !== why) hint.textContent = why; // or it is read out at each key
      hint.hidden = length <= limit && (length === 0 || isTyped || needsNone.checked);
    };
    tellWhy();
    callback.addEventListener('input', () => {
      // Of one that is too long nothing is taken: a part of it would be another number.
      this._callback = callback.value.length <= limit ? callback.value : '';
      isTyped = this._callback !== '';
      tellWhy();
    });
    needsNone.addEventListener('change', () => {
      this._callback = needsNone.checked ? '' : callback.value;
      tellWhy();
    });
    return () => isTyped || needsNone.checked;
  }

  private _pageIn(form: HTMLFormElement, { recipient_id, team_r_device_flex_id }: PageForm): TextPageMessage {
    const { encounter, team_id } = this._data;
    const isTicked = (box: string) => (part(form, box, HTMLInputElement).checked ? 1 : 0);
    const urgency = form.querySelector<HTMLInputElement>('[name="urgency"]:checked')?.value ?? '';
    const subject = part(form, '.k7r-jq-dm-text-page-subject', HTMLTextAreaElement);
    return {
      callback_num: this._callback,
      message: urgency + subject.value.trim(),
      sender_id: this.parent.userId ?? 0,
      patient_id: encounter.person_id,
      encntr_id: encounter.encntr_id,
      recipient_id,
      team_r_device_flex_id,
      callback_required_ind: isTicked('.k7r-jq-dm-text-page-no-callback-check'),
      private_ind: isTicked('.k7r-jq-dm-text-page-private-ind'),
      team_id,
    };
  }

  /** False when it is certain that it has not been sent. */
  private async _send(message: TextPageMessage): Promise<boolean> {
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
        ${!isOpen && markup`<p>To ${this._data.card.name}: ${message}</p>`}
        ${reasons[failure].map(line => markup`<p>${line}</p>`)}`,
      { type: 'error', timeout: 15_000, untilRead: !isOpen },
    );
  }
}
