import type { PatientListProviderRecord, PatientRowRecord } from '../records/records';

export type FilteredRole = 'PRIMARY_CONTACT' | 'TEAM_ATTENDING';

/**
 * The providers to whom the patients' roles of a type are given, in the order of the providers. Of a patient's
 * several roles of the type the first counts.
 */
export function filterProvidersByPatientRolesType(
  patients: readonly PatientRowRecord[],
  providers: readonly PatientListProviderRecord[],
  type: FilteredRole,
): PatientListProviderRecord[] {
  const assigned = new Set(
    patients.map(({ roles }) => roles.find(role => role.role_type === type)?.assign_parent_entity_id),
  );
  return providers.filter(({ parent_entity_id }) => assigned.has(parent_entity_id));
}

/** Chosen providers stay on offer, in front, also when no patient names them any more: so they can be unchosen. */
export function addRolesSelectedPreviouslyToDisplay(
  offered: readonly PatientListProviderRecord[],
  chosen: readonly PatientListProviderRecord[],
): PatientListProviderRecord[] {
  return [...chosen.filter(provider => !includesProvider(offered, provider)), ...offered];
}

function includesProvider(
  providers: readonly PatientListProviderRecord[],
  { parent_entity_id }: PatientListProviderRecord,
): boolean {
  return providers.some(provider => provider.parent_entity_id === parent_entity_id);
}

export function sameProviders(
  a: readonly PatientListProviderRecord[],
  b: readonly PatientListProviderRecord[],
): boolean {
  return a.length === b.length && a.every(provider => includesProvider(b, provider));
}
