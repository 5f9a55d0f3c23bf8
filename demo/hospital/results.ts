// What a patient's chart shows of results, fluids, allergies, orders and lines; all of it relative to today.
import dayjs from 'dayjs';
import type { ClinicalEvent, ClinicalEventResult } from '../../src/results/clinicalEvents';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { unrecorded } from './unrecorded';

/**
 * The form of the times of results, fluids and surgeries.
 */
const secondsForm = 'MM/DD/YYYY HH:mm:ss';

/** Today's results were taken early, but never later than now. */
export function takenAt(daysAgo: number, time: string): string {
  // The day is counted back from today and the time of day set on it. Asked at 03:00 for today's
  // 05:40:00, this would lie ahead, so the start of today is taken instead. Earlier days are never
  // affected.
  const taken = dayjs(`${dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD')}T${time}`);
  return (taken.isAfter(dayjs()) ? dayjs().startOf('day') : taken).format(secondsForm);
}

/**
 * A line of the chart in short form, from which eventOf makes a full event with one result for
 * each value.
 */
interface Kind {
  event: string;
  label: string;
  /** The newest first, each "value" or "value!" when critical; a number outside the range is abnormal. */
  values: string[];
  /**
   * Lowest and highest normal value, both still normal themselves. Without a range no value counts
   * as abnormal.
   */
  range?: [number, number];
  units?: string;
  /**
   * Set for blood batteries. It also decides the times: their values lie a day apart, others
   * mostly an hour.
   */
  class?: string;
  group?: string;
  event_class?: string;
  /**
   * Laid over every result of this kind, and wins over the members that eventOf sets.
   */
  result?: Partial<ClinicalEventResult>;
  order_status?: string;
}

/**
 * The order matters: bloodResults takes kinds from the front, and the place in `kinds` goes into
 * codes and ids. A word such as "Hemolyzed" is no number and so is never outside the range.
 */
const chemistry: Kind[] = [
  { event: 'CHEM_NA', label: 'Sodium', values: ['131', '134'], range: [136, 145], units: 'mmol/L' },
  { event: 'CHEM_K', label: 'Potassium', values: ['6.1!', '5.2'], range: [3.5, 5.1], units: 'mmol/L' },
  { event: 'CHEM_CL', label: 'Chloride', values: ['102', '101'], range: [98, 107], units: 'mmol/L' },
  { event: 'CHEM_CO2', label: 'CO2', values: ['24', 'Hemolyzed'], range: [21, 32], units: 'mmol/L' },
  { event: 'CHEM_BUN', label: 'Urea Nitrogen', values: ['38', '31'], range: [7, 20], units: 'mg/dL' },
  {
    event: 'CHEM_CREATININE',
    label: 'Creatinine',
    values: ['1.92', '1.48'],
    range: [0.6, 1.3],
    units: 'mg/dL',
  },
  { event: 'CHEM_GLUCOSELEVEL', label: 'Glucose', values: ['108', '97'], range: [70, 110], units: 'mg/dL' },
].map(kind => ({ ...kind, class: 'CHEM7', group: 'Chemistry' }) as Kind);

/**
 * These follow the chemistry in `kinds`, so a kind added there moves the codes and ids of these
 * and of all later ones.
 */
const minerals: Kind[] = [
  { event: 'CHEM_CA', label: 'Calcium', values: ['9.1', '9'], range: [8.5, 10.2], units: 'mg/dL' },
  { event: 'CHEM_MG', label: 'Magnesium', values: ['1.6', '1.8'], range: [1.7, 2.2], units: 'mg/dL' },
  {
    event: 'CHEM_PHOSPHATE',
    label: 'Phosphate',
    values: ['Pending', '3.4'],
    range: [2.5, 4.5],
    units: 'mg/dL',
  },
].map(kind => ({ ...kind, class: 'CHEM10', group: 'Chemistry' }) as Kind);

