import { secrets } from '../phone';

const key = (username: string | null) => `k7r_dm_pin_${username}`;

/** The unlock PINs: each user of this phone has one of their own. */
export const storedPin = {
  /** Of the user who was entered last, unless another is named. */
  get(username = localStorage.getItem('k7r_dm_username')): string | undefined {
    return secrets.get(key(username));
  },

  set(username: string | null, pin: string): Promise<void> {
    return secrets.set(key(username), pin);
  },

  forget(username: string | null): Promise<void> {
    return secrets.remove(key(username));
  },
};
