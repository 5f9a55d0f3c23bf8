// Patients to find, and the teams that they and the users join.
import dayjs from 'dayjs';
import type { EncounterSearchRecord } from '../../src/patients/foundPatients';
import type { FoundPatient, NurseUnitRecord, PatientSearchRequest } from '../../src/patients/resources';
import type { PatientRowRecord } from '../../src/records/records';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import type { Team } from './navigation';
import { Refusal } from './refusals';
import type { Encounter } from './session';

function encounterOf(row: PatientRowRecord): EncounterSearchRecord {
  return {
    encntr_id: row.encntr_id,
    fin: row.fin,
    encntr_type: row.encntr_type,
    status: row.status,
    facility: row.facility,
    nurse_unit: row.unit,
    reg_dt_tm: row.admit_dt_tm,
    disch_dt_tm: row.disch_dt_tm,
    med_service: row.adt_service,
  };
}

function patientOf(row: PatientRowRecord): FoundPatient {
  const { person_id, patient_name, mrn, gender, birth_date, age } = row;
  const race = ['', 'Asian', 'Black', 'White'][person_id % 4] ?? '';
  const encntr_list = [encounterOf(row)];
  return { person_id, patient_name, mrn, gender, birth_dt_tm: birth_date, age, race, encntr_list };
}

/** Everybody whom the search finds: those of the lists, one who is on none, and one who was never registered. */
export function seedTeams(rows: readonly PatientRowRecord[]) {
  const people = [...new Map(rows.map(row => [row.person_id, row])).values()].map(patientOf);
  const visits: [type: string, unit: string, daysAgo: number][] = [
    ['Inpatient', '5W', 1],
    ['Outpatient', 'Infusion', 12],
    ['Emergency', 'ED', 40],
  ];
  people.push(
    {
      person_id: 5980,
      patient_name: 'QUENNERLEY, THORA',
      mrn: '4498001',
      gender: 'Female',
      birth_dt_tm: dayjs().subtract(67, 'year').format('MM/DD/YYYY'),
      age: '67 years',
      race: 'White',
      encntr_list: visits.map(([encntr_type, nurse_unit, days], index) => {
        const registered = dayjs().subtract(days, 'day').format('MM/DD/YYYY HH:mm:ss');
        return {
          encntr_id: 7901 + index,
          fin: String(88_200_001 + index),
          encntr_type,
          status: index ? 'Discharged' : 'Active',
          facility: 'Main Campus',
          nurse_unit,
          reg_dt_tm: registered,
          disch_dt_tm: index ? registered : '',
          med_service: 'Medicine',
        };
      }),
    },
    {
      person_id: 5990,
      patient_name: "O'QUILLIAN, NOEL",
      mrn: '4499001',
      gender: 'Male',
      birth_dt_tm: 'unknown',
      age: '',
      race: '',
      encntr_list: [],
    },
  );
  return { people };
}

/** The encounters of those who are on no list, for what asks by encounter. */
export function encountersElsewhere(
  people: readonly FoundPatient[],
  rows: readonly PatientRowRecord[],
): Encounter[] {
  const listed = new Set(rows.map(({ encntr_id }) => encntr_id));
  return people.flatMap(({ person_id, patient_name, encntr_list }) =>
    encntr_list
      .filter(({ encntr_id }) => !listed.has(encntr_id))
      .map(({ encntr_id }) => ({ person_id, encntr_id, full_name: patient_name, assignments: [] })),
  );
}

/** The nursing units of each facility, by the places of its patients. */
function unitsOf({ data }: Hospital, facility: string): NurseUnitRecord[] {
  const all = [...new Set(data.people.flatMap(({ encntr_list }) => encntr_list.map(unitKey)))];
  return all.flatMap((key, index) => {
    const [place = '', unit_name = ''] = key.split(': ');
    return place === facility ? [{ unit_cd: 1501 + index, unit_name }] : [];
  });
}

const unitKey = ({ facility, nurse_unit }: EncounterSearchRecord) => `${facility}: ${nurse_unit}`;

function facilitiesIn({ data }: Hospital, buildings: string): string[] {
  const codes = new Set(buildings.split(','));
  return data.facilities
    .filter(({ building_cd_list }) => building_cd_list.split(',').some(code => codes.has(code)))
    .map(({ name }) => name);
}

function medServices({ data }: Hospital) {
  const names = [...new Set(data.services.map(({ name }) => name))];
  return names.map((med_service_name, index) => ({ med_service_cd: 1601 + index, med_service_name }));
}

function isFound(patient: FoundPatient, request: PatientSearchRequest, hospital: Hospital): boolean {
  const [last = '', first = ''] = request.patient_name?.map(({ term }) => term.toUpperCase()) ?? [];
  const [lastName = '', firstName = ''] = patient.patient_name.split(', ');
  if (!lastName.startsWith(last) || !firstName.startsWith(first)) return false;
  if (request.mrn !== undefined && patient.mrn !== request.mrn) return false;
  const { fin, building_list, nurse_unit_cd, med_service_cd, inpatient_only_ind } = request;
  // Who was never registered is found by what does not speak of an encounter.
  if (patient.encntr_list.length === 0) return !fin && !nurse_unit_cd && !med_service_cd;
  const places = building_list === undefined ? undefined : facilitiesIn(hospital, building_list);
  const service = medServices(hospital).find(it => it.med_service_cd === med_service_cd)?.med_service_name;
  return patient.encntr_list.some(
    encounter =>
      (fin === undefined || encounter.fin === fin) &&
      (!places || places.includes(encounter.facility)) &&
      (!nurse_unit_cd ||
        unitsOf(hospital, encounter.facility).some(
          unit => unit.unit_cd === nurse_unit_cd && unit.unit_name === encounter.nurse_unit,
        )) &&
      (!med_service_cd || encounter.med_service === service) &&
      (!inpatient_only_ind || encounter.encntr_type === 'Inpatient'),
  );
}

