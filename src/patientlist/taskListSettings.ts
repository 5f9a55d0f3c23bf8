import type { SortDirection } from './sorting';
import { isTaskSortKey, type TaskSortKey } from './taskEntries';

const storage = {
  key: 'k7r_task_list_sort_type',
  direction: 'k7r_task_list_sort_direction',
  filter: 'k7r_task_list_filter_by_indicator',
};

/** The order in which this phone last showed the tasks. */
export function readTaskOrder(): { key: TaskSortKey; direction: SortDirection } {
  const key = localStorage.getItem(storage.key) ?? '';
  const direction = localStorage.getItem(storage.direction);
  return { key: isTaskSortKey(key) ? key : 'DUE_DATE', direction: direction === 'DSC' ? 'DSC' : 'ASC' };
}

export function storeTaskOrder(key: TaskSortKey, direction: SortDirection): void {
  localStorage.setItem(storage.key, key);
  localStorage.setItem(storage.direction, direction);
}

/** 3 all, 2 day, 1 night, 0 not set */
export function readTaskFilter(): number {
  const filter = Number(localStorage.getItem(storage.filter) ?? 3);
  return [0, 1, 2].includes(filter) ? filter : 3;
}

export function storeTaskFilter(filter: number): void {
  localStorage.setItem(storage.filter, String(filter));
}
