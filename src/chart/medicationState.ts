import { isOn, recordOf } from '../app/requests/reading';

/** Stands before the name of a medication that is not given any more, or not now. */
export function medicationState(medication: unknown): string {
  const { discontinued_ind, stopped_ind, suspended_ind } = recordOf(medication);
  if (isOn(discontinued_ind)) return "DC'ED: ";
  if (isOn(stopped_ind)) return 'STOPPED: ';
  return isOn(suspended_ind) ? 'SUSPENDED: ' : '';
}
