import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import { screenClass } from '../start';
import { markup } from '../ui';

interface Entry {
  label: string;
  icon: string;
  open(): void;
  /** Whether this site has it. */
  isOffered?: boolean;
}

/** The way to the settings that belong to no main page. */
export function navMenu(app: DAXELMobile): HTMLElement {
  const entries: Entry[] = [
    {
      label: 'Biometric Settings',
      icon: 'biometrics',
      open: () => openBiometricSettings(app),
      isOffered: isOn(app.config.const_allow_user_auth_using_bio),
    },
    { label: 'Set Unlock PIN', icon: 'key', open: () => app.openSetPin(null, { show_clear_pin: true }) },
    {
      label: 'Check for Update',
      icon: 'update',
      open: () => app.checkForUpgrade(),
      isOffered: !app.featureEnabled('NO_APP_STORE'),
    },
    { label: 'About', icon: 'about', open: () => app.openAboutPage() },
    {
      label: 'MFA Enrollment',
      icon: 'multi-factor',
      open: () => app.showMFAenrollmentPage(false, true),
      isOffered: app.authType === 'TOKEN',
    },
    { label: 'Reset App', icon: 'reset', open: () => app.openResetApp() },
    { label: 'Log Out', icon: 'power', open: () => app.openLogout() },
  ];
  const list = markup`<ul class="ui-list"></ul>`.toElement();
  for (const { label, icon, open, isOffered = true } of entries) {
    if (!isOffered) continue;
    const row = markup`<li><button type="button" class="ui-row"><ui-icon name="${icon}"></ui-icon><span>${label}</span></button></li>`;
    const element = row.toElement();
    element.addEventListener('click', open);
    list.append(element);
  }
  return list;
}

function openBiometricSettings(app: DAXELMobile): void {
  const Settings = screenClass('DMBiometricAuthenticationSettings');
  const settings = new Settings(app, {});
  app.openPage(settings.render(), () => settings.destroy(), true);
}
