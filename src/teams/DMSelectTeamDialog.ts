import type { DAXELMobile } from '../app/DAXELMobile';
import type { TeamAssignment } from '../app/session/sessionResources';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { onActions } from '../ui';
import './DMSelectTeamDialog.css';
import template from './DMSelectTeamDialog.html?raw';

export interface SelectedTeam {
  service_cd: number;
  team_id: number;
  sub_team_id: number;
}

interface SelectTeamData {
  patient_name: string;
  teams_to_show: TeamAssignment[];
  // What the user has done. Whoever has opened the dialog acts on it.
  /** A new record for every choice. */
  selected_team: SelectedTeam | null;
  /** Turns true with every wish. */
  add_patient_to_team: boolean | null;
  /** Turns with every wish. */
  bypass_selected: boolean;
}

const defaults: ComponentDefaults<DMSelectTeamDialog> = {
  templates: { k7r_tpl_dm_select_team_dialog: template },
  data: { selected_team: null, add_patient_to_team: null, bypass_selected: false },
};

/** Asks as which team's patient a chart shall open. */
export class DMSelectTeamDialog extends ComponentBase<SelectTeamData> {
  constructor(parent: DAXELMobile, data: Pick<SelectTeamData, 'patient_name' | 'teams_to_show'>) {
    super('DMSelectTeamDialog', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { data } = this;
    const { teams_to_show: teams, patient_name } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_select_team_dialog', {
      patient_name,
      teams_grouped_by_service: byService(teams),
    });
    onActions(element, {
      back: () => this.parent.goBack(),
      bypass: () => {
        data.bypass_selected = !data.bypass_selected;
      },
      add: () => {
        data.add_patient_to_team = null;
        data.add_patient_to_team = true;
      },
    });
    element.addEventListener('click', ({ target }) => {
      const button = target instanceof Element && target.closest<HTMLElement>('[data-team]');
      const team = button && teams[Number(button.dataset.team)];
      if (!team) return;
      const { service_cd, team_id, sub_team_id } = team;
      data.selected_team = { service_cd, team_id, sub_team_id };
    });
    return element;
  }
}

/** The services in the order of the teams; each with its teams, and their places among them all. */
function byService(teams: readonly TeamAssignment[]) {
  const placed = teams.map((team, place) => ({ ...team, place, team_name: nameAmong(teams, team) }));
  return [...new Set(teams.map(({ service_cd }) => service_cd))].map(service_cd => {
    const own = placed.filter(team => team.service_cd === service_cd);
    return { facility_name: own[0]?.facility_name, service_name: own[0]?.service_name, teams: own };
  });
}

/** A patient may be on several parts of one team: each has a chart of its own. */
function nameAmong(teams: readonly TeamAssignment[], { team_id, team_name, sub_team_name }: TeamAssignment) {
  const isDivided = teams.filter(team => team.team_id === team_id).length > 1;
  const part = ['-', 'None', team_name].includes(sub_team_name) ? '' : sub_team_name;
  return isDivided && part ? `${team_name} - ${part}` : team_name;
}
