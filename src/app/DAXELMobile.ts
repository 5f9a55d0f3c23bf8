import type { DMInboxPage } from '../inbox/DMInboxPage';
import type { DMPatientListPage } from '../patientlist/DMPatientListPage';
import { phone } from '../phone';
import type { DMLogin } from '../signin/DMLogin';
import {
  CodeBundleReverseCompatibilityTool,
  DMRouteStartPage,
  K7R_Analytics_Logger,
  monitoring,
  type PushNotificationRegistration,
  screenClass,
} from '../start';
import { closeInsideToasts, enhance, type Markup, markup } from '../ui';
import { AppDialogs } from './dialogs/AppDialogs';
import { answerCache } from './requests/answerCache';
import { Authorisation, type EnrollmentPage } from './session/Authorisation';
import './icons';
import { DaxelMobileUtilities } from './DaxelMobileUtilities';
import { DeviceServices } from './device/DeviceServices';
import { keepBottomPadding } from './device/overScroll';
import { secretOwner } from './device/phoneStorage';
import { Dialogs, type PendingNetworkErrorDialog } from './dialogs/Dialogs';
import { LoadMasks } from './dialogs/LoadMasks';
import { Mediator } from './Mediator';
import type { ArgsOf } from './MediatorEvents';
import { _getOption } from './options';
import { PageHistory, type PageHistoryEntry } from './pages/PageHistory';
import { getPatientProviderInfo, type PatientProviderInfo } from './patientProviderInfo';
import { type Failure, type FailureContext, Reports } from './Reports';
import type { RequestHandle } from './requests/Http';
import { jsonLower } from './requests/jsonLower';
import type { ProxyRequestEnvelope } from './requests/ProxyEnvelope';
import { type RequestOptions, Requests } from './requests/Requests';
import type {
  HttpMethod,
  ReplyOf,
  RequestOf,
  Resource,
  ServerBody,
  ServerReplyTo,
} from './requests/Resources';
import { isOn } from './requests/reading';
import { ServerMedia } from './requests/ServerMedia';
import { PostSignIn } from './session/PostSignIn';
import { Session } from './session/Session';
import { SetPin } from './session/SetPin';
import { SiteCodeService } from './session/SiteCodeService';
import type { AppFeature, AuthType, SiteConfig, UserPrefs } from './session/sessionResources';
import { UserPreferences } from './session/UserPreferences';
import { decodeAndValidateHTML } from './text/decodeAndValidateHTML';

/**
 * The one application object of a run: what every screen shares. It holds the state of the signed-in
 * user and names every operation; each concern does its work in a module of its own.
 */
export class DAXELMobile {
  /** A multi-factor secret from a site's QR code, kept until the site's profile names the client. */
  scannedTotpSecret: string | null = null;
  scannedMFAuserId: string | null = null;
  pushNotificationPluginListener: PushNotificationRegistration | null = null;
  readonly codeBundleReverseCompatibilityTool = new CodeBundleReverseCompatibilityTool();
  /** The multi-factor enrollment page, while it is open. */
  mfaEnrollmentTutorialScreenComp: EnrollmentPage | null = null;
  loginPage: DMLogin | null = null;
  jqLoginPage: HTMLElement | null = null;
  jqPtListPage: HTMLElement | null = null;

  readonly appVersion: string;
  readonly appleAppId: string;
  readonly googleAppId: string;
  /** Address of the site-code registration service. */
  readonly siteCodeUrl: string;

  // The health record's side of the session.
  cernerApiUrl: string | null = null;
  /** Address of the application server. */
  daxelApiUrl: string | null = null;
  proxyURL: string | null = null;
  domain: string | null = null;
  /** Absent at some sites, which counts as "LEGACY". */
  authType: AuthType | null = null;
  username: string | null = null;
  password: string | null = null;
  userId: number | null = null;
  config: SiteConfig = {};
  userPrefs: UserPrefs = {};
  reportName: string | null = null;
  clientId: string | null = null;

  // The application server's side: a session pair, or a token where `authType` is "TOKEN".
  sessionId: number | null = null;
  sessionKey: string | null = null;
  accessToken: string | null = null;

  /** The app version that the site's profile names as current. */
  currentAppVersion: string | null = null;
  deviceType: string | null = null;
  deviceUUID: string | null = null;
  deviceVersion: string | null = null;
  /** The push service's token for this phone. */
  registrationId: string | null = null;
  appFeatures: AppFeature[] = [];

