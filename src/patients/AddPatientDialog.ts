import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { tryAsk } from '../app/requests/ask';
import { insist } from '../app/requests/insist';
import { Entry } from '../app/requests/journal';
import { Latest } from '../app/requests/Latest';
import { isOn } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, watch } from '../framework';
import { screenClass } from '../start';
import { addToTeam, isOnTeam, tellNotAdded } from '../teams/addToTeam';
import type { DMSelectTeamDropdown } from '../teams/DMSelectTeamDropdown';
import type { OneTeamRules } from '../teams/TeamCascade';
import type { TeamItem } from '../teams/TeamLevel';
import { yesNo } from '../teams/yesNo';
import { dialogPage, markup, onActions } from '../ui';
import { ageText } from './ageText';
import type { AddPatientPresets } from './DMAddPatient';
import type { EncounterSearchRecord, PatientSearchRecord } from './foundPatients';

interface AddPatientDialogData {
  patient: PatientSearchRecord;
  encounter: EncounterSearchRecord;
  is_primary: boolean;
  is_consult: boolean;
  /** Whether the team's own answers to these questions are known, or will not come. */
  are_roles_open: boolean;
  is_on_team: boolean;
  is_adding: boolean;
}

interface Settings {
  facilities: readonly TeamItem<string>[];
  presets: AddPatientPresets;
  /** The patient is on the team's list now. */
  onAdded(): void;
}

const action = 'add patient to list';
const roles = ['.k7r-dm-team-roles'];

const defaults: ComponentDefaults<AddPatientDialog> = {
  templates: {},
  uiBindings: {
    is_primary: roles,
    is_consult: roles,
    are_roles_open: roles,
    is_on_team: ['.k7r-dm-on-team'],
    is_adding: ['.k7r-dm-add-patient-buttons'],
  },
  data: {
    is_primary: false,
    is_consult: false,
    are_roles_open: false,
    is_on_team: false,
    is_adding: false,
  },
};

/** Asks for the team that shall get a patient, and adds the patient to its list. */
export class AddPatientDialog extends ComponentBase<AddPatientDialogData> {
  private readonly _team: DMSelectTeamDropdown;
  /** While it is looked whether the patient is on the team already: a lock may come before the request itself. */
  private readonly _draft = new Entry('Addition to a list', this._data.encounter.encntr_id);
  private readonly _checks = new Latest();
  private readonly _roleLoads = new Latest();
  /** Whether the team's own answers came; the newest request's. */
  private _rolesLoaded: Promise<boolean> = Promise.resolve(true);

  constructor(
    parent: DAXELMobile,
    data: Pick<AddPatientDialogData, 'patient' | 'encounter'>,
    private readonly _settings: Settings,
  ) {
    super('AddPatientDialog', defaults, parent, data);
    const SelectTeam = screenClass('DMSelectTeamDropdown');
    this._team = new SelectTeam(parent, {}, { rules: rulesFor(_settings) });
    this.registerChild(this._team, 'select-team-dropdown');
    watch(
      this._team.data,
      changes => {
        for (const { path } of changes) {
          if (path === 'selected_team_id') this._rolesLoaded = this._loadRoles();
          if (path === 'selected_sub_team_id') void this._noteIfOnTeam();
        }
      },
      { signal: this.signal, batch: true },
    );
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { patient, encounter, is_primary, is_consult, are_roles_open, is_on_team, is_adding } = this._data;
    const { patient_name, mrn, race, gender } = patient;
    const { encntr_type, facility, nurse_unit } = encounter;
    const [reg_dt_tm, disch_dt_tm] = [encounter.reg_dt_tm, encounter.disch_dt_tm].map(date =>
      this.parent.daxelMobileUtilities._parseAndFormatDateContent(date),
    );
    const person = [ageText(patient.birth_dt_tm), race.toLowerCase(), gender.toLowerCase()];
    const element = dialogPage(
      { title: `Adding '${patient_name}'` },
      markup`
        <form>
          <p>You are now adding:<br><b>${patient_name} (${mrn})</b></p>
          <p>
            ${person.filter(Boolean).join(' ')}.
            ${encntr_type} encounter registered on ${reg_dt_tm} located in ${facility} - ${nurse_unit}.
            ${disch_dt_tm && markup`<b>Discharged on: ${disch_dt_tm}.</b>`}
          </p>
          <h2>Please select the team you wish to add this patient:</h2>
          <select-team-dropdown></select-team-dropdown>
          <div class="k7r-dm-on-team" role="status">
            ${is_on_team && markup`<p class="ui-error"><ui-icon name="error"></ui-icon>${patient_name} is already on this team.</p>`}
          </div>
          <div class="k7r-dm-team-roles">
            ${yesNo('Set team as primary?', 'is_primary', is_primary, !are_roles_open)}
            ${yesNo('Set team as consult?', 'is_consult', is_consult, !are_roles_open)}
          </div>
          <div class="ui-buttons k7r-dm-add-patient-buttons">
            <button type="submit" class="ui-button ui-primary" ${is_adding && markup`disabled aria-busy="true"`}>Add</button>
            <button type="button" class="ui-button" data-action="cancel">Cancel</button>
          </div>
        </form>`,
    );
    if (!parts) this._setupEvents(element);
    return element;
  }

  /** What "Add" has begun goes on when the user leaves the dialog. */
  private get _asker() {
    return { parent: this.parent, className: this.className };
  }

