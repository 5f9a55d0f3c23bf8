import { isPatientSortKey, type SortDirection } from './sorting';

interface Column {
  type: string;
  name: string;
  /** In pixels, as the other sizes. */
  min: number;
  width: number;
  max?: number;
}

/** On a wide screen the list has headers to sort by. They are as wide as in a table, though its rows have no columns. */
export const columns: readonly Column[] = [
  { type: 'ACUITY', name: '', min: 45, width: 60, max: 80 },
  { type: 'PATIENT_NAME', name: 'Patient Name', min: 100, width: 150 },
  { type: 'GENDER', name: 'Gender', min: 20, width: 30 },
  { type: 'AGE', name: 'Age', min: 30, width: 30 },
  { type: 'UNIT', name: 'Unit', min: 40, width: 60 },
  { type: 'ROOM', name: 'Room', min: 40, width: 50 },
  { type: 'DIAGNOSIS', name: 'Diagnosis', min: 90, width: 120 },
  { type: 'PRIMARY_CONTACT', name: 'Primary Contact', min: 60, width: 100 },
  { type: 'MRN', name: 'FIN', min: 100, width: 100 },
  { type: 'LOCATION', name: 'Location', min: 60, width: 120 },
  { type: 'PRIMARY_TEAM', name: 'Primary Team', min: 60, width: 100 },
  { type: 'TEAM', name: 'This Team', min: 50, width: 80 },
  { type: 'CONSULT', name: 'Consult', min: 45, width: 50 },
  { type: 'DISCH_PLANNING_DATE', name: 'DC Date', min: 50, width: 80 },
  { type: 'DISCH_PLANNING_STATUS', name: 'DC Status', min: 50, width: 80 },
  { type: 'TEAM_ATTENDING', name: 'Team Attending', min: 50, width: 80 },
];

export function buildHeaders(sortKey: string, direction: SortDirection) {
  return columns
    .filter(({ type }) => isPatientSortKey(type))
    .map(({ type, name, width }) => ({
      type,
      name,
      width,
      order: type === sortKey && (direction === 'ASC' ? 'ascending' : 'descending'),
    }));
}

const cellPadding = 20;
const maxPasses = 10;

/** The columns with their widths fitted to the list's. */
export function fitColumns(listWidth: number): Column[] {
  const fitted = columns.map(column => ({ ...column }));
  const available = listWidth - cellPadding * fitted.length;
  const total = () => fitted.reduce((sum, column) => sum + column.width, 0);
  const shrink = available < total();

  for (let pass = 0; pass < maxPasses; pass += 1) {
    const width = total();
    const missing = available - width;
    if (missing === 0) break;
    const slack = fitted.reduce((sum, column) => sum + column.width - column.min, 0);
    let left = missing;
    let adjusted = false;
    for (const column of fitted) {
      const change = shrink
        ? Math.max(Math.ceil((missing * (column.width - column.min)) / slack), column.min - column.width)
        : Math.min(
            Math.floor((missing * column.width) / width),
            (column.max ?? Number.POSITIVE_INFINITY) - column.width,
          );
      // A column at its limit gives nothing, and without any slack the share is no number.
      if (!change) continue;
      column.width += change;
      left -= change;
      adjusted = true;
      if (left === 0) return fitted;
    }
    if (!adjusted) break;
  }
  return fitted;
}
