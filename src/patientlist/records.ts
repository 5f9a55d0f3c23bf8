import { idOf, numberOf, recordOf, recordsOf, textOf } from '../app/reading';

/** One patient on one team. A patient is listed once for each team, so only all five ids name a row. */
export interface RowIdentity {
  person_id: number;
  encntr_id: number;
  service_cd: number;
  team_id: number | '';
  sub_team_id: number | '';
}

/** What the patient list notes on its own copies. */
export interface PatientRowClientFlags {
  filtered?: boolean;
  selected?: boolean;
  select_disabled?: boolean;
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

/** Whether others of these rows are the same patient's, so that this one must tell whose it is. */
export function hasOtherRows(rows: readonly PatientRowRecord[], row: PatientRowRecord): boolean {
  return rows.some(other => other !== row && other.person_id === row.person_id);
}

/** The row's identity as one text, for maps and sets. */
export function rowKey(row: RowIdentity): string {
  return [row.person_id, row.encntr_id, row.service_cd, row.team_id, row.sub_team_id].join('-');
}

export function teamOf(row: RowIdentity, teams: readonly TeamInfoRecord[]): TeamInfoRecord | undefined {
  return teams.find(team => team.team_id === row.team_id);
}

/** The handoff page layout of a row or team: the one for phones where there is one. */
export function pageIdOf(layouts: { page_id: number; mobile_page_id?: number }): number {
  return layouts.mobile_page_id && layouts.mobile_page_id > 0 ? layouts.mobile_page_id : layouts.page_id;
}

/** "LAST, FIRST" as its two parts; what follows a further ", " belongs to neither. */
export function nameParts(patientName: string): { last: string; first: string } {
  const [last = '', first = ''] = patientName.split(', ');
  return { last, first };
}

/** The patients of a reply. A row with gaps costs only what it lacks, never the list. */
export function readPatients(reply: unknown): PatientRowRecord[] {
  return recordsOf(recordOf(reply).patients).map(readPatient);
}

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

export function readTeams(reply: unknown): TeamInfoRecord[] {
  return recordsOf(recordOf(reply).team_list).map(team => ({
    team_id: numberOf(team.team_id),
    team_name: textOf(team.team_name),
    service_name: textOf(team.service_name),
    parent_team_name: textOf(team.parent_team_name),
    user_is_member: numberOf(team.user_is_member),
    team_prsnl_required: numberOf(team.team_prsnl_required),
    team_sec_pt_list: numberOf(team.team_sec_pt_list),
    page_id: numberOf(team.page_id),
    mobile_page_id: numberOf(team.mobile_page_id),
  }));
}

export function readTasks(reply: unknown): TaskRecord[] {
  return recordsOf(recordOf(reply).tasks).map(task => ({
    task_id: numberOf(task.task_id),
    descr: textOf(task.descr),
    due_date: textOf(task.due_date),
    sequence: numberOf(task.sequence),
    complete_ind: numberOf(task.complete_ind),
    delete_ind: numberOf(task.delete_ind),
    day_night_ind: numberOf(task.day_night_ind),
    upcoming_ind: numberOf(task.upcoming_ind),
    overdue_ind: numberOf(task.overdue_ind),
  }));
}

function readPatient(row: Record<string, unknown>): PatientRowRecord {
  const plan = recordOf(row.disch_plan);
  const followup = recordOf(row.overnight_followup);
  return {
    person_id: numberOf(row.person_id),
    encntr_id: numberOf(row.encntr_id),
    service_cd: numberOf(row.service_cd),
    team_id: idOf(row.team_id),
    sub_team_id: idOf(row.sub_team_id),
    encntr_type_cd: numberOf(row.encntr_type_cd),
    encntr_type: textOf(row.encntr_type),
    service: textOf(row.service),
    team: textOf(row.team),
    page_id: numberOf(row.page_id),
    mobile_page_id: numberOf(row.mobile_page_id),
    patient_name: textOf(row.patient_name),
    patient_name_last: textOf(row.patient_name_last),
    mrn: textOf(row.mrn),
    fin: textOf(row.fin),
    gender: textOf(row.gender),
    birth_date: textOf(row.birth_date),
    age: textOf(row.age),
    unit: textOf(row.unit),
    room: textOf(row.room),
    bed: textOf(row.bed),
    location: textOf(row.location),
    facility: textOf(row.facility),
    status: textOf(row.status),
    admit_ind: numberOf(row.admit_ind),
    disch_ind: numberOf(row.disch_ind),
    admit_day: numberOf(row.admit_day),
    admit_dt_tm: textOf(row.admit_dt_tm),
    disch_dt_tm: textOf(row.disch_dt_tm),
    adt_service: textOf(row.adt_service),
    one_liner: textOf(row.one_liner),
    acuity_ind: typeof row.acuity_ind === 'number' ? row.acuity_ind : undefined,
    tasks_overdue_ind: numberOf(row.tasks_overdue_ind),
    disch_plan: {
      disch_date_date: textOf(plan.disch_date_date),
      my_status_ind: numberOf(plan.my_status_ind),
    },
    overnight_followup: {
      checked_ind: numberOf(followup.checked_ind),
      element_type_id: numberOf(followup.element_type_id),
      element_type: textOf(followup.element_type),
      data_patient_id: numberOf(followup.data_patient_id),
    },
    handoff_fields: recordsOf(row.handoff_fields).map(field => ({
      col_type: textOf(field.col_type),
      element_type_id: numberOf(field.element_type_id),
      storage_level: textOf(field.storage_level),
      data_patient_id: numberOf(field.data_patient_id),
      comp_options: textOf(field.comp_options),
      element_label: textOf(field.element_label),
      tasks: readTasks(field),
    })),
    roles: recordsOf(row.roles).map(role => ({
      role_id: numberOf(role.role_id),
      role_type: textOf(role.role_type),
      role_name: textOf(role.role_name),
      assign_parent_entity_id: numberOf(role.assign_parent_entity_id),
      team_role_reltn_id: numberOf(role.team_role_reltn_id),
      copy_role_from_sch_ind:
        typeof role.copy_role_from_sch_ind === 'number' ? role.copy_role_from_sch_ind : undefined,
    })),
    diagnosis: {
      list: recordsOf(recordOf(row.diagnosis).list).map(entry => ({ diagnosis: textOf(entry.diagnosis) })),
    },
  };
}
