import { phoneStorage } from '../app/device/phoneStorage';

/** Where it stands that the user wants to read no more how a page works. */
export type IntroductionKey = 'show_patient_list_overlay' | 'show_inbox_educational_overlay';

export function isIntroductionWanted(key: IntroductionKey): boolean {
  return phoneStorage.getItem(key) !== 'false';
}

export function declineIntroduction(key: IntroductionKey): void {
  phoneStorage.setItem(key, 'false');
}
