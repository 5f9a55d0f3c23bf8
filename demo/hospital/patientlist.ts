import dayjs from 'dayjs';
import { type NavFilter, readNavFilter } from '../../src/app/navFilter';
import type { TaskUpdate } from '../../src/patientlist/resources';
import type {
  PatientListProviderRecord,
  PatientRowRecord,
  TaskDueOption,
  TaskRecord,
} from '../../src/records/records';
import { rolesWithDevices, teamOf } from './contacts';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import type { Team } from './navigation';
import { neverDue, readForm } from './patients';
import { Refusal } from './refusals';
import type { Clinician } from './staff';

const dueOptions: TaskDueOption[] = [
  { descr: 'Noon', due_days: 0, due_hours: 12, due_minutes: 0 },
  { descr: 'Tonight', due_days: 0, due_hours: 20, due_minutes: 30 },
  { descr: 'Tomorrow morning', due_days: 1, due_hours: 8, due_minutes: 0 },
  { descr: 'In a week', due_days: 7, due_hours: 8, due_minutes: 0 },
];

/** A chosen team shows its patients; of its sub-teams only the chosen ones, unless it is chosen as a whole. */
function isChosen(row: PatientRowRecord, { service, team, subteam }: NavFilter, teams: Team[]): boolean {
  if (row.team_id === '') return service.some(({ code }) => code === row.service_cd);
  if (!team.some(({ code }) => code === row.team_id)) return false;
  const subTeams = teams.find(({ code }) => code === row.team_id)?.subTeams ?? [];
  const chosen = subTeams.filter(({ code }) => subteam.some(entry => entry.code === code));
  return chosen.length === 0 || chosen.some(({ code, name }) => name === 'None' || code === row.sub_team_id);
}

/** A task as it stands now: the bells follow the clock. */
function withBells(task: TaskRecord): TaskRecord {
  const hours = task.due_date === neverDue ? Number.POSITIVE_INFINITY : hoursUntil(task.due_date);
  return { ...task, upcoming_ind: hours >= 0 && hours <= 2 ? 1 : 0, overdue_ind: hours < 0 ? 1 : 0 };
}

function hoursUntil(dueDate: string): number {
  const [month, day, year, time] = dueDate.split(/[- ]/);
  return dayjs(`${year}-${month}-${day}T${time}`).diff(dayjs(), 'hour', true);
}

function currentRow(row: PatientRowRecord): PatientRowRecord {
  const fields = row.handoff_fields.map(field => ({
    ...field,
    tasks: field.tasks.filter(task => task.complete_ind === 0).map(withBells),
  }));
  return {
    ...row,
    handoff_fields: fields,
    tasks_overdue_ind: fields.flatMap(({ tasks }) => tasks).filter(task => task.overdue_ind).length,
  };
}

function providerRecord({ userId, fullName, position }: Clinician): PatientListProviderRecord {
  return {
    parent_entity_id: userId,
    person_id: userId,
    parent_entity_name: 'PRSNL',
    full_name: fullName,
    pager: `555-01${String(userId % 100).padStart(2, '0')}`,
    pager_verified: userId % 3 ? 'YES' : '',
    paging_enabled: userId % 4 ? 'YES' : '',
    addl_contact_info: position,
  };
}

interface OfChart {
  person_id: number;
  encntr_id: number;
  service_cd?: number;
  team_id: number | '';
  sub_team_id?: number | '';
}

/** The rows that a request names: it sends 0 or an empty text where there is no team. */
export function rowsOf({ data }: Hospital, chart: OfChart): PatientRowRecord[] {
  const found = data.rows.filter(
    row =>
      row.person_id === chart.person_id &&
      row.encntr_id === chart.encntr_id &&
      (row.team_id || 0) === (chart.team_id || 0) &&
      (chart.service_cd === undefined || row.service_cd === chart.service_cd) &&
      (chart.sub_team_id === undefined || (row.sub_team_id || 0) === (chart.sub_team_id || 0)),
  );
  if (found.length === 0) throw new Refusal(`Patient ${chart.person_id} is not on team ${chart.team_id}`);
  return found;
}

/** "05-Mar-2024 14:30:00", or nothing. */
function dueDateFrom(written: string): string {
  return written === '' ? neverDue : dayjs(written.replaceAll('-', ' ')).format(readForm);
}

