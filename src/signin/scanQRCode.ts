import type { DAXELMobile } from '../app/DAXELMobile';
import { type Phone, phone, phoneError } from '../phone';
import { markup } from '../ui';
import { signInPage } from './signInPage';

/** Scans a QR code. Resolves to its text, or to nothing when there is none; the user has then been told why. */
export async function scanQRCode(app: DAXELMobile): Promise<string | undefined> {
  const shell = phone();
  if (!shell) {
    tellScanFailure(app, 'No camera available. Try on an Android or IOS device.');
    return undefined;
  }
  const cameraPage = signInPage(
    markup`
      <p>Opening camera, please wait.</p>
      <span class="ui-spinner ui-centre k7r-dm-registering" role="status" aria-label="Loading"></span>`,
    { appVersion: app.appVersion },
  );
  app.openPage(cameraPage, null, true);
  try {
    const { cancelled, format, text } = await shell.scanQRCode('Place a QR code inside the scan area');
    await backEvent(shell);
    return !cancelled && format === 'QR_CODE' ? text : undefined;
  } catch (error) {
    console.error('The scanner failed:', phoneError(error).message);
    tellScanFailure(
      app,
      'Please verify that the application has permission to access the camera.',
      'If this error persists, please contact support.',
    );
    return undefined;
  } finally {
    app.closePage(cameraPage);
  }
}

/** The closing scanner of Android may press the back key, too: that shall leave the camera's page and no other. */
function backEvent(shell: Phone): Promise<void> | undefined {
  if (shell.device.platform !== 'Android') return undefined;
  return new Promise(resolve => {
    const end = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(end, 500);
    const stop = shell.on('backbutton', end);
  });
}

export function tellScanFailure(app: DAXELMobile, ...sentences: string[]): void {
  app.showNotification(
    markup`<p><b><big>QR scan failed.</big></b></p>${sentences.map(sentence => markup`<p>${sentence}</p>`)}`,
    { type: 'error', timeout: 5000 },
  );
}
