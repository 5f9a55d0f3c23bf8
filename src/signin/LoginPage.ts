import dayjs from 'dayjs';
import { isNewOwner, phoneStorage } from '../app/device/phoneStorage';
import { part } from '../app/pages/part';
import { parseAddress } from '../app/requests/secureAddress';
import { type Markup, markup, onActions } from '../ui';
import './LoginPage.css';
import type { DMLogin } from './DMLogin';
import { signInPage } from './signInPage';

export interface LoginPageOptions {
  /** Why the password is asked for. */
  note?: string;
  /** The user may go back to the page before, and sign in later. */
  canWait?: boolean;
}

/** The full sign-in: user name and password of the health record. */
export class LoginPage {
  readonly element: HTMLElement;
  private readonly _username: HTMLInputElement;
  private readonly _password: HTMLInputElement;
  private readonly _submit: HTMLButtonElement;

  constructor(
    private readonly _login: DMLogin,
    private readonly _onUserAuthenticated?: () => void,
    { note, canWait = false }: LoginPageOptions = {},
  ) {
    const { appVersion, username } = _login.parent;
    // In another tab somebody else may have signed in since.
    const user = canWait ? username : phoneStorage.getItem('k7r_dm_username');
    this.element = signInPage(
      markup`
        ${note && markup`<p class="ui-note ui-warn"><ui-icon name="lock"></ui-icon>${note}</p>`}
        ${!canWait && siteLine()}
        <form novalidate>
          <div class="ui-field">
            <label for="k7r-dm-username">Username:</label>
            <input id="k7r-dm-username" class="ui-input" value="${user}"
              autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" enterkeyhint="next"
              aria-describedby="k7r-dm-username-note">
            <p id="k7r-dm-username-note" class="ui-error" hidden><ui-icon name="error"></ui-icon>This field is required.</p>
          </div>
          <div class="ui-field">
            <label for="k7r-dm-password">Password:</label>
            <span class="k7r-dm-password">
              <input id="k7r-dm-password" class="ui-input" type="password"
                autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" enterkeyhint="go"
                aria-describedby="k7r-dm-password-note k7r-dm-refusal">
              <button type="button" class="ui-icon-button" data-eye aria-label="Show password" aria-pressed="false"><ui-icon name="eye-slash"></ui-icon></button>
            </span>
            <p id="k7r-dm-password-note" class="ui-error" hidden><ui-icon name="error"></ui-icon>This field is required.</p>
            <div id="k7r-dm-refusal" class="ui-error" role="alert" hidden></div>
          </div>
          <div class="k7r-dm-login-submit">
            <button class="ui-button ui-primary ui-wide" disabled><ui-icon name="lock"></ui-icon>Secure Login</button>
          </div>
        </form>
        ${
          canWait
            ? markup`<button type="button" class="ui-button ui-quiet ui-wide" data-action="wait">Not now</button>`
            : markup`<button type="button" class="ui-button ui-quiet ui-wide" data-action="resetApp">Reset App</button>`
        }`,
      { className: 'k7r-dm-login-page', appVersion },
    );
    this._username = part(this.element, '#k7r-dm-username', HTMLInputElement);
    this._password = part(this.element, '#k7r-dm-password', HTMLInputElement);
    this._submit = part(this.element, '.k7r-dm-login-submit > button', HTMLButtonElement);
    showRefusal(this.element, _login.refusal);
    this._listen();
  }

  private _listen(): void {
    const form = part(this.element, 'form', HTMLFormElement);
    form.addEventListener('submit', event => {
      event.preventDefault();
      this._validateLogin();
    });
    form.addEventListener('input', () => {
      this._login.endSignIn(); // one that took too long may be another user's
      this._offerLogin();
    });
    this._username.addEventListener('input', event => {
      // The phone's keyboard writes a word afresh with each letter: changed meanwhile, it would stand there several times.
      if (!(event instanceof InputEvent && event.isComposing)) this._lowerUsername();
    });
    this._username.addEventListener('compositionend', () => this._lowerUsername());
    this._username.addEventListener('keydown', event => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      this._password.focus();
    });
    this._password.addEventListener('keydown', event => {
      if (event.key === 'Enter' && this._submit.disabled) this._validateLogin();
    });
    this._password.addEventListener('focus', () => this._keepLoginInView());

