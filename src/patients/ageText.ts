import dayjs from 'dayjs';
import { readBirthDate } from '../records/dates';

/** "78 year old", counted in months or days for the youngest; empty for a birth date that can't be read. */
export function ageText(birthDate: string, now = new Date()): string {
  const born = readBirthDate(birthDate, now);
  if (!born) return '';
  const units = ['year', 'month'] as const;
  const unit = units.find(unit => dayjs(now).diff(born, unit) > 0) ?? 'day';
  return `${dayjs(now).diff(born, unit)} ${unit} old`;
}
