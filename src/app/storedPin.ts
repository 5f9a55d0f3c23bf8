import { secrets } from '../phone';
import { secretOwner } from './secretOwner';

const key = (username: string | null) => `k7r_dm_pin_${username}`;
const ownerKey = (username: string | null) => `k7r_dm_pin_owner_${username}`;

/** The unlock PINs: each user of this phone has one of their own. */
export const storedPin = {
  /** Of the user who was entered last, unless another is named. */
  get(username = localStorage.getItem('k7r_dm_username')): string | undefined {
    // Earlier versions have noted no owner.
    const owner = localStorage.getItem(ownerKey(username)) ?? secretOwner(username);
    return owner === secretOwner(username) ? secrets.get(key(username)) : undefined;
  },

  set(username: string | null, pin: string): Promise<void> {
    localStorage.setItem(ownerKey(username), secretOwner(username));
    return secrets.set(key(username), pin);
  },

  /** One that the phone fails to delete belongs to nobody. */
  forget(username: string | null): Promise<void> {
    localStorage.setItem(ownerKey(username), '');
    return secrets.remove(key(username));
  },
};
