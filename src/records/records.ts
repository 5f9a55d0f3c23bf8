import {
  filledListOf,
  idOf,
  listOf,
  numberOf,
  recordOf,
  recordReader,
  recordsOf,
  textOf,
  wordOf,
} from '../app/requests/reading';
import { _convertAsciiToChar } from './storedText';

/** One patient on one team. A patient is listed once for each team, so only all five ids name a row. */
export interface RowIdentity {
  person_id: number;
  encntr_id: number;
  service_cd: number;
  team_id: number | '';
  sub_team_id: number | '';
}

/** What the patient list notes on its own copies. */
interface PatientRowClientFlags {
  filtered?: boolean;
  selected?: boolean;
  select_disabled?: boolean;
  /** The name of its sub-team, where that is known; empty for the team as a whole. */
  sub_team?: string;
}

export interface PatientRowRecord extends RowIdentity, PatientRowClientFlags {
  encntr_type_cd: number;
  encntr_type: string;
  service: string;
  team: string;
  page_id: number;
  mobile_page_id: number;
  /** "LAST, FIRST" */
  patient_name: string;
  patient_name_last: string;
  mrn: string;
  fin: string;
  gender: string;
  birth_date: string;
  age: string;
  unit: string;
  room: string;
  bed: string;
  location: string;
  facility: string;
  status: string;
  /** 1 admitted, 0 pre-admitted */
  admit_ind: number;
  disch_ind: number;
  admit_day: number;
  admit_dt_tm: string;
  disch_dt_tm: string;
  adt_service: string;
  /** Reason for admission. */
  one_liner: string;
  /** 0 not set, 1 stable, 2 watcher, 3 unstable, 4 discharge */
  acuity_ind?: number;
  tasks_overdue_ind: number;
  disch_plan: DischargePlanRecord;
  overnight_followup: OvernightFollowupRecord;
  /** The first is the patient's task list. */
  handoff_fields: HandoffFieldRecord[];
  roles: PatientRoleRecord[];
  diagnosis: { list: { diagnosis: string }[] };
}

export interface DischargePlanRecord {
  /** "MM/DD/YYYY", or empty */
  disch_date_date: string;
  /** 0 not cleared, 1 medically cleared, 2 and 3 barriers */
  my_status_ind: number;
}

export interface OvernightFollowupRecord {
  checked_ind: number;
  element_type_id: number;
  element_type: string;
  data_patient_id: number;
}

export interface HandoffFieldRecord {
  col_type: string;
  element_type_id: number;
  storage_level: string;
  data_patient_id: number;
  /** JSON, or empty */
  comp_options: string;
  element_label: string;
  tasks: TaskRecord[];
}

export interface TaskRecord {
  /** 0: a new task, to be added. */
  task_id: number;
  /** In the stored form: see storedText.ts. */
  descr: string;
  /** "MM-DD-YYYY HH:mm:ss"; see noDueDate. */
  due_date: string;
  sequence: number;
  complete_ind: number;
  delete_ind: number;
  /** 0 not set, 1 night, 2 day */
  day_night_ind: number;
  upcoming_ind: number;
  overdue_ind: number;
}

/** A choice of due time, counted from the start of the day. */
export interface TaskDueOption {
  descr: string;
  due_days: number;
  due_hours: number;
  due_minutes: number;
}

export interface PatientRoleRecord {
  role_id: number;
  /** "PRIMARY_CONTACT", "TEAM_ATTENDING" or another of the site's */
  role_type: string;
  role_name: string;
  /** The provider who holds the role; 0 when nobody does. */
  assign_parent_entity_id: number;
  team_role_reltn_id: number;
  /** 0 simple sign-out, 1 by shift, 2 copied from a schedule; anything else cannot be signed out. */
  copy_role_from_sch_ind?: number;
}

export interface PatientListProviderRecord {
  parent_entity_id: number;
  person_id: number;
  parent_entity_name: string;
  full_name: string;
  pager: string;
  pager_verified: string;
  paging_enabled: string;
  addl_contact_info: string;
}

export interface TeamInfoRecord {
  team_id: number;
  team_name: string;
  service_name: string;
  parent_team_name: string;
  user_is_member: number;
  /** 1: only members open a patient's chart. */
  team_prsnl_required: number;
  /** 1: only members change the list of patients, where the user's rights say so. */
  team_sec_pt_list: number;
  page_id: number;
  mobile_page_id: number;
}

/** The five ids alone. */
export function identityOf({
  person_id,
  encntr_id,
  service_cd,
  team_id,
  sub_team_id,
}: RowIdentity): RowIdentity {
  return { person_id, encntr_id, service_cd, team_id, sub_team_id };
}

/** The team, and the part of it that lists the patient. */
export function teamName({ team, sub_team }: PatientRowRecord): string {
  return sub_team ? `${team} - ${sub_team}` : team;
}

/**
 * What tells the rows of one patient apart: the team and its part, and its service where two of the patient's teams have one
 * name. Empty for a patient who is listed once.
 */
export function teamLabels(rows: readonly PatientRowRecord[]): (row: PatientRowRecord) => string {
  const rowsOf = new Map<number, PatientRowRecord[]>();
  for (const row of rows) {
    const others = rowsOf.get(row.person_id);
    if (others) others.push(row);
    else rowsOf.set(row.person_id, [row]);
  }
  return row => {
    const all = rowsOf.get(row.person_id) ?? [];
    if (all.length < 2) return '';
    const isAmbiguous = all.some(other => other.team === row.team && other.service_cd !== row.service_cd);
    return isAmbiguous ? `${row.service} - ${teamName(row)}` : teamName(row) || row.service;
  };
}