  /** The way back, oldest page first. Screens may push and pop entries of their own. */
  pageHistory: PageHistoryEntry[] = [];
  isLoading = false;
  /** Whether the main pages are there; false while the app is locked. */
  loggedIn = false;
  daxelInbox: DMInboxPage | null = null;
  private _inboxPage: HTMLElement | null = null;
  daxelPatientList: DMPatientListPage | null = null;
  listNetworkErrorDialogs: PendingNetworkErrorDialog[] = [];
  defaultTimeout = 60_000;
  /** "<user id>-<session id>", or the user's id alone where there are tokens: stands in every error message, so that support finds the session. */
  errorCode: string | null = null;
  readonly daxelMobileUtilities: DaxelMobileUtilities;
  readonly mediator: Mediator;
  readonly routeStart: DMRouteStartPage;
  private readonly _signedOut = new Session();
  /** Messages that a lock has taken from the screen. */
  private readonly _unread = new Map<string, () => void>();
  private _owner = '';
  /** From the start page's opening to lock, log-out or the next sign-in. While nobody is signed in, one that never ends. */
  session = this._signedOut;

  private readonly _reports = new Reports(this);
  private readonly _requests = new Requests(this);
  private readonly _pages = new PageHistory(this);
  private readonly _dialogs = new Dialogs(this);
  private readonly _masks = new LoadMasks(this);
  private readonly _preferences = new UserPreferences(this);
  private readonly _appDialogs = new AppDialogs(this);
  private readonly _deviceServices = new DeviceServices(this);
  private readonly _media = new ServerMedia(this);
  private readonly _siteCodes = new SiteCodeService(this);
  private readonly _setPin = new SetPin(this);
  private readonly _authorisation = new Authorisation(this);
  private readonly _postSignIn = new PostSignIn(this);

  constructor(siteCodeUrl: string, appVersion: string, appleAppId: string, googleAppId: string) {
    this.codeBundleReverseCompatibilityTool.upgradeIconFontReverseCompatibilty();
    if (typeof appVersion !== 'string') {
      throw new TypeError('DAXELMobile::constructor cannot continue. App version provided is not a string.');
    }
    this.appVersion = appVersion;
    this.appleAppId = appleAppId;
    this.googleAppId = googleAppId;
    if (typeof siteCodeUrl !== 'string') {
      throw new TypeError(
        'DAXELMobile::constructor cannot continue. Registration URL provided is not a string.',
      );
    }
    this.siteCodeUrl = siteCodeUrl;
    this.daxelMobileUtilities = new DaxelMobileUtilities(this);
    monitoring.setCustomAttribute('dm_component', 'DAXELMobile');
    this.mediator = new Mediator(() => this.session);
    this.mediator.add('DAXELMobile', {
      onSetTeamFilter: () => this._refreshUserPrefs(),
      onUserJoinTeam: () => this._refreshUserPrefs(),
      onSiteCodeRegistered: (currentAppVersion, appFeatures, clientId, daxelApiUrl) => {
        this.currentAppVersion = currentAppVersion;
        this.appFeatures = appFeatures;
        this.clientId = clientId;
        this.daxelApiUrl = daxelApiUrl;
        this._checkEnabledPhoneFeatures();
      },
      onOpenPatientList: () => this._openMainPage(this.jqPtListPage),
      onOpenInbox: () => this._openMainPage(this.jqInboxPage),
      onUserLogIn: (...args) => this.userLogIn(...args),
    });
    this.routeStart = new DMRouteStartPage(this);
  }

  /** Opens the app to the user who has just signed in: builds the main pages and lets the router choose one. */
  openStartPage(isRequiredNotificationViewerPage = false): void {
    this.endSession();
    this.session = new Session();
    this.loggedIn = true;
    this._startUsageSession();

    const PatientListPage = screenClass('DMPatientListPage');
    this.daxelPatientList = new PatientListPage(this);
    this.jqPtListPage = this._addMainPage(this.daxelPatientList);

    if (this.hasInbox()) {
      const InboxPage = screenClass('DMInboxPage');
      this.daxelInbox = new InboxPage(this);
      this.daxelInbox.init(); // a notification may be waiting for it
      this._drawInboxAfterPatients();
    }

    this._owner = secretOwner(this.username ?? undefined);
    this._unread.get(this._owner)?.();
    this._unread.delete(this._owner);

    if (isRequiredNotificationViewerPage) this.routeStart.open('inbox', window.dataPressedPushNotification);
    else this.routeStart.open();
  }