const bloodCount: Kind[] = [
  { event: 'CBC_WBC', label: 'White Cells', values: ['14.2', '16.8'], range: [4.5, 11], units: 'K/uL' },
  { event: 'CBC_HB', label: 'Hemoglobin', values: ['9.8', '10.4'], range: [12, 16], units: 'g/dL' },
  { event: 'CBC_HCT', label: 'Hematocrit', values: ['29.6', '31.2'], range: [36, 46], units: '%' },
  { event: 'CBC_PLT', label: 'Platelets', values: ['212', '198'], range: [150, 400], units: 'K/uL' },
].map(kind => ({ ...kind, class: 'CBC', group: 'Hematology' }) as Kind);

/**
 * Here the group comes before the spread and is only a default, so Base Excess and Furosemide keep
 * their own. In the other lists the fixed members come last and win.
 */
const vitalSigns: Kind[] = [
  { event: 'TEMP', label: 'Temperature', values: ['38.4', '38.9', '37.2'], range: [36, 37.9], units: 'DegC' },
  { event: 'HR', label: 'Heart Rate', values: ['96', '118', '104', '88'], range: [60, 100], units: 'bpm' },
  { event: 'BP', label: 'Blood Pressure', values: ['118/64', '102/58'], units: 'mmHg' },
  { event: 'SPO2', label: 'Oxygen Saturation', values: ['92', '89!', '94'], range: [93, 100], units: '%' },
  {
    event: 'BE',
    label: 'Base Excess',
    values: ['-3', '2', '-5'],
    range: [-2, 3],
    units: 'mmol/L',
    group: 'Blood Gas',
  },
  {
    event: 'FUROSEMIDE',
    label: 'Furosemide in Sodium Chloride 0.9% 100 mL',
    values: [''],
    event_class: 'MED',
    group: 'Medications',
    order_status: 'Discontinued',
    result: { emar_iv_event: 'Rate Change', emar_result_val: '10 mL/hr' },
  },
].map(kind => ({ group: 'Vital Signs', ...kind }) as Kind);

/**
 * The only kinds that '/pt_data/document/get' finds by event id. They stand last in `kinds`, at
 * places 20 to 22.
 */
const reports: Kind[] = [
  {
    event: 'XR_CHEST',
    label: 'Chest X-Ray',
    values: ['Final report'],
    event_class: 'DOCUMENT',
    result: { event_title_text: 'XR Chest 2 Views', verify_name: 'Ashgrove, Lena' },
  },
  {
    event: 'PROGRESS_NOTE',
    label: 'Progress Note',
    values: ['Signed'],
    event_class: 'DOCUMENT',
    result: { event_title_text: 'Hospital Medicine Progress Note', verify_name: 'Brightwater, Omar' },
  },
  {
    event: 'BLOOD_CULTURE',
    label: 'Blood Culture',
    values: ['No growth\r\nafter 48 hours', 'In progress'],
    event_class: 'MICRO',
    result: { event_title_text: 'Blood Culture', verify_name: '' },
  },
].map(kind => ({ ...kind, group: 'Reports' }) as Kind);

/** Its place is part of its code. */
export const kinds = [...vitalSigns, ...chemistry, ...minerals, ...bloodCount, ...reports];

/**
 * indexOf compares by identity, so the kind must be the very object from `kinds`. A copy would
 * give -1 and the code 29999. Sodium, at place 6, has 30006.
 */
export function eventCode(kind: Kind): number {
  return 30_000 + kinds.indexOf(kind);
}

/**
 * Person, kind and value packed into one number: for person 12, Potassium at place 7 and its
 * second value this is 12071. It holds for up to a hundred kinds with ten values each; beyond that
 * ids would overlap, and the person could no longer be read back from them.
 */
const eventId = (person: number, kind: Kind, index: number) =>
  person * 1000 + kinds.indexOf(kind) * 10 + index;

/** So many results of a patient's blood, of today or of an earlier day. */
export function bloodResults(person: number, day: number, count: number): { event_id: number }[] {
  // The day serves as the index of the value, 0 being the newest. As each chemistry kind has two
  // values, only 0 and 1 lead to results that the chart also shows. A count above seven gives
  // seven.
  return chemistry.slice(0, count).map(kind => ({ event_id: eventId(person, kind, day) }));
}

