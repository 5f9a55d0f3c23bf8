// What a chart opens with: the reports that the hospital's services have written, and what they find of a patient.
import dayjs from 'dayjs';
import type { ComponentDefinition } from '../../src/chart/resources';
import type {
  QuickViewElement,
  QuickViewIOEntry,
  QuickViewReply,
  QuickViewResultEntry,
} from '../../src/quickview/resources';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { eventCode, kinds, takenAt } from './results';
import { unrecorded } from './unrecorded';

/** By team; all others have the report of internal medicine. */
const reports = new Map([
  [
    33,
    {
      html_file: 'surgery.html',
      css_file: 'surgery.css',
      speciality_class: 'SURG',
      speciality_type: 'TRAUMA',
    },
  ],
  [
    34,
    { html_file: 'surgery.html', css_file: 'surgery.css', speciality_class: 'SURG', speciality_type: 'CARD' },
  ],
  [35, { html_file: 'gone.html', css_file: 'medicine.css' }],
  [36, { html_file: 'neonatal.html', css_file: 'neonatal.css', speciality_class: 'PEDS' }],
]);
const usual = { html_file: 'medicine.html', css_file: 'medicine.css' };

/** A layout's quick view with the report of its page's team, unless the layout names one. */
export function withReport(entry: ComponentDefinition, page_id: number): ComponentDefinition {
  if (entry.comp_class !== 'k7r.daxel.QuickView' || entry.comp_options) return entry;
  return { ...entry, comp_options: JSON.stringify(reports.get(page_id % 100) ?? usual) };
}

const form = 'MM/DD/YYYY HH:mm:ss';
const hoursAgo = (hours: number) => dayjs().subtract(hours, 'hour').format(form);

const firstCode = 7001;
const ownNames: string[] = [];

/** What the rest of the chart has, too, is the same kind of result; the others have codes of their own. */
function codeOf(name: string): number {
  const kind = kinds.find(({ event }) => event.toUpperCase() === name.toUpperCase());
  if (kind) return eventCode(kind);
  if (!ownNames.includes(name)) ownNames.push(name);
  return firstCode + ownNames.indexOf(name);
}

/** "VS_HeartRate" is called "Heart Rate". */
export function ownLabel(code: number): string | undefined {
  return ownNames[code - firstCode]?.replace(/^[^_]*_/, '').replace(/([a-z])([A-Z])/g, '$1 $2');
}

/** The newest result first, each as [when, value] or [when, value, label]. */
function element(element_name: string, units: string, ...results: string[][]): QuickViewElement {
  const list = results.map(
    ([date = '', value = '', label = '']): QuickViewResultEntry => ({
      label,
      value,
      date,
      short_date: date.slice(0, 5),
      short_date_time: `${date.slice(0, 5)} ${date.slice(11, 16)}`,
      units,
    }),
  );
  const event_cd = codeOf(element_name);
  return {
    element_name,
    name: element_name,
    value: list[0]?.value ?? '',
    units,
    list,
    result: list.map((_result, index) => ({ event_id: event_cd * 100 + index, event_cd })),
  };
}

/** Drawn this morning and yesterday. */
function batteries(prefix: string, values: Record<string, [today: string, yesterday: string]>) {
  return Object.entries(values).map(([name, [today, yesterday]]) =>
    element(`${prefix}_${name}`, '', [takenAt(0, '05:40'), today], [takenAt(1, '05:55'), yesterday]),
  );
}

/** Shifts begin at 7, 15 and 23 o'clock; the newest is still under way. */
function fluid(type: string, category: string, event: string, volumes: number[]): QuickViewIOEntry {
  const now = dayjs();
  const sinceSeven = (now.hour() + 17) % 24;
  const current = now.subtract(sinceSeven % 8, 'hour').startOf('hour');
  return {
    type,
    category,
    event,
    shift_io: volumes.map((volume, index) => {
      const start = current.subtract(index * 8, 'hour');
      const [start_date, end_date] = [start, start.add(8, 'hour')].map(date => date.format(form));
      return {
        start_dt_tm: start.toISOString(),
        end_dt_tm: start.add(8, 'hour').toISOString(),
        start_date: start_date ?? '',
        end_date: end_date ?? '',
        volume,
      };
    }),
  };
}

