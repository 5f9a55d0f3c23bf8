import type { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter } from '../app/navFilter';
import { earlierResults } from '../app/pages/earlierResults';
import { tryAsk } from '../app/requests/ask';
import { insist } from '../app/requests/insist';
import { Latest } from '../app/requests/Latest';
import type { ReplyOf, RequestOf, Resource } from '../app/requests/Resources';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import type { FacilityRecord } from '../teams/resources';
import { announce, markup, pages } from '../ui';
import './DMPatientSelect.css';
import { type PatientRowRecord, readPatients } from '../records/records';
import template from './DMPatientSelect.html?raw';
import type { EncounterSearchRecord, PickPatient } from './foundPatients';
import { PatientSearchForm } from './PatientSearchForm';
import { foundPatientRows, ownPatientRows } from './patientRows';
import type { FoundPatient, MedServiceRecord, NurseUnitRecord, PatientSearchRequest } from './resources';
import { normalisedName } from './searchTerms';

interface PatientSelectOptions {
  /** Offers the encounters of a found patient who has several; otherwise the first is taken. */
  select_encounter: boolean;
  show_patient_list: boolean;
  show_patient_search: boolean;
}

interface PatientSelectData {
  list_state: 'loading' | 'loaded' | 'failed';
  /** The user's own. */
  patients: PatientRowRecord[];
  search_state: 'loading' | 'loaded' | 'failed';
  is_searching: boolean;
  /** Null before the first search. */
  found: FoundPatient[] | null;
  /** The name by which these were searched for. */
  searched_name: string;
  /** The form asks for others by now. */
  are_earlier: boolean;
}

const defaults: ComponentDefaults<DMPatientSelect> = {
  templates: { k7r_tpl_dm_patient_select: template },
  initList: [
    { method: '_loadPatientList', blocks: false },
    { method: '_loadSearch', blocks: false },
  ],
  uiBindings: {
    list_state: ['.k7r-dm-own-patients'],
    search_state: true,
    is_searching: ['.k7r-dm-found-patients'],
    found: ['.k7r-dm-found-patients'],
    are_earlier: ['.k7r-dm-found-patients'],
  },
  data: {
    list_state: 'loading',
    patients: [],
    search_state: 'loading',
    is_searching: false,
    found: null,
    searched_name: '',
    are_earlier: false,
  },
};

/** In milliseconds: by then somebody may have been admitted. */
const freshFor = 5 * 60_000;

/** Offers patients to pick one, with an encounter: those of the user's own list, and those found in the hospital. */
export class DMPatientSelect extends ComponentBase<PatientSelectData> {
  private readonly _shown: PatientSelectOptions;
  private readonly _searches = new Latest();
  private _form: PatientSearchForm | undefined;
  /** What has found those on screen. */
  private _foundBy = '';
  /** When the user's own patients came; 0 before that. */
  private _listedAt = 0;

  /** What follows a pick is the creator's affair. */
  constructor(
    parent: DAXELMobile,
    private readonly _fnPatientSelected: PickPatient,
    options?: Partial<PatientSelectOptions>,
  ) {
    super('DMPatientSelect', defaults, parent);
    this._shown = {
      select_encounter: true,
      show_patient_list: false,
      show_patient_search: true,
      ...options,
    };
  }

  /** The list needs nothing of what the search asks for. */
  async _loadPatientList(resolve: Resolve): Promise<void> {
    if (this._shown.show_patient_list) {
      this.data.list_state = 'loading';
      const reply = await tryAsk(
        this,
        '_loadPatientList',
        '/pt_list/get',
        { apply_user_prefs_ind: 1, mobile_ind: 1 },
        { action: 'open patient search', givesWay: true },
      );
      if (reply) {
        this.data.patients = readPatients(reply);
        this._listedAt = Date.now();
      }
      // Without a network those from before can still be picked.
      this.data.list_state = this._listedAt ? 'loaded' : 'failed';
    }
    resolve();
  }

  async _loadSearch(resolve: Resolve): Promise<void> {
    if (!this._shown.show_patient_search) {
      // For a search that opens beside the list: the session remembers the answers.
      void tryAsk(this, '_loadSearch', '/get_med_services', {}, { cached: true, timeout: 25_000 });
      void tryAsk(this, '_loadSearch', '/facility/list/get', {}, { cached: true });
    } else {
      this.data.search_state = 'loading';
      this._form = await this._makeForm();
      this.data.search_state = this._form ? 'loaded' : 'failed';
      this.flush();
      if (this._form?.nameField.getClientRects().length) this._form.nameField.focus({ preventScroll: true });
    }
    resolve();
  }

