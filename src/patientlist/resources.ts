import type { OfUser, UserRecord } from '../app/session/sessionResources';
import type {
  PatientListProviderRecord,
  PatientRowRecord,
  TaskDueOption,
  TaskRecord,
  TeamInfoRecord,
} from '../records/records';

/** The saved choice of teams, or the one that is being made. */
export type PatientListRequest = OfUser & { mobile_ind: 1 } & (
    | { apply_user_prefs_ind: 1; nav_filter?: undefined }
    | { apply_user_prefs_ind?: undefined; nav_filter: string }
  );

interface PatientListReply {
  patients: PatientRowRecord[];
  providers: PatientListProviderRecord[];
}

/** Asked with `team_list`, it tells of these teams; with `team_id`, of one team's roles and kind. */
interface TeamInfoRequest extends OfUser {
  team_list?: { team_id: number }[];
  team_id?: number;
}

interface TeamInfoReply {
  team_list?: TeamInfoRecord[];
  roles?: { role_id: number; devices: Record<string, unknown>[] }[];
  team_non_medical_ind?: number;
  default_primary_ind?: number;
  default_consult_ind?: number;
}

/** A patient's chart as one service and team see it; `team_id` is 0 without a team. */
interface ChartRequest extends OfUser {
  person_id: number;
  encntr_id: number;
  service_cd: number;
  team_id: number;
}

export interface TaskListRequest extends ChartRequest {
  element_type_id: number;
}

/** Without a patient or a service the answer still tells of the choices of due time. */
export interface TaskChoicesRequest extends OfUser {
  person_id: number | null;
  encntr_id: number | null;
  service_cd: number | null;
  team_id: number | null;
  element_type_id: number;
}

export interface TaskListReply {
  tasks: TaskRecord[];
  task_due_dates: TaskDueOption[];
  data_patient_id: number;
}

/** A task as it is written: `due_date` is "DD-MMM-YYYY HH:mm:ss" or empty. */
export type TaskUpdate = Omit<TaskRecord, 'upcoming_ind' | 'overdue_ind'>;

/** Adds (`task_id` 0), changes or deletes the tasks that it names, and leaves the others. */
export interface TaskListUpdateRequest extends TaskListRequest {
  storage_level: string;
  data_patient_id: number;
  value: '';
  tasks: TaskUpdate[];
}

interface TeamMember {
  team_id: number | '';
  sub_team_id: number | '';
}

export interface RemovePatientRequest extends OfUser, TeamMember {
  person_id: number;
  encntr_id: number;
}

export interface DefaultProviderRequest extends OfUser, TeamMember {
  provider_id: number;
  service_cd: number;
  role_id: number;
}

export interface UpdateProviderRequest extends OfUser, TeamMember {
  parent_entity_id: number;
  parent_entity_name: string;
  role_id: number;
  handoff_method: 'SIGNOUT';
  handoff_status: 'PENDINGCONFIRM';
  service_cd: number;
  person_id: number;
  encntr_id: number;
  /** Who held the role until now. */
  provider_id?: number;
  assign_until_dt_tm: '';
  assign_shift_start_time: '';
  assign_shift_end_time: '';
  shift_id: '';
}

/** A clinician of the directory. `person_id` 0 stands for nobody. */
export interface ProviderSearchEntry {
  person_id: number;
  person_name?: string;
  full_name: string;
  mobile_messaging_enabled_ind: number;
}

type Done = Record<string, never>;

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_list/get': { request: PatientListRequest; reply: PatientListReply };
    '/team/info/get': { request: TeamInfoRequest; reply: TeamInfoReply };
    '/pt_data/task_list/get': { request: TaskChoicesRequest; reply: TaskListReply };
    '/pt_data/task_list/update': { request: TaskListUpdateRequest; reply: Done };
    '/pt_list/pt/remove': { request: RemovePatientRequest; reply: Done };
    '/team/role/default_provider/update': { request: DefaultProviderRequest; reply: Done };
    '/pt_list/pt/update_provider': { request: UpdateProviderRequest; reply: Done };
    '/pt_list/sign_out/providers/get': { request: OfUser; reply: { provider_list: ProviderSearchEntry[] } };
    '/provider/search': {
      request: OfUser & {
        /** The last name first. */
        terms: { term: string }[];
        physicians_only: 0 | 1;
        inhouse_only: 0 | 1;
        search_devices_ind: 0;
        limit_device_search_service: 0;
      };
      reply: { providers: ProviderSearchEntry[] };
    };
  }

  interface ServerResources {
    'POST /users': {
      request: { users: number[] };
      reply: Pick<UserRecord, 'user_id' | 'availability_status' | 'avatar_file'>[];
    };
  }
}
