import type { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter } from '../app/navFilter';
import { findForWish } from '../app/pages/wishes';
import { tryAsk } from '../app/requests/ask';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { TeamAssignment } from '../app/session/sessionResources';
import { ComponentBase, type ComponentDefaults, watch } from '../framework';
import { assignmentReaders } from '../records/assignmentReaders';
import { readTeams, type TeamInfoRecord } from '../records/records';
import { checkMembership, screenClass } from '../start';
import type { SelectedTeam } from '../teams/DMSelectTeamDialog';
import { readTeamBypass, storeTeamBypass } from '../teams/teamBypass';
import { closePopup } from '../ui';
import { hasTeamChart, teamsToOffer, type Visit, visitClass } from './teamsToOffer';

/** Whose chart it is, as the screen that offers it knows them. */
interface OpenHandoffData extends Visit {
  encntr_id: number;
  person_id?: number | null;
  encntr_type?: string | null;
}

interface Patient {
  person_id: number;
  full_name: string;
  /** Nothing when they could not be asked for. */
  assignments: Promise<TeamAssignment[] | undefined>;
}

/** From the tap until the chart is there, or the user has turned to something else. */
interface Opening {
  patient: Patient;
  assignments: TeamAssignment[];
  /** What the user goes through on the way. It goes once the chart is there. */
  dialogs: HTMLElement[];
}

const noTeam: SelectedTeam = { service_cd: 0, team_id: 0, sub_team_id: 0 };

const defaults: ComponentDefaults<DMOpenHandoffUtility> = {
  templates: { k7r_tpl_dm_open_handoff_dialog: '<div hidden></div>' },
};

/**
 * Opens the chart of a patient of whom only the encounter is known, and finds out for which team. A screen makes it
 * before the user asks for the chart, so that the answers are there by then. Given to `registerChild`, it ends with it.
 */
export class DMOpenHandoffUtility extends ComponentBase<OpenHandoffData> {
  private _patient: Promise<Patient | undefined> | undefined;

  constructor(parent: DAXELMobile, data: OpenHandoffData) {
    super('DMOpenHandoffUtility', defaults, parent, data);
    void this._preparePatient();
    // Of all openers only the newest asks again: it belongs to what the user has on screen.
    const onPtListLoaded = () => {
      this._patient = this._patient?.then(
        patient => patient && { ...patient, assignments: this._getPatientTeams(patient.person_id) },
      );
      if (this._patient) void this._preparePatient();
    };
    parent.mediator.add('DAXELDMOpenHandoffUtilityMobile', { onPtListLoaded }, this);
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_open_handoff_dialog');
  }

  /** Opens the chart, or asks for the team first. */
  async openHandoffPage(): Promise<void> {
    const { parent, _data: data } = this;
    const bypass = readTeamBypass();
    const filter = savedNavFilter(parent.userPrefs);
    const hasTeam = hasTeamChart(data, parent.config.const_mobile_venue_flexing);
    const found = await findForWish(this, async () => {
      const patient = await this._preparePatient();
      return patient && { patient, assignments: hasTeam ? await patient.assignments : [] };
    });
    if (!found) return;
    const { patient, assignments } = found;
    if (!assignments) {
      const reason = `The teams of ${patient.full_name} could not be retrieved.`;
      parent.showNotification(`${reason} Please try to open the chart again.`, { type: 'error' });
      return;
    }
    const opening = { patient, assignments, dialogs: [] };
    const teams = teamsToOffer(assignments, filter);
    const [only, another] = teams;
    if (!hasTeam) await this._openChart(opening, noTeam);
    else if (!only) this._showAddPatientToTeamDialog(opening);
    else if (!another) await this._openChart(opening, only);
    else if (!bypass.isAutomatic) this._showSelectTeamDialog(opening, teams, bypass.isUnasked);
    else await this._openWithoutTeam(opening, bypass.isUnasked);
  }

  /** Nothing when the encounter could not be asked for: the user has read so. What did not come is asked for again the next time. */
  private _preparePatient(): Promise<Patient | undefined> {
    const asked = this._patient ?? this._getPatient();
    this._patient = asked;
    void asked.then(async patient => {
      if (!(await patient?.assignments) && this._patient === asked) this._patient = undefined;
    });
    return asked;
  }

  private async _getPatient(): Promise<Patient | undefined> {
    const { encntr_id, person_id } = this._data;
    if (!encntr_id) {
      console.error('Missing encntr_id, the openHandoffUtility needs an encounter id, to function properly.');
      return undefined;
    }
    const early = person_id ? this._getPatientTeams(person_id) : undefined;
    const resource = '/encounter/info/get';
    const action = 'retrieve encounter info';
    const info = await tryAsk(this, '_getEncounterInfo', resource, { encntr_id }, { action });
    if (!info) return undefined;
    const id = numberOf(info.person_id);
    if (!id) {
      const context = { component: this.className, method: '_getEncounterInfo', resource, action };
      this.parent.reportFailure('The answer names no patient.', context);
      return undefined;
    }
    return {
      person_id: id,
      full_name: textOf(info.full_name),
      assignments: early && id === person_id ? early : this._getPatientTeams(id),
    };
  }

