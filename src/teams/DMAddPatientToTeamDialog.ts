import type { DAXELMobile } from '../app/DAXELMobile';
import type { NavFilter } from '../app/navFilter';
import type { TeamAssignment } from '../app/session/sessionResources';
import { ComponentBase, type ComponentDefaults, watch } from '../framework';
import { closePopup, type Markup, markup, onActions } from '../ui';
import { addToTeam } from './addToTeam';
import template from './DMAddPatientToTeamDialog.html?raw';
import type { SelectedTeam } from './DMSelectTeamDialog';
import { DMSelectTeamDropdown, nothingChosen, type TeamChoice } from './DMSelectTeamDropdown';
import { yesNo } from './yesNo';

interface Given {
  encntr_id: number;
  person_id: number;
  patient_name: string;
  /** Where the patient is already. */
  patient_teams: TeamAssignment[];
  /** The user's saved choice: a patient of these teams stands in their list. */
  provider_teams: NavFilter;
  selected_facility_name: string | null;
}

interface AddToTeamData extends Given, TeamChoice {
  team_is_primary: boolean | null;
  team_is_consult: boolean | null;
  is_adding: boolean;
  /** Its name, once the patient is there. The chart may stay closed to the user all the same. */
  added_team: string;
  /** The team to open the chart with: a new record each time. Whoever has opened the dialog acts on it. */
  selected_team: SelectedTeam | null;
}

const button = ['.k7r-dm-add-to-team'];

const defaults: ComponentDefaults<DMAddPatientToTeamDialog> = {
  templates: { k7r_tpl_dm_add_patient_to_team_dialog_template: template },
  uiBindings: {
    selected_sub_team_id: button,
    team_is_primary: button,
    team_is_consult: button,
    is_adding: button,
  },
  data: {
    ...nothingChosen,
    team_is_primary: null,
    team_is_consult: null,
    is_adding: false,
    added_team: '',
    selected_team: null,
  },
};

/** Asks for another team for a patient whose chart is about to open, and adds the patient to it. */
export class DMAddPatientToTeamDialog extends ComponentBase<AddToTeamData> {
  private readonly _team: DMSelectTeamDropdown;

  constructor(parent: DAXELMobile, data: Given) {
    super('DMAddPatientToTeamDialog', defaults, parent, data);
    this._team = new DMSelectTeamDropdown(parent, { selected_facility_name: data.selected_facility_name });
    this.registerChild(this._team, 'select-team-dropdown');
    const { data: choice, signal } = this._team;
    watch(choice, () => Object.assign(this.data, this._team._data), { signal, batch: true });
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { patient_name, selected_sub_team_id, team_is_primary, team_is_consult, is_adding, added_team } =
      this._data;
    const element = this.renderTemplate('k7r_tpl_dm_add_patient_to_team_dialog_template', {
      patient_name,
      added_team,
      roles: markup`
        ${yesNo('Set team as Primary', 'team_is_primary', team_is_primary)}
        ${yesNo('Set team as Consult', 'team_is_consult', team_is_consult)}`,
      add_button_enabled:
        selected_sub_team_id !== null && team_is_primary !== null && team_is_consult !== null && !is_adding,
    });
    if (parts) return element;
    onActions(element, { back: () => this.parent.goBack(), add: () => this._decide() });
    element.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      if (target.name === 'team_is_primary') this.data.team_is_primary = target.value === 'yes';
      if (target.name === 'team_is_consult') this.data.team_is_consult = target.value === 'yes';
    });
    return element;
  }

  private get _teamName(): string {
    return `${this._data.selected_service_name} - ${this._data.selected_team_name}`;
  }

  private _decide(): void {
    const { patient_name: name, patient_teams, provider_teams, selected_team_id } = this._data;
    const team = this._teamName;
    if (patient_teams.some(({ team_id }) => team_id === selected_team_id))
      this._ask(
        markup`<p>The patient ${name} is already assigned to ${team}.</p><p>Do you want to open ${name} chart using ${team}?</p>`,
        'Open QuickView',
        () => this._select(this._data),
      );
    else if (provider_teams.team.some(({ code }) => code === selected_team_id)) void this._addPatientToTeam();
    else
      this._ask(
        markup`<p>${team} is not included in your patient list. This patient will not appear in your list.</p><p>Are you sure you want to add ${name} to ${team}?</p>`,
        'Confirm',
        () => void this._addPatientToTeam(),
      );
  }

  /** "Cancel" leaves the dialog, not only the question. */
  private _ask(question: Markup, confirm: string, onConfirmed: () => void): void {
    const popup = markup`
      <div>
        ${question}
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary" data-action="confirm">${confirm}</button>
          <button type="button" class="ui-button" data-action="cancel">Cancel</button>
        </div>
      </div>`.toElement();
    onActions(popup, { confirm: onConfirmed, cancel: () => this.parent.closePage(this.jqDom) });
    this.parent.showPopup(popup, true);
  }

  private _select({ selected_service_cd, selected_team_id, selected_sub_team_id }: TeamChoice): void {
    this.data.selected_team = {
      service_cd: selected_service_cd ?? 0,
      team_id: selected_team_id ?? 0,
      sub_team_id: selected_sub_team_id ?? 0,
    };
  }

  async _addPatientToTeam(): Promise<void> {
    const { parent, _data: data } = this;
    if (data.is_adding) return;
    this.data.is_adding = true;
    const choice = { ...data };
    const team = this._teamName;
    const roles = { isPrimary: data.team_is_primary === true, isConsult: data.team_is_consult === true };
    const work = addToTeam(parent, choice, choice, roles, {
      component: 'DMAddPatientToTeamDialog',
      action: 'add the patient to the team',
    });
    const isAdded = await parent.coverWhile(work, this.jqDom);
    if (isAdded) this.data.added_team = team;
    this.data.is_adding = false;
    if (!isAdded || this.signal.aborted) return;
    closePopup(); // a further tap there would add the patient again
    this.data.patient_teams = [...data.patient_teams, assignmentOf(choice)];
    this._select(choice);
  }
}

function assignmentOf(choice: TeamChoice): TeamAssignment {
  return {
    facility_name: choice.selected_facility_name ?? '',
    service_cd: choice.selected_service_cd ?? 0,
    service_name: choice.selected_service_name ?? '',
    team_id: choice.selected_team_id ?? 0,
    team_name: choice.selected_team_name ?? '',
    sub_team_id: choice.selected_sub_team_id ?? 0,
    sub_team_name: choice.selected_sub_team_name ?? '',
  };
}
