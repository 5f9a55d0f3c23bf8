import type { DAXELMobile } from '../app/DAXELMobile';
import { isInFront } from '../app/device/foreground';
import { phoneStorage, type StoredKey } from '../app/device/phoneStorage';
import { part } from '../app/pages/part';
import { tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type ComponentOptions, renderTemplate } from '../framework';
import { type Device, type Phone, type PhoneError, phone, phoneError } from '../phone';
import { markup, onActions, onTap } from '../ui';
import './DMBiometricAuthenticationSettings.css';
import choices from './biometricChoices.html?raw';
import settingsPage from './DMBiometricAuthenticationSettings.html?raw';

/** Code 0 for errors of the app itself. */
type BiometricError = PhoneError;

type OnFailure = (error: BiometricError) => void;

interface BiometricSettingsData {
  /** A panel in a dialog, which has a button of its own to save. */
  isRenderedInOtherComponent: boolean;
  isBiometricEnabledByOrg: boolean;
  isBiometricBackupEnabledByOrg: boolean;
  isBiometricEnabledByUser: boolean;
  useBiometricBackupEnabledByUser: boolean;
}

const stored = {
  biometricsAllowed: 'k7r_dm_org_allow_biometric_authentication',
  backupAllowed: 'k7r_dm_org_allow_biometric_backup_authentication',
  biometricsWanted: 'k7r_dm_user_enable_biometric_authentication',
  backupWanted: 'k7r_dm_user_enable_biometric_backup_authentication',
  permissionGranted: 'k7r_dm_user_granted_biometric_auth_os_permission',
} as const;

const isStoredOn = (key: StoredKey) => Number(phoneStorage.getItem(key)) === 1;

const defaults: ComponentDefaults<DMBiometricAuthenticationSettings> = {
  templates: {
    k7r_tpl_dm_biometric_auth_settings_page: settingsPage,
    k7r_tpl_dm_biometric_auth_choices: choices,
  },
  data: {
    isRenderedInOtherComponent: false,
    isBiometricEnabledByOrg: false,
    isBiometricBackupEnabledByOrg: false,
    isBiometricEnabledByUser: false,
    useBiometricBackupEnabledByUser: false,
  },
};

/**
 * The user's choice to unlock the app by face or fingerprint, and all that the app asks of the phone's
 * biometrics and screen lock. What still waits for the phone ends with `destroy()`.
 */
export class DMBiometricAuthenticationSettings extends ComponentBase<BiometricSettingsData> {
  constructor(parent: DAXELMobile, data?: Partial<BiometricSettingsData>, options?: ComponentOptions) {
    super('DMBiometricAuthenticationSettings', defaults, parent, data, options);
  }

  override _init(): void {
    const { config, userPrefs } = this.parent;
    if (!isOn(config.const_allow_user_auth_using_bio)) return;
    this.data.isBiometricEnabledByOrg = true;
    this.data.isBiometricEnabledByUser = isOn(userPrefs.mobile_auth_use_biometrics_to_authenticate);
    if (!isOn(config.const_allow_user_bio_backup_auth)) return;
    this.data.isBiometricBackupEnabledByOrg = true;
    this.data.useBiometricBackupEnabledByUser = isOn(
      userPrefs.mobile_auth_use_biometric_backup_to_authenticate,
    );
  }

  override _render(): HTMLElement {
    const panel = renderTemplate(choices, this._data);
    const element = this._data.isRenderedInOtherComponent
      ? panel.toElement()
      : this.renderTemplate('k7r_tpl_dm_biometric_auth_settings_page', { choices: panel });
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    onActions(element, {
      back: () => this.parent.goBack(),
      save: () => void this.saveBiometricSettings(),
    });
    const explain = (event: Event, { dataset }: HTMLElement) =>
      this.parent.showPopup(dataset.about ?? '', false, '', event);
    onTap(element, explain, { on: '[data-about]' });
    const biometrics = part(element, '[data-biometric]', HTMLInputElement);
    biometrics.addEventListener('change', () => {
      this.data.isBiometricEnabledByUser = biometrics.checked;
    });
    const backup = part(element, '[data-backup]', HTMLInputElement);
    backup.addEventListener('change', () => {
      this.data.useBiometricBackupEnabledByUser = backup.checked;
    });
  }

