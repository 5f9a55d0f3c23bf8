import { listOf, numberOf, recordOf, recordReader, textOf } from '../app/requests/reading';
import type { Flag, OfUser, TeamAssignment } from '../app/session/sessionResources';
import { assignmentReaders } from '../records/assignmentReaders';

/** Who cares for a patient, and how they are reached. */
export interface PatientTeamCoverage {
  /** "LAST, FIRST" */
  patient_name: string;
  teams: CoverageTeam[];
}

export interface CoverageTeam extends TeamAssignment {
  primary_ind: Flag;
  roles: CoverageRole[];
}

export interface CoverageRole {
  role_id: number;
  role_name: string;
  team_role_reltn_id: number;
  /**
   * "PRSNL" by the provider's own contacts, "HOTPAGER" by the team's devices too, "HOTPAGERALT" by these while no
   * provider holds the role, "HOTPAGERALTSHOW" by these after the provider, "HOTPAGERONLY" by these alone, "ALTTEXT"
   * by `role_alternate_contact_info`
   */
  role_contact_mode: string;
  /** Line breaks come as a backslash and n. */
  role_alternate_contact_info: string;
  /** The provider who holds the role; 0 when nobody does. */
  assign_person_id: number;
  assign_full_name: string;
  /** The same provider, for the contact dialog. */
  assign_parent_entity_id: number;
  assign_name: string;
  assign_mobile_messaging_enabled_ind: Flag;
  assign_temp_ind: Flag;
  temp_prsnl_until_dt_tm: string;
  assign_pager_number: string;
  assign_pager_carrier: string;
  assign_text_paging_enabled: Flag;
  assign_additional_contact_info: string;
  devices: TeamDevice[];
}

/** A pager or telephone that belongs to a role of a team, whoever holds the role. */
export interface TeamDevice {
  device_name: string;
  device_descr: string;
  device_number: string;
  /** "PAGER", "PHONE" or another of the site's */
  device_type: string;
  team_r_device_flex_id: number;
  /** 0: nobody has proved that pages reach it. */
  verified_ind: number;
  /** The address of its carrier. */
  device_carrier: string;
}

const flagOf = (value: unknown): Flag => (Number(value) === 1 ? 1 : 0);

export const readDevices = listOf(
  recordReader<TeamDevice>({
    device_name: textOf,
    device_descr: textOf,
    device_number: textOf,
    device_type: textOf,
    team_r_device_flex_id: numberOf,
    verified_ind: value => numberOf(value ?? 1),
    device_carrier: textOf,
  }),
);

const readTeams = listOf(
  recordReader<CoverageTeam>({
    ...assignmentReaders,
    primary_ind: flagOf,
    roles: listOf(
      recordReader<CoverageRole>({
        role_id: numberOf,
        role_name: textOf,
        team_role_reltn_id: numberOf,
        role_contact_mode: textOf,
        role_alternate_contact_info: textOf,
        assign_person_id: numberOf,
        assign_full_name: textOf,
        assign_parent_entity_id: numberOf,
        assign_name: textOf,
        assign_mobile_messaging_enabled_ind: flagOf,
        assign_temp_ind: flagOf,
        temp_prsnl_until_dt_tm: textOf,
        assign_pager_number: textOf,
        assign_pager_carrier: textOf,
        assign_text_paging_enabled: flagOf,
        assign_additional_contact_info: textOf,
        devices: readDevices,
      }),
    ),
  }),
);

export function readCoverage(reply: unknown): PatientTeamCoverage {
  const { patient_name, teams } = recordOf(reply);
  return { patient_name: textOf(patient_name), teams: readTeams(teams) };
}

declare module '../app/requests/Resources' {
  interface Resources {
    /** `person_id` 0 stands for the encounter's patient. Without a patient it tells of no team. */
    '/team/coverage/get': {
      request: OfUser & { person_id: number | null; encntr_id: number | null };
      reply: PatientTeamCoverage;
    };
  }
}
