import dayjs from 'dayjs';
import { loadScreens, monitoring, withoutData } from '../../start';
import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { phoneStorage, type StoredKey, takeOverStorage } from '../device/phoneStorage';
import type { ArgsOf } from '../MediatorEvents';
import { ask, askServer } from '../requests/ask';
import { Entry } from '../requests/journal';
import { isOn } from '../requests/reading';
import { Session } from './Session';
import type { SiteConfig, UserPrefs, UserRecord } from './sessionResources';
import { storedPin } from './storedPin';
import { readUserPrefs } from './UserPreferences';

/** A sign-in that the health record has accepted. */
interface SignIn {
  /** Ends with the next sign-in and with whatever ends the user's session: answers that come later change nothing. */
  life: Session;
  hasPin: boolean;
  opensNotificationViewer: boolean;
  /** Biometrics or the phone's own lock stood for the user; the page on screen offers no other way in. */
  isUnlock: boolean;
}

/** Takes a user whom the health record has accepted to the start page. */
export class PostSignIn {
  private _life = new Session();

  constructor(private readonly _app: DAXELMobile) {}

  userLogIn(
    ...[
      userId,
      proxyURL,
      cernerApiUrl,
      domain,
      username,
      password,
      reportName,
      currentAppVersion,
      authType,
      opensNotificationViewer,
      isUnlock,
    ]: ArgsOf<'UserLogIn'>
  ): void {
    Object.assign(this._app, {
      userId,
      proxyURL,
      cernerApiUrl,
      domain,
      username,
      password,
      reportName,
      currentAppVersion,
      authType: authType ?? null,
      // Those of the session before would name its user, to another site too.
      sessionId: null,
      sessionKey: null,
      accessToken: null,
      errorCode: null,
    } satisfies Partial<DAXELMobile>);
    this._life.end();
    this._life = new Session();
    const signIn: SignIn = {
      life: this._life,
      hasPin: storedPin.get(username) !== undefined,
      opensNotificationViewer,
      isUnlock,
    };
    const offerOtherWay = () => this._offerOtherWay(signIn);
    this._app.authorizeDaxelAPI(
      () => this._authorised(signIn),
      isPasswordWrong =>
        isPasswordWrong ? this._app.mediator.broadcast('PasswordRefused') : offerOtherWay(),
      offerOtherWay,
    );
  }

  /** What the application server had opened for the password before may have ended with it. */
  renew(onRenewed: () => void): void {
    const goOn = () => {
      noteSignIn();
      onRenewed();
    };
    // The newer service has checked the password by opening a session.
    if (this._app.featureEnabled('USE_DAXEL_V5_API')) goOn();
    else this._app.authorizeDaxelAPI(goOn, () => {});
  }

  end(): void {
    this._life.end();
  }

  private _authorised(signIn: SignIn): void {
    const app = this._app;
    takeOverStorage(app.username ?? undefined);
    this._tellMonitoring();
    app.registerDevice();
    this._load(signIn);
    app.mediator.broadcast('MonitorReady');
    noteSignIn();
  }

  private _tellMonitoring(): void {
    const { userId, username, clientId, sessionId } = this._app;
    const siteCode = phoneStorage.getItem('k7r_dm_site_code') ?? '';
    monitoring.addTraceEvent({
      name: 'USER_LOG_IN',
      start: Date.now(),
      origin: `USER ID: ${userId}, USERNAME: ${username}, CLIENT_ID: ${clientId}, SITE_CODE: ${siteCode}, SESSION_ID: ${sessionId ?? ''}`,
    });
    const attributes = {
      DM_CLIENT_ID: clientId?.toUpperCase(),
      DM_SITE_CODE: siteCode,
      DM_USERNAME: username?.toUpperCase(),
      DM_USER_ID: userId,
      DM_SESSION_ID: sessionId,
    };
    for (const [name, value] of Object.entries(attributes))
      monitoring.setCustomAttribute(name, String(value ?? ''));
  }

  private async _load(signIn: SignIn): Promise<void> {
    const uncover = this._app.showLoad();
    let loaded: [SiteConfig, UserPrefs, UserRecord];
    try {
      await this._offerMessages(signIn.life);
      // By now another user may be signing in, and at another site.
      signIn.life.signal.throwIfAborted();
      loaded = await this._loadSettings();
      await loadScreens();
    } catch (error) {
      uncover();
      if (!signIn.life.ended) this._failToLoad(signIn, error);
      return;
    }
    if (!signIn.life.ended) this._open(signIn, loaded, uncover);
  }

