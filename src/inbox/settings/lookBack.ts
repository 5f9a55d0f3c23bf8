import type { SelectOption } from '../../ui';

/** How far back the alerts reach, in hours. */
export const hoursBack: SelectOption<number>[] = [
  { value: 8, label: 'Sent within 8 hours' },
  { value: 24, label: 'Sent within 24 hours' },
  { value: 72, label: 'Sent within 72 hours' },
  { value: 720, label: 'Sent within last 30 days' },
  { value: 0, label: 'Show within last 60 Days' },
];

/** How far back the other folders reach, in days. */
export const daysBack: SelectOption<number>[] = [
  { value: 90, label: 'Last 90 Days' },
  { value: 60, label: 'Last 60 Days' },
  { value: 30, label: 'Last 30 Days' },
  { value: 10, label: 'Last 10 Days' },
  { value: 5, label: 'Last 5 Days' },
  { value: 1, label: 'Last 1 Days' },
  { value: -1, label: 'Load All' },
];
