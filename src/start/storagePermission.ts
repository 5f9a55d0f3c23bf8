import type { Permission, Phone } from '../phone';
import { dialogPage, markup } from '../ui';
import { showOnlyPage } from './startPages';

const storage: Permission[] = ['READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE'];

/**
 * Whether the app may read a stored bundle. Android asks for it below version 13. A user who refuses
 * can be asked again; a final no ends the way into the app.
 */
export async function obtainStorage(shell: Phone): Promise<boolean> {
  const { platform, version } = shell.device;
  if (platform !== 'Android' || Number.parseInt(version, 10) >= 13) return true;
  if (await shell.permissions.has(storage).catch(() => false)) return true;
  while (!(await shell.permissions.request(storage).catch(() => false))) {
    shell.hideSplash();
    if (!(await wantsToBeAskedAgain())) {
      showRefusal();
      return false;
    }
  }
  return true;
}

function wantsToBeAskedAgain(): Promise<boolean> {
  const page = dialogPage(
    { title: 'Permission denied', closable: false },
    markup`
      <h2>DAXEL Mobile</h2>
      <p>This application requires access to your device’s storage in order to save configuration files. Without this permission, the app will not function properly.</p>
      <div class="ui-buttons">
        <button type="button" class="ui-button ui-primary" value="ask">Ask again</button>
        <button type="button" class="ui-button" value="deny">Deny permission</button>
      </div>`,
  );
  showOnlyPage(page);
  return new Promise(resolve => {
    for (const button of page.querySelectorAll('button')) {
      button.addEventListener('click', () => resolve(button.value === 'ask'));
    }
  });
}

function showRefusal(): void {
  showOnlyPage(
    dialogPage(
      { title: 'Permission Denied', closable: false },
      markup`
        <h2>DAXEL Mobile</h2>
        <p>You have opted to not grant access to your device's storage. The app app will not continue without this level of access.</p>
        <p>If you would like to use the app, please open it once again and agree to this access. If this message is not displayed again then go to the phone settings and manually change the permission settings of this application.</p>
        <p>if the error persists, please contact IT Services.</p>`,
    ),
  );
}
