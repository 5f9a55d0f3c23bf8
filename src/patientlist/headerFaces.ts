import type { PatientSortKey, SortDirection } from './sorting';
import type { TaskSortKey } from './taskEntries';

/** What a filter button shows: its label, and above it a dot, an icon or a word. */
interface FilterFace {
  label: string;
  colour?: string;
  icon?: string;
  word?: string;
}

/** By filter value. */
export const dischargeFilterFaces: readonly FilterFace[] = [
  { label: 'Filter DC', word: 'ALL' },
  { label: 'Filter DC', word: 'Gray', colour: 'gray' },
  { label: 'Filter DC', word: 'Green', colour: 'green' },
  { label: 'Filter DC', word: 'Red', colour: 'red' },
  { label: 'Filter DC', word: 'Blue', colour: 'blue' },
];

/** By filter value. */
export const taskFilterFaces: readonly FilterFace[] = [
  { label: 'Filter: Unset', icon: 'unset' },
  { label: 'Filter: Night', icon: 'moon' },
  { label: 'Filter: Day', icon: 'sun' },
  { label: 'Filter: All', word: 'All' },
];

const sortKeys: Record<PatientSortKey | TaskSortKey, { name: string; icon: string }> = {
  PATIENT_NAME: { name: 'Patient Name', icon: 'person' },
  LOCATION: { name: 'Location', icon: 'hospital' },
  // Of patients
  PRIMARY_CONTACT: { name: 'Primary Contact', icon: 'contacts' },
  MRN: { name: 'MRN', icon: 'information' },
  TEAM_ATTENDING: { name: 'Team Attending', icon: 'team' },
  DISCH_PLANNING_DATE: { name: 'DC Date', icon: 'calendar' },
  DISCH_PLANNING_STATUS: { name: 'DC Status', icon: 'dot' },
  // Of tasks
  DUE_DATE: { name: 'Due Date', icon: 'calendar' },
  DAY_NIGHT: { name: 'Day Night', icon: 'clock' },
  DESCRIPTION: { name: 'Description', icon: 'letters' },
};

/** What the sort button shows, and says to a screen reader. */
export function sortFace(key: PatientSortKey | TaskSortKey, direction: SortDirection) {
  const { name, icon } = sortKeys[key];
  return direction === 'ASC'
    ? { icon, caret: 'caret-up', order: `${name} ascending` }
    : { icon, caret: 'caret-down', order: `${name} descending` };
}
