import { phoneStorage } from '../app/device/phoneStorage';
import type { SortDirection } from './sorting';
import { isTaskSortKey, type TaskSortKey } from './taskEntries';

const storage = {
  key: 'k7r_task_list_sort_type',
  direction: 'k7r_task_list_sort_direction',
  filter: 'k7r_task_list_filter_by_indicator',
} as const;

/** The order in which this phone last showed the tasks. */
export function readTaskOrder(): { key: TaskSortKey; direction: SortDirection } {
  const key = phoneStorage.getItem(storage.key) ?? '';
  const direction = phoneStorage.getItem(storage.direction);
  return { key: isTaskSortKey(key) ? key : 'DUE_DATE', direction: direction === 'DSC' ? 'DSC' : 'ASC' };
}

export function storeTaskOrder(key: TaskSortKey, direction: SortDirection): void {
  phoneStorage.setItem(storage.key, key);
  phoneStorage.setItem(storage.direction, direction);
}

/** 3 all, 2 day, 1 night, 0 not set */
export function readTaskFilter(): number {
  const filter = Number(phoneStorage.getItem(storage.filter) ?? 3);
  return [0, 1, 2].includes(filter) ? filter : 3;
}

export function storeTaskFilter(filter: number): void {
  phoneStorage.setItem(storage.filter, String(filter));
}
