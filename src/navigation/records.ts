import { jsonLower } from '../app/jsonLower';
import { numberOf, recordOf, recordsOf, textOf } from '../app/reading';
import type { UserPrefs } from '../app/sessionResources';
import type { PatientListProviderRecord } from '../patientlist/records';

export interface NavFilterEntry<Code = number> {
  name: string;
  code: Code;
}

type Coded<Code> = Pick<NavFilterEntry<Code>, 'code'>;

/** The choice of teams that decides whose patients the list shows. */
export interface NavFilter {
  /** A facility's code can be several, joined by commas. */
  facility: NavFilterEntry<string>[];
  service: NavFilterEntry[];
  team: NavFilterEntry[];
  subteam: NavFilterEntry[];
}

/** The providers to whose patients the list is narrowed. */
export interface RoleFilters {
  primaryContactProvidersSelected: PatientListProviderRecord[];
  teamAttendingProvidersSelected: PatientListProviderRecord[];
  teamConfigurationSelected: Partial<NavFilter>;
}

/** A clinician of the directory. `person_id` 0 stands for nobody. */
export interface ProviderSearchEntry {
  person_id: number;
  person_name?: string;
  full_name: string;
  mobile_messaging_enabled_ind: number;
}

/** The text in which a choice of teams is saved. */
export function writeNavFilter(filter: NavFilter): string {
  return JSON.stringify({ nav_filter: filter });
}

/**
 * Reads a saved choice of teams; nothing chosen when the text is missing or unreadable. Older versions wrote
 * single quotes and upper-case names; a name with an apostrophe is why the text is first tried as it stands.
 */
export function readNavFilter(saved: string | null | undefined): NavFilter {
  const text = saved ?? '';
  const parsed = parse(text) ?? parse(text.replaceAll("'", '"'));
  if (text && parsed === undefined)
    console.error(
      'An error occurred while parsing the JSON for the user navigation history. Reverting to display an empty selection.',
    );
  const filter = recordOf(recordOf(jsonLower(parsed)).nav_filter);
  const entries = (level: unknown) =>
    recordsOf(level).map(entry => ({ name: textOf(entry.name), code: numberOf(entry.code) }));
  return {
    facility: recordsOf(filter.facility).map(entry => ({
      name: textOf(entry.name),
      code: textOf(entry.code),
    })),
    service: entries(filter.service),
    team: entries(filter.team),
    subteam: entries(filter.subteam),
  };
}

/** The choice of teams that the user saved last. */
export function savedNavFilter({ nav_history }: UserPrefs): NavFilter {
  return readNavFilter(nav_history?.[0]?.nav_filter);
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

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