    const eyeButton = part(this.element, '[data-eye]', HTMLButtonElement);
    eyeButton.addEventListener('click', () => {
      const isShown = this._password.type === 'password';
      this._password.type = isShown ? 'text' : 'password';
      eyeButton.ariaPressed = String(isShown);
      eyeButton.querySelector('ui-icon')?.setAttribute('name', isShown ? 'eye' : 'eye-slash');
    });
    const { parent } = this._login;
    onActions(this.element, {
      changeSite: () => {
        if (parent.loggedIn) this._login._startAfresh();
        else this._login.endSignIn();
        parent.openPage(this._login._renderSiteCodeReg(), null, true);
      },
      wait: () => parent.closePage(this.element),
      resetApp: () => parent.openResetApp(),
    });
  }

  private _lowerUsername(): void {
    const { value, selectionStart, selectionEnd } = this._username;
    if (value === value.toLowerCase()) return;
    this._username.value = value.toLowerCase();
    this._username.setSelectionRange(selectionStart, selectionEnd);
  }

  private _offerLogin(): void {
    const isComplete = Boolean(this._username.value.trim() && this._password.value.trim());
    this._submit.disabled = !isComplete;
    this._submit.parentElement?.classList.toggle('k7r-dm-btn-active', isComplete);
  }

  /** The phone's keyboard comes up over the button. */
  private _keepLoginInView(): void {
    const focus = new AbortController();
    this._password.addEventListener('blur', () => focus.abort(), { once: true });
    window.visualViewport?.addEventListener(
      'resize',
      () => this._submit.scrollIntoView({ block: 'nearest', behavior: 'smooth' }),
      { signal: focus.signal },
    );
  }

  private _validateLogin(): void {
    const username = this._username.value.trim();
    const password = this._password.value.trim();
    for (const [field, text] of [
      [this._username, username],
      [this._password, password],
    ] as const) {
      field.ariaInvalid = String(!text);
      part(this.element, `#${field.id}-note`, HTMLElement).hidden = Boolean(text);
    }
    if (!username || !password) {
      (username ? this._password : this._username).focus();
      return;
    }

    const lastUser = phoneStorage.getItem('k7r_dm_username');
    if ((lastUser !== null && username !== lastUser) || isNewOwner(username)) {
      // Another user, or another site's, does not begin where the last one was, and gets none of their answers.
      location.hash = '';
      sessionStorage.clear();
    }
    phoneStorage.setItem('k7r_dm_username', username);
    phoneStorage.setItem('k7r_dm_last_login', dayjs().format('MM/DD/YYYY HH:mm:ss'));
    this._password.value = '';
    this._offerLogin();
    this._login._cernerLogin(username, password, null, false, this._onUserAuthenticated, false);
  }
}

/** On a page without a password, such as the PIN's, nothing: the next one shows it. */
export function showRefusal(page: HTMLElement, reason: Markup | null): void {
  const note = page.querySelector<HTMLElement>('#k7r-dm-refusal');
  if (!note) return;
  note.hidden = reason === null;
  note.replaceChildren(markup`<ui-icon name="error"></ui-icon><span>${reason}</span>`.toFragment());
  part(page, '#k7r-dm-password', HTMLInputElement).ariaInvalid = String(reason !== null);
}

/** With the address that a QR code has given: anybody can print one, and the password goes there. */
function siteLine(): Markup {
  const siteCode = phoneStorage.getItem('k7r_dm_site_code')?.toUpperCase();
  const scanned = parseAddress(phoneStorage.getItem('k7r_dm_site_code_url') ?? '');
  return markup`
    <p>Login with your PowerChart credentials and site code.</p>
    <p class="k7r-dm-login-site">
      <span>Site Code: <b>${siteCode}</b>${scanned && markup` at ${scanned.host}`}</span>
      <button type="button" class="ui-icon-button" data-action="changeSite" aria-label="Change site code"><ui-icon name="pencil"></ui-icon></button>
    </p>`;
}
