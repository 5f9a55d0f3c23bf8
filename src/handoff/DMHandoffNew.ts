import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import { DMOverlayHelper } from '../app/dialogs/DMOverlayHelper';
import { part } from '../app/pages/part';
import { forgetWish } from '../app/pages/wishes';
import { isOn } from '../app/requests/reading';
import { isOffered, isQuickView } from '../chart/layout';
import { ChangedElsewhere, isTooSoon, tellNotSaved } from '../chart/notSaved';
import type { DMHandoffPageComponent } from '../chart/PageComponent';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, loadingPageOf, opaque, type Resolve } from '../framework';
import { logPatients } from '../records/logPatients';
import {
  identityOf,
  longWord,
  type PatientRowRecord,
  pageIdOf,
  type RowIdentity,
  type TeamInfoRecord,
  teamLabels,
  teamOf,
} from '../records/records';
import { checkMembership, screenClass } from '../start';
import { closeDoneToast, closeToast, onActions, onSwipe, pages } from '../ui';
import { ChartLayout } from './ChartLayout';
import { DMHandoffBanner } from './DMHandoffBanner';
import './DMHandoffNew.css';
import type { PageLayout } from '../chart/resources';
import template from './DMHandoffNew.html?raw';
import { DMHandoffSelectPatient } from './DMHandoffSelectPatient';
import { DMHandoffSelectSection } from './DMHandoffSelectSection';
import type { DMVoiceButton } from './DMVoiceButton';
import { LayoutComponents } from './LayoutComponents';
import { isSameRow, labelOf, nameOf, placeInList } from './neighbours';

/** What the page is built with: one patient on one team, and those the user can move on to. */
interface HandoffData extends RowIdentity {
  page_id: number;
  pt_list: PatientRowRecord[];
  team_info: TeamInfoRecord[];
  /** From an encounter that need not be on the list. */
  patient_name?: string;
  encntr_class?: string | null;
  mobile_page_id?: number | null;
  hide_code_status_section?: boolean;
}

interface HandoffPageData extends HandoffData {
  /** Absent while it is on its way. */
  page_layout: PageLayout | undefined;
  /** Empty: what the chart opens with. Else a section, or "component:" and its title. */
  section_selected: string;
  unsaved_changes: boolean;
  /** Something could not be loaded. */
  child_api_error: boolean;
  is_member_team: boolean;
  show_overlay: boolean;
}

const banner = '.k7r-jq-dm-handoff-banner';
const panels = '.k7r-dm-handoff-panels';
const section = '.k7r-jq-dm-handoff-section';
const footer = '.k7r-jq-dm-handoff-footer';

const defaults: ComponentDefaults<DMHandoffNew> = {
  templates: { k7r_tpl_dm_handoff_page_new: template },
  initList: [
    { method: '_fetchLayout', preventRender: true },
    { method: '_createLogHipaa', blocks: false },
  ],
  uiBindings: {
    unsaved_changes: [footer],
    page_layout: [section],
    section_selected: [section],
    child_api_error: ['.k7r-jq-dm-handoff-error'],
    show_overlay: ['.k7r-jq-dm-handoff-overlay'],
  },
  dataBindings: {
    section_selected: { methods: ['_registerComponentsForDisplay'] },
    show_overlay: { methods: ['_overlayClosed'] },
  },
  data: {
    page_layout: undefined,
    section_selected: '',
    unsaved_changes: false,
    child_api_error: false,
  },
};

const charts = new Set<DMHandoffNew>();

/** A patient's chart as one team hands it over. The user goes on to other patients of the list without leaving it. */
export class DMHandoffNew extends ComponentBase<HandoffPageData> {
  readonly selectPatientPanel: DMHandoffSelectPatient;
  readonly selectSectionPanel: DMHandoffSelectSection;
  private readonly _components = new LayoutComponents(this, {
    componentsChanged: () => this._readFlags(),
    sectionWished: choice => {
      this.data.section_selected = choice;
    },
  });
  private readonly _layout = new ChartLayout(this, this._data, {
    layoutCame: layout => this._takeLayout(layout),
    layoutMissing: () => {
      this.data.section_selected = '';
      this._components.clear();
    },
    isWriting: () => this._data.unsaved_changes || this._isSaving,
  });
  private _isSaving = false;

  constructor(parent: DAXELMobile, data: HandoffData) {
    super('DMHandoffNew', defaults, parent, {
      ...data,
      pt_list: opaque(data.pt_list),
      team_info: opaque(data.team_info),
      show_overlay: phoneStorage.getItem('show_overlay') === null,
    });
    this.selectPatientPanel = new DMHandoffSelectPatient(parent, this._data);
    this.selectSectionPanel = new DMHandoffSelectSection(this.data);
    this._data.is_member_team = this._getTeamInfo()?.user_is_member === 1;
    this._answerEvents();
    charts.add(this);
  }

