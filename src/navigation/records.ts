import type { NavFilter, NavFilterEntry } from '../app/navFilter';
import type { PatientListProviderRecord } from '../records/records';

type Coded<Code> = Pick<NavFilterEntry<Code>, 'code'>;

/** The providers to whose patients the list is narrowed. */
export interface RoleFilters {
  primaryContactProvidersSelected: PatientListProviderRecord[];
  teamAttendingProvidersSelected: PatientListProviderRecord[];
  teamConfigurationSelected: Partial<NavFilter>;
}

/** Whether both lists name the same, in whatever order. */
export function sameEntries<Code>(a: readonly Coded<Code>[], b: readonly Coded<Code>[]): boolean {
  const [first, second] = [a, b].map(entries => new Set(entries.map(({ code }) => code)));
  return first?.size === second?.size && [...(first ?? [])].every(code => second?.has(code));
}

/** Whether both choose the same teams. */
export function sameTeams(a: Partial<NavFilter>, b: NavFilter): boolean {
  const levels = ['facility', 'service', 'team', 'subteam'] as const;
  return levels.every(level => sameEntries<string | number>(a[level] ?? [], b[level]));
}

/** Whose patients a choice brings: its teams, or its services where no team is chosen. */
export function teamNames({ service, team, subteam }: NavFilter): string {
  const names = (entries: NavFilterEntry[]) => entries.map(({ name }) => name).join(', ');
  return names(team.length > 0 ? team : service) + (subteam.length > 0 ? ` (${names(subteam)})` : '');
}
