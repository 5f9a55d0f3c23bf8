import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { TeamInfoRecord } from '../patients/records';
import template from './DMTeamSecurityWarn.html?raw';

interface TeamSecurityData {
  team_info: TeamInfoRecord[];
  is_patient_list: boolean;
}

const defaults: ComponentDefaults<DMTeamSecurityWarn> = {
  tagName: 'team-security-warning',
  templates: { k7r_tpl_dm_overlay_team_security_warn: template },
};

/** Tells, in a popup, why the list or a chart is read-only. Joining the teams from here is still to come. */
export class DMTeamSecurityWarn extends ComponentBase<TeamSecurityData> {
  constructor(parent: DAXELMobile, data: TeamSecurityData) {
    super('DMTeamSecurityWarn', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { team_info, is_patient_list } = this._data;
    return this.renderTemplate('k7r_tpl_dm_overlay_team_security_warn', {
      teams: team_info.filter(team => team.user_is_member === 0),
      place: is_patient_list ? 'the patient list' : 'the handoff page',
    });
  }
}
