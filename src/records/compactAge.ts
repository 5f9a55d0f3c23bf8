import dayjs from 'dayjs';
import { readBirthDate } from './dates';

/** "46y", "8m" or "12d"; empty for a birth date that can't be read. */
export function compactAge(birthDate: string, now = new Date()): string {
  const born = readBirthDate(birthDate, now);
  if (!born) return '';
  const unit = (['year', 'month'] as const).find(unit => dayjs(now).diff(born, unit) > 0) ?? 'day';
  return `${dayjs(now).diff(born, unit)}${unit.charAt(0)}`;
}
