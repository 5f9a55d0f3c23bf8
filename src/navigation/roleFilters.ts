import { readNavFilter } from '../app/navFilter';
import { parseRecord } from '../app/requests/reading';
import { type PatientListProviderRecord, readProviders } from '../records/records';
import type { RoleFilters } from './records';

const storageKey = 'k7r_dm_role_filter_selected';

/**
 * The choice of roles that this phone remembers; nothing when there is none, or when another user made it:
 * that user's filter would hide patients from this one.
 */
export function readRoleFilters(
  storage: Pick<Storage, 'getItem'>,
  userId: number | null,
): RoleFilters | null {
  const stored = parseRecord(storage.getItem(storageKey) ?? '');
  if (stored.user_id !== userId) return null;
  const providers = (list: unknown) => readProviders({ providers: list });
  return {
    primaryContactProvidersSelected: providers(stored.primaryContactProvidersSelected),
    teamAttendingProvidersSelected: providers(stored.teamAttendingProvidersSelected),
    teamConfigurationSelected: readNavFilter(
      JSON.stringify({ nav_filter: stored.teamConfigurationSelected ?? {} }),
    ),
  };
}

/** By whom the list is narrowed: "Primary Contact: Ashgrove, Lena". Empty when it is not. */
export function roleFilterText(filters: RoleFilters | null): string {
  const named = (role: string, providers: readonly PatientListProviderRecord[] = []) =>
    providers.length > 0 ? [`${role}: ${providers.map(({ full_name }) => full_name).join('; ')}`] : [];
  return [
    ...named('Primary Contact', filters?.primaryContactProvidersSelected),
    ...named('Team Attending', filters?.teamAttendingProvidersSelected),
  ].join(' · ');
}

export function storeRoleFilters(
  storage: Pick<Storage, 'setItem'>,
  userId: number | null,
  filters: RoleFilters,
): void {
  storage.setItem(storageKey, JSON.stringify({ ...filters, user_id: userId }));
}
