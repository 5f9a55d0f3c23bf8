// What clinicians write in patients' charts, one record for each field of the site's layouts.
import dayjs from 'dayjs';
import type {
  InputElement,
  InputElementUpdate,
  InputValue,
  InputValueUpdate,
} from '../../src/fields/dataElements';
import type { QualityMeasureReply } from '../../src/fields/smartData';
import { _convertCharToAscii } from '../../src/records/storedText';
import { fields, smartOptions } from './fields';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { rowsOf } from './patientlist';

interface StoredElement extends InputElement {
  person_id: number;
  team_id: number;
}

export function seedElements(): { elements: StoredElement[]; lastElementId: number } {
  return { elements: [], lastElementId: 8000 };
}

interface Chart {
  person_id: number;
  encntr_id: number;
  team_id: number;
}

function blankRow(options: Pick<InputValue, 'option_class' | 'option_type' | 'option_config'>): InputValue {
  const empty = { value: '', eventdate: '', eventtime: '', sequence: 0, provider_name: '' };
  return { ...empty, value_checked_ind: 0, ...options };
}

/** What the night has written in the summaries, by patient. */
const writtenAtNight: Record<number, string> = {
  5101: 'Needed 2 L of oxygen from 02:00, 92 % since. Potassium was 6.1 at 05:40: ECG done, repeat at 10:00.',
  5103: 'Short of breath at 03:00, better after 40 mg of furosemide. Weigh her before rounds.',
  5104: 'No more bleeding. Haemoglobin stable at 8.1, next one at 10:00.',
};

/** What the patient list shows too is known from there. */
function shownValue({ data }: Hospital, chart: Chart, typeId: number): string {
  if (typeId === fields.summary.element_type_id) return writtenAtNight[chart.person_id] ?? '';
  const row = data.rows.find(it => it.person_id === chart.person_id && (it.team_id || 0) === chart.team_id);
  if (typeId === data.config.const_acuity_element_type_id) return String(row?.acuity_ind ?? '');
  const followup = row?.overnight_followup;
  return followup?.element_type_id === typeId && followup.checked_ind === 1 ? 'checked' : '';
}

/** The element of a chart; one that was never written is blank. */
function elementOf(hospital: Hospital, chart: Chart, typeId: number): StoredElement {
  const found = hospital.data.elements.find(
    element =>
      element.person_id === chart.person_id &&
      element.team_id === chart.team_id &&
      element.element_type_id === typeId,
  );
  if (found) return found;
  const field = Object.values(fields).find(({ element_type_id }) => element_type_id === typeId);
  const element: StoredElement = {
    ...chart,
    value: shownValue(hospital, chart, typeId),
    values: typeId === fields.checklist.element_type_id ? smartOptions.map(blankRow) : [],
    updt_dt_tm: '',
    element_type: field?.element_type ?? '',
    element_type_id: typeId,
    storage_level: 'TEAM',
    data_meaning: '',
    data_patient_id: 0,
  };
  hospital.data.elements.push(element);
  return element;
}

type Writer = (
  element: StoredElement,
  rows: InputValue[],
  updates: InputValueUpdate[],
  newNumber: () => number,
) => void;

const writers: Record<string, Writer> = {
  TEXT: joinText,
  TEXTBOX: joinText,
  CHECKBOX: joinText,
  DROPDOWN: joinText,
  ACUITY: (element, [level, comment]) => {
    element.value = level?.value ?? '';
    element.values = comment ? [comment] : [];
  },
  // The last row arrives first.
  EVENTLIST: (element, rows) => {
    element.values = rows.toReversed();
  },
  ISSUEPLANLIST: writePlaces,
  ISSUEPLANLIST_TEXTBOX: writePlaces,
  // The settings of a row's smart data are the site's.
  CHECKLIST: (element, rows) => {
    element.values = rows.map((row, position) => {
      const { option_class = '', option_type = '', option_config = '' } = element.values[position] ?? {};
      return { ...row, option_class, option_type, option_config };
    });
  },
  HISTORYLIST: (element, rows, updates, newNumber) => {
    const kept = new Map(element.values.map(row => [row.sequence, row]));
    updates.forEach(({ action, sequence }, position) => {
      const row = rows[position];
      if (action === 'DELETE') kept.delete(sequence);
      else if (row) {
        const number = action === 'ADD' ? newNumber() : sequence;
        kept.set(number, { ...row, sequence: number });
      }
    });
    element.values = [...kept.values()];
  },
};

