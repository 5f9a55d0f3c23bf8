import { isOn, isUnset } from '../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';

declare module '../app/session/sessionResources' {
  interface UserPrefs {
    /** Whether critical results alert the user in Do Not Disturb; otherwise the next available provider gets them. */
    notify_send_cr_when_dnd?: Flag;
    /** Whether the user's inbox gets a silent copy of those that go to somebody else. */
    notify_receive_silent_cr?: Flag;
  }
}

interface AvailabilityView {
  isDoNotDisturb: boolean;
  description: string;
  /** Whether critical results go on alerting; absent when that is not for the user to say. */
  alerts?: boolean;
  /** Whether a silent copy of them comes; absent like `alerts`. */
  silentCopy?: boolean;
}

/** An empty setting is no 0, which has users say themselves. */
const numberIn = (setting: unknown) => (isUnset(setting) ? undefined : Number(setting));

/** What becomes of critical results in Do Not Disturb, where the site has ruled it for all. */
export function siteRule(config: SiteConfig): 'alert' | 'mute' | null {
  if (!isOn(config.const_notify_critical_results_active)) return null;
  const sends = numberIn(config.const_notify_send_cr_when_dnd);
  return sends === 2 ? 'alert' : sends === -1 ? 'mute' : null;
}

/** What the panel shows of these settings and preferences. */
export function availabilityView(config: SiteConfig, prefs: UserPrefs): AvailabilityView {
  const view = (description: string, isDoNotDisturb = true) => ({ description, isDoNotDisturb });
  if (prefs.availability_status !== 'DO_NOT_DISTURB')
    return view('Alert me to new inbox notifications', false);

  const rule = siteRule(config);
  if (rule === 'alert')
    return view(
      'Mute inbox notifications. You will still receive normal notifications for Critical Results.',
    );
  if (rule === 'mute') return view('Mute inbox and Critical Result notifications.');

  const { notify_send_cr_when_dnd: alerts, notify_receive_silent_cr: silentCopy } = prefs;
  const sends = numberIn(config.const_notify_send_cr_when_dnd);
  const isAsked = isOn(config.const_notify_critical_results_active) && (sends === 0 || sends === 1);
  const isEscalated = !isUnset(alerts) && !isOn(alerts);
  const isMuted = isEscalated || (isUnset(alerts) && isAsked && sends === 0);
  return {
    ...view(
      isEscalated
        ? 'Mute inbox notifications. Escalate Critical Results to the next available Provider.'
        : 'Mute inbox notifications.',
    ),
    ...(isAsked && { alerts: !isMuted }),
    ...(isMuted && { silentCopy: isUnset(silentCopy) || isOn(silentCopy) }),
  };
}
