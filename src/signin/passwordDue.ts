import dayjs from 'dayjs';
import { phoneStorage, type StoredKey } from '../app/device/phoneStorage';
import { storedPassword } from '../app/session/storedPassword';

/** Whether only the password itself opens the app now: there is none to resume with, or the site wants it typed again. */
export function isPasswordDue(): boolean {
  const limit = Number.parseInt(
    phoneStorage.getItem('k7r_dm_time_threshold_reauthenticate_cerner') ?? '',
    10,
  );
  return (
    Number.isNaN(limit) || storedPassword.get() === undefined || hasRunOut(limit, 'k7r_dm_last_cerner_login')
  );
}

/**
 * Whether more whole minutes have passed since a stored local time. One that lies ahead tells of a clock set back; one that
 * is missing or broken tells nothing.
 */
export function hasRunOut(limit: number, since: StoredKey): boolean {
  const minutes = dayjs().diff(phoneStorage.getItem(since), 'minute', true);
  if (minutes >= -1 && Math.trunc(minutes) <= limit) return false;
  phoneStorage.setItem(since, ''); // a clock that is set back then brings nothing back
  return true;
}
