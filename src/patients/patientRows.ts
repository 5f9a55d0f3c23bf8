import type { DAXELMobile } from '../app/DAXELMobile';
import { type PatientRowRecord, teamLabels } from '../records/records';
import { type Markup, markup } from '../ui';
import type { PatientSearchRecord } from './foundPatients';
import type { FoundPatient } from './resources';

type Shown = Pick<PatientSearchRecord, 'patient_name' | 'mrn' | 'gender' | 'age'>;

/** The user's own patients, to tap. `data-own` is the place in the list. */
export function ownPatientRows(patients: readonly PatientRowRecord[]): Markup {
  if (patients.length === 0) return markup`<p class="k7r-dm-no-patients">Your patient list is empty.</p>`;
  const teamOf = teamLabels(patients);
  return markup`<ul class="ui-list ui-long">${patients.map(
    (patient, index) =>
      markup`<li><button type="button" class="ui-row" data-own="${index}">${nameOf(patient, teamOf(patient))}<ui-icon name="next"></ui-icon></button></li>`,
  )}</ul>`;
}

/**
 * Who was found. `data-found` is the place in the list, `data-encounter` the place among the patient's encounters;
 * who has several is opened to choose one, if the encounter matters.
 */
export function foundPatientRows(
  { daxelMobileUtilities }: DAXELMobile,
  patients: readonly FoundPatient[],
  choosesEncounter: boolean,
): Markup {
  return markup`<ul class="ui-list">${patients.map((patient, index) => {
    const { encntr_list: encounters } = patient;
    if (encounters.length === 0)
      return markup`<li><div class="ui-row">${nameOf(patient)}<small class="ui-soft">No encounter</small></div></li>`;
    if (encounters.length === 1 || !choosesEncounter)
      return markup`<li><button type="button" class="ui-row" data-found="${index}" data-encounter="0">${nameOf(patient)}<ui-icon name="next"></ui-icon></button></li>`;
    return markup`
      <li>
        <details class="ui-collapsible">
          <summary class="ui-row">${nameOf(patient)}</summary>
          <p>Please select an encounter:</p>
          <ul class="ui-list">${encounters.map(
            ({ encntr_type, facility, nurse_unit, reg_dt_tm }, place) =>
              markup`<li><button type="button" class="ui-row" data-found="${index}" data-encounter="${place}"><span>${encntr_type}, ${facility} - ${nurse_unit}, ${daxelMobileUtilities._parseAndFormatDateContent(reg_dt_tm)}</span><ui-icon name="next"></ui-icon></button></li>`,
          )}</ul>
        </details>
      </li>`;
  })}</ul>`;
}

/** `team`: who stands there more than once is told apart by it. */
function nameOf({ patient_name, mrn, gender, age }: Shown, team = ''): Markup {
  const details = [mrn, gender, age].filter(detail => detail !== '');
  return markup`<span><b>${patient_name}</b><small class="ui-soft">${details.join('\u00a0\u00a0 ')}</small>${team && markup`<small class="ui-soft">${team}</small>`}</span>`;
}