  /** Colleagues see that the user gets messages on the phone. The app opens all the same when no answer comes. */
  private async _offerMessages(life: Session): Promise<void> {
    const app = this._app;
    if (!app.hasInbox()) return;
    const payload = { daxel_mobile_messaging_enabled: '1', user_id: app.userId ?? undefined } as const;
    const storing = ask(app, '/user/prefs/update', payload, { isWrite: true, entry: new Entry('') });
    const answered = storing.catch(failure =>
      console.error('The preference for messages could not be stored:', withoutData(String(failure))),
    );
    await Promise.race([answered, new Promise<void>(resolve => life.after(5000, resolve))]);
  }

  private _loadSettings(): Promise<[SiteConfig, UserPrefs, UserRecord]> {
    const app = this._app;
    const user = () => ({ user_id: app.userId ?? undefined });
    return Promise.all([
      named('promiseConfigGet', ask(app, '/config/get', user())),
      named('promiseUserPrefs', ask(app, '/user/prefs/get', user())),
      named('promiseExtUserPrefs', askServer(app, 'GET', `/user/${app.userId}`, null)),
    ]);
  }

  private _open(
    signIn: SignIn,
    [config, userPrefs, ext]: [SiteConfig, UserPrefs, UserRecord],
    uncover: () => void,
  ): void {
    const app = this._app;
    app.config = config;
    app.userPrefs = { ...readUserPrefs(userPrefs), ext };
    keepUnlockSettings(config, userPrefs);

    const openStartPage = signIn.life.guard(() => {
      uncover();
      if (signIn.opensNotificationViewer) app.openStartPage(true);
      else app.openStartPage();
    });
    if (signIn.hasPin || signIn.opensNotificationViewer) openStartPage();
    else app.openSetPin(openStartPage);
  }

  private _failToLoad(signIn: SignIn, reason: unknown): void {
    const message = `DAXELMobile.mediator 'onUserLogin' cannot continue. Promise '${reason}' failed to resolve.`;
    console.error(message);
    this._app.reportError(message, 'USER LOGIN PROCESS DAXEL MOBILE PARENT FAILED');
    this._app.showNetworkErrorDialog(
      signIn.life.guard(() => this._load(signIn)),
      signIn.life.guard(() => {
        this._offerOtherWay(signIn);
        // What the site's profile says may be the reason: the next sign-in asks for it anew.
        if (this._app.loginPage) this._app.loginPage.siteCodeResponse = null;
      }),
      {
        error_title: 'Failed to load DAXEL config.',
        error_description: markup`<p>Please verify your internet connection is active and try again.</p><p>If this error persists, please contact IT Services.</p>`,
      },
    );
  }

  private _offerOtherWay({ isUnlock }: SignIn): void {
    if (isUnlock) this._app.mediator.broadcast('ErrorAfterBiometricAuthentication');
  }
}

/** An answer whose failure names it. */
function named<T>(name: string, answer: Promise<T>): Promise<T> {
  return answer.catch(() => Promise.reject(new Error(name)));
}

/** From now on the site's time limits count. */
function noteSignIn(): void {
  const now = dayjs().format('YYYY-MM-DD HH:mm:ss');
  phoneStorage.setItem('k7r_dm_last_cerner_login', now);
  phoneStorage.setItem('k7r_dm_last_user_authentication', now);
}

/** What the next start needs before the user has signed in. A setting that is absent leaves the reader's default. */
function keepUnlockSettings(config: SiteConfig, userPrefs: UserPrefs): void {
  const settings = new Map<StoredKey, unknown>([
    ['k7r_dm_time_threshold_reauthenticate_cerner', config.const_mobile_app_time_threshold_cerner_auth],
    [
      'k7r_dm_time_threshold_user_without_authentication_in_app',
      config.const_mobile_app_time_threshold_user_auth,
    ],
    ['k7r_dm_time_threshold_app_inactivity_time_allowed', config.const_mobile_app_inactivity_time],
    ['k7r_dm_org_allow_biometric_authentication', config.const_allow_user_auth_using_bio],
    ['k7r_dm_org_allow_biometric_backup_authentication', config.const_allow_user_bio_backup_auth],
    ['k7r_dm_user_enable_biometric_authentication', userPrefs.mobile_auth_use_biometrics_to_authenticate],
    [
      'k7r_dm_user_enable_biometric_backup_authentication',
      userPrefs.mobile_auth_use_biometric_backup_to_authenticate,
    ],
  ]);
  for (const [key, value] of settings) {
    if (value === undefined || value === null) phoneStorage.removeItem(key);
    else phoneStorage.setItem(key, String(isOn(value) ? 1 : value)); // a flag may come as true
  }
}
