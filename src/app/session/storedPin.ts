import { secrets } from '../../phone';
import { phoneStorage, secretOwner } from '../device/phoneStorage';

const key = (username: string | null) => `k7r_dm_pin_${username}`;
const ownerKey = (username: string | null) => `k7r_dm_pin_owner_${username}` as const;

/** The unlock PINs: each user of this phone has one of their own. */
export const storedPin = {
  /** Of the user who was entered last, unless another is named. */
  get(username = phoneStorage.getItem('k7r_dm_username')): string | undefined {
    // Earlier versions have noted no owner.
    const owner = phoneStorage.getItem(ownerKey(username)) ?? secretOwner(username);
    return owner === secretOwner(username) ? secrets.get(key(username)) : undefined;
  },

  set(username: string | null, pin: string): Promise<void> {
    phoneStorage.setItem(ownerKey(username), secretOwner(username));
    return secrets.set(key(username), pin);
  },

  /** One that the phone fails to delete belongs to nobody. */
  forget(username: string | null): Promise<void> {
    phoneStorage.setItem(ownerKey(username), '');
    return secrets.remove(key(username));
  },
};
