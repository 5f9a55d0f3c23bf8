import { type Phone, phone, phoneError, secrets } from '../phone';
import { dismissTopLayer, pages } from '../ui';
import { screenClass } from './classes';
import { DMRemoteCodeLoading } from './DMRemoteCodeLoading';
import { deleteLeftRecordings } from './deleteLeftRecordings';
import { loadScreens } from './loadScreens';
import { withoutData } from './monitoring';
import { PushNotificationRegistration } from './PushNotificationRegistration';
import { remember } from './remember';
import { readSettings } from './Settings';
import { showConfigurationMessage, showLoadingPage, showOnlyPage } from './startPages';
import { obtainStorage } from './storagePermission';
import { tryShell } from './tryShell';

/** Takes the app from the loaded start page to the sign-in page, and passes on what the phone reports. */
export class StartUp {
  /** To be called once the start page's scripts have run. */
  initialize(): void {
    const shell = phone();
    if (!readSettings()) {
      showConfigurationMessage();
    } else if (shell) {
      showLoadingPage();
      this.bindEvents(shell);
    } else {
      this.openApp();
    }
  }

  bindEvents(shell: Phone): void {
    shell.on('ready', () => this.onDeviceReady(shell));
    shell.on('pause', () => this.onPause());
    shell.on('resume', () => this.onResume());
    shell.on('backbutton', () => {
      if (dismissTopLayer()) return;
      // The page on screen may have something to close, or to save, before it is left.
      const press = new Event('backkey', { bubbles: true, cancelable: true });
      if (pages.active?.dispatchEvent(press) ?? true) window.daxelMobile?.goBack();
    });
    shell.on('screenshot', () => this.onTookScreenshot());
  }

  async onDeviceReady(shell: Phone): Promise<void> {
    window.deviceReady = true;
    this.onResume(); // the phone may have closed the app while it was in the background
    new PushNotificationRegistration().initializePushNotificationListener();
    void deleteLeftRecordings(shell);
    // A site that forbids screenshots says so when its profile is registered.
    tryShell(() => shell.preventScreenshots(false));
    try {
      await secrets.load();
    } catch (error) {
      // The user can still sign in with the password.
      reportError(new Error(`The phone's protected store can't be read: ${phoneError(error).message}`));
    }

    if (!this._isBundleStored()) this.openApp();
    else if (await obtainStorage(shell)) {
      new DMRemoteCodeLoading()._loadCodeFromStorage(() => this.openApp());
    }
  }

  onPause(): void {
    remember('k7r_dm_app_in_background', 'true');
  }

  onResume(): void {
    localStorage.removeItem('k7r_dm_app_in_background');
  }

  /** The phone tells of a screenshot after the fact. Where any entry of the site's features forbids them, it is logged. */
  onTookScreenshot(): void {
    const app = window.daxelMobile;
    const forbidden = app?.appFeatures.some(
      ({ feature_name, active }) => feature_name === 'BLOCK_SCREENSHOTS' && Number(active) === 1,
    );
    // A request without the password would count as a failed sign-in.
    if (!app?.userId || !app.password || !forbidden) return;
    app.apiCall(
      true,
      '/log_event',
      {
        user_id: app.userId,
        event_class: 'MOBILE_SCREENSHOT',
        event_text: 'Screenshot taken in mobile app',
        event_type: 1,
      },
      () =>
        app.showNotification(
          'Your organization does not allow screenshots to be taken. All screenshots are being logged and we ask you to please delete any screenshots that you may have taken',
          { type: 'warning' },
        ),
      error => console.error('The screenshot could not be logged:', withoutData(String(error))),
      false,
      { isWrite: true },
    );
  }

  /** Creates the application object from the screens that are in force now, and shows the sign-in page. */
  openApp(): void {
    const settings = readSettings();
    if (!settings) return;
    const { siteCodeUrl, appVersion, appleAppId, googleAppId, defaultSiteCode } = settings;
    if (typeof defaultSiteCode === 'string' && localStorage.getItem('k7r_dm_site_code') === null) {
      remember('k7r_dm_site_code', defaultSiteCode.toUpperCase());
    }

    window.daxelMobile?.endSession();
    const DAXELMobile = screenClass('DAXELMobile');
    const app = new DAXELMobile(siteCodeUrl, appVersion, appleAppId, googleAppId);
    window.daxelMobile = app;
    showOnlyPage(app.renderLogin());
    loadScreens().catch(() => {}); // the start page asks again

    // Slow phones need the time to draw the page.
    setTimeout(() => phone()?.hideSplash(), 2000);
    const isSafari = navigator.userAgent.includes('Safari') && navigator.vendor.includes('Apple');
    document.body.classList.toggle('safari-web-browser', isSafari);
  }

  private _isBundleStored(): boolean {
    return (
      Boolean(localStorage.getItem('k7r_dm_site_code')) &&
      Boolean(localStorage.getItem('k7r_code_bundle_identifier')) &&
      (localStorage.getItem('k7r_code_bundle_successfully_loaded') ?? 'true') === 'true'
    );
  }
}
