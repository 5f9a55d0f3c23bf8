import { phoneStorage } from '../app/device/phoneStorage';
import { Session } from '../app/session/Session';
import { storedPassword } from '../app/session/storedPassword';
import { DMBiometricAuthenticationSettings } from './DMBiometricAuthenticationSettings';
import type { DMLogin } from './DMLogin';
import { hasRunOut, isPasswordDue } from './passwordDue';

/** One choice of how a known user gets back in: by password, biometrics or PIN, or at once. */
export class UnlockChoice {
  /** What the phone answers after the choice has ended comes to nothing. */
  private readonly _life = new Session();
  private readonly _biometrics: DMBiometricAuthenticationSettings;

  constructor(
    private readonly _login: DMLogin,
    private readonly _isAppOpening: boolean,
    private readonly _onUserAuthenticated?: () => void,
  ) {
    this._biometrics = new DMBiometricAuthenticationSettings(_login.parent, {});
  }

  start(): void {
    const login = this._login;
    if (isPasswordDue()) {
      login.isUserAuthenticatedByAnyMethod = false;
      login._swapPage(login._renderFullLogin(this._onUserAuthenticated));
    } else if (
      this._isRequiredAnUserAuthentication() ||
      login.isAppLockedByUser ||
      !login.retryAuthenticationProcessWithBiometrics
    ) {
      this._unlock();
    } else {
      this._biometrics.checkPhoneHasSecurityMethodEnabled(
        this._life.guard(() => this._signIn()),
        this._life.guard(error => {
          console.warn('The app asks for an unlock, as the phone has no screen lock:', error.message);
          this._unlock();
        }),
      );
    }
  }

  end(): void {
    this._life.end();
    this._biometrics.destroy();
  }

  private _isRequiredAnUserAuthentication(): boolean {
    const threshold = Number.parseInt(
      phoneStorage.getItem('k7r_dm_time_threshold_user_without_authentication_in_app') ?? '',
      10,
    );
    return !(threshold > 0) || hasRunOut(threshold, 'k7r_dm_last_user_authentication');
  }

  private _unlock(): void {
    const login = this._login;
    login.isUserAuthenticatedByAnyMethod = false;
    const isOffered =
      this._biometrics.isBiometricAuthenticationRequired() &&
      login.retryAuthenticationProcessWithBiometrics &&
      !login.isAppLockedByUser;
    if (!isOffered) {
      this._showAppAuthenticationOptions();
      return;
    }
    this._biometrics.checkBiometricIsSupportedByPhone(
      // The opening app shows its first page before the phone's prompt covers it.
      this._life.guard(() => this._life.after(this._isAppOpening ? 1500 : 0, () => this._prompt())),
      this._life.guard(error => {
        console.warn('Biometrics are not available:', error.message);
        this._showAppAuthenticationOptions();
      }),
    );
  }

  private _prompt(): void {
    this._biometrics.invokeBiometricAuthentication(
      this._life.guard(() => this._signIn()),
      this._life.guard(error => {
        console.warn('Biometric authentication failed:', error.message);
        this._showAppAuthenticationOptions();
      }),
      this._life.guard(() => this._showAppAuthenticationOptions()),
    );
  }

  /** With the stored password: the phone has vouched for the user. */
  private _signIn(): void {
    const username = phoneStorage.getItem('k7r_dm_username');
    const password = isPasswordDue() ? undefined : storedPassword.get();
    if (!username || password === undefined) {
      this._showAppAuthenticationOptions();
      return;
    }
    const { appWasOpenedByTappedNotification = false } = window;
    this._login._cernerLogin(
      username,
      password,
      true,
      appWasOpenedByTappedNotification,
      this._onUserAuthenticated,
      true,
    );
  }

  private _showAppAuthenticationOptions(): void {
    this._login.showAppAuthenticationOptions(this._onUserAuthenticated);
  }
}
