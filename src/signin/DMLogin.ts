import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import { freshEntry } from '../app/session/entry';
import type { SiteCodeProfile } from '../app/session/sessionResources';
import { storedPassword } from '../app/session/storedPassword';
import { storedPin } from '../app/session/storedPin';
import { type CodeBundleError, DMRemoteCodeLoading } from '../start';
import { closeToast, type Markup, markup, pages } from '../ui';
import { DMScanQRCode } from './DMScanQRCode';
import { HealthRecordSignIn } from './HealthRecordSignIn';
import { IdleMonitor } from './IdleMonitor';
import { LoginPage, type LoginPageOptions, showRefusal } from './LoginPage';
import { PinPage } from './PinPage';
import { isPasswordDue } from './passwordDue';
import { SiteRegistration } from './SiteRegistration';
import { signInPage } from './signInPage';
import { UnlockChoice } from './UnlockChoice';
import { UpgradeCheck } from './UpgradeCheck';

const lockMark = 'k7r_dm_app_locked';

/**
 * The way in: site code, sign-in, PIN. It owns the pages that a user meets before the app opens, and the profile
 * of the registered site; each concern does its work in a module of its own. Every start and every lock makes a new one.
 */
export class DMLogin {
  jqLoginPage: HTMLElement | null = null;
  /** The code of the last registration that was answered with a profile. */
  siteCode = '';
  siteCodeResponse: SiteCodeProfile | null = null;
  /** Whether the user has been asked about an upgrade. */
  updateChecked = false;
  /** In minutes. */
  maxIdleTime = 15;
  readonly remoteCodeLoading = new DMRemoteCodeLoading();
  /** Whether the user got in, in whatever way. */
  isUserAuthenticatedByAnyMethod = false;
  /** What was wrong with the last password: it stands beside the field until the next try. */
  refusal: Markup | null = null;
  /** False after a biometric or silent sign-in has failed: next come the PIN or the password. */
  retryAuthenticationProcessWithBiometrics = true;

  private _unlockChoice: UnlockChoice | null = null;
  /** While a running session waits for the password: runs when the user turns away from the question. */
  private _onLeft: (() => void) | null = null;
  private readonly _siteRegistration = new SiteRegistration(this);
  private readonly _healthRecordSignIn = new HealthRecordSignIn(this);
  private readonly _idleMonitor = new IdleMonitor(this);
  private readonly _upgradeCheck = new UpgradeCheck(this);

  constructor(readonly parent: DAXELMobile) {
    // What the phone is still asked for the way in before would open a locked app.
    parent.loginPage?._unlockChoice?.end();
    parent.mediator.add('DMLogin', {
      onUserEnteredSiteCode: (onRegistered, onFailed) =>
        this._registerSiteCode(isRegistered => {
          if (isRegistered) {
            const wasRunning = this.parent.loggedIn;
            this._startAfresh();
            onRegistered?.();
            // The site's screens have waited for the end of that session.
            if (wasRunning) this._siteRegistration._registerSiteCode(() => {});
          } else {
            // A mistyped code does not cost the user the one before.
            if (this.siteCode) phoneStorage.setItem('k7r_dm_site_code', this.siteCode);
            else phoneStorage.removeItem('k7r_dm_site_code');
            onFailed?.();
          }
        }),
      onMonitorReady: () => {
        this.isAppLockedByUser = false;
        this._healthRecordSignIn.confirm();
        this._monitorIdleTime();
      },
      onPasswordDue: (onRenewed, onLeft) => this._askPasswordAgain(onRenewed, onLeft),
      onPasswordRefused: () => this._healthRecordSignIn.refuse(),
      onErrorAfterBiometricAuthentication: (isRetryAllowed = false) => {
        this.retryAuthenticationProcessWithBiometrics = isRetryAllowed;
        const page = this.render();
        if (page !== pages.active) parent.openPage(page);
      },
      onBundleLoaded: identifier => {
        const line = this.jqLoginPage?.querySelector('.k7r-dm-bundle-version');
        if (line) line.textContent = identifier;
      },
    });
  }

