import { phone } from '../../phone';
import { dialogPage, markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { part } from '../pages/part';

/** Offers a newer version. Its first button opens the store, and the dialog stays; its second one is the caller's. */
export function upgradeAvailableDialog(
  app: DAXELMobile,
  latestVersion: string,
  onLater: () => void,
): HTMLElement {
  const dialog = dialogPage(
    { title: 'DAXEL Mobile Upgrade' },
    markup`
      <h2>Upgrade available.</h2>
      <p><b>There is a new version of DAXEL Mobile available (version ${latestVersion}).</b></p>
      <p>You currently have version ${app.appVersion} installed.</p>
      <div class="ui-buttons">
        <button type="button" class="ui-button ui-primary" data-upgrade><ui-icon name="arrow-up"></ui-icon>Upgrade</button>
        <button type="button" class="ui-button" data-later>Later</button>
      </div>`,
  );
  part(dialog, '[data-upgrade]', HTMLButtonElement).addEventListener('click', () => openStore(app));
  part(dialog, '[data-later]', HTMLButtonElement).addEventListener('click', onLater);
  return dialog;
}

/** The app's page in the store of this kind of phone. */
export function openStore(app: DAXELMobile): void {
  const isApple = phone()?.device.platform === 'iOS' || /iPad|iPhone/.test(navigator.userAgent);
  if (isApple) app.launchiOSUpgrade();
  else app.launchAndroidUpgrade();
}
