import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { TeamInfoRecord } from '../records/records';
import { closePopup, markup } from '../ui';
import './DMTeamSecurityWarn.css';
import template from './DMTeamSecurityWarn.html?raw';

interface TeamSecurityData {
  team_info: TeamInfoRecord[];
  /** Only there the user can join the teams. */
  is_patient_list: boolean;
}

const defaults: ComponentDefaults<DMTeamSecurityWarn> = {
  templates: { k7r_tpl_dm_overlay_team_security_warn: template },
};

const help = markup`
  <h2>Team Security Help</h2>
  <p>Rounding teams often enable <b>team security</b> in order to prevent non-team members from editing their rounding data.</p>
  <p>When team security is enabled, <b>you must be a member of the team</b> before you can make any changes to the patient list or the handoff data page.</p>
  <p>In cases where your patient list is comprised of <b>more than one rounding team</b>, you must be a member of <b>all</b> teams otherwise your patient list will be read-only.</p>`;

/** Tells why the list or a chart is read-only, and makes the user a member of the teams on the list. */
export class DMTeamSecurityWarn extends ComponentBase<TeamSecurityData> {
  private _isJoining = false;

  constructor(parent: DAXELMobile, data: TeamSecurityData) {
    super('DMTeamSecurityWarn', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { parent } = this;
    const { is_patient_list } = this._data;
    const teams = this._teamNames();
    const element = this.renderTemplate('k7r_tpl_dm_overlay_team_security_warn', {
      is_patient_list,
      has_teams: teams.length > 0,
      single_team: teams.length === 1 && teams[0],
      multiple_teams: teams.length > 1,
      show_button_join_me: is_patient_list && isOn(parent.userPrefs.team_prompt_user_to_join),
    });
    const onTap = (selector: string, act: (event: Event) => void) =>
      element.querySelector(selector)?.addEventListener('click', act);
    onTap('[data-help]', event => parent.showPopup(help, true, '', event));
    onTap('[data-teams]', event => parent.showPopup(teamList(teams), true, '', event));
    onTap('[data-join]', () => void this._joinToTeams());
    return element;
  }

  /** Those of which the user is no member. */
  private _teamNames(): string[] {
    return this._data.team_info
      .filter(team => team.user_is_member === 0)
      .map(({ service_name, parent_team_name }) => `${service_name}-${parent_team_name}`);
  }

  /** The list can be changed once the user is on all its teams. */
  async _joinToTeams(): Promise<void> {
    const { parent } = this;
    const person_id = parent.userId ?? 0;
    const teams = parent.userPrefs.team_list ?? [];
    if (this._isJoining) return;
    if (teams.length === 0) {
      parent.showNotification('Your patient list has no team that you could join.', { type: 'error' });
      return;
    }
    this._isJoining = true;
    const work = Promise.all(teams.map(({ code, name = 'every team' }) => this._join(person_id, code, name)));
    const joined = await parent.coverWhile(work);
    this._isJoining = false;
    const missed = [...new Set(joined)].filter(name => name !== undefined);
    if (missed.length === 0) {
      parent.mediator.broadcast('UserJoinTeam');
      if (!this.signal.aborted) closePopup();
      return;
    }
    parent._refreshUserPrefs(); // some may have been joined
    parent.showNotification(
      markup`<p><b><big>Failed to join the team.</big></b></p><p>You may not be a member yet of ${missed.join(', ')}.</p><p>Please verify your internet connection is active and try again.</p>${parent.supportLines}`,
      { type: 'error' },
    );
  }

  /** Answers the team's name when the user could not join it. */
  private async _join(person_id: number, team_id: number, name: string): Promise<string | undefined> {
    const { parent } = this;
    const resource = '/team/prsnl/add';
    const request = { person_id, team_id };
    try {
      await ask(parent, resource, request, { isWrite: true });
      return undefined;
    } catch (failure) {
      const context = { component: 'DMTeamSecurityWarn', method: '_joinToTeams' };
      parent.reportFailure(failure, { ...context, resource, payload: request });
      return name;
    }
  }
}

function teamList(names: readonly string[]) {
  return markup`
    <h2>Team Security Help</h2>
    <p>The following list shows the teams of that you must be a member of:</p>
    <ul>${names.map(name => markup`<li>${name}</li>`)}</ul>`;
}
