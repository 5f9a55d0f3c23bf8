import type { SortDirection } from './sorting';

/** A column as the server describes it. */
export interface ColumnRecord {
  col_seq: number;
  service_cd: number;
  service_id: number;
  col_name: string;
  col_option: string;
  col_class: string;
  col_type: string;
  col_label: string;
  calc_total: number;
  calc_cnt: number;
  calc_avg: number;
}

interface ColumnSize {
  min: number;
  width: number;
  max?: number;
  /** Shown with the patient's name, so without a header of its own. */
  skip_col?: boolean;
}

export type PreparedColumn = ColumnRecord & ColumnSize;

interface HeaderEntry {
  width: number;
  name: string;
  col_type: string;
  show_sort?: boolean;
  asc_sort?: boolean;
  dsc_sort?: boolean;
}

type ColumnShape = [
  seq: number,
  name: string,
  type: string,
  more?: Partial<Pick<ColumnRecord, 'col_option' | 'col_class' | 'col_label'>>,
];

const shapes: ColumnShape[] = [
  [1, '', 'ACUITY', { col_option: 'nofilter' }],
  [2, 'Patient Name', 'PATIENT_NAME'],
  [3, 'Gender', 'GENDER'],
  [4, 'Age', 'AGE'],
  [5, 'Unit', 'UNIT'],
  [6, 'Room', 'ROOM'],
  [7, 'Diagnosis', 'DIAGNOSIS'],
  [8, 'Primary Contact', 'PRIMARY_CONTACT', { col_class: 'PROVIDER' }],
  [9, 'BOOST', 'BOOST', { col_option: 'element_type_id=381.00' }],
  [10, 'FIN', 'MRN', { col_label: 'FIN' }],
  [11, 'Location', 'LOCATION'],
  [12, 'Primary Team', 'PRIMARY_TEAM'],
  [13, 'This Team', 'TEAM'],
  [14, 'Consult', 'CONSULT'],
  [15, '', 'SEPARATOR', { col_option: 'nosort nofilter' }],
  [16, 'Reason for Admit', 'TEXT', { col_option: 'element_type_id=22.00', col_class: 'HANDOFF' }],
  [17, 'Daily Inpt. Problems', 'TEXTBOX', { col_option: 'element_type_id=7.00', col_class: 'HANDOFF' }],
  [18, 'Plan / Signout', 'TEXTBOX', { col_option: 'element_type_id=17.00', col_class: 'HANDOFF' }],
  [
    19,
    'DC Date',
    'DISCH_PLANNING_DATE',
    { col_option: 'element_type_id=464', col_class: 'DISCH_PLANNING', col_label: 'Discharge Planning' },
  ],
  [
    19,
    'DC Status',
    'DISCH_PLANNING_STATUS',
    { col_option: 'element_type_id=464', col_class: 'DISCH_PLANNING', col_label: 'Discharge Planning' },
  ],
  [101, '', 'SEPARATOR', { col_option: 'nosort nofilter' }],
  [103, 'Team Attending', 'TEAM_ATTENDING', { col_class: 'PROVIDER' }],
  [104, '', 'CONTACTS', { col_option: 'nosort nofilter' }],
  [201, '', 'SEPARATOR', { col_option: 'nosort nofilter' }],
  [202, 'Recent Results', 'RECENT_RESULTS', { col_option: 'event_set_name=' }],
  [203, 'Pending Results', 'PENDING_RESULTS', { col_option: 'clin_cat_key=LABORATORY:DIAGNOSTICTESTS' }],
  [204, 'Med Rec', 'MEDREC', { col_option: 'element_type_id=141.00' }],
  [205, 'Tasks', 'TASKS', { col_option: 'element_type_id=24.00' }],
  [206, '', 'VIP'],
  [207, '', 'REMOVE_PATIENT', { col_option: 'nosort nofilter' }],
];

const builtInColumns: readonly ColumnRecord[] = shapes.map(([seq, name, type, more]) => ({
  col_seq: seq,
  service_cd: 0,
  service_id: 0,
  col_name: name,
  col_option: '',
  col_class: type,
  col_type: type,
  col_label: '',
  calc_total: seq,
  calc_cnt: 1,
  calc_avg: seq,
  ...more,
}));

/** The columns a phone shows, with their sizes in pixels. */
const supportedColTypes: Readonly<Record<string, ColumnSize>> = {
  ACUITY: { min: 45, width: 60, max: 80, skip_col: true },
  GENDER: { min: 20, width: 30 },
  ROOM: { min: 40, width: 50 },
  UNIT: { min: 40, width: 60 },
  AGE: { min: 30, width: 30 },
  PATIENT_NAME: { min: 100, width: 150 },
  MRN: { min: 100, width: 100 },
  LOCATION: { min: 60, width: 120 },
  STATUS: { min: 50, width: 80 },
  PRIMARY_TEAM: { min: 60, width: 100 },
  TEAM: { min: 50, width: 80 },
  PRIMARY_CONTACT: { min: 60, width: 100 },
  CONSULT: { min: 45, width: 50 },
  DIAGNOSIS: { min: 90, width: 120 },
  TEAM_ATTENDING: { min: 50, width: 80 },
  DISCH_PLANNING_DATE: { min: 50, width: 80 },
  DISCH_PLANNING_STATUS: { min: 50, width: 80 },
};

export function prepareColumns(): PreparedColumn[] {
  return builtInColumns.flatMap(column => {
    const size = supportedColTypes[column.col_type];
    return size ? [{ ...column, ...size }] : [];
  });
}

export function buildHeaders(
  columns: readonly PreparedColumn[],
  sortKey: string,
  direction: SortDirection,
): HeaderEntry[] {
  return columns
    .filter(column => !column.skip_col)
    .map(column => ({
      width: column.width,
      name: column.col_name,
      col_type: column.col_type,
      ...(column.col_type === sortKey && {
        show_sort: true,
        [direction === 'ASC' ? 'asc_sort' : 'dsc_sort']: true,
      }),
    }));
}

const cellPadding = 20;
const maxPasses = 10;

/**
 * The columns with their widths fitted to the list's width. The given ones stay as they are, so that
 * fitting again starts from the same sizes.
 */
export function fitColumns(columns: readonly PreparedColumn[], listWidth: number): PreparedColumn[] {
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
