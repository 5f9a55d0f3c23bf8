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
    this._app.apiCall(
      true,
      '/mobile/authorize',
      { user_id: this._app.userId ?? undefined },
      result => {
        if (result.error_code) this._refuse(result.error_code);
        else {
          this._accept(result);
          fnAuthorizedSuccess();
        }
      },
      () => {
        fnAuthorizeFails();
        this._app.showNotification('An error occurred while authenticating with the back-end service.', {
          type: 'error',
        });
      },
    );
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
    if (result.web_api_url) app.daxelApiUrl = result.web_api_url;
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
