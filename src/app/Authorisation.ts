import type { DAXELMobile } from './DAXELMobile';
import type { AuthorizeResult } from './sessionResources';

/** The page on which a user enrolls in multi-factor authentication. */
export interface EnrollmentPage {
  onSuccessMfaEnrollment: (() => void) | null;
  render(): HTMLElement;
  destroy(): void;
}

/** Has the user authorised by the application server. Multi-factor enrollment is still to come. */
export class Authorisation {
  constructor(private readonly _app: DAXELMobile) {}

  authorizeDaxelAPI(fnAuthorizedSuccess: () => void, fnAuthorizeFails: () => void): void {
    const app = this._app;
    const succeed = (result: AuthorizeResult) => {
      if (result.error_code) {
        this._refuse(result.error_code);
        return;
      }
      this._accept(result);
      fnAuthorizedSuccess();
    };
    const fail = () => {
      fnAuthorizeFails();
      app.showNotification('An error occurred while authenticating with the back-end service.', {
        type: 'error',
      });
    };
    if (app.featureEnabled('USE_DAXEL_V5_API')) {
      const { clientId, username, password } = app;
      const credentials = { client_id: clientId ?? '', username: username ?? '', password: password ?? '' };
      app.webApiCall(false, 'POST', '/auth', credentials, succeed, fail);
    } else {
      app.apiCall(true, '/mobile/authorize', {}, succeed, fail);
    }
  }

  openConfirmOpenMFApage(_onSuccessMfaEnrollment?: (() => void) | null): void {
    this._refuse('MFA_INVALID');
  }

  showMFAenrollmentPage(
    _disableResetButton: boolean,
    _disableStartButton: boolean,
    _onSuccessMfaEnrollment?: (() => void) | null,
  ): void {
    this._refuse('MFA_REQUIRED');
  }

  private _accept(result: AuthorizeResult): void {
    const app = this._app;
    if (app.featureEnabled('USE_DAXEL_V5_API')) app.userId = result.user_id ?? null;
    else app.daxelApiUrl = result.web_api_url || app.daxelApiUrl;
    if (app.authType === 'TOKEN') {
      app.accessToken = result.access_token ?? null;
      return;
    }
    app.sessionId = result.session_id ?? null;
    app.sessionKey = result.session_key ?? null;
    app.errorCode = `${app.userId}-${app.sessionId}`;
  }

  private _refuse(code: string): void {
    this._app.hideLoad();
    this._app.showNotification(`You can't be signed in yet (${code}).`, { type: 'error' });
  }
}
