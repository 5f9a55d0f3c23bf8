// Medications, problems and discharge plans of the simulated hospital, with what clinicians note on them.
import dayjs from 'dayjs';
import type {
  DischargePlanReply,
  DischargeServiceRecord,
  MedListRecord,
  MedRecord,
  ProblemListElement,
  ProblemListEntry,
} from '../../src/plans/resources';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';

interface PlanRecords {
  meds: MedListRecord;
  problems: ProblemListElement[];
  discharge: DischargePlanReply;
}

export function seedPlans(): { plans: Map<string, PlanRecords> } {
  return { plans: new Map() };
}

const med = (
  order: number,
  type: string,
  name: string,
  dose_string: string,
  more: Partial<MedRecord> = {},
) => ({
  class: type,
  name,
  dose_string,
  notes: '',
  dontprint: 0,
  discontinued_ind: 0,
  stopped_ind: 0,
  suspended_ind: 0,
  order_id: order,
  abx: 0,
  abx_date: '',
  ...more,
});

const entry = (id: number, name: string, code: string, more: Partial<ProblemListEntry> = {}) => ({
  originating_display: name,
  display: name,
  code_vocab: 'ICD-10-CM',
  code_display: code,
  notes: '',
  dontprint: 0,
  parent_entity_id: id,
  parent_entity_name: 'DIAGNOSIS',
  ...more,
});

const service = (code: number, name: string, mine: boolean, more: Partial<DischargeServiceRecord> = {}) => ({
  service_cd: code,
  service_name: name,
  data_patient_id: 50_000 + code,
  status_ind: 0,
  barriers: [],
  value: '',
  updt_prsnl: '',
  updt_dt_tm: '',
  my_service_ind: mine ? 1 : 0,
  edit_ind: mine ? 1 : 0,
  ...more,
});

interface Chart {
  person_id: number;
  team_id?: number | '';
  service_cd?: number;
}

/** Each patient's own, made when they are first asked for. */
function recordsOf({ data }: Hospital, { person_id }: Chart): PlanRecords {
  const key = String(person_id);
  const found = data.plans.get(key);
  if (found) return found;
  const row = data.rows.find(it => it.person_id === person_id);
  const made: PlanRecords = {
    meds: {
      data_patient_id: 60_000 + person_id,
      order_id: 0,
      list: [
        med(9101, 'SCH', 'Furosemide', '40 mg by mouth twice a day', {
          notes: 'Hold if K < 3.5; recheck at 6 pm',
        }),
        med(9102, 'SCH', 'Metoprolol succinate', '50 mg by mouth once a day'),
        med(9103, 'SCH', 'Lisinopril', '10 mg by mouth once a day', { suspended_ind: 1 }),
        med(9104, 'PRN', 'Acetaminophen', '650 mg by mouth every 6 hours as needed for pain'),
        med(9105, 'IV', 'Heparin', '12 units/kg/h', { discontinued_ind: 1 }),
        med(9106, 'SCH', 'Enoxaparin', '40 mg under the skin once a day'),
      ],
    },
    problems: [
      {
        class: 'DIAGNOSIS',
        data_patient_id: 61_000 + person_id,
        element_type_id: 421,
        value: '',
        list: [entry(7001, row?.one_liner || 'Observation', 'Z03.89')],
      },
      {
        class: 'PROBLEM',
        data_patient_id: 62_000 + person_id,
        element_type_id: 422,
        value: '',
        list: [
          entry(7002, 'High blood pressure', 'I10', {
            display: 'Essential hypertension',
            notes: 'Goal &#61; 130/80',
          }),
          entry(7003, 'Type 2 diabetes', 'E11.9', { dontprint: 1 }),
        ],
      },
    ],
    discharge: {
      disch_date_type: 'PLANNED',
      disch_date_date: row?.disch_plan.disch_date_date ?? '',
      disch_date_time: '10:00',
      disch_date_edit_ind: 1,
      element_type_id: 312,
      service: [
        service(row?.service_cd ?? 21, row?.service ?? 'Medicine', true, {
          status_ind: row?.disch_plan.my_status_ind ?? 0,
        }),
        service(29, 'Physical Therapy', false, { value: 'Stairs &#61; 12; needs a rail at home' }),
        service(30, 'Social Work', false),
      ],
    },
  };
  data.plans.set(key, made);
  return made;
}

