import { phoneStorage } from '../app/device/phoneStorage';
import { type HttpFailure, send } from '../app/requests/Http';
import { Latest } from '../app/requests/Latest';
import { resultOf } from '../app/requests/ProxyEnvelope';
import { numberOf, recordOf } from '../app/requests/reading';
import { authorizeByPassword, takeSession, tellFailure } from '../app/session/Authorisation';
import { freshEntry } from '../app/session/entry';
import type { SiteCodeProfile } from '../app/session/sessionResources';
import { storedPassword } from '../app/session/storedPassword';
import { withoutData } from '../start';
import { type Markup, markup } from '../ui';
import type { DMLogin } from './DMLogin';
import { type PasswordForm, passwordForm } from './passwordForm';
import {
  errorText,
  isWrongPassword,
  type Refusal,
  readErrorBody,
  readRefusal,
  refusalText,
} from './refusals';

interface Attempt {
  username: string;
  password: PasswordForm;
  /** The password is the stored one. */
  resumes: boolean;
  displayNotificationViewerPage: boolean;
  /** Set when the user of a running session authenticates again: a success returns to that session. */
  onUserAuthenticated?: (() => void) | null;
  /** Biometrics or the phone's own lock stood for the user: the page on screen may offer no other way in. */
  isUnlock: boolean;
  /** Whether what the user has entered still opens the app. */
  counts: () => boolean;
  profile: SiteCodeProfile;
}

/** Checks a user with the health record, through the site's proxy, and hands on whom it accepts. */
export class HealthRecordSignIn {
  private readonly _attempts = new Latest();
  /** Waits for the application server, which checks the password at sites of the newer service. */
  private _unconfirmed: Attempt | null = null;

  constructor(private readonly _login: DMLogin) {}

  _cernerLogin(
    username: string,
    password: string,
    resumeSession?: boolean | null,
    displayNotificationViewerPage = false,
    onUserAuthenticatedWithCerner?: (() => void) | null,
    isUserAuthenticatedUsingBiometrics = false,
  ): void {
    const profile = this._login.siteCodeResponse;
    if (!profile) return;
    this._unconfirmed = null;
    const isNewer = this._login.parent.featureEnabled('USE_DAXEL_V5_API');
    const destination = isNewer ? 'web_api_url' : 'proxy_location';
    if (!profile[destination]) {
      // The browser would take the server that the app itself comes from.
      this._tellMissing(destination);
      if (isUserAuthenticatedUsingBiometrics)
        this._login.showAppAuthenticationOptions(onUserAuthenticatedWithCerner ?? undefined);
      return;
    }
    let form: PasswordForm;
    try {
      phoneStorage.setItem('k7r_dm_proxy_location', profile.proxy_location);
      phoneStorage.setItem('k7r_dm_report_name', profile.report_name.toUpperCase());
      form = resumeSession ? { text: password } : passwordForm(password, profile);
    } catch (error) {
      this._tellError(error);
      return;
    }
    const attempt: Attempt = {
      username,
      password: form,
      resumes: resumeSession === true,
      displayNotificationViewerPage,
      onUserAuthenticated: onUserAuthenticatedWithCerner,
      isUnlock: isUserAuthenticatedUsingBiometrics,
      counts: freshEntry(),
      profile,
    };
    if (!isNewer) {
      this._askProxy(attempt);
    } else if (attempt.onUserAuthenticated) {
      this._askServer(attempt);
    } else {
      this._unconfirmed = attempt;
      this._logIn(attempt, 0);
    }
  }

  /** An answer that is still to come lets nobody in. */
  end(): void {
    this._attempts.cancel();
  }

  /** The application server has authorised the user. */
  confirm(): void {
    if (this._unconfirmed) this._keep(this._unconfirmed);
    this._unconfirmed = null;
  }

  /** The application server has refused the password. */
  refuse(): void {
    if (this._unconfirmed) this._goOnAfterRefusal(this._unconfirmed, true);
    this._unconfirmed = null;
  }

  private _askProxy(attempt: Attempt): void {
    const { username, password, profile } = attempt;
    const { proxy_location, domain, server, report_name, auth_type } = profile;
    const body = JSON.stringify({
      parameters: JSON.stringify({ k7r_data_in: { username } }),
      username,
      password: password.text,
      domain,
      server,
      report_name,
      user_id: 0,
      api_resource: '/user/get/me',
      method: 'POST',
      auth_type,
    });
    const makeLoginRequest = () => {
      if (!attempt.counts()) {
        this._askAgain(attempt);
        return;
      }
      const settle = this._await(attempt);
      send(
        { method: 'POST', url: `${proxy_location}?r=/user/get/me`, body, timeout: 10_000 },
        reply => settle(() => this._read(attempt, reply.body)),
        failure => settle(() => this._fail(attempt, failure, makeLoginRequest)),
      );
    };
    makeLoginRequest();
  }

  /** The newer service checks a password by opening a session. */
  private _askServer(attempt: Attempt): void {
    const { parent: app } = this._login;
    const settle = this._await(attempt);
    const refuse = (isPasswordWrong: boolean) => {
      tellFailure(app, isPasswordWrong);
      this._goOnAfterRefusal(attempt, isPasswordWrong);
    };
    authorizeByPassword(
      app,
      attempt.username,
      attempt.password.text,
      result =>
        settle(() => {
          const { error_code, user_id } = result;
          if (error_code || !user_id) {
            refuse(false);
            return;
          }
          if (user_id === app.userId) takeSession(app, result);
          this._accept(attempt, user_id);
        }),
      (_failure, isPasswordWrong) => settle(() => refuse(isPasswordWrong)),
    );
  }

