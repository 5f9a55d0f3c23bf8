import dayjs from 'dayjs';
import { phoneStorage, type StoredKey } from '../app/device/phoneStorage';
import { storedPassword } from '../app/session/storedPassword';

/** Whether only the password itself opens the app now: there is none to resume with, or the site wants it typed again. */
export function isPasswordDue(): boolean {
  const threshold = phoneStorage.getItem('k7r_dm_time_threshold_reauthenticate_cerner');
  return (
    threshold === null ||
    storedPassword.get() === undefined ||
    minutesSince('k7r_dm_last_cerner_login') > Number.parseInt(threshold, 10)
  );
}

/** Whole minutes since a stored local time; not a number without one. */
export function minutesSince(key: StoredKey): number {
  return dayjs().diff(phoneStorage.getItem(key), 'minute');
}
