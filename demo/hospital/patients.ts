// The patients of the simulated hospital. Their names are made up; their dates are counted from today.
import dayjs, { type Dayjs } from 'dayjs';
import type { HandoffFieldRecord, PatientRowRecord, TaskRecord } from '../../src/records/records';
import type { Team } from './navigation';
import type { Encounter } from './session';

interface Task {
  descr: string;
  /** Hours from now; without them the task is due at no time. */
  hours?: number;
  time?: 'day' | 'night';
}

interface Patient {
  name: string;
  gender: 'Female' | 'Male';
  age: number;
  /** Years, when absent. */
  ageIn?: 'day' | 'month';
  /** Unit, room and bed. */
  place: string;
  reason: string;
  /** The teams that care for the patient, each with its sub-team if it has one. */
  teams: (number | [team: number, subTeam: number])[];
  /** 0 not set, 1 stable, 2 watcher, 3 unstable, 4 discharge */
  acuity?: number;
  /** Days from today until the planned discharge. */
  leaves?: number;
  /** 0 not cleared, 1 cleared, 2 and 3 barriers */
  clearance?: number;
  followUp?: true;
  status?: 'Discharged' | 'Preadmit';
  /** Days since admission. */
  stay?: number;
  tasks?: Task[];
}

const patients: Patient[] = [
  {
    name: 'ABERNALD, ROSALIND',
    gender: 'Female',
    age: 78,
    place: '4E 12 A',
    reason: 'Community-acquired pneumonia, new oxygen requirement',
    teams: [31],
    acuity: 2,
    leaves: 0,
    clearance: 1,
    followUp: true,
    stay: 3,
    tasks: [
      { descr: 'Wean oxygen, goal SpO2 &#61; 92%', hours: -3, time: 'day' },
      { descr: 'Call daughter&#13;&#10;after 5 pm, home number', hours: 1, time: 'day' },
      { descr: 'Repeat chest film', time: 'night' },
    ],
  },
  {
    name: 'BIRCHLEY, TOMAS',
    gender: 'Male',
    age: 45,
    place: '4E 14 B',
    reason: 'Cellulitis of the left leg',
    teams: [31, 32],
    acuity: 1,
    leaves: 1,
    clearance: 0,
    stay: 2,
    tasks: [{ descr: 'Mark the edge of the redness', hours: 6, time: 'night' }],
  },
  {
    name: 'CALDERWICK, IMOGEN',
    gender: 'Female',
    age: 66,
    place: '4E 15 A',
    reason: 'Acute on chronic heart failure',
    teams: [31, 34],
    acuity: 3,
    leaves: -1,
    clearance: 3,
    stay: 6,
    tasks: [
      { descr: 'Furosemide 40 mg if output < 1 L', hours: -1, time: 'night' },
      { descr: 'Daily weight', hours: 14, time: 'day' },
      { descr: 'Potassium at 22:00', hours: 2, time: 'night' },
      { descr: 'Discuss home scale with the family' },
      { descr: 'Cardiology clinic within 7 days of discharge', hours: 70, time: 'day' },
      { descr: 'Copay for new tablets: &#36;15, ask case manager' },
    ],
  },
  {
    name: 'DELAVECHIA, ORLANDO',
    gender: 'Male',
    age: 59,
    place: '4E 16 A',
    reason: 'Upper GI bleed, stable haemoglobin',
    teams: [[31, 42]],
    acuity: 2,
    leaves: 1,
    clearance: 3,
    followUp: true,
    stay: 1,
    tasks: [{ descr: 'Haemoglobin every 6 hours; transfuse below 7', hours: 1, time: 'night' }],
  },
  {
    name: 'ELVERSON, GRETE',
    gender: 'Female',
    age: 91,
    place: '4E 17 B',
    reason: 'Hip pain after a fall, no fracture',
    teams: [[31, 42]],
    acuity: 4,
    leaves: -2,
    clearance: 1,
    stay: 8,
  },
  {
    name: 'FERRANWORTH, DESMOND',
    gender: 'Male',
    age: 52,
    place: '5W 2 A',
    reason: 'Alcohol withdrawal',
    teams: [31],
    acuity: 3,
    leaves: 0,
    clearance: 2,
    stay: 2,
    tasks: [{ descr: 'Withdrawal score every 4 hours', hours: 3, time: 'night' }],
  },
  {
    name: 'GARROWBY, LINNEA',
    gender: 'Female',
    age: 34,
    place: '5W 3 A',
    reason: 'Pyelonephritis in pregnancy, 22 weeks',
    teams: [31],
    acuity: 1,
    leaves: 2,
    stay: 1,
  },
  {
    name: 'HADDARANI, YUSUF',
    gender: 'Male',
    age: 71,
    place: '5W 4 B',
    reason: '',
    teams: [31],
    leaves: 400,
    clearance: 1,
    stay: 12,
  },
  {
    name: 'ILLINGFORD, MAE',
    gender: 'Female',
    age: 83,
    place: '5W 5 A',
    reason: 'Urinary tract infection with confusion',
    teams: [31],
    acuity: 1,
    clearance: 1,
    stay: 4,
    tasks: [{ descr: 'Stop the night-time sedative', time: 'day' }],
  },
  {
    name: 'JESMONDALE, ARTHUR',
    gender: 'Male',
    age: 64,
    place: '5W 6 A',
    reason: 'Diabetic foot ulcer',
    teams: [31],
    acuity: 4,
    leaves: 0,
    clearance: 1,
    status: 'Discharged',
    stay: 9,
    tasks: [{ descr: 'Fax the summary to the clinic', hours: 2, time: 'day' }],
  },
  {
    name: 'KETTLEWYN, PRIYA',
    gender: 'Female',
    age: 29,
    place: 'ED 7',
    reason: 'Asthma attack',
    teams: [31],
    acuity: 2,
    status: 'Preadmit',
  },
  {
    name: 'LARKHURST, BENEDICT',
    gender: 'Male',
    age: 77,
    place: '6N 1 A',
    reason: 'COPD exacerbation',
    teams: [32],
    acuity: 2,
    leaves: 3,
    clearance: 2,
    stay: 5,
    tasks: [
      { descr: 'Steroid taper: write the plan', hours: -20, time: 'day' },
      { descr: 'Walk test without oxygen', hours: 18, time: 'day' },
    ],
  },
  {
    name: 'MONTGOMERSHIRE-VALDERRAVEN, ALEXANDRINA THEODORA',
    gender: 'Female',
    age: 88,
    place: '6N 2 A',
    reason:
      'Recurrent syncope with orthostatic hypotension; recent changes to four of nine regular medicines, lives alone on a third floor',
    teams: [32],
    acuity: 1,
    leaves: 1,
    clearance: 1,
    stay: 2,
  },
  {
    name: 'MERROWDALE, SIMEON',
    gender: 'Male',
    age: 40,
    place: '6N 3 B',
    reason: 'Acute pancreatitis',
    teams: [[32, 44]],
    acuity: 3,
    stay: 1,
    tasks: [{ descr: 'Lipase and calcium with morning labs', hours: 9, time: 'night' }],
  },
  {
    name: 'NARESHWAR, KAVITA',
    gender: 'Female',
    age: 55,
    place: '6N 4 A',
    reason: 'Deep vein thrombosis',
    teams: [[32, 44]],
    acuity: 1,
    leaves: 0,
    clearance: 0,
    stay: 1,
  },
  {
    name: 'OAKENSHIRE, WALTER',
    gender: 'Male',
    age: 69,
    place: '6N 5 A',
    reason: 'Hyponatraemia',
    teams: [32, [32, 44]],
    leaves: 5,
    stay: 3,
    tasks: [{ descr: 'Sodium at midnight', hours: 4, time: 'night' }],
  },
  {
    name: 'PENNYWICK, CORDELIA',
    gender: 'Female',
    age: 38,
    place: 'SICU 4',
    reason: 'Splenic laceration after a bicycle accident',
    teams: [33],
    acuity: 3,
    stay: 1,
    tasks: [{ descr: 'Abdominal exam every 4 hours', hours: 1, time: 'night' }],
  },
  {
    name: 'QUILLMORE, JASPER',
    gender: 'Male',
    age: 23,
    place: 'SICU 5',
    reason: 'Rib fractures, small pneumothorax',
    teams: [33],
    acuity: 2,
    leaves: 2,
    clearance: 3,
    stay: 2,
  },
  {
    name: 'RAMACHANDEL, VIKRAM',
    gender: 'Male',
    age: 61,
    place: '7S 1 A',
    reason: 'Atrial fibrillation with fast rate',
    teams: [34, 31, 32],
    acuity: 2,
    leaves: 1,
    clearance: 1,
    stay: 1,
    tasks: [{ descr: 'INR goal 2&#92;3, pharmacy to dose', hours: 20, time: 'day' }],
  },
  {
    name: 'STONEBROOKE, ELSPETH',
    gender: 'Female',
    age: 74,
    place: '7S 2 B',
    reason: 'Aortic stenosis, valve planned',
    teams: [34],
    acuity: 1,
    leaves: 14,
    clearance: 0,
    stay: 4,
  },
  {
    name: 'TAKEMORI, HANAKO',
    gender: 'Female',
    age: 49,
    place: '7S 3 A',
    reason: 'Myocarditis',
    teams: [34],
    acuity: 3,
    stay: 3,
    tasks: [{ descr: 'Troponin trend', hours: -6, time: 'night' }],
  },
  {
    name: 'UMBERFIELD, CASPIAN',
    gender: 'Male',
    age: 57,
    place: '8A 1 A',
    reason: 'Back pain, waiting for imaging',
    teams: [35],
    acuity: 1,
    leaves: 1,
    stay: 2,
  },
  {
    name: 'VANTERPOOLE, ODETTE',
    gender: 'Female',
    age: 80,
    place: '8A 2 A',
    reason: 'Dehydration',
    teams: [35],
    acuity: 1,
    leaves: 0,
    clearance: 1,
    stay: 3,
  },
  {
    name: 'WEXCOMBE, BABY GIRL',
    gender: 'Female',
    age: 10,
    ageIn: 'day',
    place: 'NICU 3',
    reason: 'Jaundice',
    teams: [36],
    acuity: 1,
    leaves: 1,
    clearance: 0,
    stay: 2,
  },
  {
    name: 'XANTHOPOULOU, LEANDROS',
    gender: 'Male',
    age: 5,
    ageIn: 'month',
    place: '3P 1',
    reason: 'Bronchiolitis',
    teams: [36],
    acuity: 2,
    stay: 1,
    tasks: [{ descr: 'Feeds: 60 ml every 3 hours', hours: 2 }],
  },
  {
    name: 'YARROWBY, FINN',
    gender: 'Male',
    age: 7,
    place: '3P 2',
    reason: 'Appendicitis, after surgery',
    teams: [36],
    acuity: 1,
    leaves: 0,
    clearance: 1,
    stay: 2,
  },
  {
    name: 'ZELLERBY, MIRANDA',
    gender: 'Female',
    age: 62,
    place: '4E 18 A',
    reason: 'Waiting for a team',
    teams: [],
    stay: 0,
  },
  {
    name: 'ZIMMERLANE, OTIS',
    gender: 'Male',
    age: 70,
    place: '4E 19 A',
    reason: 'Gout',
    teams: [31],
    acuity: 0,
    stay: 2,
  },
  {
    name: 'UNKNOWN TRAUMA 14',
    gender: 'Male',
    age: 30,
    place: 'ED 1',
    reason: 'Found down, identity not known',
    teams: [33],
    acuity: 3,
    stay: 0,
  },
];

