import { jsonLower } from './requests/jsonLower';
import { numberOf, parseJson, recordOf, recordsOf, textOf } from './requests/reading';
import type { UserPrefs } from './session/sessionResources';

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

/** The text in which a choice of teams is saved. */
export function writeNavFilter(filter: NavFilter): string {
  return JSON.stringify({ nav_filter: filter });
}

/**
 * Reads a saved choice of teams; nothing chosen when the text is missing or unreadable. Older versions wrote
 * single quotes and upper-case names; a name with an apostrophe is why the text is first tried as it stands.
 */
export function readNavFilter(saved: unknown): NavFilter {
  const text = textOf(saved);
  const parsed = parseJson(text) ?? parseJson(text.replaceAll("'", '"'));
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
