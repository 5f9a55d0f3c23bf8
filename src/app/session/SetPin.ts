import dayjs from 'dayjs';
import { phoneError } from '../../phone';
import { screenClass } from '../../start';
import { closeToast, dialogPage, type Markup, markup, onActions } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { phoneStorage } from '../device/phoneStorage';
import { part } from '../pages/part';
import { storedPin } from './storedPin';
import './pinField.css';
import './SetPin.css';

interface SetPinOptions {
  /** Offers to clear the PIN, in the place of Cancel. */
  show_clear_pin?: boolean;
}

/** The dialog that sets the unlock PIN. The first time it offers biometrics as well. */
export class SetPin {
  constructor(private readonly _app: DAXELMobile) {}

  /** `fnPinSet` runs when the dialog has been left, in whatever way. Returns what closes it. */
  openSetPin(fnPinSet?: (() => void) | null, options: SetPinOptions = {}): () => void {
    const app = this._app;
    const hasPin = storedPin.get() !== undefined;
    const dialog = dialogPage(
      { title: 'Security Settings', className: 'k7r-dm-set-pin' },
      markup`
        <h2>Set your unlock PIN.</h2>
        <p>Please set your 4 digit unlock PIN below.<br>You can use your unlock PIN to quickly re-login after periods of inactivity.</p>
        <div class="ui-field">
          <label for="k7r-dm-new-pin">Unlock PIN:</label>
          <input id="k7r-dm-new-pin" class="ui-input k7r-dm-pin-field" type="password" maxlength="4" inputmode="numeric" data-digits
            autocomplete="off" enterkeyhint="done">
        </div>
        ${hasPin ? changeButtons(options.show_clear_pin === true) : biometricChoices}`,
    );
    const close = () => app.closePage(dialog);
    const pin = part(dialog, 'input', HTMLInputElement);
    const BiometricSettings = screenClass('DMBiometricAuthenticationSettings');
    const biometrics = new BiometricSettings(app, { isRenderedInOtherComponent: true });
    dialog.querySelector('.k7r-dm-set-pin-biometrics')?.append(biometrics.render());

    part(dialog, '[data-close]', HTMLButtonElement).addEventListener('click', close);
    onActions(dialog, {
      cancel: close,
      set: () => this._save(pin, close),
      saveAll: () => this._save(pin, close, () => biometrics.saveBiometricSettings()),
      clear: () => {
        app.clearPin();
        app.session.after(1500, close);
      },
    });
    pin.addEventListener('keydown', event => {
      if (event.key === 'Enter') this._save(pin, close);
    });
    app._jqmEnhance(dialog);
    const set = dialog.querySelector('[data-action=set]');
    pin.addEventListener('input', () => {
      for (const look of ['ui-primary', 'k7r-dm-btn-active'])
        set?.classList.toggle(look, pin.value.length === 4);
    });

    app.openPage(dialog, fnPinSet, true);
    pin.focus({ preventScroll: true });
    return close;
  }

  private _save(field: HTMLInputElement, close: () => void, saveBiometrics?: () => void): void {
    const app = this._app;
    const pin = field.value;
    if (!/^\d{4}$/.test(pin)) {
      field.focus();
      field.select();
      app.showNotification(
        markup`<p><b><big>Invalid PIN.</big></b></p><p>Your unlock PIN must be 4 characters in length.</p>`,
        { type: 'error' },
      );
      return;
    }
    closeToast(); // it may say that the PIN before was no valid one
    storedPin.set(app.username, pin).catch(error =>
      app.reportFailure(phoneError(error).message, {
        component: 'DAXELMobile',
        method: 'openSetPin',
        errorType: 'PROTECTED_STORE',
        action: 'save your unlock PIN',
      }),
    );
    phoneStorage.setItem('k7r_dm_last_unlock', dayjs().format('MM/DD/YYYY HH:mm:ss'));
    close();
    saveBiometrics?.(); // in the session that has begun by now, and ends with its user
  }
}

function changeButtons(canClear: boolean): Markup {
  return markup`
    <div class="ui-buttons">
      <button type="button" class="ui-button" data-action="set"><ui-icon name="lock"></ui-icon>Set PIN</button>
      ${
        canClear
          ? markup`<button type="button" class="ui-button ui-quiet" data-action="clear">Clear PIN</button>`
          : markup`<button type="button" class="ui-button ui-quiet" data-action="cancel">Cancel</button>`
      }
    </div>`;
}

const biometricChoices = markup`
  <h2>Biometric Authentication</h2>
  <p>Also, you can enable the use of biometrics to authenticate you next time.<br>This is <b>optional</b> and can be changed at any time from the application menu.</p>
  <div class="k7r-dm-set-pin-biometrics"></div>
  <div class="ui-buttons"><button type="button" class="ui-button ui-primary k7r-dm-btn-active" data-action="saveAll"><ui-icon name="save"></ui-icon>Save and Continue</button></div>`;