  /** Only the PIN or the password opens a locked app, also after a restart. An authorised sign-in takes the lock off. */
  get isAppLockedByUser(): boolean {
    return phoneStorage.getItem(lockMark) !== null;
  }

  set isAppLockedByUser(isLocked: boolean) {
    if (isLocked) phoneStorage.setItem(lockMark, 'true');
    else phoneStorage.removeItem(lockMark);
  }

  /** The first page of the way in. The caller puts it on screen; later ones open by themselves. */
  render(): HTMLElement {
    const username = phoneStorage.getItem('k7r_dm_username');
    const isUserKnown = Boolean(username && storedPassword.get() !== undefined);
    if (!phoneStorage.getItem('k7r_dm_site_code')) {
      this.jqLoginPage = this._renderSiteCodeReg();
    } else if (this.jqLoginPage && this.siteCodeResponse && isUserKnown) {
      this._checkAuthenticationMethodToUse(true);
    } else {
      this.jqLoginPage = this._renderSiteCodeRegistering();
      const goBack = isUserKnown ? () => this.showAppAuthenticationOptions() : undefined;
      queueMicrotask(() =>
        this._registerSiteCode(isRegistered => this._open(isRegistered, isUserKnown), goBack),
      );
    }
    return this.jqLoginPage;
  }

  /** Has the user authenticate in the way that the site's time limits ask for. */
  _checkAuthenticationMethodToUse(
    addDelayBeforeDisplayAuthOptions = false,
    onUserAuthenticated?: () => void,
  ): void {
    this._unlockChoice?.end();
    this._unlockChoice = new UnlockChoice(
      this,
      addDelayBeforeDisplayAuthOptions,
      onUserAuthenticated && (() => this._leaveFor(onUserAuthenticated)),
    );
    this._unlockChoice.start();
  }

  /** The PIN page; without a PIN, or when that is not enough any more, the full sign-in page. */
  showAppAuthenticationOptions(onUserAuthenticated?: () => void): void {
    this.retryAuthenticationProcessWithBiometrics = true;
    if (this._onLeft) return; // the question for the password is still there
    const hasPin = Boolean(storedPin.get());
    const note = 'Please enter your password again to go on.';
    this._swapPage(
      hasPin && !isPasswordDue()
        ? this._renderPinLogin(onUserAuthenticated)
        : this._renderFullLogin(onUserAuthenticated, hasPin ? { note } : {}),
    );
  }

  _renderSiteCodeRegistering(): HTMLElement {
    return signInPage(
      markup`<span class="ui-spinner ui-centre k7r-dm-registering" role="status" aria-label="Loading"></span>`,
    );
  }

  _renderFullLogin(onUserAuthenticated?: () => void, options?: LoginPageOptions): HTMLElement {
    return new LoginPage(this, onUserAuthenticated, options).element;
  }

  _renderSiteCodeReg(): HTMLElement {
    return new DMScanQRCode(this.parent).render();
  }

  _renderPinLogin(onUserAuthenticated?: () => void): HTMLElement {
    return new PinPage(this, onUserAuthenticated).element;
  }

  /** Turns the stored site code into the site's profile. */
  _registerSiteCode(fnSiteCodeRegistered: (isRegistered: boolean) => void, fnGoBack?: () => void): void {
    closeToast(); // it told of the attempt before
    this._siteRegistration._registerSiteCode(fnSiteCodeRegistered, fnGoBack);
  }

  _showErrorDialogRemoteCodeDownload(
    errorObject: CodeBundleError,
    fnSiteCodeRegistered: (isRegistered: boolean) => void,
  ): void {
    this._siteRegistration._showErrorDialogRemoteCodeDownload(errorObject, fnSiteCodeRegistered);
  }

