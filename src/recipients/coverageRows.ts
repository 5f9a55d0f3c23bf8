import { isOn } from '../app/requests/reading';
import type { CoverageTeam } from '../contacts/coverage';
import { type EntityToken, isSameEntity } from './EntityToken';
import type { SummaryRole, SummaryService } from './summary';

/** What stands for the people who cover it, and these themselves. */
export type CoverageKind = 'SERVICE' | 'TEAM' | 'TEAM_ROLE' | 'PROVIDER';

export interface CoverageRow extends EntityToken {
  parent_entity_name: CoverageKind;
  /** In its place among the others; `display_name` says it all. */
  name: string;
  /** Whether the app's messages reach anybody there. */
  isReached: boolean;
  /** False: it only leads to others. */
  canChoose: boolean;
  rows: CoverageRow[];
}

function row(
  parent_entity_name: CoverageKind,
  parent_entity_id: number,
  name: string,
  { display_name = name, isReached = true, rows = [] }: Partial<CoverageRow> = {},
): CoverageRow {
  return { parent_entity_name, parent_entity_id, name, display_name, isReached, canChoose: true, rows };
}

/** Services, their teams, the roles of these and who holds them. The user counts for nobody: the message is theirs. */
export function serviceRows(services: readonly SummaryService[], userId: number | null): CoverageRow[] {
  return services.map(({ code, name: service, teams }) => {
    const rows = teams.map(({ code, name, parent_code, parent_name, roles }) => {
      const title = code === parent_code ? parent_name : `${parent_name} - ${name}`;
      return row('TEAM', code, title, {
        display_name: `${service} - ${name}`,
        rows: roles.map(({ team_role_reltn_id, role_name, assignments, ...role }) => {
          const holders = assignments
            .filter(holder => holder.assign_parent_entity_id !== userId)
            .map(holder =>
              row('PROVIDER', holder.assign_parent_entity_id, holder.assign_name, {
                isReached: isOn(holder.mobile_messaging_enabled_ind),
              }),
            );
          return row('TEAM_ROLE', team_role_reltn_id, role_name, {
            display_name: `${code === parent_code ? name : title} - ${role_name}`,
            isReached: hasStandIn(role, userId) || holders.some(({ isReached }) => isReached),
            rows: holders,
          });
        }),
      });
    });
    return row('SERVICE', code, service, { rows });
  });
}

/** The roles that reach somebody even while nobody holds them. */
export function rolesWithStandIn(services: readonly SummaryService[], userId: number | null): Set<number> {
  const roles = services.flatMap(({ teams }) => teams.flatMap(({ roles }) => roles));
  return new Set(
    roles.filter(role => hasStandIn(role, userId)).map(({ team_role_reltn_id }) => team_role_reltn_id),
  );
}

function hasStandIn(
  role: Pick<SummaryRole, 'default_provider_id' | 'assign_mobile_messaging_enabled_ind'>,
  userId: number | null,
): boolean {
  return role.default_provider_id !== userId && isOn(role.assign_mobile_messaging_enabled_ind);
}

/** One patient's care teams, which can't be chosen as such, their roles and who holds them. */
export function careTeamRows(
  teams: readonly CoverageTeam[],
  userId: number | null,
  withStandIn: ReadonlySet<number> = new Set(),
): CoverageRow[] {
  return teams.map(({ service_name, team_id, team_name, sub_team_id, sub_team_name, roles }) => {
    const isSubTeam = sub_team_id > 0 && sub_team_id !== team_id;
    const team = isSubTeam ? `${team_name} - ${sub_team_name}` : team_name;
    const rows = roles.map(({ team_role_reltn_id, role_name, ...role }) => {
      const isHeld = role.assign_person_id > 0 && role.assign_person_id !== userId;
      const isReached = isHeld
        ? isOn(role.assign_mobile_messaging_enabled_ind)
        : role.assign_person_id === 0 && withStandIn.has(team_role_reltn_id);
      return row('TEAM_ROLE', team_role_reltn_id, role_name, {
        display_name: `${team} - ${role_name}`,
        isReached,
        rows: isHeld
          ? [row('PROVIDER', role.assign_person_id, role.assign_full_name || role.assign_name, { isReached })]
          : [],
      });
    });
    // Who share a role are listed one by one, and get the same message.
    for (const role of rows) role.isReached ||= rows.some(it => it.isReached && isSameEntity(it, role));
    return {
      ...row('TEAM', sub_team_id || team_id, `${service_name} - ${team}`, { rows }),
      canChoose: false,
    };
  });
}

/** For one patient a role is who holds it for them, whoever holds it for others: the rows say the same of it as `known`. */
export function forPatient(rows: readonly CoverageRow[], known: readonly CoverageRow[]): CoverageRow[] {
  return rows.map(row => {
    const same = row.parent_entity_name === 'TEAM_ROLE' && known.find(other => isSameEntity(other, row));
    return { ...row, ...(same && { isReached: same.isReached }), rows: forPatient(row.rows, known) };
  });
}

/** Only these kinds can be chosen; what leads to none of them is left out. */
export function offer(rows: readonly CoverageRow[], kinds: readonly CoverageKind[]): CoverageRow[] {
  return rows
    .map(row => ({
      ...row,
      canChoose: row.canChoose && kinds.includes(row.parent_entity_name),
      rows: offer(row.rows, kinds),
    }))
    .filter(({ canChoose, rows }) => canChoose || rows.length > 0);
}
