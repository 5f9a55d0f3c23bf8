import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import { keepAngles } from '../app/text/keepAngles';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { longWord, type TeamInfoRecord } from '../records/records';
import { screenClass } from '../start';
import { type Markup, markup, onTap, sanitise } from '../ui';
import { type CodeStatus, codeStatusOf } from './codeStatus';
import './DMHandoffBanner.css';
import { type Demographics, readDemographics } from '../records/demographics';
import template from './DMHandoffBanner.html?raw';

export interface HandoffBannerData {
  person_id: number;
  encntr_id: number;
  /** As the patient list has it, until the health record has answered. */
  listed_name: string;
  /** Where the site lets only a team's members write: whether the user is one, and the teams to join. */
  is_member_team: boolean;
  team_info: TeamInfoRecord[];
  hide_code_status_section: boolean;
  /** True from the start makes the name a link. Each tap on the name turns it round: its owner opens the chart then. */
  open_handoff_page: boolean;
  show_more_details_btn: boolean;
  /** False where the banner stands in a popup: details then show in the banner itself. */
  show_more_details_content_as_popup: boolean;
  shows_details: boolean;
  patient_data_demographic: Demographics;
  is_loading: boolean;
  team_security_warn: boolean;
  team_security_warn_dialog: boolean;
}

const defaults: ComponentDefaults<DMHandoffBanner> = {
  templates: { k7r_tpl_dm_handoff_banner: template },
  initList: [{ method: '_fetchPatientDemographics', blocks: false }],
  uiBindings: {
    is_loading: true,
    shows_details: true,
    team_security_warn: true,
    team_security_warn_dialog: true,
  },
  data: {
    person_id: 0,
    encntr_id: 0,
    listed_name: '',
    is_member_team: false,
    team_info: [],
    hide_code_status_section: false,
    open_handoff_page: false,
    show_more_details_btn: true,
    show_more_details_content_as_popup: true,
    shows_details: false,
    patient_data_demographic: readDemographics({}),
    is_loading: true,
    team_security_warn_dialog: false,
  },
};

/** Whose chart, order or message this is: stands above all that concerns one patient. */
export class DMHandoffBanner extends ComponentBase<HandoffBannerData> {
  private readonly _isLink: boolean;

  constructor(
    parent: DAXELMobile,
    data: Partial<HandoffBannerData> & Pick<HandoffBannerData, 'person_id' | 'encntr_id'>,
  ) {
    super('DMHandoffBanner', defaults, parent, data);
    this._isLink = this._data.open_handoff_page;
    this._data.team_security_warn = isOn(parent.userPrefs.team_read_only_sec) && !this._data.is_member_team;
    const onUserJoinTeam = () => {
      this.data.team_security_warn = false;
    };
    parent.mediator.listen(this, { onUserJoinTeam });
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_banner', this._buildDataOptionsTpl());
    this.fillSlot(element, 'team-security-warning', () => this._explainSecurity());
    this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    const { data } = this;
    const act = (selector: string, handler: () => void) =>
      onTap(
        element,
        event => {
          event.stopPropagation(); // what lies around the banner has taps of its own
          handler();
        },
        { on: selector },
      );
    act('.k7r-dm-handoff-banner-error', () => this._fetchPatientDemographics());
    act('.k7r-dm-handoff-banner-name > button', () => {
      data.open_handoff_page = !data.open_handoff_page;
    });
    act('.k7r-dm-handoff-banner-more', () => this._showMore());
    act('.k7r-dm-code-status-dnar', () => this._showCodeStatus());
    act('.k7r-dm-handoff-banner-read-only p button', () => {
      data.team_security_warn_dialog = true;
    });
    act('.k7r-dm-handoff-banner-read-only [data-close]', () => {
      data.team_security_warn_dialog = false;
    });
  }

  _buildDataOptionsTpl() {
    const { patient_data_demographic: patient, is_loading, ...data } = this._data;
    const status = this._getCodeStatusInfo();
    const [number, unit] = patient.age.trim().split(' ');
    return {
      ...data,
      is_loading,
      has_failed: !is_loading && !patient.patient_name,
      patient: !is_loading &&
        patient.patient_name && {
          name: patient.patient_name,
          letters: longWord(patient.patient_name),
          is_link: this._isLink,
          age: unit && `${number}${unit.charAt(0).toLowerCase()}`,
          sex: patient.sex.charAt(0),
          location: patient.location,
          service: patient.service.trim() ? patient.service : 'No Admit Service',
          details: detailsOf(patient),
          offers_details: data.show_more_details_btn,
          more: data.shows_details ? 'Hide more' : 'Show more',
          code_status: status && { ...status, tag: status.isDnar ? 'button' : 'div' },
        },
    };
  }

  /** Nothing: no order, or a warning that stands in its place. */
  _getCodeStatusInfo(): CodeStatus | undefined {
    const { team_security_warn, hide_code_status_section, patient_data_demographic } = this._data;
    const status = codeStatusOf(patient_data_demographic.code_status);
    if (!status || team_security_warn || hide_code_status_section) return undefined;
    const { daxelMobileUtilities } = this.parent;
    return { ...status, details: daxelMobileUtilities._parseAndFormatDateContent(status.details) };
  }

  async _fetchPatientDemographics(resolve?: Resolve): Promise<void> {
    const { person_id, encntr_id } = this._data;
    this.data.is_loading = true;
    const reply = await tryAsk(this, '_fetchPatientDemographics', '/pt_data/demographics/get', {
      person_id,
      encntr_id,
      mobile_ind: 1,
    });
    const end = () => {
      this.data.is_loading = false;
      resolve?.();
    };
    this._data.patient_data_demographic = readDemographics(reply);
    // Who has tried again sees that something was done.
    if (reply) end();
    else this.timeout(end, 300);
  }

  private _showMore(): void {
    if (this._data.show_more_details_content_as_popup) {
      const details = detailsOf(this._data.patient_data_demographic, ':');
      this.parent.showPopup(markup`<h2>Patient Information</h2>${details}`, true);
    } else this.data.shows_details = !this._data.shows_details;
  }

  private _showCodeStatus(): void {
    const { order, details } = this._getCodeStatusInfo() ?? {};
    const status = markup`<div class="k7r-dm-code-status k7r-dm-code-status-dnar"><h2>${order}</h2>${details}</div>`;
    this.parent.showPopup(status, true);
  }

  private _explainSecurity() {
    const TeamSecurityWarn = screenClass('DMTeamSecurityWarn');
    return new TeamSecurityWarn(this.parent, { team_info: this._data.team_info, is_patient_list: false });
  }
}

function detailsOf(patient: Demographics, colon = ''): Markup {
  const own = patient.custom_fields.map(
    ({ field_name, field_value }) =>
      [`${field_name}${colon}`, field_value && sanitise(keepAngles(field_value), { strict: true })] as const,
  );
  const insurance = patient.insurance.map(({ type, name }) => markup`<p>${type}${colon} ${name}</p>`);
  const rows = [
    ['Preferred Name:', patient.preferred_name] as const,
    ['MRN:', patient.mrn] as const,
    ['FIN:', patient.fin] as const,
    ...own,
    ['Insurance:', insurance.length > 0 && insurance] as const,
  ].filter(([, value]) => value);
  return markup`<dl class="k7r-dm-handoff-details">${rows.map(
    ([label, value]) => markup`<div><dt>${label}</dt><dd>${value}</dd></div>`,
  )}</dl>`;
}
