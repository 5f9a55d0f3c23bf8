import { parseJson } from '../requests/reading';

/** Whose a stored value is. It goes when another site comes, the user's with the next user too. */
type Owner = 'phone' | 'site' | 'user';

const owners = {
  // The way in
  k7r_dm_username: 'phone', // who was entered last
  k7r_dm_site_code: 'phone',
  k7r_dm_site_code_url: 'phone',
  k7r_dm_password_owner: 'phone',
  k7r_dm_password_expires: 'phone',
  k7r_dm_values_owner: 'phone',
  k7r_dm_app_locked: 'phone',
  k7r_dm_app_in_background: 'phone',
  k7r_dm_user_granted_biometric_auth_os_permission: 'phone',
  k7r_dm_ignore_version: 'phone',
  k7r_dm_last_login: 'phone', // as are the next two: written again before the next user is let in
  k7r_dm_proxy_location: 'phone',
  k7r_dm_report_name: 'phone',
  k7r_dm_last_unlock: 'user',
  k7r_dm_wrong_pins: 'user', // since the last right one, or the last password
  k7r_dm_last_cerner_login: 'user',
  k7r_dm_last_user_authentication: 'user',
  k7r_dm_user_enable_biometric_authentication: 'user',
  k7r_dm_user_enable_biometric_backup_authentication: 'user',
  k7r_dm_time_threshold_reauthenticate_cerner: 'site',
  k7r_dm_time_threshold_user_without_authentication_in_app: 'site',
  k7r_dm_time_threshold_app_inactivity_time_allowed: 'site',
  k7r_dm_org_allow_biometric_authentication: 'site',
  k7r_dm_org_allow_biometric_backup_authentication: 'site',

  // A site's own screens, which the start page loads before anybody signs in
  k7r_code_bundle_identifier: 'phone',
  k7r_code_bundle_refused: 'phone', // not signed for this app: its user has been told so once
  k7r_code_bundle_successfully_loaded: 'phone',
  k7r_code_bundle_unfinished_starts: 'phone',
  k7r_dm_bundle_details: 'phone',

  // Notifications
  app_requested_dnd_access: 'phone',
  k7r_dm_pending_notifications: 'site',

  // What the user has read, and chosen: the look of the lists is that of the phone; what a filter hides, and which
  // warnings stay away, is the user's
  show_overlay: 'phone',
  show_patient_list_overlay: 'phone',
  show_inbox_educational_overlay: 'phone',
  k7r_pt_list_view_selected: 'phone',
  k7r_pt_list_view_selected_time: 'phone',
  k7r_task_list_sort_type: 'phone',
  k7r_task_list_sort_direction: 'phone',
  k7r_task_list_filter_by_indicator: 'user',
  k7r_dm_bypass_team_config_open_quickview_inbox: 'user',
  k7r_dm_bypass_team_open_quickview_confirm_popup_dont_show_again: 'user',
  k7r_dm_role_filter_selected: 'site', // it says itself whose it is, and waits for that user
  selected_inbox_filter: 'user',
  selected_inbox_sort_option: 'user',
  selected_inbox_sort_direction: 'user',
  k7r_user_modified_vendor_settings: 'user',
  k7r_dm_selected_message_center_folder: 'user',
  k7r_dm_previous_message_center_folders: 'user',
} satisfies Record<string, Owner>;

/** The second kind names its user, or an option of the phone's. */
export type StoredKey =
  | keyof typeof owners
  | `k7r_dm_${'pin_owner' | 'options_menu' | 'journal'}_${string}`
  | `k7r_pt_list_sort_${'col_type' | 'dir'}_${string}`;

interface PhoneStorage {
  getItem(key: StoredKey): string | null;
  setItem(key: StoredKey, value: string): void;
  removeItem(key: StoredKey): void;
  clear(): void;
}

/** What a full storage has refused: it lasts as long as the app runs. */
const refused = new Map<string, string>();

/** The local storage, for keys of which it is known whose they are. Nothing that the user does fails when it is full. */
export const phoneStorage: PhoneStorage = {
  getItem: key => refused.get(key) ?? localStorage.getItem(key),
  setItem(key, value) {
    refused.delete(key);
    try {
      localStorage.setItem(key, value);
    } catch {
      refused.set(key, value);
      // The next start would know neither of a lock nor of wrong PINs: it asks for the password.
      const lastSignIn = phoneStorage.getItem('k7r_dm_last_cerner_login');
      if (lastSignIn !== null) refused.set('k7r_dm_last_cerner_login', lastSignIn);
      localStorage.removeItem('k7r_dm_last_cerner_login');
    }
  },
  removeItem(key) {
    refused.delete(key);
    localStorage.removeItem(key);
  },
  clear() {
    refused.clear();
    localStorage.clear();
  },
};

/** Whose a secret on this phone is. At another site the same name may be another person's. */
export function secretOwner(username = phoneStorage.getItem('k7r_dm_username')): string {
  return JSON.stringify([
    username,
    phoneStorage.getItem('k7r_dm_site_code'),
    phoneStorage.getItem('k7r_dm_site_code_url'),
  ]);
}

/** For who has been let in: what another user, or another site, has left is gone. */
export function takeOverStorage(username?: string): void {
  const owner = secretOwner(username);
  const former = phoneStorage.getItem('k7r_dm_values_owner');
  phoneStorage.setItem('k7r_dm_values_owner', owner);
  if (former === owner) return;
  // Earlier versions have noted no owner: the user's choices stay, and the site tells its settings anew.
  const isSameUser = former === null;
  const isSameSite = former !== null && siteIn(former) === siteIn(owner);
  for (const [key, whose] of Object.entries(owners))
    if ((whose === 'user' && !isSameUser) || (whose === 'site' && !isSameSite))
      phoneStorage.removeItem(key as StoredKey);
}

/** Whether the last one who was let in was another user, or at another site. */
export function isNewOwner(username: string): boolean {
  const former = phoneStorage.getItem('k7r_dm_values_owner');
  return former !== null && former !== secretOwner(username);
}

/** An owner that can't be read is at no site: nobody is kept out, and nothing of theirs stays. */
function siteIn(owner: string): string {
  const names = parseJson(owner);
  return Array.isArray(names) ? names.slice(1).join() : '';
}
