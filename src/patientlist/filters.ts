import { searchable } from '../app/text/searchable';
import { dischargeColour } from '../records/discharge';
import { nameParts, type PatientListProviderRecord, type PatientRowRecord } from '../records/records';
import { _convertAsciiToChar } from '../records/storedText';

type RowTest = (row: PatientRowRecord) => boolean;

/** A text or discharge filter decides alone which rows show; the newest replaces the one before. */
export function applyFilter(rows: readonly PatientRowRecord[], shows: RowTest): void {
  for (const row of rows) {
    row.filtered = !shows(row);
    // What cannot be seen must not be removed or signed out.
    if (row.filtered) row.selected = false;
  }
}

/** A short text is a unit, a location or the piece of a name; a longer one is sought in more places. */
export function matchesText(search: string): RowTest {
  const text = searchable(search);
  const is = (value: string) => searchable(value) === text;
  const begins = (value: string) => searchable(value).startsWith(text);
  const holds = (value: string) => searchable(value).includes(text);

  if (text.length < 2) return () => true;
  if (text.length < 4)
    return row => {
      const { last, first } = nameParts(row.patient_name);
      return is(row.location) || is(row.unit) || begins(row.one_liner) || holds(last) || holds(first);
    };
  return row =>
    holds(row.patient_name) ||
    holds(row.one_liner) ||
    begins(row.mrn) ||
    begins(row.fin) ||
    begins(row.unit) ||
    begins(row.room) ||
    row.handoff_fields.some(
      field =>
        field.col_type === 'TASKLIST' &&
        field.tasks.some(task => holds(task.descr) || holds(_convertAsciiToChar(task.descr))),
    );
}

const filterColours = [null, 'gray', 'green', 'red', 'blue'] as const;

/** The header's discharge filter: 0 all, 1 gray, 2 green, 3 red, 4 blue. */
export function matchesDischarge(filter: number, now: Date): RowTest {
  const colour = filterColours[filter];
  if (!colour) return () => true;
  return ({ disch_plan }) =>
    dischargeColour(disch_plan, now) === colour &&
    // A patient with a status but no date is gray on screen, yet no case for the gray filter.
    (disch_plan.disch_date_date !== '' || disch_plan.my_status_ind === 0);
}

/** The rows whose primary contact and team attending are among the chosen ones; no choice keeps all. */
export function filterByRoleProviders(
  rows: readonly PatientRowRecord[],
  primaryContacts: readonly Pick<PatientListProviderRecord, 'parent_entity_id'>[],
  teamAttendings: readonly Pick<PatientListProviderRecord, 'parent_entity_id'>[],
): PatientRowRecord[] {
  const holdsRole = (type: string, providers: typeof primaryContacts): RowTest => {
    const ids = new Set(providers.map(provider => provider.parent_entity_id));
    if (ids.size === 0) return () => true;
    return row => row.roles.some(role => role.role_type === type && ids.has(role.assign_parent_entity_id));
  };
  const hasContact = holdsRole('PRIMARY_CONTACT', primaryContacts);
  const hasAttending = holdsRole('TEAM_ATTENDING', teamAttendings);
  return rows.filter(row => hasContact(row) && hasAttending(row));
}
