import { type PatientRowRecord, type RowIdentity, teamLabels } from '../records/records';

/** A team as a whole has no sub-team, an empty one or its own id there, depending on who asks. */
export function isSameRow(one: RowIdentity, other: RowIdentity): boolean {
  const keys = [one, other].map(({ person_id, encntr_id, service_cd, team_id, sub_team_id }) =>
    [person_id, encntr_id, service_cd, team_id || 0, sub_team_id || team_id || 0].join('-'),
  );
  return keys[0] === keys[1];
}

/** Where a chart stands in the list that it was opened from. */
export function placeInList(
  rows: readonly PatientRowRecord[],
  chart: RowIdentity,
): { row?: PatientRowRecord; previous?: PatientRowRecord; next?: PatientRowRecord } {
  const position = rows.findIndex(row => isSameRow(row, chart));
  if (position < 0) return {};
  return { row: rows[position], previous: rows[position - 1], next: rows[position + 1] };
}

/** The patient's name, and the bed where the list has a namesake: sorted by name, they are neighbours. */
export function nameOf(rows: readonly PatientRowRecord[], row: PatientRowRecord): string {
  const { patient_name, person_id, location } = row;
  const hasNamesake = rows.some(it => it.patient_name === patient_name && it.person_id !== person_id);
  return hasNamesake && location ? `${patient_name} (${location})` : patient_name;
}

/** The same, with the team where the list has the patient for several. */
export function labelOf(rows: readonly PatientRowRecord[], row: PatientRowRecord): string {
  return [nameOf(rows, row), teamLabels(rows)(row)].filter(Boolean).join(', ');
}
