import type { DAXELMobile } from '../app/DAXELMobile';
import type { DMLogin } from './DMLogin';
import { storedPassword } from './storedPassword';

/** Checks a user with the health record, at sites that take the password as typed. */
export class HealthRecordSignIn {
  constructor(private readonly _login: DMLogin) {}

  _cernerLogin(
    username: string,
    password: string,
    resumeSession?: boolean | null,
    displayNotificationViewerPage = false,
    onUserAuthenticatedWithCerner?: (() => void) | null,
    isUserAuthenticatedUsingBiometrics = false,
  ): void {
    const login = this._login;
    const app = login.parent;
    const profile = login.siteCodeResponse;
    if (!profile) return;
    const { proxy_location, server, domain, report_name, current_app_version, auth_type } = profile;
    Object.assign(app, {
      proxyURL: proxy_location,
      cernerApiUrl: server,
      domain,
      reportName: report_name,
      authType: auth_type ?? null,
      username,
      password,
    } satisfies Partial<DAXELMobile>);
    app.apiCall(
      false,
      '/user/get/me',
      { username },
      ({ user_id }) => {
        if (!displayNotificationViewerPage) login.isUserAuthenticatedByAnyMethod = true;
        storedPassword.set(password);
        if (onUserAuthenticatedWithCerner) {
          onUserAuthenticatedWithCerner();
          return;
        }
        app.mediator.broadcast('UserLogIn', [
          user_id,
          proxy_location,
          server,
          domain,
          username,
          password,
          report_name,
          current_app_version,
          auth_type,
          displayNotificationViewerPage,
          isUserAuthenticatedUsingBiometrics,
        ]);
      },
      () =>
        app.showNetworkErrorDialog(
          () =>
            this._cernerLogin(
              username,
              password,
              resumeSession,
              displayNotificationViewerPage,
              onUserAuthenticatedWithCerner,
              isUserAuthenticatedUsingBiometrics,
            ),
          () => {
            if (isUserAuthenticatedUsingBiometrics) login.showAppAuthenticationOptions();
          },
          { error_title: 'Error during login' },
        ),
    );
  }
}