  /** Drawn for the first who asks for it. */
  get jqInboxPage(): HTMLElement | null {
    if (this.daxelInbox && !this._inboxPage) {
      this._inboxPage = this._addMainPage(this.daxelInbox);
      this.preventOverScrollOnPageComponent(this.daxelInbox, this._inboxPage);
    }
    return this._inboxPage;
  }

  set jqInboxPage(page: HTMLElement | null) {
    this._inboxPage = page;
  }

  /** The phone has no time for both at once. */
  private _drawInboxAfterPatients(): void {
    const name = 'DAXELMobile: inbox';
    const draw = () => {
      this.mediator.del(name);
      this.session.after(50, () => this.jqInboxPage);
    };
    this.mediator.add(name, { onPtListRendered: draw, onPtListEmptied: draw, onPtListFailed: draw });
  }

  /** Ends the user's time in the app: every page leaves the document, and what is still under way comes to nothing. */
  endSession(): void {
    this.endSignIn();
    if (this.session !== this._signedOut) {
      this.session.end();
      this._unread.set(this._owner, closeInsideToasts());
    }
    this.session = this._signedOut;
    this.loggedIn = false;
    answerCache.clear();
    this.resetHistory();
    this.daxelPatientList = null;
    this.daxelInbox?.destroy(); // it may not have been drawn yet
    this.daxelInbox = null;
    this.jqPtListPage = null;
    this.jqInboxPage = null;
    for (const page of document.querySelectorAll('.ui-page')) page.remove();
  }

  /** A sign-in that is still under way comes to nothing. */
  endSignIn(): void {
    this._authorisation.end();
    this._postSignIn.end();
  }

  /** Takes back the padding that an over-scrolled page gains at its end on iOS. */
  preventOverScrollOnPageComponent(pageComponent: { whenReady(): Promise<void> }, page: HTMLElement): void {
    void keepBottomPadding(pageComponent, page);
  }

  /** A new sign-in page. The caller puts it on screen. */
  renderLogin(isAppLockedByUser = false): HTMLElement {
    const Login = screenClass('DMLogin');
    this.loginPage = new Login(this);
    if (isAppLockedByUser) this.loginPage.isAppLockedByUser = true;
    this.jqLoginPage = this.loginPage.render();
    return this.jqLoginPage;
  }

  _refreshUserPrefs(): void {
    void this._preferences.refresh();
  }

  /** The markup of a template that stands in the start page, or that a code bundle brought. */
  _getTemplate(templateElmtId: string): string {
    const template = document.getElementById(templateElmtId);
    if (!template) {
      throw new Error(`_getTemplate() could not find the template with element ID: '${templateElmtId}'.`);
    }
    return template.innerHTML.trim();
  }

  /**
   * Gives a freshly rendered fragment its behaviour and its pictures, where it stands. A second time changes nothing. A
   * component with such fields or pictures calls it in `_render`, also when only parts are drawn.
   */
  _jqmEnhance(fragment: HTMLElement, _preventReEnhance?: boolean): void {
    enhance(fragment);
    this._media.load(fragment);
  }

  /** Shows a picture of the application server anew, wherever it stands: `<img data-media="/user/1001/avatar" alt="">`. */
  reloadMedia(resource: string): void {
    this._media.reload(resource);
  }

  /** The same value with every member name in lower case. */
  readonly _jsonLower = jsonLower;

  showPopup(...args: Parameters<Dialogs['showPopup']>): void {
    this._dialogs.showPopup(...args);
  }

  showConfirm(...args: Parameters<Dialogs['showConfirm']>): void {
    this._dialogs.showConfirm(...args);
  }

  /** Opens a dialog page and returns what closes it. */
  showDialog(...args: Parameters<Dialogs['showDialog']>): () => void {
    return this._dialogs.showDialog(...args);
  }

  showNetworkErrorDialog(...args: Parameters<Dialogs['showNetworkErrorDialog']>): boolean {
    return this._dialogs.showNetworkErrorDialog(...args);
  }

  reportError(errorMessage: string, errorType: string): void {
    this._reports.reportError(errorMessage, errorType);
  }