function updateTasks(tasks: TaskRecord[], updates: TaskUpdate[], newId: () => number): TaskRecord[] {
  const kept = new Map(tasks.map(task => [task.task_id, task]));
  for (const update of updates) {
    const task_id = update.task_id || newId();
    if (update.delete_ind) kept.delete(task_id);
    else {
      const due_date = dueDateFrom(update.due_date);
      kept.set(task_id, { ...update, task_id, due_date, upcoming_ind: 0, overdue_ind: 0 });
    }
  }
  return [...kept.values()];
}

export const patientListHandlers = {
  '/pt_list/get': ({ user_id, nav_filter }, hospital) => {
    const { rows, teams, clinicians } = hospital.data;
    const saved = hospital.user(user_id).prefs.nav_history?.[0]?.nav_filter;
    const filter = readNavFilter(nav_filter ?? saved);
    const patients = rows.filter(row => isChosen(row, filter, teams)).map(currentRow);
    const carers = new Set(patients.flatMap(row => row.roles.map(role => role.assign_parent_entity_id)));
    return {
      patients,
      providers: clinicians.filter(({ userId }) => carers.has(userId)).map(providerRecord),
    };
  },

  '/team/info/get': ({ user_id, team_id, team_list }, { data }) => {
    const team = teamOf({ data }, team_id);
    if (team) {
      return {
        roles: rolesWithDevices(team),
        team_non_medical_ind: 0,
        default_primary_ind: 1,
        default_consult_ind: 0,
      };
    }
    const wanted = new Set(team_list?.map(entry => entry.team_id));
    return {
      team_list: data.teams
        .filter(({ code }) => wanted.has(code))
        .map(({ code, name, service, closed, members }) => ({
          team_id: code,
          team_name: name,
          service_name: service.name,
          parent_team_name: name,
          user_is_member: members.has(user_id) ? 1 : 0,
          team_prsnl_required: closed === 'charts' ? 1 : 0,
          team_sec_pt_list: closed === 'list' ? 1 : 0,
          page_id: 700 + code,
          mobile_page_id: code % 2 ? 800 + code : 0,
        })),
    };
  },

  '/pt_data/task_list/get': ({ person_id, encntr_id, service_cd, team_id }, hospital) => {
    // A chart can be opened without a team: then nobody's tasks are in it.
    const isOfTeam = person_id && encntr_id && service_cd && team_id;
    const rows = isOfTeam ? rowsOf(hospital, { person_id, encntr_id, service_cd, team_id }) : [];
    const field = rows[0]?.handoff_fields[0];
    return {
      tasks: field?.tasks.map(withBells) ?? [],
      task_due_dates: dueOptions,
      data_patient_id: field?.data_patient_id ?? 0,
    };
  },

  '/pt_data/task_list/update': ({ tasks, storage_level, ...chart }, hospital) => {
    // What is stored for the service shows in the lists of all its teams.
    const rows =
      storage_level === 'SERVICE'
        ? hospital.data.rows.filter(
            row => row.person_id === chart.person_id && row.service_cd === chart.service_cd,
          )
        : rowsOf(hospital, chart);
    const newId = () => ++hospital.data.lastTaskId;
    for (const field of new Set(rows.flatMap(row => row.handoff_fields)))
      field.tasks = updateTasks(field.tasks, tasks, newId);
    return {};
  },

  '/pt_list/pt/remove': (request, hospital) => {
    const removed = new Set(rowsOf(hospital, request));
    hospital.data.rows = hospital.data.rows.filter(row => !removed.has(row));
    return {};
  },

  '/team/role/default_provider/update': ({ team_id, role_id, provider_id }, { data }) => {
    const role = data.teams
      .find(({ code }) => code === team_id)
      ?.roles.find(held => held.role_id === role_id);
    if (!role) throw new Refusal(`Team ${team_id} has no role ${role_id}`);
    role.provider_id = provider_id;
    return {};
  },

  '/pt_list/pt/update_provider': ({ role_id, parent_entity_id, ...chart }, hospital) => {
    const roles = rowsOf(hospital, chart).flatMap(row => row.roles.filter(role => role.role_id === role_id));
    if (roles.length === 0) throw new Refusal(`Patient ${chart.person_id} has no role ${role_id}`);
    for (const role of roles) role.assign_parent_entity_id = parent_entity_id;
    return {};
  },
} satisfies Partial<Handlers>;
