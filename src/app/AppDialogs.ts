import { phone, secrets } from '../phone';
import { DMRemoteCodeLoading } from '../start';
import { markup } from '../ui';
import type { DAXELMobile } from './DAXELMobile';

/** About, log-out, lock, reset and upgrade. The dialogs that ask first are still to come. */
export class AppDialogs {
  constructor(private readonly _app: DAXELMobile) {}

  openAboutPage(): () => void {
    this._app.showNotification(`DAXEL Mobile v${this._app.appVersion}`);
    return () => {};
  }

  openLogout(): void {
    this._app.showConfirm('Log Out of DAXEL?', true, answer => {
      if (answer) this.logOut();
    });
  }

  openResetApp(): void {
    this._app.showConfirm('Reset DAXEL Mobile?', true, answer => {
      if (answer) this.resetApp();
    });
  }

  checkForUpgrade(): void {
    const { appVersion, currentAppVersion } = this._app;
    this._app.showNotification(`Installed version: ${appVersion}. Latest version: ${currentAppVersion}.`);
  }

  launchiOSUpgrade(): void {
    phone()?.openInBrowser(`itms-apps://itunes.apple.com/app/id${this._app.appleAppId}`);
  }

  launchAndroidUpgrade(): void {
    phone()?.openInBrowser(`market://details?id=${this._app.googleAppId}`);
  }

  /** Back to the sign-in page. The stored password stays, for the unlock PIN. */
  lock(): void {
    this._app.endSession();
    this._app.openPage(this._app.renderLogin(true));
  }

  logOut(): void {
    this._app.password = null;
    sessionStorage.clear();
    void secrets.remove('k7r_dm_password');
    this.lock();
  }

  /** Leaves nothing of the app on the phone, and starts it again. */
  async resetApp(): Promise<void> {
    localStorage.clear();
    sessionStorage.clear();
    await Promise.allSettled([secrets.clear(), new DMRemoteCodeLoading()._deleteCodeBundleFromDevice()]);
    location.reload();
  }

  clearPin(): void {
    void secrets.remove(`k7r_dm_pin_${this._app.username}`);
    this._app.showNotification(
      markup`<p><b><big>PIN cleared.</big></b></p><p>Your unlock PIN has been cleared.</p>`,
    );
  }
}
