import { numberOf, textOf } from '../app/requests/reading';

/** Where a patient is cared for, member by member. The sub-team is the team itself for a patient of the whole team. */
export const assignmentReaders = {
  facility_name: textOf,
  service_cd: numberOf,
  service_name: textOf,
  team_id: numberOf,
  team_name: textOf,
  sub_team_id: numberOf,
  sub_team_name: textOf,
};