function teamNamed({ data }: Hospital, id: number): Team {
  const team = data.teams.find(({ code }) => code === id);
  if (!team) throw new Refusal(`No team ${id}`);
  return team;
}

/** The team as a whole is a sub-team of the same code; rows leave it empty. */
const subTeamOf = (team_id: number, sub_team_id: number) => (sub_team_id === team_id ? '' : sub_team_id);

function isOnTeam({ data }: Hospital, encntr_id: number, team_id: number, sub_team_id: number): boolean {
  const subTeam = subTeamOf(team_id, sub_team_id);
  return data.rows.some(
    row => row.encntr_id === encntr_id && row.team_id === team_id && row.sub_team_id === subTeam,
  );
}

/** The patient's row on another team, with an empty task list, as the patient list gets it. */
function rowOnTeam(hospital: Hospital, person_id: number, encntr_id: number, team: Team): PatientRowRecord {
  const { data } = hospital;
  const person = data.people.find(it => it.person_id === person_id);
  const encounter = person?.encntr_list.find(it => it.encntr_id === encntr_id);
  const [anybody] = data.rows;
  if (!person || !encounter || !anybody) throw new Refusal(`No encounter ${encntr_id}`);
  const unlisted: PatientRowRecord = {
    ...anybody,
    person_id,
    patient_name: person.patient_name,
    patient_name_last: person.patient_name.split(', ')[0] ?? '',
    mrn: person.mrn,
    gender: person.gender,
    birth_date: person.birth_dt_tm,
    age: person.age,
    unit: encounter.nurse_unit,
    room: '',
    bed: '',
    location: encounter.nurse_unit,
    one_liner: '',
    acuity_ind: 0,
    admit_dt_tm: encounter.reg_dt_tm,
    disch_dt_tm: encounter.disch_dt_tm,
    disch_plan: { disch_date_date: '', my_status_ind: 0 },
    overnight_followup: { ...anybody.overnight_followup, checked_ind: 0, data_patient_id: 0 },
    diagnosis: { list: [] },
  };
  const model = data.rows.find(row => row.person_id === person_id) ?? unlisted;
  return {
    ...structuredClone(model),
    encntr_id,
    fin: encounter.fin,
    encntr_type: encounter.encntr_type,
    service_cd: team.service.code,
    service: team.service.name,
    team_id: team.code,
    team: team.name,
    page_id: 700 + team.code,
    mobile_page_id: team.code % 2 ? 800 + team.code : 0,
    handoff_fields: model.handoff_fields.map(field => ({
      ...field,
      data_patient_id: 50_000 + data.rows.length,
      tasks: [],
    })),
    roles: team.roles.map(({ provider_id, ...role }) => ({
      ...role,
      assign_parent_entity_id: provider_id,
      team_role_reltn_id: team.code * 100 + role.role_id,
    })),
  };
}

export const teamHandlers = {
  '/get_med_services': (_request, hospital) => ({ med_service_list: medServices(hospital) }),

  '/facility/get_nurse_units': ({ building_cd_list }, hospital) => ({
    unit_list: facilitiesIn(hospital, building_cd_list).flatMap(name => unitsOf(hospital, name)),
  }),

  /** A single letter of a name finds too many. */
  '/patient/search': (request, hospital) => {
    const isTooWide = request.patient_name?.every(({ term }) => term.length < 2) ?? false;
    if (isTooWide && !request.mrn && !request.fin) return { status: 'TIMEOUT', patient_list: [] };
    return {
      status: 'OK',
      patient_list: hospital.data.people.filter(patient => isFound(patient, request, hospital)),
    };
  },

  '/pt_list/pt/check_exists': ({ patient_list, team_id, sub_team_id }, hospital) => ({
    patient_list: patient_list.map(({ encntr_id }) => ({
      is_on_team: isOnTeam(hospital, encntr_id, team_id, sub_team_id) ? 1 : 0,
    })),
  }),

  '/add_pt/add': ({ user_id, patient_list, team_id, sub_team_id }, hospital) => {
    const { data } = hospital;
    const team = teamNamed(hospital, team_id);
    if (team.closed === 'list' && !team.members.has(user_id))
      throw new Refusal(`Only members of ${team.name} may add patients.`);
    for (const { person_id, encntr_id } of patient_list) {
      if (isOnTeam(hospital, encntr_id, team_id, sub_team_id)) continue;
      const row = { ...rowOnTeam(hospital, person_id, encntr_id, team) };
      row.sub_team_id = subTeamOf(team_id, sub_team_id);
      // A patient who waited for a team stands in the service's list no longer.
      data.rows = data.rows.filter(other => other.encntr_id !== encntr_id || other.team_id !== '');
      data.rows.push(row);
      data.encounters
        .find(encounter => encounter.encntr_id === encntr_id)
        ?.assignments.push({
          facility_name: row.facility,
          service_cd: row.service_cd,
          service_name: row.service,
          team_id,
          team_name: row.team,
          sub_team_id,
          sub_team_name: '',
        });
    }
    return { status: 'OK' };
  },

  '/team/prsnl/add': ({ person_id, team_id }, hospital) => {
    teamNamed(hospital, team_id).members.add(person_id);
    return {};
  },
} satisfies Partial<Handlers>;
