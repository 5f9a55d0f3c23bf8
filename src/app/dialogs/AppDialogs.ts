import { phoneError, secrets } from '../../phone';
import { DMRemoteCodeLoading } from '../../start';
import { closeToast, dialogPage, type Markup, markup, onActions } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { openOutside } from '../device/openOutside';
import { phoneStorage } from '../device/phoneStorage';
import { askAboutFailure } from '../requests/askAboutFailure';
import { isBegun } from '../requests/journal';
import { storedPassword } from '../session/storedPassword';
import { storedPin } from '../session/storedPin';
import { compareVersions } from '../session/versions';
import { aboutDialog } from './AboutDialog';
import { upgradeAvailableDialog } from './upgradeDialog';

/** The dialogs that belong to no page: About, log-out, lock, reset and upgrade. */
export class AppDialogs {
  constructor(private readonly _app: DAXELMobile) {}

  openAboutPage(): () => void {
    return this._app.showDialog(aboutDialog(this._app));
  }

  openLogout(): void {
    const canLock = storedPin.get() !== undefined;
    this._ask(
      'Secure Logout',
      markup`
        <h2>Log Out of DAXEL?</h2>
        ${this._whatIsLost()}
        <p>Tap <b>Log Out</b> to securely sign-out of DAXEL.</p>
        ${canLock && markup`<p>Tap <b>lock</b> to remain logged in, but return to the pin unlock page.</p>`}
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary" data-action="logOut">Log Out</button>
          ${canLock && markup`<button type="button" class="ui-button" data-action="lock">Lock</button>`}
          <button type="button" class="ui-button" data-action="cancel">Cancel</button>
        </div>`,
      { logOut: () => this.logOut(), lock: () => this.lock() },
    );
  }

  /** The next sign-in asks for the password. */
  logOut(): void {
    this._app.password = null;
    sessionStorage.clear();
    storedPassword.forget();
    location.hash = '';
    this.lock();
  }

  /** Back to the sign-in page. The stored password stays, for the unlock PIN. */
  lock(): void {
    this._app.endSession();
    closeToast();
    this._app.openPage(this._app.renderLogin(true));
  }

  openResetApp(): void {
    this._ask(
      'Reset App',
      markup`
        <h2>Reset DAXEL Mobile?</h2>
        ${this._whatIsLost()}
        <p>Please tap <b>reset</b> to clear all DAXEL Mobile data stored on your phone and return to the site code registration page.</p>
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary ui-danger" data-action="reset">Reset</button>
          <button type="button" class="ui-button" data-action="cancel">Cancel</button>
        </div>`,
      { reset: () => this.resetApp() },
    );
  }

  /** Leaves nothing of the app on the phone, and starts it again. */
  async resetApp(): Promise<void> {
    // Nothing that is still under way may store anything after this.
    this._app.session.end();
    this._app.showLoad();
    phoneStorage.clear();
    sessionStorage.clear();
    location.hash = '';
    const [secretsCleared] = await Promise.allSettled([
      secrets.clear(),
      new DMRemoteCodeLoading()._deleteCodeBundleFromDevice(),
    ]);
    if (secretsCleared.status === 'fulfilled') location.reload();
    else this._tellOfSecretsLeft(secretsCleared.reason);
  }

  clearPin(): void {
    storedPin.forget(this._app.username).then(
      () =>
        this._app.showNotification(
          markup`<p><b><big>PIN cleared.</big></b></p><p>Your unlock PIN has been cleared.</p>`,
        ),
      error =>
        this._app.reportFailure(phoneError(error).message, {
          component: 'DAXELMobile',
          method: 'clearPin',
          errorType: 'PROTECTED_STORE',
          action: 'clear your unlock PIN',
        }),
    );
  }

  checkForUpgrade(): void {
    const { appVersion, currentAppVersion } = this._app;
    if (!currentAppVersion || compareVersions(currentAppVersion, appVersion) <= 0) {
      this._app.showNotification(
        markup`<p><b><big>No update available.</big></b></p><p>Your installed version (${appVersion}) is the latest version available.</p>`,
      );
      return;
    }
    const dialog = upgradeAvailableDialog(this._app, currentAppVersion, () => close());
    const close = this._app.showDialog(dialog);
  }

  launchiOSUpgrade(): void {
    openOutside(`itms-apps://itunes.apple.com/app/id${this._app.appleAppId}`);
  }

  launchAndroidUpgrade(): void {
    openOutside(`market://details?id=${this._app.googleAppId}`);
  }

  private _tellOfSecretsLeft(reason: unknown): void {
    this._app.reportFailure(phoneError(reason).message, {
      component: 'DAXELMobile',
      method: 'resetApp',
      errorType: 'PROTECTED_STORE',
    });
    const restart = () => location.reload();
    askAboutFailure(
      this._app,
      {
        error_title: 'The reset is not complete.',
        error_description: markup`
          <p>Your password and unlock PIN could not be deleted from this phone. Please try again.</p>
          <p>If this error persists, please remove the app from the phone.</p>`,
        default_buttons: { cancel_button_label: 'Restart' },
      },
      { confirm: () => this.resetApp(), cancel: restart, back: restart },
    );
  }

  private _whatIsLost(): Markup | undefined {
    const { loggedIn, mediator } = this._app;
    const places = [
      mediator.broadcast('HasPendingChanges') && 'the patient list',
      loggedIn && isBegun('Chart') && 'a chart', // a tapped notification has led away from it
    ].filter(Boolean);
    if (places.length === 0) return undefined;
    return markup`<p class="ui-note ui-warn"><ui-icon name="warning"></ui-icon>There are pending Changes in ${places.join(' and in ')}. They will be lost.</p>`;
  }

  /** Opens a dialog whose buttons have these effects; "cancel" closes it. */
  private _ask(title: string, content: Markup, effects: Record<string, () => void>): void {
    const dialog = dialogPage({ title }, content);
    const close = this._app.showDialog(dialog);
    onActions(dialog, { ...effects, cancel: close });
  }
}