/** The row's identity as one text, for maps and sets. */
export function rowKey(row: RowIdentity): string {
  return [row.person_id, row.encntr_id, row.service_cd, row.team_id, row.sub_team_id].join('-');
}

/** Whether a newly read record says what the other does. What the list has noted on the other doesn't count. */
export function isSameRecord(read: unknown, other: unknown): boolean {
  if (typeof read !== 'object' || read === null || typeof other !== 'object' || other === null)
    return read === other;
  if (Array.isArray(read) && Array.isArray(other) && read.length !== other.length) return false;
  for (const name in read) if (!isSameRecord(Reflect.get(read, name), Reflect.get(other, name))) return false;
  return true;
}

export function teamOf(row: RowIdentity, teams: readonly TeamInfoRecord[]): TeamInfoRecord | undefined {
  return teams.find(team => team.team_id === row.team_id);
}

/** The handoff page layout of a row or team: the one for phones where there is one. */
export function pageIdOf(layouts: { page_id: number; mobile_page_id?: number }): number {
  return layouts.mobile_page_id && layouts.mobile_page_id > 0 ? layouts.mobile_page_id : layouts.page_id;
}

/** How many letters its longest word has, where it is wider than most. As `--letters` it makes the text fit in its place. */
export function longWord(name: string): number | undefined {
  const longest = Math.max(...name.split(/\s|(?<=-)/).map(word => word.length));
  return longest > 11 ? longest : undefined;
}

/** "LAST, FIRST" as its two parts; what follows a further ", " belongs to neither. */
export function nameParts(patientName: string): { last: string; first: string } {
  const [last = '', first = ''] = patientName.split(', ');
  return { last, first };
}

const optionalNumber = (value: unknown) => (textOf(value) === '' ? undefined : numberOf(value));

const readTaskList = filledListOf(
  recordReader<TaskRecord>({
    task_id: numberOf,
    descr: textOf,
    due_date: wordOf,
    sequence: numberOf,
    complete_ind: numberOf,
    delete_ind: numberOf,
    day_night_ind: numberOf,
    upcoming_ind: numberOf,
    overdue_ind: numberOf,
  }),
);

const readDueOptionList = listOf(
  recordReader<TaskDueOption>({
    descr: textOf,
    due_days: numberOf,
    due_hours: numberOf,
    due_minutes: numberOf,
  }),
);

/** A row with gaps costs only what it lacks, never the list. */
const readPatientList = filledListOf(
  recordReader<Omit<PatientRowRecord, keyof PatientRowClientFlags>>({
    person_id: numberOf,
    encntr_id: numberOf,
    service_cd: numberOf,
    team_id: idOf,
    sub_team_id: idOf,
    encntr_type_cd: numberOf,
    encntr_type: textOf,
    service: textOf,
    team: textOf,
    page_id: numberOf,
    mobile_page_id: numberOf,
    patient_name: textOf,
    patient_name_last: textOf,
    mrn: textOf,
    fin: textOf,
    gender: textOf,
    birth_date: textOf,
    age: textOf,
    unit: textOf,
    room: textOf,
    bed: textOf,
    location: textOf,
    facility: textOf,
    status: textOf,
    admit_ind: numberOf,
    disch_ind: numberOf,
    admit_day: numberOf,
    admit_dt_tm: textOf,
    disch_dt_tm: textOf,
    adt_service: textOf,
    one_liner: value => _convertAsciiToChar(textOf(value)),
    acuity_ind: optionalNumber,
    tasks_overdue_ind: numberOf,
    disch_plan: recordReader({ disch_date_date: textOf, my_status_ind: numberOf }),
    overnight_followup: recordReader({
      checked_ind: numberOf,
      element_type_id: numberOf,
      element_type: textOf,
      data_patient_id: numberOf,
    }),
    handoff_fields: listOf(
      recordReader({
        col_type: textOf,
        element_type_id: numberOf,
        storage_level: textOf,
        data_patient_id: numberOf,
        comp_options: textOf,
        element_label: textOf,
        tasks: readTaskList,
      }),
    ),
    roles: listOf(
      recordReader({
        role_id: numberOf,
        role_type: textOf,
        role_name: textOf,
        assign_parent_entity_id: numberOf,
        team_role_reltn_id: numberOf,
        copy_role_from_sch_ind: optionalNumber,
      }),
    ),
    diagnosis: recordReader({ list: listOf(recordReader({ diagnosis: textOf })) }),
  }),
);

const readTeamList = listOf(
  recordReader<TeamInfoRecord>({
    team_id: numberOf,
    team_name: textOf,
    service_name: textOf,
    parent_team_name: textOf,
    user_is_member: numberOf,
    team_prsnl_required: numberOf,
    team_sec_pt_list: numberOf,
    page_id: numberOf,
    mobile_page_id: numberOf,
  }),
);

export const readPatients = (reply: unknown): PatientRowRecord[] => readPatientList(recordOf(reply).patients);
export const readTeams = (reply: unknown) => readTeamList(recordOf(reply).team_list);
export const readDueOptions = (reply: unknown) => readDueOptionList(recordOf(reply).task_due_dates);
export const readTasks = (reply: unknown) => readTaskList(recordOf(reply).tasks);

export function readProviders(reply: unknown): PatientListProviderRecord[] {
  return recordsOf(recordOf(reply).providers).map(provider => ({
    ...provider,
    parent_entity_id: numberOf(provider.parent_entity_id),
    person_id: numberOf(provider.person_id),
    parent_entity_name: textOf(provider.parent_entity_name),
    full_name: textOf(provider.full_name),
    pager: textOf(provider.pager),
    pager_verified: textOf(provider.pager_verified),
    paging_enabled: textOf(provider.paging_enabled),
    addl_contact_info: textOf(provider.addl_contact_info),
  }));
}
