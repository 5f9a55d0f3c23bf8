import { withoutData } from '../start';
import type { DAXELMobile } from './DAXELMobile';
import { type NavFilter, savedNavFilter } from './navFilter';
import { ask } from './requests/ask';
import type { TeamAssignment } from './session/sessionResources';

/** A patient's teams beside the user's own. The members come in one after the other. */
export interface PatientProviderInfo {
  /** The user's saved choice of teams. */
  provider_teams: { nav_filter: NavFilter };
  patient_teams?: TeamAssignment[];
  /** The patient's teams in a facility of the user's, or false when there are none. */
  mutual_facilities?: TeamAssignment[] | false;
  mutual_services?: TeamAssignment[] | false;
  mutual_teams?: TeamAssignment[] | false;
}

/** Without a person id the encounter tells whose it is. */
export function getPatientProviderInfo(
  app: DAXELMobile,
  personId: number | null,
  encntr_id: number,
): PatientProviderInfo {
  const nav_filter = savedNavFilter(app.userPrefs);
  const info: PatientProviderInfo = { provider_teams: { nav_filter } };

  const compare = async () => {
    const person_id = personId ?? (await ask(app, '/encounter/info/get', { encntr_id })).person_id;
    const { assignments = [] } = await ask(app, '/patient/team_assignments/get', { person_id, encntr_id });
    const mutual = (member: keyof TeamAssignment, chosen: (string | number)[]) => {
      const found = assignments.filter(assignment =>
        chosen.some(it => String(it) === String(assignment[member])),
      );
      return found.length > 0 && found;
    };
    info.patient_teams = assignments;
    info.mutual_facilities = mutual(
      'facility_name',
      nav_filter.facility.map(({ name }) => name),
    );
    info.mutual_services = mutual(
      'service_cd',
      nav_filter.service.map(({ code }) => code),
    );
    info.mutual_teams = mutual(
      'team_id',
      nav_filter.team.map(({ code }) => code),
    );
  };
  compare().catch(failure =>
    console.error("The patient's teams can't be compared:", withoutData(String(failure))),
  );
  return info;
}
