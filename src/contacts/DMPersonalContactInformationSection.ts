import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { isOn, textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import { onActions, SelectList } from '../ui';
import { carriersOf } from './carriers';
import template from './DMPersonalContactInformationSection.html?raw';
import type { TextPageCarrier } from './resources';
import { done, failed, type Outcome, sendTextMessage } from './sendTextMessage';

interface PersonalPagingData {
  pagerNumber: string;
  /** Whether the number counts as the user's own; until there is a reason to doubt it, it does. */
  pagerVerified: boolean;
  textPagingEnabled: boolean;
  incorrectCarrier: boolean;
  /** Empty: nothing is wrong with it. */
  messageErrorIncorrectPagerNumber: string;
  /** Empty, or five digits. */
  verificationCode: string;
  messageIncorrectVerificationCode: string;
  unsavedChanges: boolean;
  isVerificationInProcess: boolean;
  savingResult: Outcome;
}

const verification = ['.k7r-dm-pager-verification'];
const buttons = ['.k7r-dm-pager-buttons'];

const defaults: ComponentDefaults<DMPersonalContactInformationSection> = {
  templates: { k7r_tpl_dm_personal_contact_information_section: template },
  uiBindings: {
    incorrectCarrier: ['.k7r-dm-pager-carrier-error'],
    messageErrorIncorrectPagerNumber: ['.k7r-dm-pager-number-error'],
    textPagingEnabled: ['.k7r-dm-pager-switch', ...verification],
    pagerVerified: verification,
    unsavedChanges: buttons,
    verificationCode: buttons,
    isVerificationInProcess: buttons,
    messageIncorrectVerificationCode: ['.k7r-dm-pager-code-error'],
    savingResult: ['.k7r-dm-pager-result'],
  },
  data: {
    incorrectCarrier: false,
    messageErrorIncorrectPagerNumber: '',
    verificationCode: '',
    messageIncorrectVerificationCode: '',
    unsavedChanges: false,
    isVerificationInProcess: false,
    savingResult: done(''),
  },
};

const validVerificationCodeLength = 5;
const savingProcessMessageTimeOnScreen = 3000;

/** Where users keep the pager that reminds them of unread messages, and prove by a code that it is theirs. */
export class DMPersonalContactInformationSection extends ComponentBase<PersonalPagingData> {
  private readonly _carriers = carriersOf(this.parent);
  private readonly _carrier = new SelectList({
    label: 'App / Provider / Carrier:',
    placeholder: 'Choose one...',
    options: this._carriers.map(({ name }) => ({ value: name, label: name })),
    onChange: () => this._carrierChosen(),
  });
  private readonly _verifications = new Latest();
  /** As it is typed. */
  private _code = '';
  /** The code that the device gets, and by which the server knows it. */
  private _randomPagerVerifyCode: number | string = '';
  /** Whether the server knows the number as the user's own. */
  private _isProven = false;

  constructor(parent: DAXELMobile, data?: Partial<PersonalPagingData> | null, options?: ComponentOptions) {
    super('DMPersonalContactInformationSection', defaults, parent, data, options);
  }

  protected override _init(): void {
    const { userPrefs: prefs } = this.parent;
    const stored = this._carriers.find(({ address }) => address !== '' && address === prefs.carrier);
    this._carrier.values = stored ? [stored.name] : [];
    this._randomPagerVerifyCode = prefs.pager_verify_code ?? '';
    this._isProven = prefs.pager_verified === 'YES';
    Object.assign(this._data, {
      pagerNumber: textOf(prefs.pager),
      pagerVerified: prefs.pager_verified !== 'NO',
      textPagingEnabled:
        prefs.paging_enabled === 'YES' ||
        (prefs.paging_enabled !== 'NO' && isOn(prefs.const_prsnl_text_pager_active)),
    });
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { pagerVerified, textPagingEnabled, verificationCode, isVerificationInProcess, unsavedChanges } =
      this._data;
    const teamHasEnabledTextPaging = isOn(this.parent.config.const_global_text_paging_enabled);
    const element = this.renderTemplate('k7r_tpl_dm_personal_contact_information_section', {
      ...this._data,
      teamHasEnabledTextPaging,
      asksForCode: !pagerVerified && teamHasEnabledTextPaging && textPagingEnabled,
      code: this._code,
      // The server compares with the code of the number that is stored: it proves nothing of another one.
      canVerify: verificationCode !== '' && !isVerificationInProcess && !unsavedChanges,
    });
    this.parent._jqmEnhance(element);
    if (parts) return element;
    element.querySelector('[data-slot="carrier"]')?.replaceWith(this._carrier.element);
    this._setupEvents(element);
    return element;
  }

  private _setupEvents(element: HTMLElement): void {
    element.addEventListener('input', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      if (target.id === 'k7r-dm-pager-number' && target.value !== this._data.pagerNumber)
        this._numberTyped(target.value);
      if (target.id === 'k7r-dm-pager-code') this._codeTyped(target.value);
      if (target.name === 'paging') this._switched(target);
    });
    onActions(element, {
      verify: () => void this._verify(),
      save: () => void this.saveChanges(),
      resend: () => void this._resend(),
    });
  }

  private get selectedCarrier(): TextPageCarrier | undefined {
    return this._carriers.find(({ name }) => name === this._carrier.values[0]);
  }

  // What the user changes

  private _carrierChosen(): void {
    this.data.incorrectCarrier = false;
    this._doubtNumber();
    this._numberTyped(this._data.pagerNumber);
  }

  private _numberTyped(number: string): void {
    this.data.pagerNumber = number;
    const mistake = this.selectedCarrier
      ? number && this._lengthMistake()
      : 'Please select a valid carrier from the list.';
    this.data.messageErrorIncorrectPagerNumber = mistake;
    if (mistake) this.data.unsavedChanges = false;
    else {
      this.data.textPagingEnabled = false;
      this._doubtNumber();
    }
    if (!this.selectedCarrier) this._carrier.button.focus();
  }

  /** Another device: it gets a code of its own, and an answer for the one before no longer counts. */
  private _doubtNumber(): void {
    this._verifications.cancel();
    this._isProven = false;
    this._randomPagerVerifyCode = randomCode();
    Object.assign(this.data, { pagerVerified: false, isVerificationInProcess: false, unsavedChanges: true });
  }

  private _lengthMistake(): string {
    const { store_length = 0, name = '' } = this.selectedCarrier ?? {};
    return store_length > 0 && this._data.pagerNumber.length !== store_length
      ? `${store_length}-digit pager/device number required for the carrier ${name}`
      : '';
  }

  private _switched(box: HTMLInputElement): void {
    this._codeTyped('');
    if (!box.checked) {
      this._verifications.cancel();
      this._isProven = false;
      Object.assign(this.data, { textPagingEnabled: false, pagerVerified: false, unsavedChanges: true });
      return;
    }
    const mistake = this._lengthMistake();
    this.data.incorrectCarrier = !this.selectedCarrier;
    if (mistake) this.data.messageErrorIncorrectPagerNumber = mistake;
    const isPossible = this.selectedCarrier !== undefined && !mistake;
    box.checked = isPossible;
    this.data.textPagingEnabled = isPossible;
    this.data.unsavedChanges = isPossible;
  }

  private _codeTyped(code: string): void {
    this._verifications.cancel();
    this._code = code;
    const isWhole = code === '' || code.length === validVerificationCodeLength;
    Object.assign(this.data, {
      isVerificationInProcess: false,
      verificationCode: isWhole ? code : '',
      messageIncorrectVerificationCode: isWhole
        ? ''
        : 'Please enter the five digit verification number sent to your pager in the box above.',
    });
  }

  // What the server does with it

  private async _verify(): Promise<void> {
    const { verificationCode: pager_verify_code } = this._data;
    if (!pager_verify_code) return;
    const isLatest = this._verifications.start();
    this.data.isVerificationInProcess = true;
    const request = { user_id: this.parent.userId ?? 0, pager_verify_code };
    const answer = await tryAsk(this, '_verify', '/user/pager/verify', request);
    if (!isLatest()) return;
    this.data.isVerificationInProcess = false;
    if (isOn(answer?.verified_ind)) {
      this._codeTyped('');
      this._isProven = true;
      Object.assign(this.data, { pagerVerified: true, unsavedChanges: true });
      this._tell(done('The verification code has been successfully validated.'));
      return;
    }
    this.data.verificationCode = ''; // until it is typed anew
    this.data.messageIncorrectVerificationCode = answer
      ? 'The verification code you have entered does not match.'
      : 'Failed to verify this code, please try again. If this error persists, please contact IT Services.';
  }

  async saveChanges(): Promise<void> {
    if (!this._data.unsavedChanges) return;
    const { parent, selectedCarrier } = this;
    const { pagerNumber, textPagingEnabled } = this._data;
    const isOwnApp = selectedCarrier?.send_type === 'DAXEL';
    const isProven = this._isProven || isOwnApp;
    const request = {
      pager: pagerNumber,
      pager_verified: isProven ? ('YES' as const) : ('NO' as const),
      paging_enabled: textPagingEnabled ? ('YES' as const) : ('NO' as const),
      pager_verify_code: isOwnApp ? '' : this._randomPagerVerifyCode,
      carrier: selectedCarrier?.address ?? parent.userPrefs.carrier ?? '',
      user_id: parent.userId ?? 0,
    };
    const saving = tryAsk(this, 'saveChanges', '/user/prefs/update', request, { isWrite: true });
    const answer = await parent.coverWhile(saving);
    if (answer?.status !== 'OK') {
      const whom = answer ? 'Please' : 'If this error persists, please';
      this._tell(failed(`An error occurred trying to save the changes. ${whom} contact IT Services.`));
      return;
    }
    this.data.unsavedChanges = false;
    if (textPagingEnabled && !isProven) await this.sendVerificationCode();
    else this._tell(done('Your changes were successfully saved.'));
  }

  /** The device that is stored gets the code that is stored: what has been changed is saved first, which sends it. */
  private async _resend(): Promise<void> {
    if (this._data.unsavedChanges) await this.saveChanges();
    else await this.sendVerificationCode();
  }

  /** Has the server write the text that brings the code to the device, and pages it. */
  async sendVerificationCode(): Promise<void> {
    const { parent, selectedCarrier } = this;
    if (!selectedCarrier) {
      this.data.incorrectCarrier = true;
      return;
    }
    const request = {
      pager_number: this._data.pagerNumber,
      carrier: selectedCarrier.address,
      pager_name: 'your pager/device',
      verify_code: this._randomPagerVerifyCode,
      user_id: parent.userId ?? 0,
    };
    const asker = { parent, className: this.className }; // the page must be uncovered in any case
    const asked = tryAsk(asker, 'sendVerificationCode', '/text_page/verify/get', request);
    const answer = await parent.coverWhile(asked);
    const again = 'Please try again or if the error persists, contact IT Services.';
    if (!answer) this._tell(failed(`An error has occurred sending this request to the server. ${again}`));
    else if (!answer.verify_message)
      this._tell(failed(`A pager/device confirmation code could not be generated. ${again}`));
    else
      this._tell(
        await sendTextMessage(parent, {
          callback_num: '',
          callback_required_ind: 0,
          private_ind: 1,
          message: answer.verify_message,
          sender_id: request.user_id,
          patient_id: 0,
          encntr_id: 0,
          recipient_id: request.user_id,
          team_r_device_flex_id: 0,
        }),
      );
  }

  /** Good news goes by itself. */
  private _tell(result: Outcome): void {
    this.data.savingResult = result;
    if (result.processFailed) return;
    this.timeout(() => {
      if (this._data.savingResult === result) this.data.savingResult = done('');
    }, savingProcessMessageTimeOnScreen);
  }
}

/** Five digits, the first of them no 0; each such number is as likely as any other. */
function randomCode(): number {
  const count = 90_000;
  const fair = 2 ** 32 - (2 ** 32 % count);
  const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
  return random < fair ? 10_000 + (random % count) : randomCode();
}
