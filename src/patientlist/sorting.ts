import { phoneStorage } from '../app/device/phoneStorage';
import { readDate } from '../records/dates';
import { type DischargeColour, dischargeColour } from '../records/discharge';
import type { PatientListProviderRecord, PatientRowRecord } from '../records/records';

export type SortDirection = 'ASC' | 'DSC';

const patientSortKeys = [
  'PATIENT_NAME',
  'LOCATION',
  'DISCH_PLANNING_DATE',
  'DISCH_PLANNING_STATUS',
  'MRN',
  'TEAM_ATTENDING',
  'PRIMARY_CONTACT',
] as const;

export type PatientSortKey = (typeof patientSortKeys)[number];

export function isPatientSortKey(key: string): key is PatientSortKey {
  return patientSortKeys.some(known => known === key);
}

const colourOrder: DischargeColour[] = ['red', 'green', 'gray', 'blue'];

/** A new list in the given order. Rows of equal value keep the order they had, in both directions. */
export function sortPatients(
  rows: readonly PatientRowRecord[],
  key: PatientSortKey,
  direction: SortDirection,
  providers: readonly PatientListProviderRecord[],
  now: Date,
): PatientRowRecord[] {
  return sortBy(rows, direction, sortValue(key, providers, now));
}

type SortValue = string | number;

/**
 * Works out each value once and compares them as they are, without the rules of a language. What ties by the
 * first value goes by the second.
 */
export function sortBy<T>(
  items: readonly T[],
  direction: SortDirection,
  first: (item: T) => SortValue,
  second: (item: T) => SortValue = () => 0,
): T[] {
  const sign = direction === 'ASC' ? 1 : -1;
  const compare = (a: SortValue, b: SortValue) => (a === b ? 0 : a < b ? -sign : sign);
  return items
    .map(item => ({ item, first: first(item), second: second(item) }))
    .sort((a, b) => compare(a.first, b.first) || compare(a.second, b.second))
    .map(({ item }) => item);
}

function sortValue(
  key: PatientSortKey,
  providers: readonly PatientListProviderRecord[],
  now: Date,
): (row: PatientRowRecord) => string | number {
  switch (key) {
    case 'PATIENT_NAME':
      return row => row.patient_name.toUpperCase();
    case 'LOCATION':
      return row => row.location.toUpperCase();
    case 'MRN':
      return row => row.mrn.toUpperCase();
    case 'DISCH_PLANNING_DATE':
      return row => readDate(row.disch_plan.disch_date_date)?.getTime() ?? Number.NEGATIVE_INFINITY;
    case 'DISCH_PLANNING_STATUS':
      return row => {
        const colour = dischargeColour(row.disch_plan, now);
        return colour ? colourOrder.indexOf(colour) : colourOrder.length;
      };
    case 'TEAM_ATTENDING':
    case 'PRIMARY_CONTACT': {
      const names = new Map(
        providers.map(provider => [provider.person_id, provider.full_name.toUpperCase()]),
      );
      return row => {
        const role = row.roles.findLast(held => held.role_type === key);
        return (role && role.assign_parent_entity_id > 0 && names.get(role.assign_parent_entity_id)) || '';
      };
    }
  }
}

const orderStorage = (username: string | null) =>
  ({ key: `k7r_pt_list_sort_col_type_${username}`, direction: `k7r_pt_list_sort_dir_${username}` }) as const;

/** How this user last had the patients in order on this phone. */
export function readPatientOrder(username: string | null): { key: PatientSortKey; direction: SortDirection } {
  const key = phoneStorage.getItem(orderStorage(username).key) ?? '';
  const direction = phoneStorage.getItem(orderStorage(username).direction);
  return {
    key: isPatientSortKey(key) ? key : 'PATIENT_NAME',
    direction: direction === 'DSC' ? 'DSC' : 'ASC',
  };
}

export function storePatientOrder(
  username: string | null,
  key: PatientSortKey,
  direction: SortDirection,
): void {
  phoneStorage.setItem(orderStorage(username).key, key);
  phoneStorage.setItem(orderStorage(username).direction, direction);
}