  /** Not before: one that nobody opens is never ended. */
  protected override _init(): void {
    this.own(pages.onChange(page => page.contains(this.jqDom) && this._followTime()));
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { list_state, patients, search_state, found, is_searching } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_patient_select', {
      ...this._shown,
      own_patients: list_state === 'loaded' ? ownPatientRows(patients) : placeholder(list_state, 'list'),
      search: search_state === 'loaded' ? null : placeholder(search_state, 'search'),
      found: is_searching ? placeholder('loading') : found && this._renderFound(found),
    });
    if (parts) return element;
    if (this._form) element.querySelector('.k7r-dm-patient-search')?.append(this._form.element);
    element.addEventListener('click', ({ target }) => {
      const control = target instanceof Element && target.closest('button');
      if (control) this._tapped(control.dataset);
    });
    return element;
  }

  /** It may have been loaded long before its page is opened: that shows no failure from then, and nobody is missing. */
  private _followTime(): void {
    if (!this.parent.password) return; // who has put it off comes back here, and would be asked for it again at once
    const { list_state } = this._data;
    const isOld = Math.abs(Date.now() - this._listedAt) > freshFor;
    if (list_state === 'failed' || (list_state === 'loaded' && isOld)) void this._loadPatientList(() => {});
  }

  private _renderFound(found: readonly FoundPatient[]) {
    const { searched_name, are_earlier } = this._data;
    const rows = found.length > 0 && foundPatientRows(this.parent, found, this._shown.select_encounter);
    if (are_earlier) return rows && earlierResults(searched_name, rows);
    return markup`
      <h2>Patients Found:</h2>
      ${rows || markup`<p role="status">No matches for "${searched_name}".</p>`}`;
  }

  private _tapped({ own, found, encounter, retry }: DOMStringMap): void {
    if (retry === 'list') void this._loadPatientList(() => {});
    if (retry === 'search') void this._loadSearch(() => {});
    const row = own && this._data.patients[Number(own)];
    if (row) this._pickOwn(row);
    const patient = found && this._data.found?.[Number(found)];
    if (!patient) return;
    const { encntr_list, ...record } = patient;
    const chosen = encntr_list[Number(encounter)];
    if (chosen) this._fnPatientSelected({ ...record }, { ...chosen });
  }

  private _pickOwn(row: PatientRowRecord): void {
    const { person_id, patient_name, mrn, gender, age, encntr_id, status, facility, disch_dt_tm } = row;
    this._fnPatientSelected(
      { person_id, patient_name, mrn, gender, birth_dt_tm: row.birth_date, age, race: '' },
      {
        encntr_id,
        fin: '',
        encntr_type: '',
        status,
        facility,
        nurse_unit: row.unit,
        reg_dt_tm: row.admit_dt_tm,
        disch_dt_tm,
        med_service: row.adt_service,
      },
    );
  }

  /** With the user's facilities, and with the units of them all. Nothing when something could not be asked for. */
  private async _makeForm(): Promise<PatientSearchForm | undefined> {
    const { parent } = this;
    const [medServices, facilityList] = await Promise.all([
      this._insist('/get_med_services', {}, 'retrieve medical services', 25_000),
      tryAsk(this, '_loadSearch', '/facility/list/get', {}, { cached: true, action: 'open patient search' }),
    ]);
    if (!medServices || !facilityList) return undefined;
    const facilities = readFacilities(facilityList.facility_list);
    const saved = savedNavFilter(parent.userPrefs).facility.map(({ code }) => code);
    const own = facilities.filter(({ code }) => saved.includes(code));
    const building_cd_list = own
      .map(facility => facility.building_cd_list)
      .filter(Boolean)
      .join();
    const units = building_cd_list
      ? await this._insist('/facility/get_nurse_units', { building_cd_list }, 'retrieve nurses units', 20_000)
      : { unit_list: [] };
    return (
      units &&
      new PatientSearchForm({
        services: readServices(medServices.med_service_list),
        facilities,
        facility: own.at(-1),
        units: readUnits(units.unit_list),
        unitBuildings: building_cd_list,
        fetchUnits: buildings => this._fetchUnits(buildings),
        onSearch: request => void this._searchPatients(request),
        onChanged: () => this._compareFound(),
        onFacilityMissing: () =>
          parent.showNotification('Please fill out all required fields.', { type: 'error' }),
      })
    );
  }

  private async _fetchUnits(building_cd_list: string): Promise<NurseUnitRecord[] | undefined> {
    const reply = await tryAsk(
      this,
      '_fetchUnits',
      '/facility/get_nurse_units',
      { building_cd_list },
      { cached: true, timeout: 20_000, action: 'retrieve nurse units' },
    );
    return reply && readUnits(reply.unit_list);
  }

  /** Nothing when the user has given up, or has turned to another page meanwhile. */
  private async _insist<R extends Resource>(
    resource: R,
    request: RequestOf<R>,
    action: string,
    timeout: number,
  ): Promise<ReplyOf<R> | undefined> {
    const page = () => this.jqDom.closest<HTMLElement>('.ui-page');
    const reply = await insist(this, '_loadSearch', resource, request, {
      cached: true,
      timeout,
      action,
      isLatest: () => page() === pages.active,
      dialog: {
        error_title: 'Unable to Add Patient',
        error_description:
          'This is likely due to poor internet connectivity. Check your connection and try again or go back to the patient list.',
      },
    });
    const left = page();
    if (!reply && left && left === pages.active) this.parent.closePage(left);
    return reply;
  }

  async _searchPatients(request: PatientSearchRequest): Promise<void> {
    const { parent, data, _form: form } = this;
    if (!form) return;
    const isLatest = this._searches.start();
    const name = normalisedName(form.nameField.value);
    const asked = JSON.stringify(request);
    data.is_searching = form.isBusy = true;
    const resource = '/patient/search';
    const action = 'open patient search';
    const reply = await tryAsk(this, '_searchPatients', resource, request, { action, isLatest });
    if (!isLatest()) return;
    data.is_searching = form.isBusy = false;
    if (!reply) return;
    if (textOf(reply.status).trim().toUpperCase() === 'TIMEOUT') {
      parent.showNotification(
        markup`<p><b><big>Search took too long.</big></b></p><p>Please try a more specific search criteria.</p><p>If this error persists, please contact IT Services.</p>`,
        { type: 'error' },
      );
      return;
    }
    if (!Array.isArray(reply.patient_list)) {
      const context = { component: this.className, method: '_searchPatients', resource, payload: request };
      parent.reportFailure('The answer holds no patient_list.', { ...context, action });
      return;
    }
    data.searched_name = name;
    data.found = readFound(reply.patient_list);
    this._foundBy = asked;
    this._compareFound();
    if (!data.are_earlier) this._bringFoundIntoView(data.found.length);
  }

  private _compareFound(): void {
    this.data.are_earlier =
      this._data.found !== null && JSON.stringify(this._form?.request) !== this._foundBy;
  }

  private _bringFoundIntoView(count: number): void {
    this.flush();
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.jqDom
      .querySelector('.k7r-dm-found-patients')
      ?.scrollIntoView({ block: 'start', behavior: isStill ? 'auto' : 'smooth' });
    if (count > 0) announce(count === 1 ? '1 patient found' : `${count} patients found`);
  }
}

