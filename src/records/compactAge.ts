import { ageOf } from './ageOf';

/** "46y", "8m" or "12d"; empty for a birth date that can't be read. */
export function compactAge(birthDate: string, now = new Date()): string {
  const age = ageOf(birthDate, now);
  return age ? `${age.count}${age.unit.charAt(0)}` : '';
}