  async saveBiometricSettings(): Promise<void> {
    const { parent } = this;
    const isWanted = this._data.isBiometricEnabledByUser ? 1 : 0;
    const isBackupWanted = this._data.useBiometricBackupEnabledByUser ? 1 : 0;
    const choice = {
      mobile_auth_use_biometrics_to_authenticate: isWanted,
      mobile_auth_use_biometric_backup_to_authenticate: isBackupWanted,
    } as const;
    const options = { isWrite: true, action: 'save biometric settings' };
    const answer = tryAsk(this, 'saveBiometricSettings', '/user/prefs/update', { ...choice }, options);
    const reply = await parent.coverWhile(answer);
    if (!reply) return;
    Object.assign(parent.userPrefs, choice);
    phoneStorage.setItem(stored.biometricsWanted, String(isWanted));
    phoneStorage.setItem(stored.backupWanted, String(isBackupWanted));
    if (!this._data.isRenderedInOtherComponent) {
      parent.showNotification(
        markup`<p><b><big>Biometric settings saved.</big></b></p><p>Your settings have been saved successfully.</p>`,
        { type: 'success' },
      );
    }
    if (isWanted) this._askForPermission();
  }

  /** Whether the site allows biometrics and the user wants them. */
  isBiometricAuthenticationRequired(): boolean {
    return isStoredOn(stored.biometricsAllowed) && isStoredOn(stored.biometricsWanted);
  }

  /** The same for the phone's own PIN or password, where biometrics fail. */
  isBiometricBackupAuthenticationRequired(): boolean {
    return isStoredOn(stored.backupAllowed) && isStoredOn(stored.backupWanted);
  }

  /** Shows the phone's prompt, once the app is in front. Calls one of the three, or none after `destroy()`. */
  async invokeBiometricAuthentication(
    onSuccess: () => void,
    onFailure: OnFailure,
    onCancel: () => void,
  ): Promise<void> {
    const shell = phone();
    if (!shell || !window.deviceReady) {
      onFailure({ code: 0, message: 'App is not ready to authenticate user, try again please.' });
      return;
    }
    await this._whenInFront(shell.device.platform);
    try {
      await shell.biometrics.prompt({
        description: 'Authenticate to access the app',
        backupTitle: 'Use backup',
        allowBackup: this.isBiometricBackupAuthenticationRequired(),
        cancelTitle: 'Cancel',
      });
    } catch (error) {
      if (this.signal.aborted) return;
      const failure = phoneError(error);
      const isDismissed =
        failure.code === -108 || (failure.code === -109 && shell.device.platform === 'Android');
      if (isDismissed) onCancel();
      else onFailure(failure);
      return;
    }
    if (!this.signal.aborted) onSuccess();
  }

  checkBiometricIsSupportedByPhone(onAvailable: () => void, onFailure: OnFailure): Promise<void> {
    return this._ask(
      'validate the availability of the biometric options of the phone',
      shell => shell.biometrics.isAvailable(),
      onAvailable,
      onFailure,
    );
  }

  /** Whether a PIN, password or pattern locks the phone. */
  checkPhoneHasSecurityMethodEnabled(onLocked: () => void, onFailure: OnFailure): Promise<void> {
    return this._ask(
      'check the phone has enabled a security option',
      shell => shell.hasScreenLock(),
      onLocked,
      onFailure,
    );
  }

  private async _ask(
    purpose: string,
    question: (shell: Phone) => Promise<boolean>,
    onYes: () => void,
    onFailure: OnFailure,
  ): Promise<void> {
    const shell = phone();
    let reason = 'device is not ready or available';
    if (shell && window.deviceReady) {
      try {
        const isYes = await question(shell);
        if (this.signal.aborted) return;
        if (isYes) {
          onYes();
          return;
        }
        reason = 'the phone has none';
      } catch (error) {
        reason = phoneError(error).message;
      }
    }
    onFailure({ code: 0, message: `Error found in the method used to ${purpose}: ${reason}` });
  }

  /** A prompt over another app would come to nothing. An idle app restarts in the background, too, and is not told that it is there. */
  private _whenInFront(platform: Device['platform']): Promise<void> {
    const isReady = () =>
      platform === 'iOS'
        ? document.hasFocus()
        : isInFront() && phoneStorage.getItem('k7r_dm_app_in_background') === null;
    return new Promise(resolve => {
      const look = () => {
        if (isReady()) resolve();
        else this.timeout(look, 500);
      };
      look();
    });
  }

  /** The phone asks the user for it with its first prompt. */
  private _askForPermission(): void {
    if (phoneStorage.getItem(stored.permissionGranted) !== null) return;
    const remember = () => phoneStorage.setItem(stored.permissionGranted, 'true');
    // The first PIN's dialog has closed by now, and this component with it.
    void new DMBiometricAuthenticationSettings(this.parent).invokeBiometricAuthentication(
      remember,
      () => {},
      () => {},
    );
  }
}