  private async _getPatientTeams(person_id: number): Promise<TeamAssignment[] | undefined> {
    const { encntr_id } = this._data;
    const resource = '/patient/team_assignments/get';
    const reply = await tryAsk(this, '_getPatientTeams', resource, { encntr_id, person_id });
    return reply && readAssignments(reply.assignments);
  }

  private _showSelectTeamDialog(opening: Opening, teams: TeamAssignment[], isUnasked: boolean): void {
    const SelectTeam = screenClass('DMSelectTeamDialog');
    const dialog = new SelectTeam(this.parent, {
      patient_name: opening.patient.full_name,
      teams_to_show: teams,
    });
    const { data, signal } = dialog;
    const act = (path: string) => {
      if (path === 'selected_team' && data.selected_team) void this._openChart(opening, data.selected_team);
      if (path === 'add_patient_to_team' && data.add_patient_to_team)
        this._showAddPatientToTeamDialog(opening);
      if (path === 'bypass_selected') void this._openWithoutTeam(opening, isUnasked);
    };
    watch(data, ([change]) => change && act(change.path), { signal });
    this._openDialog(opening, dialog);
  }

  private _showAddPatientToTeamDialog(opening: Opening): void {
    const { patient, assignments } = opening;
    const provider_teams = savedNavFilter(this.parent.userPrefs);
    const [facility, another] = provider_teams.facility;
    const AddToTeam = screenClass('DMAddPatientToTeamDialog');
    const dialog = new AddToTeam(this.parent, {
      encntr_id: this._data.encntr_id,
      person_id: patient.person_id,
      patient_name: patient.full_name,
      patient_teams: assignments,
      provider_teams,
      selected_facility_name: facility && !another ? facility.name : null,
    });
    const { data, signal } = dialog;
    const open = () => data.selected_team && void this._openChart(opening, data.selected_team);
    watch(data, ([change]) => change?.path === 'selected_team' && open(), { signal });
    this._openDialog(opening, dialog);
  }

  private _openDialog({ dialogs }: Opening, dialog: { render(): HTMLElement }): void {
    const page = dialog.render();
    dialogs.push(page);
    this.parent.openPage(page, null, true);
  }

  private async _openWithoutTeam(opening: Opening, isUnasked: boolean): Promise<void> {
    if (isUnasked) {
      await this._openChart(opening, noTeam);
      return;
    }
    const ConfirmPopup = screenClass('DMBypassTeamSelectionConfirmPopup');
    const popup = new ConfirmPopup(this.parent, {});
    const { data } = popup;
    this.parent.showPopup(popup.render(), true);
    void popup.confirmed.then(() => {
      storeTeamBypass({
        isAutomatic: data.checked_automatically_bypass_team_dialog_open_quickview,
        isUnasked: data.checked_dont_show_again_checkbox,
      });
      closePopup(); // a further tap there would open a second chart
      void this._openChart(opening, noTeam);
    });
  }

  /** The dialogs stay until the chart is there: when it can't be opened, the user goes on with them. */
  private async _openChart({ patient, dialogs }: Opening, selected: SelectedTeam): Promise<void> {
    const { parent, _data: data } = this;
    const { service_cd, team_id } = selected;
    const team = team_id > 0 ? await findForWish(this, () => this._getTeam(team_id)) : undefined;
    if (team_id > 0 && (!team || !checkMembership(parent, team))) return;
    const teams = parent.mediator.broadcast('GetTeamInfo') ?? [];
    const isListed = !team || teams.some(other => other.team_id === team_id);
    const Handoff = screenClass('DMHandoffNew');
    const chart = new Handoff(parent, {
      person_id: patient.person_id,
      encntr_id: data.encntr_id,
      patient_name: patient.full_name,
      encntr_class: visitClass(data, parent.config.const_mobile_venue_flexing),
      service_cd,
      team_id,
      sub_team_id: selected.sub_team_id || team_id,
      page_id: team?.page_id ?? 0,
      mobile_page_id: team?.mobile_page_id,
      pt_list: parent.mediator.broadcast('GetPatientList') ?? [],
      team_info: isListed ? teams : [...teams, team],
      hide_code_status_section: true,
    });
    parent.openPage(chart.render(), null, true);
    for (const dialog of dialogs) parent.closePage(dialog);
  }

  /** With the layout of its charts, and who may open them. */
  private async _getTeam(team_id: number): Promise<TeamInfoRecord | undefined> {
    const resource = '/team/info/get';
    const request = { team_list: [{ team_id }] };
    const action = 'get Page ID';
    const reply = await tryAsk(this, '_getPageId', resource, request, { action });
    const team = reply && readTeams(reply).find(it => it.team_id === team_id);
    if (reply && !team) {
      const context = { component: this.className, method: '_getPageId', resource, payload: request, action };
      this.parent.reportFailure(`The answer lacks team ${team_id}.`, context);
    }
    return team;
  }
}

const readAssignments = listOf(recordReader<TeamAssignment>(assignmentReaders));