  /** Checks the user with the health record. With `resumeSession` the password has its stored form. */
  _cernerLogin(...args: Parameters<HealthRecordSignIn['_cernerLogin']>): void {
    this._unlockChoice?.end();
    this.parent.endSignIn(); // whoever signs in now may be another user
    if (!this.parent.loggedIn) this._idleMonitor.end();
    closeToast();
    this.refuse(null);
    if (this._siteRegistration.isCurrent) {
      this._healthRecordSignIn._cernerLogin(...args);
      return;
    }
    const counts = freshEntry();
    const uncover = this.parent.showLoad();
    this._registerSiteCode(isRegistered => {
      if (!isRegistered) this._swapPage(this._renderSiteCodeReg());
      else if (counts()) this._healthRecordSignIn._cernerLogin(...args);
      else this.showAppAuthenticationOptions(args[4] ?? undefined);
      uncover();
    }, uncover);
  }

  refuse(reason: Markup | null): void {
    this.refusal = reason;
    if (this.jqLoginPage) showRefusal(this.jqLoginPage, reason);
  }

  /** The user turns away from a sign-in: however far it has come, it ends here. */
  endSignIn(): void {
    this._unlockChoice?.end();
    this._siteRegistration.end();
    this._healthRecordSignIn.end();
    this.parent.endSignIn();
  }

  _monitorIdleTime(): void {
    this._idleMonitor._monitorIdleTime();
  }

  _checkAppUpdate(fnUpdateChecked: (isUpdating: false) => void): void {
    this._upgradeCheck._checkAppUpdate(fnUpdateChecked);
  }

  /** Forgets the password and asks for it. */
  _logout(): void {
    this.isUserAuthenticatedByAnyMethod = false;
    this._idleMonitor.end();
    this._onLeft = null;
    this._forgetPassword();
    this.parent.endSession();
    this._swapPage(this._renderFullLogin());
  }

  /** Another user or site comes: nothing of the session before may stay, or be sent to the new site. */
  _startAfresh(): void {
    this._idleMonitor.end();
    this._onLeft = null;
    this.parent.password = null;
    this.parent.endSession();
    sessionStorage.clear();
    // The link that brings the first user of this phone still leads to its page.
    if (phoneStorage.getItem('k7r_dm_last_cerner_login') !== null) location.hash = '';
    this._swapPage(this._renderFullLogin());
  }

  /** Opens a page in the place of the current one. */
  _swapPage(page: HTMLElement, takesFocus = true): void {
    this.jqLoginPage?.replaceWith(page);
    this.jqLoginPage = page;
    const leave = () => {
      this.endSignIn();
      const onLeft = this._onLeft;
      this._onLeft = null;
      onLeft?.();
    };
    this.parent.openPage(page, leave, true); // what has been typed goes with the page
    if (!takesFocus) return;
    const fields = page.querySelectorAll<HTMLInputElement>('#k7r-dm-username, input[type=password]');
    [...fields].find(({ value }) => !value)?.focus({ preventScroll: true });
  }

  _forgetPassword(): void {
    this.parent.password = null;
    storedPassword.forget();
  }

  private _askPasswordAgain(onRenewed: () => void, onLeft: () => void): void {
    // Another page may have opened over the question meanwhile.
    const isInSight = pages.active?.matches('.k7r-dm-sign-in, [role=dialog]');
    if (this._onLeft && isInSight) return;
    const goOn = () =>
      this.parent.renewSession(() => {
        this._onLeft = null;
        this._leaveFor(onRenewed);
      });
    this._onLeft = onLeft;
    // The words of a note must not go on in the password, and be sent as one.
    const isTyping = document.activeElement?.matches('input, textarea, [contenteditable]');
    this._swapPage(
      this._renderFullLogin(goOn, {
        note: 'Please enter your password again. Then you go on where you left off.',
        canWait: true,
      }),
      !isTyping,
    );
  }

  /** Back to the page on which the user was asked to authenticate. */
  private _leaveFor(onUserAuthenticated: () => void): void {
    if (this.jqLoginPage) this.parent.closePage(this.jqLoginPage);
    onUserAuthenticated();
  }

  private _open(isRegistered: boolean, isUserKnown: boolean): void {
    if (!isRegistered) {
      this._swapPage(this._renderSiteCodeReg());
    } else if (isUserKnown) {
      this._checkAuthenticationMethodToUse(true);
    } else {
      this.isUserAuthenticatedByAnyMethod = false;
      this._swapPage(this._renderFullLogin());
    }
  }
}