const surnames =
  'Alderwynn Brackenby Corvendale Dunmarsh Eskerley Fallowmere Greystoke-Lind Harrowgate Ivesmoor Juniperley Kinsworth Loxendale Mistlethorpe Norwendale Ottercombe Pryderwin Quarrington Rookhollow Saltmarley Tarnwick Ullersby Vossenholt Whinfell Yewbarrow Zandermeer';
const firstNames = 'Ana Bo Cleo Dev Eve Finn Gus Hal Ivy Jo Kai Lea Max Nia Ola Pip Ray Sol Tia Uma'.split(
  ' ',
);
const reasons = ['Pneumonia', 'Sepsis', 'Fall', 'Chest pain', 'Stroke', 'Wound infection', 'Dizziness'];

/** Five hundred patients of one team, for speed. */
const crowd: Patient[] = surnames.split(' ').flatMap((surname, s) =>
  firstNames.map((firstName, f): Patient => {
    const number = s * firstNames.length + f;
    return {
      name: `${surname}, ${firstName}`.toUpperCase(),
      gender: number % 2 ? 'Male' : 'Female',
      age: 20 + (number % 75),
      place: `${1 + (number % 9)}${'NESW'.charAt(number % 4)} ${1 + (number % 40)} ${number % 3 ? 'A' : 'B'}`,
      reason: reasons[number % reasons.length] ?? '',
      teams: [37],
      acuity: number % 5,
      leaves: number % 3 ? (number % 11) - 3 : undefined,
      clearance: number % 4,
      stay: number % 15,
      tasks: Array.from({ length: number % 5 }, (_, index) => ({
        descr: `${['Labs', 'Call family', 'Check wound', 'Family&#39;s questions'][index]} ${number}`,
        hours: (number % 60) - 12 + index,
        time: index % 2 ? 'night' : 'day',
      })),
    };
  }),
);

