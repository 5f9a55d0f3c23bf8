import { ageOf } from '../records/ageOf';

/** "78 year old", counted in months or days for the youngest; empty for a birth date that can't be read. */
export function ageText(birthDate: string, now = new Date()): string {
  const age = ageOf(birthDate, now);
  return age ? `${age.count} ${age.unit} old` : '';
}
