const storageKey = 'show_patient_list_overlay';

/** Whether the user wants to read how the patient list works after signing in. */
export function isIntroductionWanted(): boolean {
  return localStorage.getItem(storageKey) !== 'false';
}

export function declineIntroduction(): void {
  localStorage.setItem(storageKey, 'false');
}
