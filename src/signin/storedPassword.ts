import { secrets } from '../phone';

const key = 'k7r_dm_password';
const expiryKey = 'k7r_dm_password_expires';

/** The password in the form that the site's proxy takes, kept for the unlock. Some sites' form expires. */
export const storedPassword = {
  /** Nothing once the form has expired: the user types the password again. */
  get(): string | undefined {
    const expires = localStorage.getItem(expiryKey);
    return expires !== null && Number(expires) * 1000 <= Date.now() ? undefined : secrets.get(key);
  },

  /** `expires` in seconds since 1970, where the form has an end. */
  set(form: string, expires?: number): void {
    if (expires === undefined) localStorage.removeItem(expiryKey);
    else localStorage.setItem(expiryKey, String(expires));
    void secrets.set(key, form);
  },

  forget(): void {
    localStorage.removeItem(expiryKey);
    void secrets.remove(key);
  },
};
