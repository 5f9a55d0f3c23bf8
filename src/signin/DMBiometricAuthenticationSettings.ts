import type { DAXELMobile } from '../app/DAXELMobile';
import { type PhoneError, phone, phoneError } from '../phone';
import { markup } from '../ui';

declare module '../start/classes' {
  interface ScreenClasses {
    DMBiometricAuthenticationSettings: typeof DMBiometricAuthenticationSettings;
  }
}

/** Code 0 for errors of the app itself. */
export type BiometricError = PhoneError;

/** What the app asks of the phone's biometrics and of its screen lock. The settings page is still to come. */
export class DMBiometricAuthenticationSettings {
  private _isDestroyed = false;

  constructor(
    readonly parent: DAXELMobile,
    readonly data: { isRenderedInOtherComponent?: boolean } = {},
  ) {}

  render(): HTMLElement {
    return markup`<div></div>`.toElement();
  }

  saveBiometricSettings(): void {}

  isBiometricAuthenticationRequired(): boolean {
    return (
      localStorage.getItem('k7r_dm_org_allow_biometric_authentication') === '1' &&
      localStorage.getItem('k7r_dm_user_enable_biometric_authentication') === '1'
    );
  }

  async checkBiometricIsSupportedByPhone(
    onAvailable: () => void,
    onUnavailable: (error: BiometricError) => void,
  ): Promise<void> {
    if (await phone()?.biometrics.isAvailable()) onAvailable();
    else onUnavailable({ code: 0, message: 'No biometrics' });
  }

  /** A prompt that still waits for the page's focus never comes once the component is destroyed. */
  async invokeBiometricAuthentication(
    onSuccess: () => void,
    onFailure: (error: BiometricError) => void,
    onCancel: () => void,
  ): Promise<void> {
    if (this._isDestroyed) return;
    try {
      await phone()?.biometrics.prompt({
        description: 'Authenticate to access the app',
        backupTitle: 'Use backup',
        allowBackup: false,
        cancelTitle: 'Cancel',
      });
    } catch (error) {
      const failure = phoneError(error);
      if (failure.code === -108) onCancel();
      else onFailure(failure);
      return;
    }
    onSuccess();
  }

  async checkPhoneHasSecurityMethodEnabled(
    onLocked: () => void,
    onUnlocked: (error: BiometricError) => void,
  ): Promise<void> {
    if (await phone()?.hasScreenLock()) onLocked();
    else onUnlocked({ code: 0, message: 'No screen lock' });
  }

  destroy(): void {
    this._isDestroyed = true;
  }
}
