import type { Notice } from './MediatorEvents';
import type { AppFeature, AuthType } from './session/sessionResources';

declare module './MediatorEvents' {
  interface MediatorEvents {
    SiteCodeRegistered: Notice<
      [currentAppVersion: string, features: AppFeature[], clientId: string, daxelApiUrl: string]
    >;
    /** The health record has accepted the user. */
    UserLogIn: Notice<
      [
        userId: number,
        proxyURL: string,
        cernerApiUrl: string,
        domain: string,
        username: string,
        password: string,
        reportName: string,
        currentAppVersion: string,
        authType: AuthType | undefined,
        displayNotificationViewerPage: boolean,
        isUserAuthenticatedUsingBiometrics: boolean,
      ]
    >;
    /** The application server has authorised the user: idle time counts from now on. */
    MonitorReady: Notice;
    /** Instead, where the application server checks the password: it is wrong. */
    PasswordRefused: Notice;
    /**
     * The servers take no more requests of the running session: told for each that waits. `onRenewed` runs once its user has given the password
     * again, `onLeft` when they turn away from the question.
     */
    PasswordDue: Notice<[onRenewed: () => void, onLeft: () => void]>;
    ErrorAfterBiometricAuthentication: Notice<[isRetryAllowed?: boolean]>;
    BundleLoaded: Notice<[bundleIdentifier: string]>;
  }
}