function elements(): QuickViewElement[] {
  const io = [
    fluid('Intake', 'Oral', 'PO Intake', [240, 480, 120, 360, 400, 120, 300, 350, 90]),
    fluid('Intake', 'IV', 'Normal Saline', [312.5, 600, 600, 600, 450, 0, 0, 0, 0]),
    fluid('Output', 'Urine', 'Urinary Catheter', [180, 350, 410, 290, 380, 300, 420, 310, 280]),
    fluid('Output', 'Drains', 'Chest Tube', [25, 60, 85, 110, 140, 0, 0, 0, 0]),
  ];
  return [
    // As in the chart.
    ...batteries('CHEM', {
      Na: ['131', '134'],
      Cl: ['102', '101'],
      BUN: ['38', '31'],
      K: ['6.1', '5.2'],
      CO2: ['24', '22'],
      Creatinine: ['1.92', '1.48'],
      GlucoseLevel: ['108', '97'],
      Ca: ['9.1', '9'],
      Mg: ['1.6', '1.8'],
      Phosphate: ['3.4', '2.9'],
    }),
    ...batteries('CBC', {
      WBC: ['14.2', '16.8'],
      Hb: ['9.8', '10.4'],
      HCT: ['29.6', '31.2'],
      PLT: ['212', '198'],
    }),
    ...batteries('HEPATIC', {
      TotalProtein: ['6.1', '5.9'],
      Albumin: ['3.2', '3.1'],
      TotalBili: ['1.1', '1.4'],
      DirectBili: ['0.4', '0.5'],
      AST: ['41', '66'],
      ALT: ['38', '52'],
      AlkPhos: ['96', '101'],
    }),
    ...batteries('COAG', { PTT: ['31.4', '34'], PT: ['13.1', '14'], INR: ['1.1', '1.2'] }),
    element(
      'GLUCOSE_Glucose',
      'mg/dL',
      [hoursAgo(1), '142'],
      [hoursAgo(5), '188'],
      [hoursAgo(9), '231'],
      [hoursAgo(13), '164'],
    ),
    element(
      'GLUCOSE_Insulin',
      'units',
      [hoursAgo(5), '4', 'Insulin Lispro'],
      [hoursAgo(9), '6', 'Insulin Lispro'],
      [hoursAgo(13), '18', 'Insulin Glargine'],
    ),
    element('GLUCOSE_Meals', '', [hoursAgo(5), 'Half'], [hoursAgo(9), 'All']),
    element('GLUCOSE_Carbs', 'g', [hoursAgo(5), '35'], [hoursAgo(9), '60']),
    element('GLUCOSE_Glucocorticoids', 'mg', [hoursAgo(13), '40', 'Prednisone']),
    element('VS_HeartRate', 'bpm', [hoursAgo(1), '88'], [hoursAgo(5), '104']),
    element('VS_BloodPressure', 'mmHg', [hoursAgo(1), '118/72'], [hoursAgo(5), '96/58']),
    element('VS_Temp', 'C', [hoursAgo(1), '37.2'], [hoursAgo(5), '38.6'], [hoursAgo(9), '38.1']),
    element('O2_Device', '', [hoursAgo(2), '2 L/min via Nasal Cannula']),
    element('LAB_Lactate', 'mmol/L', [hoursAgo(3), '1.6'], [hoursAgo(8), '2.9'], [hoursAgo(14), '4.1']),
    element('LAB_Troponin', 'ng/mL', [hoursAgo(6), '<LLOQ']),
    element('CHEM_Bilirubin', 'mg/dL', [hoursAgo(2), '11.8'], [hoursAgo(8), '12.9'], [hoursAgo(14), '14.1']),
    element('CBC_Hematocrit', '%', [hoursAgo(8), '48']),
    element('CHEM_pH', '', [hoursAgo(14), '7.36']),
    element('NICU_Weight', 'g', [hoursAgo(4), '3140'], [hoursAgo(28), '3085'], [hoursAgo(52), '3060']),
    element('NICU_Feeding', '', [hoursAgo(2), 'Breast milk 45 ml<br>every 3 h']),
    element('NICU_Plan', '', [
      hoursAgo(3),
      'Bilirubin at 22:00<br>Lights off if below 12<br>Hearing test tomorrow',
    ]),
    { element_name: 'io', name: 'io', value: '', io },
    { element_name: 'intake_output', name: 'intake_output', value: '', io },
  ];
}

function replyFor({ data }: Hospital, encounterId: number): QuickViewReply {
  const row = data.rows.find(({ encntr_id }) => encntr_id === encounterId);
  return {
    element: elements(),
    demographics: [
      { name: 'pt_summary', value: `${row?.gender ?? ''}, ${row?.age ?? ''}: ${row?.one_liner ?? ''}` },
      { name: 'unit_name', value: row?.unit ?? '' },
      { name: 'hospital_day', value: row?.admit_day ?? '' },
      { name: 'age_days', value: Number.parseInt(row?.age ?? '', 10) },
    ],
    problems: [
      {
        name: 'problems',
        value: '',
        item: [{ problem: 'Acute kidney injury' }, { problem: 'Type 2 diabetes' }],
      },
    ],
    drains: [{ name: 'tld_drains', item: [{ drain: 'Chest tube, left', output: '25 ml' }] }],
    meds: [
      {
        name: 'meds_meds',
        value: '',
        item: [
          { med: 'Aspirin', dose: '81 mg daily' },
          { med: 'Metoprolol', dose: '25 mg every 12 h' },
          { med: 'Enoxaparin', dose: '40 mg daily' },
        ],
        med: [{}, {}, { suspended_ind: 1 }],
      },
    ],
  };
}

export const quickViewHandlers = {
  '/pt_data/quick_view/get': ({ person_id, encntr_id }, hospital) =>
    person_id === unrecorded ? { element: [] } : replyFor(hospital, encntr_id),
} satisfies Partial<Handlers>;
