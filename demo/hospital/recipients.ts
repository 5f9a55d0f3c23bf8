// Who covers what: the roles of every team, and who holds them for its patients.
import type { SummaryRole, SummaryTeam } from '../../src/recipients/summary';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import type { Team } from './navigation';

function rolesOf({ data }: Hospital, team: Team, subTeam: number): SummaryRole[] {
  const rows = data.rows.filter(
    row => row.team_id === team.code && (row.sub_team_id || team.code) === subTeam,
  );
  return team.roles.map(({ role_id, role_name }) => {
    const held = rows.flatMap(row => row.roles.filter(role => role.role_id === role_id));
    const holders = new Set(held.map(role => role.assign_parent_entity_id));
    return {
      role_name,
      team_role_reltn_id: subTeam * 100 + role_id,
      default_provider_id: 0,
      assign_mobile_messaging_enabled_ind: 0,
      assignments: data.clinicians
        .filter(({ userId }) => holders.has(userId))
        .map(({ userId, fullName, messaging }) => ({
          assign_name: fullName,
          assign_parent_entity_id: userId,
          mobile_messaging_enabled_ind: messaging ? 1 : 0,
        })),
    };
  });
}

function teamsOf(hospital: Hospital, team: Team): SummaryTeam[] {
  return team.subTeams.map(({ code, name }) => ({
    name: code === team.code ? team.name : name,
    code,
    parent_name: team.name,
    parent_code: team.code,
    roles: rolesOf(hospital, team, code),
  }));
}

export const recipientHandlers = {
  '/team_service/summary/get': (_request, hospital) => ({
    facilities: hospital.data.facilities.map(({ name, code }) => ({
      name,
      code,
      services: hospital.data.services
        .filter(({ facility_name }) => facility_name === name)
        .map(service => ({
          name: service.name,
          code: service.code,
          teams: hospital.data.teams
            .filter(team => team.service === service)
            .flatMap(team => teamsOf(hospital, team)),
        })),
    })),
  }),
} satisfies Partial<Handlers>;
