/*
 * Supplies the chart page layout and answers two requests about an encounter: which components its
 * page shows, and the patient's demographics. seedHandoff builds the layout as plain component
 * records through the small helpers above it. The configuration handler reads the layout kept in
 * the hospital's data and passes its entries through withReport together with the page asked for.
 * Demographics are stored nowhere: they are worked out from the patient row at the time of the
 * request, so a changed row shows in the next answer.
 */
import type { ComponentDefinition, DaxelOptions } from '../../src/chart/resources';
import type { Demographics } from '../../src/records/demographics';
import { fields, issueOptions } from './fields';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { withReport } from './quickview';
import { Refusal } from './refusals';

/**
 * The given daxel_options are spread after the defaults, so a component overrides just what it
 * names: 'Tasks' gives element_type_id 313 and still has storage_level 'TEAM'. comp_options is
 * JSON already turned into text, not an object.
 */
const component = (
  name: string,
  header_title: string,
  daxel_options: DaxelOptions = {},
  comp_options = '',
): ComponentDefinition => ({
  comp_class: `k7r.daxel.${name}`,
  header_title,
  comp_options,
  daxel_options: { element_type: '', storage_level: 'TEAM', element_meaning: '', ...daxel_options },
  banner_ind: 0,
  related_elements: [],
});

/**
 * A heading is an ordinary InputComponent; what sets it apart is the element_type 'HEADER'. The
 * name is passed twice because it is both title and label.
 */
const header = (name: string) =>
  component('InputComponent', name, { element_type: 'HEADER', element_label: name });
const field = (title: string, options: DaxelOptions) => component('InputComponent', title, options);

/** What the site shows in every chart. Tests may change it. */
export function seedHandoff(): { layout: ComponentDefinition[] } {
  // A new list with new records comes from each call, so a test that changes one layout leaves the
  // next seed as it was. The order here is the order in which the configuration handler answers
  // them.
  return {
    layout: [
      component('QuickView', 'Quick View'),
      header('Handoff'),
      field('Patient Summary', fields.summary),
      field('Illness Severity', fields.illness),
      field('Follow Up Overnight', fields.followUp),
      field('Diet', fields.diet),
      field('Code Word', fields.codeWord),
      field('Surgery Date', fields.surgeryDate),
      field('Checklist', fields.checklist),
      field('Events', fields.events),
      field('Notes', fields.history),
      component('InputComponent', 'Issues', fields.issues, JSON.stringify(issueOptions)),
      component('TaskListComponent', 'Tasks', { element_type_id: 313 }, '{"show_day_night":true}'),
      header('Team'),
      component('CoverageComponent', 'Care Team'),
      component('DischPlanComponent', 'Discharge Plan', { element_type_id: 312 }, '{}'),
      component('NotifyComponent', 'Alerts'),
      header('Clinical'),
      component('AcuityComponent', 'Acuity'),
      component('ProblemComponent', 'Problems'),
      component('AllergyComponent', 'Allergies'),
      component('MedComponent', 'Medications'),
      component('FishboneComponent', 'Labs', {}, '{"show_chem10":true}'),
      component('CeResultComponent', 'Results', {}, '{"displayDCOrdersInactive":true}'),
      component(
        'CeResultComponent',
        'Documents',
        {},
        '{"eventSet":"DOCUMENTS","displayTemplate":"DOCUMENTLIST"}',
      ),
      component('IOTableComponent', 'Intake and Output'),
      component('TLDComponent', 'Tubes, Lines and Drains'),
      component('OrdersComponent', 'Orders'),
      component('ProcedureComponent', 'Procedures'),
    ],
  };
}

/** Nobody has made a layout for this visit: ZELLERBY, who waits for a team. */
const withoutLayout = 6127;

/**
 * Covers a single status, none at all, and two at once. demographicsOf picks by (encounterId + 3)
 * % 4: encounter 6127 gives 6130 % 4 = 2, the empty list. Adding an entry changes the divisor, and
 * with it the status of most encounters.
 */
const codeStatuses: Demographics['code_status'][] = [
  [{ order_as: 'Full Code', order_detail: 'Full Code, Start: 05/03/24', dnar: 0 }],
  [{ order_as: 'DNAR', order_detail: 'Do Not Attempt Resuscitation, Start: 05/03/24 10:15', dnar: 1 }],
  [],
  [
    { order_as: 'Full Code', order_detail: 'Full Code, Start: 05/03/24', dnar: 0 },
    { order_as: 'DNAR', order_detail: 'DNAR, Start: 05/04/24', dnar: 1 },
  ],
];

/**
 * Throws a Refusal for an unknown encounter rather than answering an empty record. Some fields
 * vary with the encounter id so that filled and empty values both occur, such as an isolation note
 * when the id divides by 4. The age gets its first lower-case word capitalised: "54 years" becomes
 * "54 Years".
 */
function demographicsOf({ data }: Hospital, encounterId: number): Demographics {
  const row = data.rows.find(({ encntr_id }) => encntr_id === encounterId);
  if (!row) throw new Refusal(`There is no encounter ${encounterId}`);
  // Names are stored as "LAST, FIRST"; one without ", " gives an empty first name. When the id
  // divides by 3, the preferred name is made from the first four letters: IMOGEN becomes "Imog".
  const firstName = row.patient_name.split(', ')[1] ?? '';
  return {
    patient_name: row.patient_name,
    preferred_name: row.encntr_id % 3 ? '' : firstName.charAt(0) + firstName.slice(1, 4).toLowerCase(),
    mrn: row.mrn,
    fin: row.fin,
    location: row.location,
    service: row.adt_service,
    admit_dt_tm: row.admit_dt_tm,
    admit_day: row.admit_day,
    birthdate: row.birth_date,
    status: row.status,
    attending: '',
    age: row.age.replace(/\b[a-z]/, letter => letter.toUpperCase()),
    sex: row.gender,
    pcp: '',
    weight_for_calc: '71 kg',
    height_for_calc: '170 cm',
    type: row.encntr_type,
    insurance: [{ type: 'Primary', name: 'Harbour Mutual' }],
    code_status: codeStatuses[(encounterId + 3) % codeStatuses.length] ?? [],
    custom_fields: [
      { field_name: 'Isolation', field_value: row.encntr_id % 4 ? '' : '<b>Contact</b> precautions' },
      { field_name: 'Language', field_value: 'English' },
    ],
  };
}

export const handoffHandlers = {
  '/data_page/config/get': ({ page_id, encntr_id }, { data }) => {
    // The visit without a layout gets page 0, no components and the error indicator, not a
    // Refusal. For other visits a page_id of 0 is answered as 900.
    const isMissing = encntr_id === withoutLayout;
    return {
      page_id: isMissing ? 0 : page_id || 900,
      compdef: isMissing ? [] : data.layout.map(entry => withReport(entry, page_id)),
      mobile_no_datapage_error_ind: isMissing ? 1 : 0,
      mobile_no_quickview_error_ind: 0,
    };
  },
  '/pt_data/demographics/get': ({ encntr_id }, hospital) => demographicsOf(hospital, encntr_id),
} satisfies Partial<Handlers>;