function placeholder(state: 'loading' | 'failed' | 'loaded', retry?: 'list' | 'search') {
  if (state === 'loading')
    return markup`<div class="k7r-dm-loading" role="status"><span class="ui-spinner"></span><span class="ui-unseen">Loading</span></div>`;
  const what = retry === 'list' ? 'Your patient list' : 'The patient search';
  return markup`
    <p class="ui-note ui-bad"><ui-icon name="error"></ui-icon><span>${what} could not be loaded.</span></p>
    <button type="button" class="ui-button ui-wide" data-retry="${retry}"><ui-icon name="refresh"></ui-icon>Try Again</button>`;
}

const readFacilities = listOf(
  recordReader<FacilityRecord>({ code: textOf, name: textOf, building_cd_list: textOf }),
);

const readServices = listOf(
  recordReader<MedServiceRecord>({ med_service_cd: numberOf, med_service_name: textOf }),
);

const readUnits = listOf(recordReader<NurseUnitRecord>({ unit_cd: numberOf, unit_name: textOf }));

/** Whoever picks a patient gets exactly these members. */
const readFound = listOf(
  recordReader<FoundPatient>({
    person_id: numberOf,
    patient_name: textOf,
    mrn: textOf,
    gender: textOf,
    birth_dt_tm: textOf,
    age: textOf,
    race: textOf,
    encntr_list: listOf(
      recordReader<EncounterSearchRecord>({
        encntr_id: numberOf,
        fin: textOf,
        encntr_type: textOf,
        status: textOf,
        facility: textOf,
        nurse_unit: textOf,
        reg_dt_tm: textOf,
        disch_dt_tm: textOf,
        med_service: textOf,
      }),
    ),
  }),
);
