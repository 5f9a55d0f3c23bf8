import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';

export interface Allergy {
  allergen: string;
  severity: string;
  active_ind: number;
}

export const readAllergies = listOf(
  recordReader<Allergy>({ allergen: textOf, severity: textOf, active_ind: numberOf }),
);

/** The active allergies as one line, the severe ones first; both parts read on from one to the other. */
export function allergyLine(allergies: readonly Allergy[]): { severe: string; others: string } {
  const active = allergies.filter(({ active_ind }) => active_ind === 1);
  const isSevere = ({ severity }: Allergy) => severity.trim().toLowerCase() === 'severe';
  const names = (list: Allergy[]) =>
    list.map(({ allergen }) => allergen.trim() || 'Unnamed allergy').join(', ');
  const severe = names(active.filter(isSevere));
  const others = names(active.filter(allergy => !isSevere(allergy)));
  return { severe, others: severe && others ? `, ${others}` : others };
}