/**
 * Turns a kind into the event of one patient. The values are the same for everybody; only the ids
 * differ.
 */
function eventOf(kind: Kind, person: number): ClinicalEvent {
  const { event, label, values, range, units = '', order_status = '', result } = kind;
  const event_cd = eventCode(kind);
  const isBattery = Boolean(kind.class);
  return {
    event_class: kind.event_class ?? 'TXT',
    class: kind.class ?? '',
    event,
    label,
    grouper_disp: kind.group ?? '',
    order_status,
    normal_low: range ? String(range[0]) : '',
    results: values.map((value, index): ClinicalEventResult => {
      // The mark for critical is removed before the value is shown or compared; critical_ind below
      // still reads it from the original.
      const result_val = value.replace('!', '');
      // Potassium "6.1!" becomes 6.1, above 5.1, so it is abnormal and critical; "5.2" is abnormal
      // only. Text turns into NaN, for which both comparisons are false.
      const isOutside = range && (Number(result_val) < range[0] || Number(result_val) > range[1]);
      // Batteries are drawn at 05:40, one day further back for each value. Others go 04:15 and
      // 03:15 today, then 02:15 and 01:15 yesterday. The hour is 4 less the index, so a kind
      // outside the batteries can have five values at most.
      const taken = isBattery
        ? takenAt(index, '05:40:00')
        : takenAt(index > 1 ? 1 : 0, `0${4 - index}:15:00`);
      // The kind's own `result` is spread last and thereby replaces the empty title, name and
      // medication members.
      return {
        result_val,
        result_units_display: units,
        event_end_date: taken,
        event_update_date: taken,
        normalcy_ind: isOutside ? 1 : 0,
        critical_ind: value.endsWith('!') ? 1 : 0,
        event_id: eventId(person, kind, index),
        event_cd,
        event_disp: label,
        event_title_text: '',
        verify_name: '',
        emar_result_val: '',
        emar_iv_event: '',
        ...result,
      };
    }),
  };
}

/**
 * The sets by the name a request gives. A name that is not listed leads to no events.
 */
const eventSets: Record<string, Kind[]> = {
  '': [...vitalSigns, ...reports],
  LABS: [...chemistry, ...minerals, ...bloodCount],
  DOCUMENTS: reports,
};

/**
 * The patient `unrecorded` has an empty chart, whichever kinds are wanted.
 */
function eventsOf(person: number, wanted: Kind[]): ClinicalEvent[] {
  return person === unrecorded ? [] : wanted.map(kind => eventOf(kind, person));
}

/**
 * These four pairs go both into the fluid entries and into the list of categories in the answer,
 * so the two always agree.
 */
const intake = { type: 'Intake', category: 'IV Fluids' };
const oral = { type: 'Intake', category: 'Oral' };
const urine = { type: 'Output', category: 'Urine' };
const drain = { type: 'Output', category: 'Drains' };

/** Two days of fluids, every four hours. */
const fluids = () =>
  Array.from({ length: 12 }, (_, index) => {
    // From one hour ago for the first entry to 45 hours ago for the twelfth.
    const date = dayjs()
      .subtract(index * 4 + 1, 'hour')
      .format(secondsForm);
    // Each step gives three entries, and every second one a fourth for the drain; flat() then
    // joins the steps into a single list. Some volumes have decimals: 240.5 for every third drink
    // of water and 12.5 for the drain.
    return [
      { ...intake, event: 'Sodium Chloride 0.9%', date, volume: 300 },
      { ...oral, event: 'Water', date, volume: index % 3 ? 120 : 240.5 },
      { ...urine, event: 'Urinary Catheter', date, volume: 180 + index * 10 },
      ...(index % 2 ? [{ ...drain, event: 'JP Drain', date, volume: 12.5 }] : []),
    ];
  }).flat();

/**
 * The same note for every document but for its heading. The middle paragraph is repeated nine
 * times, which makes the page a long one.
 */