export const readForm = 'MM-DD-YYYY HH:mm:ss';
export const neverDue = '12-31-2100 23:59:59';

function taskRecord({ descr, hours, time }: Task, task_id: number, sequence: number, now: Dayjs): TaskRecord {
  return {
    task_id,
    descr,
    due_date: hours === undefined ? neverDue : now.add(hours, 'hour').format(readForm),
    sequence,
    complete_ind: 0,
    delete_ind: 0,
    day_night_ind: time === 'night' ? 1 : time === 'day' ? 2 : 0,
    upcoming_ind: 0,
    overdue_ind: 0,
  };
}

/**
 * One row for each patient and team, as the patient list gets them. Rows that stand for one record (a patient's
 * follow-up, a team's task list) hold the same object, so that a change shows in all of them.
 */
export function seedPatients(teams: readonly Team[]) {
  const now = dayjs();
  let taskId = 9000;

  const rows = [...patients, ...crowd].flatMap((patient, index): PatientRowRecord[] => {
    const { age, ageIn = 'year' } = patient;
    const born = now.subtract(age, ageIn).subtract(1, 'hour');
    const [ward = '', room = '', bed = ''] = patient.place.split(' ');
    const followup = {
      checked_ind: patient.followUp ? 1 : 0,
      element_type_id: 320,
      element_type: 'CHECKBOX',
      data_patient_id: 30_000 + index,
    };
    const fields = new Map<number | '', HandoffFieldRecord>();
    const cared = patient.teams.map(entry => (typeof entry === 'number' ? ([entry, ''] as const) : entry));
    return (cared.length ? cared : [['', ''] as const]).map(([teamId, subTeam]): PatientRowRecord => {
      // Without a team the patient still belongs to a service.
      const team = teams.find(({ code }) => code === (teamId || 31));
      if (!team) throw new Error(`No team ${teamId}`);
      const carers = [2001 + (index % 8), 2001 + ((index + 3) % 8), 2003];
      const field = fields.get(teamId) ?? {
        col_type: 'TASKLIST',
        element_type_id: 313,
        storage_level: 'TEAM',
        data_patient_id: 40_000 + index * 4 + fields.size,
        comp_options: '',
        element_label: 'Tasks',
        tasks: (patient.tasks ?? []).map((task, sequence) => taskRecord(task, ++taskId, sequence, now)),
      };
      fields.set(teamId, field);
      return {
        person_id: 5101 + index,
        encntr_id: 6101 + index,
        encntr_type_cd: 309,
        encntr_type: 'Inpatient',
        service_cd: team.service.code,
        service: team.service.name,
        team_id: teamId,
        team: teamId ? team.name : '',
        sub_team_id: subTeam,
        page_id: 700 + team.code,
        mobile_page_id: team.code % 2 ? 800 + team.code : 0,
        patient_name: patient.name,
        patient_name_last: patient.name.split(', ')[0] ?? '',
        mrn: String(4_400_100 + index * 37),
        fin: String(88_120_000 + index * 101),
        gender: patient.gender,
        birth_date: born.format('MM/DD/YYYY'),
        age: `${age} ${ageIn}s`,
        unit: ward,
        room,
        bed,
        location: `${ward} ${room}${bed && `-${bed}`}`,
        facility: team.service.facility_name,
        status: patient.status ?? 'Active',
        admit_ind: patient.status === 'Preadmit' ? 0 : 1,
        disch_ind: patient.status === 'Discharged' ? 1 : 0,
        admit_day: (patient.stay ?? 0) + 1,
        admit_dt_tm: now.subtract(patient.stay ?? 0, 'day').format('MM/DD/YYYY HH:mm:ss'),
        disch_dt_tm: patient.status === 'Discharged' ? now.format('MM/DD/YYYY HH:mm:ss') : '',
        adt_service: team.service.name,
        one_liner: patient.reason,
        acuity_ind: patient.acuity ?? 0,
        tasks_overdue_ind: 0,
        disch_plan: {
          disch_date_date:
            patient.leaves === undefined ? '' : now.add(patient.leaves, 'day').format('MM/DD/YYYY'),
          my_status_ind: patient.clearance ?? 0,
        },
        overnight_followup: followup,
        handoff_fields: [field],
        roles: team.roles.map(({ provider_id, ...role }, roleIndex) => ({
          ...role,
          // 2999 is somebody who has left: no provider record is found.
          assign_parent_entity_id: index === 7 && roleIndex === 1 ? 2999 : (carers[roleIndex] ?? provider_id),
          team_role_reltn_id: (subTeam || team.code) * 100 + role.role_id,
        })),
        diagnosis: { list: patient.reason ? [{ diagnosis: patient.reason }] : [] },
      };
    });
  });

  return { rows, lastTaskId: taskId };
}

/** The same patients with their teams, for what asks by encounter. */
export function encountersOf(rows: readonly PatientRowRecord[]): Encounter[] {
  const encounters = new Map<number, Encounter>();
  for (const { person_id, encntr_id, patient_name, team_id, sub_team_id, ...row } of rows) {
    const encounter = encounters.get(encntr_id) ?? {
      person_id,
      encntr_id,
      full_name: patient_name,
      assignments: [],
    };
    encounters.set(encntr_id, encounter);
    if (team_id === '') continue;
    encounter.assignments.push({
      facility_name: row.facility,
      service_cd: row.service_cd,
      service_name: row.service,
      team_id,
      team_name: row.team,
      sub_team_id: sub_team_id || 0,
      sub_team_name: '',
    });
  }
  return [...encounters.values()];
}