  /** Covers the page until the answer is there. When the user has left that page by then, the answer comes to nothing. */
  private _await(attempt: Attempt): (takeAnswer: () => void) => void {
    const login = this._login;
    const page = login.jqLoginPage;
    const isLatest = this._attempts.start();
    const uncover = login.parent.showLoad();
    return takeAnswer => {
      const isAwaited = isLatest() && login.jqLoginPage === page && login.parent.loginPage === login;
      try {
        if (isAwaited) takeAnswer();
      } catch (error) {
        this._tellError(error);
        this._offerOtherWay(attempt);
      }
      uncover();
    };
  }

  private _read(attempt: Attempt, body: unknown): void {
    const envelope = recordOf(body);
    if (envelope.status === 'FAIL') {
      const refusal = readRefusal(envelope);
      this._refuse(attempt, refusal, refusalText(refusal));
      return;
    }
    const userId = numberOf(recordOf(resultOf(envelope)).user_id);
    if (userId <= 0) throw new Error('The answer names no user.');
    this._accept(attempt, userId);
  }

  private _accept(attempt: Attempt, userId: number): void {
    const { parent: app } = this._login;
    if (!attempt.counts()) {
      this._askAgain(attempt);
      return;
    }
    this._keep(attempt);
    if (attempt.onUserAuthenticated && app.loggedIn && userId === app.userId) {
      app.password = attempt.password.text;
      attempt.onUserAuthenticated();
    } else {
      this._logIn(attempt, userId);
    }
  }

  private _keep({ displayNotificationViewerPage, resumes, password }: Attempt): void {
    if (!displayNotificationViewerPage) this._login.isUserAuthenticatedByAnyMethod = true;
    if (!resumes) storedPassword.set(password.text, password.expires);
  }

  private _logIn(attempt: Attempt, userId: number): void {
    const login = this._login;
    if (login.parent.loggedIn) login._startAfresh(); // somebody else takes over
    const { profile } = attempt;
    login.parent.mediator.broadcast('UserLogIn', [
      userId,
      profile.proxy_location,
      profile.server,
      profile.domain,
      attempt.username,
      attempt.password.text,
      profile.report_name,
      profile.current_app_version,
      profile.auth_type,
      attempt.displayNotificationViewerPage,
      attempt.isUnlock,
    ]);
  }

  private _fail(attempt: Attempt, failure: HttpFailure, tryAgain: () => void): void {
    const refusal = readErrorBody(failure.body);
    if (refusal) {
      this._refuse(attempt, refusal, errorText(refusal));
      return;
    }
    const isLate = failure.kind === 'timeout';
    const goBack = () => {
      this._offerOtherWay(attempt);
      this._doubtProfile();
    };
    const description = markup`${isLate ? 'Your login is taking longer than expected to complete.' : "We've encountered an unexpected error during login."}<br>Please verify that you are connected to your organization's Wi-Fi or VPN and you are using the correct site code.<br><br>If this error persists, please contact support.`;
    this._login.parent.showNetworkErrorDialog(tryAgain, goBack, {
      error_title: isLate ? 'Login timeout' : 'Error during login',
      error_description: description,
      technical_error_description: description,
      response_obtained_from_request: failure.body,
    });
  }

  private _refuse(attempt: Attempt, refusal: Refusal, text: Markup): void {
    // Its form may have been refused for its end, which is reckoned from the phone's clock.
    const hint =
      attempt.password.expires !== undefined &&
      markup`<br><br>If the password is right, please check that date and time of your device are right, too.`;
    if (isWrongPassword(refusal)) this._login.refuse(markup`${text}${hint}`);
    else this._login.parent.showNotification(text, { type: 'error', timeout: 10_000, atSignIn: true });
    this._goOnAfterRefusal(attempt, isWrongPassword(refusal));
  }

  /** A stored password that no longer works is forgotten, and asked for. */
  private _goOnAfterRefusal(attempt: Attempt, isPasswordWrong: boolean): void {
    if (attempt.resumes && isPasswordWrong) this._login._logout();
    else this._offerOtherWay(attempt);
    if (!isPasswordWrong) this._doubtProfile();
  }

  /** What has failed may lie in the site's profile, whose answer may have been cut: the next try asks for it anew. */
  private _doubtProfile(): void {
    this._login.siteCodeResponse = null;
  }

  private _offerOtherWay(attempt: Attempt): void {
    if (attempt.isUnlock) this._askAgain(attempt);
  }

  private _askAgain({ onUserAuthenticated }: Attempt): void {
    this._login.showAppAuthenticationOptions(onUserAuthenticated ?? undefined);
  }

  private _tellMissing(member: string): void {
    this._doubtProfile();
    this._login.parent.showNotification(
      markup`<p><b><big>Error during login.</big></b></p><p>The profile of your site lacks an address (${member}). Your password has not been sent.</p><p>Please contact support.</p>`,
      { type: 'error', timeout: 10_000, atSignIn: true },
    );
  }

  private _tellError(error: unknown): void {
    const { parent: app } = this._login;
    const failure = error instanceof Error ? error : String(error);
    app.reportFailure(failure, { component: 'DMLogin', method: '_cernerLogin', errorType: 'SIGN_IN_FAILED' });
    app.showNotification(
      markup`<p><b><big>Runtime Error.</big></b></p><p>We've encountered an unexpected error and cannot continue.</p><p>If this error persists, please contact support.</p><p><b>Error stack: </b>${withoutData(String(error))}</p>`,
      { type: 'error', atSignIn: true },
    );
  }
}
