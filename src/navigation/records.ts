import { jsonLower } from '../app/jsonLower';
import { numberOf, recordOf, recordsOf, textOf } from '../patientlist/reading';
import type { PatientListProviderRecord } from '../patientlist/records';

export interface NavFilterEntry<Code = number> {
  name: string;
  code: Code;
}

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
  const filter = recordOf(recordOf(jsonLower(parse(text) ?? parse(text.replaceAll("'", '"')))).nav_filter);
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

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
