import { phoneError, secrets } from '../../phone';
import { phoneStorage, secretOwner } from '../device/phoneStorage';

const key = 'k7r_dm_password';
const expiryKey = 'k7r_dm_password_expires';
const ownerKey = 'k7r_dm_password_owner';

/** The password in the form that the site's proxy takes, kept for the unlock. Some sites' form expires. */
export const storedPassword = {
  /** Nothing once the form has expired, or when another user or site has been entered since: it goes to no one else. */
  get(): string | undefined {
    if (this.hasExpired) return undefined;
    // Earlier versions have noted no owner.
    const owner = phoneStorage.getItem(ownerKey) ?? secretOwner();
    return owner === secretOwner() ? secrets.get(key) : undefined;
  },

  get hasExpired(): boolean {
    const expires = phoneStorage.getItem(expiryKey);
    return expires !== null && Number(expires) * 1000 <= Date.now();
  },

  /** The site's servers take it no more. */
  lapse(): void {
    phoneStorage.setItem(expiryKey, '0');
  },

  /** `expires` in seconds since 1970, where the form has an end. */
  set(form: string, expires?: number): void {
    const owner = secretOwner();
    // What another user's or site's settings allow for the unlock doesn't hold for this one.
    if (phoneStorage.getItem(ownerKey) !== owner)
      phoneStorage.removeItem('k7r_dm_time_threshold_reauthenticate_cerner');
    phoneStorage.removeItem('k7r_dm_wrong_pins');
    if (expires === undefined) phoneStorage.removeItem(expiryKey);
    else phoneStorage.setItem(expiryKey, String(expires));
    // Until the phone has stored it, it may still hold the one before, which is then nobody's.
    phoneStorage.setItem(ownerKey, '');
    secrets.set(key, form).then(
      () => {
        if (secrets.get(key) === form) phoneStorage.setItem(ownerKey, owner);
      },
      // The next start asks for it.
      error => console.error('The phone has not stored the password:', phoneError(error).message),
    );
  },

  /** One that the phone fails to delete belongs to nobody. */
  forget(): void {
    phoneStorage.removeItem(expiryKey);
    phoneStorage.setItem(ownerKey, '');
    void secrets.remove(key);
  },
};
