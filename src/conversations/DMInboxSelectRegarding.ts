import type { DAXELMobile } from '../app/DAXELMobile';
import { endComponentsIn } from '../framework';
import type { EncounterSearchRecord, PatientSearchRecord, PickPatient } from '../patients/foundPatients';
import type { CoverageKind } from '../recipients/coverageRows';
import { DMCoverageSelect } from '../recipients/DMCoverageSelect';
import type { EntityToken } from '../recipients/EntityToken';
import { openTab } from '../recipients/openTab';
import { screenClass } from '../start';
import { markup, pages } from '../ui';

/** The patient whom something is about. */
export interface RegardingEntity extends EntityToken, Omit<PatientSearchRecord, 'patient_name' | 'age'> {
  parent_entity_name: 'ENCOUNTER';
}

interface RegardingOptions {
  /** Offers the encounters of a searched patient who has several; otherwise the first is taken. */
  select_encounter?: boolean;
  title?: string;
  /** The question under the title. */
  sub_header?: string;
  include_patient_list?: boolean;
  include_patient_search?: boolean;
  /** With it teams and services are offered, too. */
  fnGroupSelected?(group: EntityToken): void;
}

type PickRegarding = (patient: RegardingEntity, encounter: EncounterSearchRecord) => void;

interface Tab {
  name: string;
  picker: { render(): HTMLElement; readonly signal: AbortSignal };
}

/**
 * The page that asks whom something is about. One object serves any number of times: after a pick it opens afresh.
 * Who goes back without one finds it as it was left, if it was opened as a main page.
 */
export class DMInboxSelectRegarding {
  private _page: HTMLElement | undefined;
  private _tabs: Tab[] = [];

  /** The callback leaves the page, with `goBack()` or for another one. */
  constructor(
    readonly parent: DAXELMobile,
    readonly fnEntitySelected: PickRegarding,
    readonly options: RegardingOptions = {},
  ) {}

  /** The page to open. */
  get jqDom(): HTMLElement {
    const hasEnded = this._tabs.some(({ picker }) => picker.signal.aborted);
    return this._page && !hasEnded ? this._page : this.render();
  }

  render(): HTMLElement {
    const { title, sub_header } = this.options;
    this._tabs = this._makeTabs();
    const page = markup`
      <div class="ui-page">
        <header class="ui-header">
          <button type="button" class="ui-icon-button" aria-label="Back"><ui-icon name="back"></ui-icon></button>
          <h1>${typeof title === 'string' ? title : 'Expand Inbox'}</h1>
        </header>
        <main class="ui-content">
          <h2>${typeof sub_header === 'string' ? sub_header : 'Show messages concerning a...'}</h2>
          ${
            this._tabs.length > 1 &&
            markup`<nav class="ui-tabs k7r-dm-page-tabs">${this._tabs.map(({ name }) => markup`<button type="button">${name}</button>`)}</nav>`
          }
          ${this._tabs.map(({ name }) => markup`<section aria-label="${name}"></section>`)}
        </main>
      </div>`.toElement();
    page.querySelector('header > button')?.addEventListener('click', () => this.parent.goBack());
    for (const [index, button] of page.querySelectorAll('nav > button').entries())
      button.addEventListener('click', () => this._open(page, index));
    this._page = page;
    this._open(page, 0);
    return page;
  }

  /** For who has opened it as a main page, which stays in the document until then. */
  end(): void {
    const page = this._page;
    this._page = undefined;
    if (!page) return;
    this.parent.closePage(page);
    endComponentsIn(page);
    page.remove();
  }

  private _makeTabs(): Tab[] {
    const { parent, options } = this;
    const { include_patient_list = true, include_patient_search = true, select_encounter } = options;
    const PatientSelect = screenClass('DMPatientSelect');
    const tab = (name: string, isList: boolean): Tab => ({
      name,
      picker: new PatientSelect(parent, this._picked, {
        ...(select_encounter !== undefined && { select_encounter }),
        show_patient_list: isList,
        show_patient_search: !isList,
      }),
    });
    const picked = (group: EntityToken) => this._leaveWith(() => options.fnGroupSelected?.(group));
    const groupTab = (name: string, kind: CoverageKind): Tab => ({
      name,
      picker: new DMCoverageSelect(parent, picked, () => {}, {}, [kind]),
    });
    return [
      ...(include_patient_list ? [tab('Pt List', true)] : []),
      ...(include_patient_search ? [tab('Pt Search', false)] : []),
      ...(options.fnGroupSelected ? [groupTab('Team', 'TEAM'), groupTab('Service', 'SERVICE')] : []),
    ];
  }

  /** What a tab shows is loaded when it is first opened. */
  private _open(page: HTMLElement, index: number): void {
    const section = openTab(page, index);
    const picker = this._tabs[index]?.picker;
    if (picker && section && !section.firstChild) section.append(picker.render());
  }

  private readonly _picked: PickPatient = (patient, encounter) => {
    const { person_id, patient_name, mrn, gender, birth_dt_tm, race } = patient;
    const entity: RegardingEntity = {
      parent_entity_name: 'ENCOUNTER',
      parent_entity_id: encounter.encntr_id,
      display_name: patient_name,
      person_id,
      mrn,
      gender,
      birth_dt_tm,
      race,
    };
    this._leaveWith(() => this.fnEntitySelected(entity, encounter));
  };

  /** The next time the page opens afresh. */
  private _leaveWith(hand: () => void): void {
    hand();
    if (this._page !== pages.active) this.end();
  }
}
