import { phoneStorage } from '../app/phoneStorage';

const storageKey = 'show_patient_list_overlay';

/** Whether the user wants to read how the patient list works after signing in. */
export function isIntroductionWanted(): boolean {
  return phoneStorage.getItem(storageKey) !== 'false';
}

export function declineIntroduction(): void {
  phoneStorage.setItem(storageKey, 'false');
}
