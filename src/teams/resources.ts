import type { OfUser } from '../app/session/sessionResources';

export interface FacilityRecord {
  /** One code, or several joined by commas. */
  code: string;
  name: string;
  building_cd_list: string;
}

interface ServiceRecord {
  code: number;
  name: string;
  facility_name: string;
}

interface TeamRecord {
  code: number;
  name: string;
  service_name: string;
}

interface SubTeamRecord {
  code: number;
  /** "None" stands for the team as a whole. */
  name: string;
  parent_team_name: string;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/facility/list/get': { request: OfUser; reply: { facility_list: FacilityRecord[] } };
    /** Names in single quotes, joined by commas; a quote within a name is doubled. */
    '/service/list/get': {
      request: OfUser & { facility_name_list: string };
      reply: { service_list: ServiceRecord[] };
    };
    /** Codes joined by commas. */
    '/team/list/get': { request: OfUser & { service_list: string }; reply: { team_list: TeamRecord[] } };
    '/sub_team/list/get': {
      request: OfUser & { team_list: string };
      reply: { sub_team_list: SubTeamRecord[] };
    };
    /** Makes somebody a member of a team. */
    '/team/prsnl/add': {
      request: OfUser & { person_id: number; team_id: number };
      reply: Record<string, never>;
    };
  }
}