  private _setupEvents(element: HTMLElement): void {
    onActions(element, { cancel: () => this.parent.closePage(this.jqDom) });
    element.addEventListener('submit', event => {
      event.preventDefault();
      void this._addPatient();
    });
    element.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      if (target.name === 'is_primary') this._data.is_primary = target.value === 'yes';
      if (target.name === 'is_consult') this._data.is_consult = target.value === 'yes';
    });
  }

  /** What the team itself wants its new patients to be. */
  private async _loadRoles(): Promise<boolean> {
    const isLatest = this._roleLoads.start();
    Object.assign(this.data, { is_primary: false, is_consult: false, are_roles_open: false });
    const { selected_team_id: team_id } = this._team.data;
    if (team_id === null) return true;
    const info = await tryAsk(
      this._asker,
      '_loadRoles',
      '/team/info/get',
      { team_id },
      { cached: true, action: 'retrieve team info', isLatest: () => isLatest() && !this.signal.aborted },
    );
    if (!isLatest()) return false;
    this.data.is_primary = !isOn(info?.team_non_medical_ind) && isOn(info?.default_primary_ind);
    this.data.is_consult = isOn(info?.default_consult_ind);
    this.data.are_roles_open = true;
    return info !== undefined;
  }

  private async _noteIfOnTeam(): Promise<void> {
    this.data.is_on_team = false;
    if (this._team.data.selected_sub_team_id === null) this._checks.cancel();
    else await this._checkExists();
  }

  /** Whether the patient is on the chosen team already; nothing when nobody knows, or another team was chosen meanwhile. */
  async _checkExists(): Promise<boolean | undefined> {
    const { parent, className } = this;
    const isLatest = this._checks.start();
    const { patient, encounter } = this._data;
    const { selected_team_id, selected_sub_team_id } = this._team.data;
    const resource = '/pt_list/pt/check_exists';
    const request = {
      patient_list: [{ person_id: patient.person_id, encntr_id: encounter.encntr_id }],
      team_id: selected_team_id ?? 0,
      sub_team_id: selected_sub_team_id ?? 0,
    };
    const reply = await insist(this._asker, '_checkExists', resource, request, {
      action,
      isLatest: () => isLatest() && !this.signal.aborted,
      dialog: {
        error_title: 'Unable to Retrieve Patient Information',
        error_description:
          'This is likely due to poor internet connectivity. Check your connection and try again or go back to the patient list.',
      },
    });
    if (!isLatest()) return undefined;
    if (!reply) {
      parent.closePage(this.jqDom);
      return undefined;
    }
    const [entry] = reply.patient_list;
    if (!entry) {
      const context = { component: className, method: '_checkExists', resource, payload: request, action };
      parent.reportFailure('The answer lacks the patient.', context);
      return undefined;
    }
    this.data.is_on_team = isOnTeam(entry);
    return this.data.is_on_team;
  }

  async _addPatient(): Promise<void> {
    const { parent, data } = this;
    if (data.is_adding) return;
    if (!this._team.checkChosen()) {
      parent.showNotification('Please fill out all required fields.', { type: 'error' });
      return;
    }
    data.is_adding = true;
    this._draft.begin();
    const fields = this.jqDom.querySelectorAll<HTMLElement>('form > :not(.ui-buttons)');
    const isAdded = await parent.coverWhile(inertWhile(this._add(), ...fields), this.jqDom);
    this._draft.strike();
    data.is_adding = false;
    if (isAdded) this._settings.onAdded();
  }

  private async _add(): Promise<boolean> {
    const { parent } = this;
    const isEarly = !this._data.are_roles_open;
    const isLoaded = await this._rolesLoaded;
    const { patient, encounter, is_primary, is_consult } = this._data;
    const choice = { ...this._team._data };
    // Who has read that the team's answers did not come gives their own, then adds the patient.
    const isOnTeam = isEarly && !isLoaded ? undefined : await this._checkExists();
    if (isOnTeam === undefined) {
      const { patient_name } = patient;
      if (this.signal.aborted) tellNotAdded(parent, { patient_name, choice, action, isLeft: true });
      return false;
    }
    if (isOnTeam) {
      parent.showNotification(
        markup`<p><b><big>Cannot Add Patient</big></b></p><p>The patient is already assigned to the selected team.</p>`,
        { type: 'error' },
      );
      return false;
    }
    this._draft.strike();
    return addToTeam(
      parent,
      { ...patient, encntr_id: encounter.encntr_id },
      choice,
      { isPrimary: is_primary, isConsult: is_consult },
      { component: 'DMAddPatient', action },
    );
  }
}

/** What the user's choice of teams has preset is chosen, and a team that is the only one; the facility is never left open. */
function rulesFor({ facilities, presets }: Settings): OneTeamRules {
  const choose = (code: number | undefined) => (offered: readonly TeamItem<number>[]) =>
    offered.find(item => item.code === code);
  const orOnly = (code: number | undefined) => (offered: readonly TeamItem<number>[]) =>
    choose(code)(offered) ?? (offered.length === 1 ? offered[0] : undefined);
  return {
    facilities,
    facility: offered => offered.findLast(({ name }) => name === presets.facility_name) ?? offered[0],
    service: choose(presets.service_cd),
    team: orOnly(presets.team_id),
    subteam: orOnly(presets.sub_team_id),
    wholeTeam: 'None',
  };
}