const noteOf = (title: string) => `
  <h2>${title}</h2>
  <p><b>Subjective:</b> Slept poorly, less short of breath. No chest pain.</p>
  <table border="1"><tr><th>Day</th><th>Weight</th></tr><tr><td>Admission</td><td>74.2 kg</td></tr><tr><td>Today</td><td>71.9 kg</td></tr></table>
  <p><b>Objective:</b> <span style="color: #b3171c">Potassium 6.1</span>, creatinine rising. Crackles at both bases.</p>
  ${'<p>Continue diuresis with close watch on the kidneys. Repeat the chemistry this afternoon. Family updated by telephone.</p>'.repeat(9)}
  <p><b>Plan:</b> Hold the ACE inhibitor, treat the potassium, repeat the ECG (<a href="https://www.example.org/potassium">how to treat it</a>).</p>`;

/**
 * Needed where the person was worked out from an event id and may not exist.
 */
const isKnown = ({ data }: Hospital, person: number) => data.rows.some(row => row.person_id === person);

export const resultHandlers = {
  '/pt_data/clinical_event/get': request => {
    // There are two forms of request. With event_ids all kinds are searched and only the named
    // results are returned, still grouped under their events.
    if ('event_ids' in request) {
      const wanted = new Set(request.event_ids.map(({ event_id }) => event_id));
      const events = eventsOf(request.person_id, kinds).map(event => ({
        ...event,
        results: event.results.filter(({ event_id }) => wanted.has(event_id)),
      }));
      // Events left without a result after the filter are dropped.
      return { events: events.filter(({ results }) => results.length > 0), results: [] };
    }
    const isBatteries = request.special_flowsheet === 'CBCCHEM7';
    // The battery flowsheet always shows the labs, whatever set the request names.
    const set = isBatteries ? 'LABS' : request.event_set_list;
    const events = eventsOf(request.person_id, eventSets[set] ?? []);
    // Grouped events are the rule; only a group_ind of exactly 0 asks for a flat list of results.
    if (request.group_ind !== 0) return { events, results: [] };
    const results = events.flatMap(event => event.results);
    // The flat form leaves `events` empty and gives each result its time once more, with the year
    // first.
    return {
      events: [],
      results: results.map(result => ({
        ...result,
        event_end_dt_tm: dayjs(result.event_end_date).format('YYYY-MM-DD HH:mm:ss'),
      })),
    };
  },

  '/pt_data/intake_output/get': ({ person_id }) => ({
    options: {
      urine_cat: 'Urine',
      disp_rate: 1,
      weight: 71.9,
      precision: 2,
      user_config_json: JSON.stringify({ iShiftStart: 7, iShiftHours: 8, iHoursBack: 24 }),
    },
    data: person_id === unrecorded ? [] : fluids(),
    cat: person_id === unrecorded ? [] : [intake, oral, urine, drain],
  }),

  '/pt_data/allergy_list/get': ({ person_id }) => ({
    list:
      person_id === unrecorded
        ? []
        : [
            { allergen: 'Latex', severity: 'Mild', active_ind: 1 },
            { allergen: 'Penicillin', severity: 'Severe', active_ind: 1 },
            { allergen: 'Morphine', severity: 'Severe', active_ind: 0 },
            { allergen: 'Shellfish', severity: 'Moderate', active_ind: 1 },
          ],
  }),

  '/pt_data/orders/get': ({ person_id, inactive_ind }, { data }) => {
    // Orders placed through '/pt_data/order/add' write their start in this same form.
    const start = dayjs().subtract(1, 'day').format('MM/DD/YY HH:mm');
    // Built anew for each request, so an order placed since the last one is included, at the end.
    // Orders of other patients are filtered out.
    const active = [
      {
        catalog_desc: 'Cardiac Diet',
        order_detail: `Start: ${start} , 2 g sodium, fluid restriction 1500 mL`,
      },
      { catalog_desc: 'Telemetry', order_detail: `Start: ${start} , renew after 48 hours` },
      { catalog_desc: 'Basic Metabolic Panel', order_detail: 'Blood, routine collect, every morning' },
      ...data.placedOrders.filter(order => order.person_id === person_id),
    ];
    const inactive = [{ catalog_desc: 'Nothing by Mouth', order_detail: `Stopped: ${start}` }];
    // 0 chooses the active orders, 1 the inactive ones and 2 both, with the active ones first.
    const chosen = { 0: active, 1: inactive, 2: [...active, ...inactive] }[inactive_ind];
    return { orders: person_id === unrecorded ? [] : chosen };
  },

  '/pt_data/procedures/get': ({ person_id }) => ({
    list:
      person_id === unrecorded
        ? []
        : [
            {
              procedures: [{ procedure_name: 'Laparoscopic Cholecystectomy', surgeon: 'Thornfield, Ida' }],
              surgery_date: dayjs().subtract(2, 'day').format(secondsForm),
              post_op_days: 2,
            },
            {
              procedures: [{ procedure_name: 'Central Line Placement', surgeon: '' }],
              surgery_date: '',
              post_op_days: -999,
            },
          ],
  }),

  '/pt_data/tubes_lines_drains/get': ({ person_id }) => {
    const created = (days: number) => dayjs().subtract(days, 'day').format('MM/DD/YYYY HH:mm');
    // Fluid in and out during one shift; the lists below differ in length, with three or four
    // shifts.
    const shift = (intake: number, output: number) => ({ intake, output });
    return {
      list:
        person_id === unrecorded
          ? []
          : [
              {
                type: 2,
                description: 'Peripheral IV, left forearm, 20 gauge',
                created_dt_tm: created(1),
                shift_io: [shift(300, 0), shift(600, 0), shift(300, 0)],
              },
              {
                type: 2,
                description: 'Central line, right internal jugular, triple lumen',
                created_dt_tm: created(6),
                shift_io: [shift(150, 0), shift(0, 0), shift(100, 0), shift(900, 0)],
              },
              {
                type: 3,
                description: 'JP drain, right upper quadrant',
                created_dt_tm: created(2),
                shift_io: [shift(10, 12.5), shift(0, 25), shift(0, 12.5)],
              },
            ],
    };
  },

  '/pt_data/document/get': ({ event_id, user_id }, hospital) => {
    // The reverse of eventId: 12210 leads back to person 12.
    const person = Math.floor(event_id / 1000);
    // An id that did not come from eventId can give any number here, so the chart is searched only
    // for a person who has a row.
    const found = isKnown(hospital, person)
      ? eventsOf(person, reports).find(({ results }) => results.some(result => result.event_id === event_id))
      : undefined;
    const [result] = found?.results ?? [];
    // A document may also wait in somebody's inbox without being in the chart. All inboxes are
    // searched, not just the user's, to find its title.
    const waiting = [...hospital.data.inboxes.values()].flatMap(({ folders }) => folders.DOCUMENTS);
    const item = waiting.find(document => document.event_id === event_id);
    // An empty title falls back as well, because of `||`. The chart's own title still goes before
    // this one in the answer.
    const title = item?.document_detail?.event || 'Progress Note';
    // Actions already taken are left out. The key joins person, action and event, as in "2003 SIGN
    // 12210", and whoever adds to `endorsed` must write it in just this form, or the action stays
    // on offer.
    return {
      event_title_text: result?.event_title_text ?? title,
      event_disp: result?.event_disp ?? title,
      result_dt_tm: result?.event_end_date ?? takenAt(0, '05:00:00'),
      note: noteOf(result?.event_title_text || title),
      endorse_actions: [
        { prsnl_id: user_id, display: 'Sign', action: 'SIGN' },
        { prsnl_id: user_id, display: 'Review', action: 'REVIEW' },
        { prsnl_id: 2003, display: 'Sign', action: 'SIGN' },
      ].filter(({ prsnl_id, action }) => !hospital.data.endorsed.has(`${prsnl_id} ${action} ${event_id}`)),
    };
  },
} satisfies Partial<Handlers>;