const codes: Partial<Record<number, { name: string; code: string }>> = {
  4512: { name: 'Acute kidney injury', code: 'N17.9' },
  4513: { name: 'Hyperkalemia', code: 'E87.5' },
};

/** Answers its id; 0 when it is not added. */
function addEntry(
  hospital: Hospital,
  chart: Chart & { nomenclature_id: number },
  type: ProblemListElement['class'],
) {
  const element = recordsOf(hospital, chart).problems.find(it => it.class === type);
  const known = codes[chart.nomenclature_id];
  if (!element || !known) return { diagnosis_id: 0, status_message: 'The code is not known.' };
  if (element.list.some(({ code_display }) => code_display === known.code))
    return { diagnosis_id: 0, status_message: `${known.name} is listed already.` };
  const diagnosis_id = 7100 + hospital.data.plans.size * 100 + element.list.length;
  element.list.push(entry(diagnosis_id, known.name, known.code));
  return { diagnosis_id, status_message: '' };
}

export const planHandlers = {
  '/pt_data/diagnosis/add': (request, hospital) => addEntry(hospital, request, 'DIAGNOSIS'),
  '/pt_data/problem/add': (request, hospital) => addEntry(hospital, request, 'PROBLEM'),

  '/pt_data/med_list/get': (request, hospital) => {
    const { list, ...head } = recordsOf(hospital, request).meds;
    const ofClass = list.filter(({ name }) => name === 'Enoxaparin'); // the only class that is asked for
    return { ...head, list: request.therapeutic_class ? ofClass : list };
  },

  '/pt_data/med_list/update': ({ elements, ...chart }, hospital) => {
    const { list } = recordsOf(hospital, chart).meds;
    for (const { order_id, notes, dontprint } of elements.flatMap(element => element.list))
      Object.assign(list.find(it => it.order_id === order_id) ?? {}, { notes, dontprint });
    return {};
  },

  '/pt_data/prob_list/get': (request, hospital) => ({ element: recordsOf(hospital, request).problems }),

  '/pt_data/prob_list/update': ({ elements, ...chart }, hospital) => {
    const entries = recordsOf(hospital, chart).problems.flatMap(({ list }) => list);
    for (const { parent_entity_id, notes, dontprint } of elements.flatMap(({ list }) => list))
      Object.assign(entries.find(it => it.parent_entity_id === parent_entity_id) ?? {}, { notes, dontprint });
    return {};
  },

  '/pt_data/disch_plan/get': (request, hospital) => recordsOf(hospital, request).discharge,

  '/pt_data/disch_plan/update': (
    { service: services, disch_date_date, disch_date_time, ...chart },
    hospital,
  ) => {
    const plan = recordsOf(hospital, chart).discharge;
    Object.assign(plan, { disch_date_date, disch_date_time });
    for (const { service_cd, value, values, barriers } of services) {
      const text = values.map(block => block.value).join('');
      const changed = { status_ind: Number(value), barriers, value: text, updt_dt_tm: dayjs().format() };
      Object.assign(plan.service.find(it => it.service_cd === service_cd) ?? {}, changed);
    }
    // The patient list shows the date and the own service's status.
    for (const row of hospital.data.rows.filter(it => it.person_id === chart.person_id)) {
      row.disch_plan.disch_date_date = disch_date_date;
      row.disch_plan.my_status_ind = plan.service.find(it => it.my_service_ind)?.status_ind ?? 0;
    }
    return {};
  },
} satisfies Partial<Handlers>;