  reportApiError(errorMessage: string, apiUrl: string, payload?: object | null): void {
    this._reports.reportApiError(errorMessage, apiUrl, payload);
  }

  /** What to do with every failure: writes the console line, reports it and, given an action, tells the user. */
  reportFailure(failure: unknown, context: FailureContext): void {
    this._reports.reportFailure(failure, context);
  }

  /** How the message of a failure ends. */
  get supportLines(): Markup {
    return markup`<p>If this error persists, please contact IT Services.</p><small>Error: ${this.errorCode}</small>`;
  }

  /** Covers a page and returns what uncovers that same page. */
  showLoad(...args: Parameters<LoadMasks['showLoad']>): () => void {
    return this._masks.showLoad(...args);
  }

  /** Covers the page, or the one on screen, until the work has succeeded or failed. */
  async coverWhile<T>(work: Promise<T>, page?: HTMLElement | null): Promise<T> {
    const uncover = this.showLoad(page);
    try {
      return await work;
    } finally {
      uncover();
    }
  }

  hideLoad(...args: Parameters<LoadMasks['hideLoad']>): void {
    this._masks.hideLoad(...args);
  }

  openAboutPage(): () => void {
    return this._appDialogs.openAboutPage();
  }

  openSetPin(...args: Parameters<SetPin['openSetPin']>): () => void {
    return this._setPin.openSetPin(...args);
  }

  clearPin(): void {
    this._appDialogs.clearPin();
  }

  openLogout(): void {
    this._appDialogs.openLogout();
  }

  openResetApp(): void {
    this._appDialogs.openResetApp();
  }

  checkForUpgrade(): void {
    this._appDialogs.checkForUpgrade();
  }

  launchiOSUpgrade(): void {
    this._appDialogs.launchiOSUpgrade();
  }

  launchAndroidUpgrade(): void {
    this._appDialogs.launchAndroidUpgrade();
  }

  openPage(...args: Parameters<PageHistory['openPage']>): void {
    this._pages.openPage(...args);
  }

  resetApp(): void {
    this._appDialogs.resetApp();
  }

  logOut(): void {
    this._appDialogs.logOut();
  }

  lock(): void {
    this._appDialogs.lock();
  }

  addToHistory(...args: Parameters<PageHistory['addToHistory']>): void {
    this._pages.addToHistory(...args);
  }

  goBack(...args: Parameters<PageHistory['goBack']>): void {
    this._pages.goBack(...args);
  }

  closePage(...args: Parameters<PageHistory['closePage']>): void {
    this._pages.closePage(...args);
  }

  replaceWith(...args: Parameters<PageHistory['replaceWith']>): void {
    this._pages.replaceWith(...args);
  }

  resetHistory(): void {
    this._pages.resetHistory();
  }

  isChecked(checkbox: Element | null): boolean {
    return checkbox instanceof HTMLInputElement && checkbox.checked;
  }

  /** Whether the site has a feature. When it is listed more than once, the last entry decides. */
  featureEnabled(featureName: string): boolean {
    return isOn(this.appFeatures.findLast(feature => feature.feature_name === featureName)?.active);
  }

  /** Whether the site sends its users anything: messages or alerts. */
  hasInbox(): boolean {
    return this.featureEnabled('MESSAGING') || this.featureEnabled('REMINDERS');
  }

  authorizeDaxelAPI(...args: Parameters<Authorisation['authorizeDaxelAPI']>): void {
    this._authorisation.authorizeDaxelAPI(...args);
  }

  reopenSession(): Promise<boolean> {
    return this._authorisation.reopenSession();
  }

  openConfirmOpenMFApage(...args: Parameters<Authorisation['openConfirmOpenMFApage']>): void {
    this._authorisation.openConfirmOpenMFApage(...args);
  }

  showMFAenrollmentPage(...args: Parameters<Authorisation['showMFAenrollmentPage']>): void {
    this._authorisation.showMFAenrollmentPage(...args);
  }

  registerDevice(): void {
    this._deviceServices.registerDevice();
  }

  logHipaa(...args: Parameters<DeviceServices['logHipaa']>): void {
    this._deviceServices.logHipaa(...args);
  }

  showNotification(...args: Parameters<Dialogs['showNotification']>): void {
    this._dialogs.showNotification(...args);
  }

  uploadVideoFileToServerAsBinary(
    ...args: Parameters<DeviceServices['uploadVideoFileToServerAsBinary']>
  ): void {
    this._deviceServices.uploadVideoFileToServerAsBinary(...args);
  }