  /** A chart that is open already comes back with all that is typed in it, and loads the rest again. */
  override render(): HTMLElement {
    const isSame = (other: DMHandoffNew) => other.state !== 'new' && isSameRow(other._data, this._data);
    const open = this.state === 'new' && [...charts].find(isSame);
    if (!open) return super.render();
    this.destroy();
    open._comeBack(this._data);
    return open.jqDom;
  }

  /** The chart's team, as far as the user's lists know it. */
  _getTeamInfo(): TeamInfoRecord | undefined {
    return teamOf(this._data, this._data.team_info);
  }

  protected override _renderLoading(): HTMLElement {
    const page = loadingPageOf(this._patientName);
    page.setAttribute('location_hash', this._address);
    return page;
  }

  protected override _init(): void {
    const { row } = this._place();
    if (row) logPatients('HANDOFF_PAGE_LOADED', [row], row);
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_page_new', this._buildDataOptionsTpl());
    this.fillSlot(element, 'handoff-banner', () => this._createBanner());
    this.fillSlot(element, 'helper-overlay', () => new DMOverlayHelper(this.parent, this.data));
    if (this.parent.featureEnabled('VOICE'))
      // The same one stays: it may still be carrying out what was said.
      this.fillSlot<DMVoiceButton>(
        element,
        'voice-button',
        ([former]) => former ?? this._createVoiceButton(),
      );
    if (!parts) this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { page_layout, section_selected, pt_list, ...data } = this._data;
    const { row, previous, next } = this._place();
    return {
      ...data,
      address: this._address,
      title: this._title,
      has_patients: pt_list.length > 0,
      section: page_layout && nameOfSection(page_layout, section_selected),
      team: row && teamLabels(pt_list)(row), // the next chart may be the same patient's
      previous: previous && toNeighbour(labelOf(pt_list, previous)),
      next: next && toNeighbour(labelOf(pt_list, next)),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const { data, parent, selectPatientPanel, selectSectionPanel } = this;
    element.querySelector('main')?.append(this._components.element);
    coverPage(element, data.show_overlay);
    const openSections = () => {
      this._components.makeAll();
      selectSectionPanel.open();
    };
    onActions(element, {
      back: () => {
        if (data.section_selected) data.section_selected = '';
        else parent.goBack();
      },
      patients: () => selectPatientPanel.open(),
      sections: openSections,
      previous: () => this._switchPatients(this._place().previous),
      next: () => this._switchPatients(this._place().next),
      retry: () => this._retry(),
      save: () => void this._save(),
      discard: () => this._discard(),
    });
    onSwipe(element, direction => {
      if (data.show_overlay) return;
      if (direction === 'left') openSections();
      else if (data.pt_list.length > 0) selectPatientPanel.open();
    });
    element.addEventListener('backkey', press => {
      if (!data.show_overlay) return;
      press.preventDefault();
      data.show_overlay = false;
    });
  }

  protected override _afterInDocument(): void {
    this.parent.preventOverScrollOnPageComponent(this, this.jqDom);
  }

  /** Whoever opened it, the page is over when the user has left it. */
  protected override _postRefresh(full: boolean, oldElement: HTMLElement): void {
    if (full) this.parent.replaceWith(oldElement, this.jqDom, undefined, true);
  }

  protected override _destroy(): void {
    charts.delete(this);
    this._closePanels();
    const { ended } = this.parent.session;
    if (!this._isSaving && this._data.unsaved_changes) tellDropped(this.parent, this._patientName);
    this._components.clear();
    if (!ended) this._readFlags(); // the user has left the edits behind
  }

  /** The list is that of who opens it now. Where the code status was to be hidden, it may be shown by now. */
  private _comeBack({ pt_list, team_info, patient_name, hide_code_status_section }: HandoffData): void {
    const { _data: data } = this;
    Object.assign(data, { pt_list, team_info, patient_name: patient_name ?? this._patientName });
    data.hide_code_status_section &&= hide_code_status_section;
    const { pageHistory } = this.parent;
    const place = pageHistory.findIndex(({ page }) => page === this.jqDom);
    if (place >= 0 && pages.active !== this.jqDom) pageHistory.splice(place, 1); // it goes to the end
    this._createLogHipaa();
    if (this._isReadOnly() && this._getTeamInfo()?.user_is_member === 1) this._allowEdits();
    else this._components.renew();
    this.redraw(banner, panels, footer);
  }

  private get _patientName(): string | undefined {
    const { row } = this._place();
    return row ? nameOf(this._data.pt_list, row) : this._data.patient_name;
  }

  /** What a screen reader says when the chart opens. */
  private get _title(): string {
    const { pt_list, patient_name } = this._data;
    const { row } = this._place();
    return ['Handoff', row ? labelOf(pt_list, row) : patient_name].filter(Boolean).join(': ');
  }

  /** The start router finds the patient on screen by it again. */
  private get _address(): string {
    const { person_id, encntr_id, service_cd, team_id, sub_team_id, page_id } = this._data;
    return (
      `handoff-data?person_id=${person_id}&encntr_id=${encntr_id}&service_cd=${service_cd}` +
      `&team_id=${team_id}&sub_team_id=${sub_team_id}&page_id=${page_id}`
    );
  }

  private _answerEvents(): void {
    const onSetHandoffPatient = (row: RowIdentity) => {
      if (pages.active === this.jqDom) this._switchPatients(row);
    };
    const onUserJoinTeam = () => {
      if (!this._isReadOnly()) return;
      const { team_list = [] } = this.parent.userPrefs; // these were joined, and no others
      if (team_list.some(({ code }) => Number(code) === this._data.team_id)) this._allowEdits();
      else this.redraw(banner); // its warning still holds
    };
    this.parent.mediator.listen(this, { onSetHandoffPatient, onUserJoinTeam });
  }

  private _place() {
    return placeInList(this._data.pt_list, this._data);
  }

  private _isReadOnly(): boolean {
    return isOn(this.parent.userPrefs.team_read_only_sec) && !this._data.is_member_team;
  }

  /** The user has become a member of its team. */
  private _allowEdits(): void {
    this._data.is_member_team = true;
    this._setupComponents();
  }

  private _createBanner(): DMHandoffBanner {
    const { person_id, encntr_id, is_member_team, hide_code_status_section } = this._data;
    const team = this._getTeamInfo();
    return new DMHandoffBanner(this.parent, {
      person_id,
      encntr_id,
      listed_name: this._patientName,
      is_member_team,
      team_info: team ? [team] : [],
      hide_code_status_section,
    });
  }

  private _createVoiceButton(): DMVoiceButton {
    const VoiceButton = screenClass('DMVoiceButton');
    return new VoiceButton(this.parent, { selected_page: 'HANDOFF' });
  }

  // What the chart shows

  _fetchLayout(resolve?: Resolve): Promise<void> {
    return this._layout.load(resolve);
  }

  private _takeLayout(layout: PageLayout): void {
    if (!isOffered(layout.compdef, this._data.section_selected)) this.data.section_selected = '';
    this.data.page_layout = layout;
    this._setupComponents();
  }

  _setupComponents(): void {
    const { page_layout, page_id } = this._data;
    if (!page_layout) return;
    this._components.setUp(page_layout, {
      ...identityOf(this._data),
      page_id,
      is_read_only: this._isReadOnly(),
    });
  }

  _overlayClosed(resolve: Resolve): void {
    coverPage(this.jqDom, false);
    this.jqDom.querySelector<HTMLElement>('h1')?.focus({ preventScroll: true });
    resolve();
  }

  _registerComponentsForDisplay(resolve: Resolve): void {
    this._components.show(this._data.section_selected);
    this._scrollToTop();
    resolve();
  }

  private _scrollToTop(): void {
    if (pages.active === this.jqDom) scrollTo(0, 0);
  }

  /** What has failed is loaded again, also who the patient is. */
  private _retry(): void {
    if (this.jqDom.querySelector('.k7r-dm-handoff-banner-error')) this.redraw(banner);
    if (this._components.retry()) return;
    this.parent.showNotification('Please save or discard your changes first, and then try again.');
  }

  // What the user has written

  private _readFlags(): void {
    const components = this._components.all.map(({ _data }) => _data);
    const hasEdits = !this._isReadOnly() && components.some(({ unsaved_changes }) => unsaved_changes);
    this.data.unsaved_changes = hasEdits;
    this.data.child_api_error = this._components.haveFailed;
  }

  /** Calls back when everything has been stored. */
  async _save(callback?: () => void): Promise<void> {
    if (this._tellSaving() || isTooSoon()) return;
    closeToast(this); // it may tell of the try before
    this._isSaving = true;
    const { parent } = this;
    const { row } = this._place();
    const name = this._patientName;
    const written = this._written;
    const components = this._components.all;
    const work = Promise.allSettled(components.map(async component => component.save?.()));
    const results = await parent.coverWhile(work, this.jqDom);
    this._isSaving = false;
    const failures = results.flatMap((result, place) =>
      result.status === 'rejected' ? [{ reason: result.reason, component: components[place] }] : [],
    );
    if (failures.length > 0) {
      const reasons = failures.map(({ reason }) => reason);
      tellNotSaved(this, reasons, name);
      const stopped = failures.filter(({ reason }) => reason instanceof ChangedElsewhere);
      if (!this.signal.aborted) this._showUnseen(stopped.flatMap(({ component }) => component ?? []));
      return;
    }
    if (this.signal.aborted) return;
    const isAll = !this._data.unsaved_changes; // who has not waited may have written more
    const told = isAll ? 'All changes saved successfully.' : 'Saved, but for what you have written since.';
    parent.showNotification(told, { type: isAll ? 'success' : 'warn' });
    if (row) logPatients('HANDOFF_DATA_UPDATED', [row], row);
    written?.takeFocus?.();
    callback?.();
    if (isAll) this._layout.takeNewer();
  }

  /**
   * What others have written where the user writes, too, comes into sight, whatever section is open. One after the other:
   * nobody writes over what only stands further down, or in another section.
   */
  private _showUnseen(stopped: DMHandoffPageComponent[]): void {
    const [first, ...others] = stopped;
    for (const other of others) other.tellAgain?.();
    if (!first) return;
    first.flush();
    if (!first.jqDom.isConnected) this.data.section_selected = this._components.choiceOf(first);
    first.jqDom.querySelector('.k7r-dm-unseen')?.scrollIntoView({ block: 'center' });
  }

  /** For who has gone on without waiting. */
  private _tellSaving(): boolean {
    if (this._isSaving) this.parent.showNotification('Your changes are still being saved.');
    return this._isSaving;
  }

  private _discard(): void {
    if (this._tellSaving()) return;
    const written = this._written;
    for (const component of this._components.all) component.discard?.();
    written?.takeFocus?.();
    this._layout.takeNewer();
  }

  private get _written(): DMHandoffPageComponent | undefined {
    return this._components.all.find(({ _data }) => _data.unsaved_changes);
  }

  // Whose chart it is

  _createLogHipaa(resolve?: Resolve): void {
    this.parent.logHipaa(this._data, 'DM - Handoff Page', resolve, resolve);
  }

  /** Asks what becomes of edits first. */
  _switchPatients(wanted: RowIdentity | undefined): void {
    const row = wanted && placeInList(this._data.pt_list, wanted).row;
    if (!row || isSameRow(row, this._data) || this._tellSaving()) return;
    if (!checkMembership(this.parent, teamOf(row, this._data.team_info))) return;
    if (!this._data.unsaved_changes) {
      this._showChart(row);
      return;
    }
    const answered = (answer: boolean | null) => {
      if (answer)
        void this._save(() => this._switchPatients(row)); // it asks again if there are new edits
      else if (answer === false) this._showChart(row);
    };
    this.parent.showConfirm('Would you like to save your changes?', true, answered, true);
  }

  /** They belong to the chart over which they were opened. */
  private _closePanels(): void {
    this.selectPatientPanel.close();
    this.selectSectionPanel.close();
  }

  /** Whoever works by keyboard or ear goes on at the heading, as in a chart that opens. */
  private _tellTitle(): void {
    const heading = part(this.jqDom, 'h1', HTMLElement);
    heading.blur(); // or it is not read again
    heading.textContent = this._title;
    heading.focus({ preventScroll: true });
  }

  private _showChart(row: PatientRowRecord): void {
    this._closePanels();
    forgetWish();
    closeDoneToast();
    this.data.section_selected = '';
    this._components.clear(); // at once: nothing of the patient before stands under the new name
    this._readFlags();
    // The code status was only to be hidden for whom the chart was opened.
    Object.assign(this._data, identityOf(row), { page_id: pageIdOf(row), hide_code_status_section: false });
    this._data.is_member_team = this._getTeamInfo()?.user_is_member === 1;
    this.redraw(banner, section, footer);
    this.jqDom.setAttribute('location_hash', this._address);
    this.parent.routeStart.nameShownPage();
    this._scrollToTop();
    this._tellTitle();
    this.data.page_layout = undefined;
    void this._fetchLayout();
  }
}

/** What lies beneath the introduction is out of reach for keys and screen readers, too. */
function coverPage(page: HTMLElement, isCovered: boolean): void {
  for (const part of page.querySelectorAll<HTMLElement>(':scope > :is(header, main, footer)'))
    part.inert = isCovered;
}

function toNeighbour(name: string) {
  return { name, letters: longWord(name) };
}

function nameOfSection({ compdef }: PageLayout, choice: string): string {
  if (choice) return choice.replace(/^component:/, '');
  return compdef.some(isQuickView) ? 'Quick View' : 'All sections';
}
