import type { NavFilter } from '../app/navFilter';
import type { AddPatientPresets } from '../patients/DMAddPatient';

/** Presets what the choice of teams leaves no doubt about. A team without a chosen sub-team stands for it. */
export function addPatientPresets(selections: NavFilter | undefined): AddPatientPresets {
  if (!selections) return {};
  const { facility, service, team, subteam } = selections;
  const only = <E>(entries: E[]) => (entries.length === 1 ? entries[0] : undefined);
  return {
    facility_name: only(facility)?.name,
    service_cd: only(service)?.code,
    team_id: only(team)?.code,
    sub_team_id: (subteam.length === 0 ? only(team) : only(subteam))?.code,
  };
}