  /** One option of an element's options text; the default's kind decides how it is read. */
  readonly _getOption = _getOption;

  getPatientProviderInfo(personId: number | null, encounterId: number): PatientProviderInfo {
    return getPatientProviderInfo(this, personId, encounterId);
  }

  requestAndroidPermissions(...args: Parameters<DeviceServices['requestAndroidPermissions']>): void {
    this._deviceServices.requestAndroidPermissions(...args);
  }

  _checkSiteCodeURLAvailability(...args: Parameters<SiteCodeService['_checkSiteCodeURLAvailability']>): void {
    this._siteCodes._checkSiteCodeURLAvailability(...args);
  }

  _renderCustomSiteCodeUrlErrorDialog(
    ...args: Parameters<SiteCodeService['_renderCustomSiteCodeUrlErrorDialog']>
  ): void {
    this._siteCodes._renderCustomSiteCodeUrlErrorDialog(...args);
  }

  /** Has the phone refuse screenshots where the site asks for it, and nowhere else. */
  _checkEnabledPhoneFeatures(): void {
    const blocked = this.appFeatures.some(
      feature => feature.feature_name === 'BLOCK_SCREENSHOTS' && isOn(feature.active),
    );
    phone()?.preventScreenshots(blocked);
  }

  registerPushNotifications(onPushPluginReady?: () => void): void {
    this._deviceServices.registerPushNotifications(onPushPluginReady);
  }

  /** The markup of a base64 text; empty when it isn't well-formed. */
  readonly decodeAndValidateHTML = decodeAndValidateHTML;

  /** Takes over the session of a user whom the health record has accepted. */
  userLogIn(...args: ArgsOf<'UserLogIn'>): void {
    this._postSignIn.userLogIn(...args);
  }

  /** After the user of the running session has given the password again. `onRenewed` runs once the session can go on. */
  renewSession(onRenewed: () => void): void {
    this._postSignIn.renew(onRenewed);
  }

  _generateCernerRequestData(resource: string, requestData: object): ProxyRequestEnvelope {
    return this._requests.envelope(resource, requestData);
  }

  /**
   * Asks the health record for a clinical resource. With `async` false the page on screen is covered
   * until the answer is there.
   */
  apiCall<R extends Resource>(
    async: boolean,
    resource: R,
    requestData: RequestOf<R>,
    callbackSuccess?: ((result: ReplyOf<R>) => void) | null,
    callbackFail?: ((failure: Failure, data?: ReplyOf<R>) => void) | null,
    bCache?: boolean | null,
    options?: RequestOptions,
  ): RequestHandle | undefined {
    return this._requests.apiCall(
      async,
      resource,
      requestData,
      callbackSuccess,
      callbackFail,
      bCache,
      options,
    );
  }

  /** Asks the application server itself. */
  webApiCall<M extends HttpMethod, P extends string>(
    async: boolean,
    requestMethod: M,
    resource: P,
    requestData: ServerBody<M, P>,
    callbackSuccess?: ((body: ServerReplyTo<M, P>) => void) | null,
    callbackFail?: ((failure: Failure) => void) | null,
    bCache?: boolean | null,
    options?: RequestOptions,
  ): RequestHandle {
    return this._requests.webApiCall(
      async,
      requestMethod,
      resource,
      requestData,
      callbackSuccess,
      callbackFail,
      bCache,
      options,
    );
  }

  private _openMainPage(page: HTMLElement | null): void {
    if (page) this.openPage(page, null, false);
  }

  private _addMainPage(component: { render(): HTMLElement }): HTMLElement {
    const page = component.render();
    document.body.append(page);
    return page;
  }

  /** A failing usage log never keeps the user out. */
  private _startUsageSession(): void {
    try {
      K7R_Analytics_Logger.setSession({
        dim_app_id: 3,
        app_version: this.appVersion,
        client_id: this.config.const_dwh_api_client_id,
        extract_domain: this.userPrefs.domain,
        prsnl_id: this.userId ?? undefined,
        position_cd: this.userPrefs.user_position_cd,
        position_name: this.userPrefs.user_position,
      });
      K7R_Analytics_Logger.logUsage(true, 'USER_LOG_IN', [], []);
    } catch (error) {
      console.error(error);
    }
  }
}
