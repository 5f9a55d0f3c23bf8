import dayjs from 'dayjs';
import { readBirthDate } from './dates';

interface Age {
  count: number;
  unit: 'year' | 'month' | 'day';
}

/** In years, or in months or days for the youngest; nothing for a birth date that can't be read. */
export function ageOf(birthDate: string, now: Date): Age | undefined {
  const born = readBirthDate(birthDate, now);
  if (!born) return undefined;
  const unit = (['year', 'month'] as const).find(unit => dayjs(now).diff(born, unit) > 0) ?? 'day';
  return { count: dayjs(now).diff(born, unit), unit };
}
