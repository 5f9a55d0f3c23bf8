import { phoneStorage } from '../app/device/phoneStorage';
import type { InboxFilter, InboxSort } from './resources';

/** What the folder "notify" shows, and in which order. The phone remembers it. */
export interface InboxCriteria {
  filter_type: InboxFilter;
  sort_type: InboxSort;
  sort_direction: 'ASC' | 'DESC';
}

export const filterOptions: { filter_type: InboxFilter; label: string; button_label: string }[] = [
  { filter_type: '', label: 'All', button_label: 'All' },
  { filter_type: 'UNREAD', label: 'Unread', button_label: 'Unread' },
  { filter_type: 'CRITICAL_RESULT_UNREAD', label: 'Unread Critical Results', button_label: 'U. Crit.' },
  { filter_type: 'CRITICAL_RESULT', label: 'Critical Results', button_label: 'Crit.' },
  { filter_type: 'FOLLOW_UP', label: 'Flagged for Follow-up', button_label: 'Flagged' },
];

export const sortOptions: { sort_type: InboxSort; label: string; icon: string }[] = [
  { sort_type: 'DATE', label: 'Date', icon: 'calendar' },
  { sort_type: 'CRITICAL', label: 'Critical Results', icon: 'critical' },
  { sort_type: 'UNREAD', label: 'Unread', icon: 'mail' },
];

const filterKey = 'selected_inbox_filter';
const sortKey = 'selected_inbox_sort_option';
const directionKey = 'selected_inbox_sort_direction';

/** A stored value that means nothing is as good as none. */
export function readCriteria(): InboxCriteria {
  const filter = filterOptions.find(({ filter_type }) => filter_type === phoneStorage.getItem(filterKey));
  const sort = sortOptions.find(({ sort_type }) => sort_type === phoneStorage.getItem(sortKey));
  const isDescending = !sort || phoneStorage.getItem(directionKey) === 'DESC';
  return {
    filter_type: filter?.filter_type ?? '',
    sort_type: sort?.sort_type ?? 'DATE',
    sort_direction: isDescending ? 'DESC' : 'ASC',
  };
}

export function storeFilter(filter: InboxFilter): void {
  if (filter) phoneStorage.setItem(filterKey, filter);
  else phoneStorage.removeItem(filterKey);
}

export function storeSort({ sort_type, sort_direction }: Omit<InboxCriteria, 'filter_type'>): void {
  phoneStorage.setItem(sortKey, sort_type);
  phoneStorage.setItem(directionKey, sort_direction);
}
