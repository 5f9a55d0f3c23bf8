import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { OfUser } from '../app/session/sessionResources';

/** Who covers what at a whole site. It may be large: read the services of one facility at a time. */
export interface TeamServiceSummary {
  facilities: SummaryFacility[];
}

interface SummaryFacility {
  /** Tells it from the others. */
  name: string;
  code: string;
  services: SummaryService[];
}

export interface SummaryService {
  name: string;
  code: number;
  teams: SummaryTeam[];
}

/** A team, or one of its sub-teams: that has another code than its parent. */
export interface SummaryTeam {
  name: string;
  code: number;
  parent_name: string;
  parent_code: number;
  roles: SummaryRole[];
}

export interface SummaryRole {
  role_name: string;
  team_role_reltn_id: number;
  /** Who stands in when nobody holds the role; 0 without one. */
  default_provider_id: number;
  /** Whether the app's messages reach them. */
  assign_mobile_messaging_enabled_ind: number;
  assignments: SummaryAssignment[];
}

/** Somebody who holds a role. */
interface SummaryAssignment {
  /** "Last, First" */
  assign_name: string;
  assign_parent_entity_id: number;
  mobile_messaging_enabled_ind: number;
}

export const readServices = listOf(
  recordReader<SummaryService>({
    name: textOf,
    code: numberOf,
    teams: listOf(
      recordReader<SummaryTeam>({
        name: textOf,
        code: numberOf,
        parent_name: textOf,
        parent_code: numberOf,
        roles: listOf(
          recordReader<SummaryRole>({
            role_name: textOf,
            team_role_reltn_id: numberOf,
            default_provider_id: numberOf,
            assign_mobile_messaging_enabled_ind: numberOf,
            assignments: listOf(
              recordReader<SummaryAssignment>({
                assign_name: textOf,
                assign_parent_entity_id: numberOf,
                mobile_messaging_enabled_ind: numberOf,
              }),
            ),
          }),
        ),
      }),
    ),
  }),
);

declare module '../app/requests/Resources' {
  interface Resources {
    '/team_service/summary/get': {
      request: OfUser & { all_facilities_ind: 1; coverage_ind: 1 };
      reply: TeamServiceSummary;
    };
  }
}
