import { phoneStorage } from '../app/device/phoneStorage';
import { openStore, upgradeAvailableDialog } from '../app/dialogs/upgradeDialog';
import { part } from '../app/pages/part';
import { compareVersions } from '../app/session/versions';
import { dialogPage, markup } from '../ui';
import type { DMLogin } from './DMLogin';

const skippedVersion = 'k7r_dm_ignore_version';

/** Compares the installed version with those that the site asks for, and offers or demands an upgrade. */
export class UpgradeCheck {
  constructor(private readonly _login: DMLogin) {}

  /** The sign-in goes on with the callback; a required upgrade holds it. */
  _checkAppUpdate(fnUpdateChecked: (isUpdating: false) => void = () => {}): void {
    const login = this._login;
    const { appVersion } = login.parent;
    const { client_daxel_version, minimum_app_version, current_app_version } = login.siteCodeResponse ?? {};
    const goOn = () => fnUpdateChecked(false);
    if (
      typeof client_daxel_version !== 'string' ||
      typeof minimum_app_version !== 'string' ||
      typeof current_app_version !== 'string'
    ) {
      goOn();
      return;
    }
    const hasStore = !login.parent.featureEnabled('NO_APP_STORE');
    if (compareVersions(appVersion, minimum_app_version) < 0) {
      if (hasStore) this._demandUpgrade(current_app_version);
      else this._warn(goOn);
      return;
    }
    login.updateChecked = true;
    const isOffered =
      hasStore &&
      compareVersions(appVersion, current_app_version) < 0 &&
      phoneStorage.getItem(skippedVersion) !== storedForm(current_app_version);
    if (isOffered) this._offerUpgrade(current_app_version, goOn);
    else goOn();
  }

  private _offerUpgrade(latestVersion: string, goOn: () => void): void {
    const { parent: app } = this._login;
    const close = () => app.closePage(dialog);
    const dialog = upgradeAvailableDialog(app, latestVersion, () => {
      phoneStorage.setItem(skippedVersion, storedForm(latestVersion));
      close();
    });
    part(dialog, '[data-close]', HTMLButtonElement).addEventListener('click', close);
    app.openPage(dialog, goOn, true);
  }

  /** Only another site code leads on from here. */
  private _demandUpgrade(latestVersion: string): void {
    const login = this._login;
    const { parent: app } = login;
    const dialog = dialogPage(
      { title: 'DAXEL Mobile Upgrade', closable: false },
      markup`
        <h2>Upgrade required.</h2>
        <p>The version of DAXEL Mobile installed on your device (${app.appVersion}) is out of date.</p>
        <p>To continue using DAXEL, please upgrade to the latest version (${latestVersion}).</p>
        <div class="ui-buttons"><button type="button" class="ui-button ui-primary"><ui-icon name="arrow-up"></ui-icon>Upgrade Now</button></div>`,
    );
    part(dialog, 'button', HTMLButtonElement).addEventListener('click', () => openStore(app));
    app.openPage(dialog, () => login._swapPage(login._renderSiteCodeReg()), true);
  }

  /** Where the hospital installs the app itself, an old version is told but not kept out. */
  private _warn(goOn: () => void): void {
    const { parent: app } = this._login;
    const dialog = dialogPage(
      { title: 'DAXEL Mobile Upgrade', closable: false },
      markup`
        <h2>Your app is out of date.</h2>
        <p>The version of DAXEL Mobile installed on your device (${app.appVersion}) is out of date.</p>
        <p>Please contact IT Services to upgrade to the latest version.</p>
        <p><b>Using an outdated version of this app may result in errors and instability.</b></p>
        <div class="ui-buttons"><button type="button" class="ui-button ui-primary">Continue</button></div>`,
    );
    part(dialog, 'button', HTMLButtonElement).addEventListener('click', () => app.closePage(dialog));
    app.openPage(dialog, goOn, true);
  }
}

/** A skipped version is kept as the number that its digits form: 4.10.0 as 4100. */
function storedForm(version: string): string {
  return String(Number(version.replace(/\D/g, '')));
}
