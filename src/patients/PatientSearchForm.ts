import { part } from '../app/pages/part';
import { Latest } from '../app/requests/Latest';
import type { FacilityRecord } from '../teams/resources';
import { enhance, markup, SelectList } from '../ui';
import type { MedServiceRecord, NurseUnitRecord, PatientSearchRequest } from './resources';
import { nameTerms } from './searchTerms';

interface SearchFormSettings {
  services: readonly MedServiceRecord[];
  facilities: readonly FacilityRecord[];
  /** Where the search begins. */
  facility: FacilityRecord | undefined;
  units: readonly NurseUnitRecord[];
  /** Where these units are: the user may have several facilities. */
  unitBuildings: string;
  /** The units of these buildings; nothing when they could not be asked for. */
  fetchUnits(buildings: string): Promise<readonly NurseUnitRecord[] | undefined>;
  onSearch(request: PatientSearchRequest): void;
  /** `request` may be another one now. */
  onChanged(): void;
  /** A search needs a facility. */
  onFacilityMissing(): void;
}

/** What no choice stands for: no code is 0. */
const any = 0;

/** The fields by which a patient is searched for. It keeps what was typed, whatever is drawn around it. */
export class PatientSearchForm {
  readonly element = markup`
    <form class="k7r-dm-patient-query" role="search">
      <label class="ui-field">
        <span class="ui-label">Patient Name:</span>
        <input name="patient_name" class="ui-input" enterkeyhint="search" autocomplete="off" autocapitalize="words" autocorrect="off" spellcheck="false" data-clearable>
      </label>
      <details class="ui-collapsible">
        <summary>More Filters</summary>
        <div>
          <label class="ui-field">
            <span class="ui-label">MRN:</span>
            <input name="mrn" class="ui-input" enterkeyhint="search" autocomplete="off" autocorrect="off" spellcheck="false">
          </label>
          <label class="ui-field">
            <span class="ui-label">FIN:</span>
            <input name="fin" class="ui-input" enterkeyhint="search" autocomplete="off" autocorrect="off" spellcheck="false">
          </label>
          <p class="ui-error" hidden><ui-icon name="error"></ui-icon>This field is required.</p>
          <label class="ui-check"><input type="checkbox" name="inpatient_only" checked>Limit to Inpatients</label>
        </div>
      </details>
      <button type="submit" class="ui-button ui-primary ui-wide" disabled><ui-icon name="search"></ui-icon>Search</button>
    </form>`.toElement();
  readonly nameField = this._field('patient_name');
  private readonly _mrn = this._field('mrn');
  private readonly _fin = this._field('fin');
  private readonly _inpatientOnly = this._field('inpatient_only');
  private readonly _moreFilters = part(this.element, 'details', HTMLDetailsElement);
  private readonly _facilityNote = part(this.element, '.ui-error', HTMLElement);
  private readonly _button = part(this.element, '[type="submit"]', HTMLButtonElement);
  private readonly _unit = new SelectList<number>({
    label: 'Unit Location:',
    onChange: () => this._changed(),
  });
  private readonly _facility: SelectList;
  private readonly _service: SelectList<number>;
  private readonly _unitLoads = new Latest();
  private _unitBuildings: string;

  constructor(private readonly _settings: SearchFormSettings) {
    const { services, facilities, facility, units } = _settings;
    this._unitBuildings = _settings.unitBuildings;
    // A facility may have no building: what tells it from the others is its code.
    this._facility = new SelectList({
      label: 'Facility:',
      options: facilities.map(({ code, name }) => ({ value: code, label: name })),
      value: facility?.code,
      onChange: () => void this._changeFacility(),
    });
    this._service = new SelectList({
      label: 'ADT Service:',
      options: [
        { value: any, label: 'All Services' },
        ...services.map(({ med_service_cd, med_service_name }) => ({
          value: med_service_cd,
          label: med_service_name,
        })),
      ],
      value: any,
      onChange: () => this._changed(),
    });
    this._moreFilters.before(this._unit.element);
    this._facilityNote.before(this._facility.element);
    this._facilityNote.after(this._service.element);
    this._offerUnits(units);
    enhance(this.element);
    this.element.addEventListener('input', () => this._changed());
    this.element.addEventListener('submit', event => {
      event.preventDefault();
      this._search();
    });
  }

  /** What is asked for as the fields stand. */
  get request(): PatientSearchRequest {
    const unit = this._chosen(this._unit);
    const service = this._chosen(this._service);
    return {
      inpatient_only_ind: this._inpatientOnly.checked ? 1 : 0,
      ...(this._mrn.value && { mrn: this._mrn.value }),
      ...(this._fin.value && { fin: this._fin.value }),
      ...(this.nameField.value.trim() && { patient_name: nameTerms(this.nameField.value) }),
      building_list: unit ? this._unitBuildings : this._buildings(),
      ...(unit && { nurse_unit_cd: unit }),
      ...(service && { med_service_cd: service }),
    };
  }

  /** While a search runs. */
  set isBusy(isBusy: boolean) {
    this._button.ariaBusy = String(isBusy);
  }

  private _field(name: string): HTMLInputElement {
    return part(this.element, `[name="${name}"]`, HTMLInputElement);
  }

  private _changed(): void {
    const isTyped = [this.nameField, this._mrn, this._fin].some(({ value }) => value.trim() !== '');
    this._button.disabled = !isTyped && !this._chosen(this._unit) && !this._chosen(this._service);
    this._settings.onChanged();
  }

  private _chosen(list: SelectList<number>): number {
    return list.values[0] ?? any;
  }

  private _offerUnits(units: readonly NurseUnitRecord[]): void {
    this._unit.options = [
      { value: any, label: 'All Units' },
      ...units.map(({ unit_cd, unit_name }) => ({ value: unit_cd, label: unit_name })),
    ];
    this._unit.values = [any];
    this._unit.disabled = units.length === 0;
    this._unit.element.ariaBusy = 'false';
    this._changed();
  }

  /** The units before were another facility's: nobody searches with them. */
  private async _changeFacility(): Promise<void> {
    this._facilityNote.hidden = true;
    const isLatest = this._unitLoads.start();
    this._offerUnits([]);
    const buildings = this._buildings();
    if (!buildings) return;
    this._unitBuildings = buildings;
    this._unit.element.ariaBusy = 'true';
    const units = await this._settings.fetchUnits(buildings);
    if (isLatest()) this._offerUnits(units ?? []);
  }

  /** Nothing while no facility is chosen. */
  private _buildings(): string | undefined {
    const [code] = this._facility.values;
    return this._settings.facilities.find(facility => facility.code === code)?.building_cd_list;
  }

  private _search(): void {
    const hasFacility = this._buildings() !== undefined;
    this._facilityNote.hidden = hasFacility;
    if (!hasFacility) {
      this._moreFilters.open = true;
      this._facility.button.focus();
      this._settings.onFacilityMissing();
      return;
    }
    // The phone's keyboard gives way to the results.
    for (const field of [this.nameField, this._mrn, this._fin]) field.blur();
    this._settings.onSearch(this.request);
  }
}
