import type { DAXELMobile } from '../../app/DAXELMobile';
import type { ComponentDefaults } from '../../framework';
import { phone } from '../../phone';
import { markup, onActions } from '../../ui';
import template from './DMInboxSoundManagementPanel.html?raw';
import type { SoundFlag } from './resources';
import { SettingsSection, type StoredSettings } from './SettingsSection';
import { SoundChoice } from './SoundChoice';

const defaults: ComponentDefaults<DMInboxSoundManagementPanel> = {
  templates: { k7r_tpl_dm_inbox_sound_management_panel: template },
  data: { havePendingChanges: false },
};

const aboutSounds =
  'The availability of the sound configuration options are managed by your organization. If these are disabled then contact your administrator';
const aboutAccess =
  "In order to always receive critical result alerts when your phone is muted or in Do Not Disturb mode, you will need to enable 'Do Not Disturb' access. Tap the button below to update your 'Do Not Disturb' settings of your phone.";

/** Which notifications are heard, and how. The hospital reads it when it sends one. */
export class DMInboxSoundManagementPanel extends SettingsSection {
  readonly title = 'Sound Settings';
  private readonly _normal: SoundChoice;
  private readonly _critical: SoundChoice;
  private readonly _isSet: SoundFlag | undefined;

  constructor(parent: DAXELMobile, { config, userPrefs: prefs }: StoredSettings) {
    super('DMInboxSoundManagementPanel', defaults, parent);
    const onChange = () => {
      this.data.havePendingChanges = true;
    };
    const isFirstTime = isOff(prefs.user_already_set_sound_settings_ind);
    this._isSet = isFirstTime || prefs.user_already_set_sound_settings_ind;
    this._normal = new SoundChoice({
      question: 'Play sound for normal notifications?',
      label: 'Choose a sound for normal notifications',
      playLabel: 'Play the sound for normal notifications',
      isOn: isFirstTime || prefs.play_notification_sound_ind,
      file: prefs.file_name_sound_normal_notification,
      canChange: !isOff(config.const_allow_change_sound_normal_notif),
      onChange,
    });
    this._critical = new SoundChoice({
      question: 'Play sound for critical result notifications?',
      label: 'Choose a sound for Critical notifications',
      playLabel: 'Play the sound for critical notifications',
      isOn: prefs.play_critical_notification_sound_ind,
      file: prefs.file_name_sound_critical_notification,
      canChange: !isOff(config.const_allow_change_sound_cr_notif),
      onChange,
    });
    if (isFirstTime) void this._save();
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_inbox_sound_management_panel', {
      is_android: phone()?.device.platform === 'Android',
    });
    element.querySelector('[data-slot="choices"]')?.replaceWith(this._normal.element, this._critical.element);
    const { parent } = this;
    onActions(element, {
      explainSounds: () => parent.showPopup(aboutSounds, true),
      explainAccess: () => parent.showPopup(aboutAccess, true),
      openAccess: () => {
        parent.showNotification(
          markup`<p><b><big>Opening phone settings</big></b></p><p>You are being redirected to your phone's settings, wait a few seconds.</p>`,
          { type: 'warning' },
        );
        parent.pushNotificationPluginListener?.openAndroidDoNotDisturbPhoneSettings();
      },
    });
    return element;
  }

  protected _save(): Promise<boolean> {
    return this._store('_saveUserSoundPreferences', {
      user_already_set_sound_settings_ind: this._isSet,
      play_notification_sound_ind: this._normal.isOn,
      play_critical_notification_sound_ind: this._critical.isOn,
      file_name_sound_normal_notification: this._normal.file,
      file_name_sound_critical_notification: this._critical.file,
    });
  }
}

/** What is absent is on. */
function isOff(flag: unknown): boolean {
  return flag === false || flag === 0 || flag === '0';
}
