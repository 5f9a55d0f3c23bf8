import dayjs from 'dayjs';
import { phoneStorage } from '../app/device/phoneStorage';
import { part } from '../app/pages/part';
import { freshEntry } from '../app/session/entry';
import { announce, dialogPage, loadMask, markup } from '../ui';
import '../app/session/pinField.css';
import './PinPage.css';
import { storedPassword } from '../app/session/storedPassword';
import { storedPin } from '../app/session/storedPin';
import type { DMLogin } from './DMLogin';
import { isPasswordDue } from './passwordDue';
import { signInPage } from './signInPage';

/** Lets a known user back in by the PIN. */
export class PinPage {
  readonly element: HTMLElement;
  private readonly _pin: HTMLInputElement;
  private readonly _username = phoneStorage.getItem('k7r_dm_username') ?? '';

  constructor(
    private readonly _login: DMLogin,
    private readonly _onUserAuthenticated?: () => void,
  ) {
    this.element = signInPage(
      markup`
        <label for="k7r-dm-pin">Resume your session with your four digit PIN:</label>
        <input id="k7r-dm-pin" class="ui-input k7r-dm-pin-field" type="password" maxlength="4" inputmode="none" data-digits
          autocomplete="off">
        <div class="k7r-dm-pin-pad ui-in-sight">
          ${[1, 2, 3, 4, 5, 6, 7, 8, 9, 0].map(
            digit => markup`<button type="button" data-digit>${digit}</button>`,
          )}
          <button type="button" data-back aria-label="Delete the last digit"><ui-icon name="angle-left"></ui-icon></button>
        </div>
        <div class="ui-buttons">
          <button type="button" class="ui-button" data-logout><ui-icon name="leave"></ui-icon>Secure Logout</button>
          <button type="button" class="ui-button" data-forgot>Forgot PIN</button>
        </div>`,
      { className: 'k7r-jq-dm-pin-login-page', appVersion: _login.parent.appVersion },
    );
    this._pin = part(this.element, '#k7r-dm-pin', HTMLInputElement);
    _login.parent._jqmEnhance(this.element);
    this._listen();
  }

  private _listen(): void {
    this._pin.addEventListener('input', () => this._checkWhenComplete());
    this._pin.addEventListener('keydown', event => {
      if (event.key === 'Enter' && !event.repeat) this._checkPin();
    });
    const pad = part(this.element, '.k7r-dm-pin-pad', HTMLElement);
    pad.addEventListener('mousedown', event => event.preventDefault()); // the PIN keeps the focus
    pad.addEventListener('click', event => {
      const key = event.target instanceof Element ? event.target.closest('button') : null;
      if (!key) return;
      if (key.matches('[data-digit]')) this._type(key.textContent);
      else this._pin.value = this._pin.value.slice(0, -1);
      if (this._pin.value) announce(`${this._pin.value.length} of 4 digits`);
    });
    part(this.element, '[data-logout]', HTMLButtonElement).addEventListener('click', () =>
      this._login._logout(),
    );
    part(this.element, '[data-forgot]', HTMLButtonElement).addEventListener('click', () =>
      this._confirmReset(),
    );
  }

  private _type(digit: string): void {
    if (this._pin.value.length >= 4) return;
    this._pin.value += digit;
    this._checkWhenComplete();
  }

  private _checkWhenComplete(): void {
    if (this._pin.value.length === 4) this._checkPin();
  }

  private _checkPin(): void {
    if (loadMask.count(this.element) > 0) return;
    this._login.endSignIn(); // what a PIN before has begun doesn't let in whoever enters this one
    if (this._pin.value === storedPin.get(this._username)) this._resume();
    else this._refuse();
  }

  private _resume(): void {
    phoneStorage.removeItem('k7r_dm_wrong_pins');
    phoneStorage.setItem('k7r_dm_username', this._username); // in another tab somebody else may have signed in
    const { parent } = this._login;
    const uncover = parent.showLoad(this.element);
    const beginAnew = () => {
      uncover();
      this._pin.value = '';
    };
    const counts = freshEntry();
    this._login._registerSiteCode(isRegistered => {
      beginAnew();
      if (!isRegistered) {
        this._login._swapPage(this._login._renderSiteCodeReg());
        return;
      }
      if (!counts()) return;
      const password = isPasswordDue() ? undefined : storedPassword.get();
      if (password === undefined) {
        this._login.showAppAuthenticationOptions(this._onUserAuthenticated);
        return;
      }
      phoneStorage.setItem('k7r_dm_last_unlock', dayjs().format('MM/DD/YYYY HH:mm:ss'));
      this._login._cernerLogin(this._username, password, true, false, this._onUserAuthenticated, false);
    }, beginAnew);
  }

  private _refuse(): void {
    // Stored, or a restart would give whoever has found the phone ten more.
    const wrongPins = Number(phoneStorage.getItem('k7r_dm_wrong_pins')) + 1;
    phoneStorage.setItem('k7r_dm_wrong_pins', String(wrongPins));
    this._pin.value = '';
    if (wrongPins > 10) {
      this._login._forgetPassword();
      this._login._swapPage(this._login._renderFullLogin(this._onUserAuthenticated));
      return;
    }
    this._login.parent.showNotification(
      markup`<p><b><big>Invalid PIN</big></b></p><p>The PIN you have entered is not valid.</p>`,
      { type: 'error', atSignIn: true },
    );
  }

  private _confirmReset(): void {
    const dialog = dialogPage(
      { title: 'Reset PIN code' },
      markup`
        <h2>Do you want to reset the PIN code?</h2>
        <p>The current PIN will be reset and you will have to authenticate again to set up a new one.</p>
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary ui-danger" data-confirm>Confirm</button>
          <button type="button" class="ui-button" data-cancel>Cancel</button>
        </div>`,
    );
    const close = this._login.parent.showDialog(dialog);
    part(dialog, '[data-cancel]', HTMLButtonElement).addEventListener('click', close);
    part(dialog, '[data-confirm]', HTMLButtonElement).addEventListener('click', () => {
      void storedPin.forget(this._username);
      // Whoever doesn't know the PIN may not be the user.
      this._login.endSignIn();
      this._login.isAppLockedByUser = true;
      this._login._swapPage(this._login._renderFullLogin());
      close();
    });
  }
}
