import type { NavFilter } from '../app/navFilter';
import type { Flag, TeamAssignment } from '../app/session/sessionResources';

/** An encounter as the screen that opens its chart knows it. */
export interface Visit {
  /** "INPATIENT", "OUTPATIENT", "EMERGENCY" or another */
  encntr_class?: string | null;
  /** Only an empty text says that the patient has not been discharged; many screens don't know. */
  disch_dt_tm?: string | null;
}

/** The kind of visit matters only at sites that say so. */
export function visitClass({ encntr_class }: Visit, venueFlexing: Flag | undefined): string | null {
  return Number(venueFlexing ?? 0) === 0 ? 'INPATIENT' : (encntr_class ?? null);
}

/** Whether the chart shows what a team keeps in it. */
export function hasTeamChart(visit: Visit, venueFlexing: Flag | undefined): boolean {
  return visitClass(visit, venueFlexing) === 'INPATIENT' && visit.disch_dt_tm === '';
}

/** The patient's teams that the user has chosen for the list, in the user's order, or else all of the patient's. */
export function teamsToOffer(
  assignments: readonly TeamAssignment[],
  { team: chosen }: NavFilter,
): TeamAssignment[] {
  const own = chosen.flatMap(({ code }) => assignments.filter(({ team_id }) => team_id === code));
  return own.length > 0 ? own : [...assignments];
}