/** By places in the list as it stood: changes come last row first, and new rows stand at the end, in the order of the user. */
function writePlaces(element: StoredElement, rows: InputValue[], updates: InputValueUpdate[]): void {
  const list: (InputValue | undefined)[] = [...element.values];
  const added: InputValue[] = [];
  updates.forEach(({ action, sequence }, position) => {
    const row = rows[position];
    if (action === 'ADD' && row) added.unshift(row);
    else list[sequence] = action === 'DELETE' ? undefined : row;
  });
  element.values = [...list.filter(row => row !== undefined), ...added].map((row, place) => ({
    ...row,
    sequence: place + 1,
  }));
}

function joinText(element: StoredElement, rows: InputValue[]): void {
  element.value = rows
    .toSorted((a, b) => a.sequence - b.sequence)
    .map(({ value }) => value)
    .join('');
}

/** Stores what a chart's page has sent for one element. */
function write(hospital: Hospital, element: StoredElement, update: InputElementUpdate, userId: number): void {
  const updates = [update.values].flat();
  const provider_name = hospital.data.clinicians.find(it => it.userId === userId)?.fullName ?? '';
  const rows = updates.map(({ action: _, ...row }) => ({
    value_checked_ind: 0,
    option_class: '',
    option_type: '',
    option_config: '',
    ...row,
    value: _convertCharToAscii(String(row.value)),
    provider_name,
  }));
  element.data_patient_id ||= ++hospital.data.lastElementId;
  element.element_type ||= update.element_type;
  element.updt_dt_tm = dayjs().format('MM/DD/YYYY HH:mm:ss');
  const newNumber = () => ++hospital.data.lastElementId; // none is given twice
  (writers[element.element_type] ?? joinText)(element, rows, updates, newNumber);
}

const measures: Record<string, QualityMeasureReply> = {
  UC: {
    list: [
      {
        days: 4,
        keep_days: 0,
        days_target_default: 3,
        reason_to_keep: 'Strict output',
        reason_to_keep_dt_tm: '',
      },
    ],
  },
  SEPSIS: { ews: 5 },
  RESTRAINT: { active_cnt: 0, dc_cnt: 0, list: [] },
};

export const elementHandlers = {
  '/pt_data/quality_measures/get': ({ quality_measure }) => measures[quality_measure] ?? {},

  '/pt_data/input/get': ({ person_id, encntr_id, elements }, hospital) => ({
    encntr_reg_dt_tm: dayjs().subtract(3, 'day').format('MM/DD/YY HH:mm:ss'),
    elements: elements.map(({ element_type_id, team_id }) =>
      elementOf(hospital, { person_id, encntr_id, team_id: team_id || 0 }, Number(element_type_id)),
    ),
  }),

  '/pt_data/input/update': ({ elements, user_id, ...chart }, hospital) => {
    const rows = rowsOf(hospital, chart);
    for (const update of elements) {
      const element = elementOf(hospital, chart, update.element_type_id);
      write(hospital, element, update, user_id);
      element.encntr_id = chart.encntr_id;
      // The patient list shows these too.
      if (update.element_type_id === hospital.data.config.const_acuity_element_type_id)
        for (const row of rows) row.acuity_ind = Number(element.value || 0);
      for (const { overnight_followup } of rows)
        if (update.element_type_id === overnight_followup.element_type_id)
          overnight_followup.checked_ind = element.value === 'checked' ? 1 : 0;
    }
    return {};
  },
} satisfies Partial<Handlers>;
