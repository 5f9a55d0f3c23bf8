import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { markup } from '../ui';
import { type LevelName, type OneTeamRules, TeamCascade } from './TeamCascade';
import type { TeamItem } from './TeamLevel';

/** The chosen team and what leads to it; null where nothing is chosen. */
export interface TeamChoice {
  selected_facility_name: string | null;
  selected_service_cd: number | null;
  selected_service_name: string | null;
  selected_team_id: number | null;
  selected_team_name: string | null;
  selected_sub_team_id: number | null;
  selected_sub_team_name: string | null;
}

interface TeamDropdownOptions {
  rules: OneTeamRules;
}

export const nothingChosen: TeamChoice = {
  selected_facility_name: null,
  selected_service_cd: null,
  selected_service_name: null,
  selected_team_id: null,
  selected_team_name: null,
  selected_sub_team_id: null,
  selected_sub_team_name: null,
};

const defaults: ComponentDefaults<DMSelectTeamDropdown> = {
  templates: {},
  data: nothingChosen,
};

/** What a failure calls each list. */
const listNames: Record<LevelName, string> = {
  facility: 'facility list',
  service: 'service list',
  team: 'team list',
  subteam: 'sub-team list',
};

/** Facility, service, team and sub-team, one of each. The creator reads the choice from `data`. */
export class DMSelectTeamDropdown extends ComponentBase<TeamChoice, TeamDropdownOptions> {
  private readonly _lists: TeamCascade;
  private readonly _retry = markup`
    <button type="button" class="ui-button ui-wide" hidden><ui-icon name="refresh"></ui-icon>Try Again</button>`.toElement();

  constructor(parent: DAXELMobile, data?: Partial<TeamChoice>, options?: Partial<TeamDropdownOptions>) {
    super('DMSelectTeamDropDown', defaults, parent, data, options);
    this._lists = new TeamCascade(parent, {
      oneTeam: options?.rules ?? onlyEntries(this._data.selected_facility_name),
      signal: this.signal,
      onChanged: () => this._take(),
      onListFailed: (failure, level) =>
        parent.reportFailure(failure, {
          component: 'DMSelectTeamDropDown',
          method: '_load',
          errorType: 'AJAX_FAILED',
          action: `retrieve ${listNames[level]}`,
        }),
    });
    this._retry.addEventListener('click', () => this._lists.retry());
    this.init();
  }

  protected override _init(): void {
    this._lists.load();
  }

  protected override _render(): HTMLElement {
    const element = markup`<div></div>`.toElement();
    element.append(this._lists.element, this._retry);
    return element;
  }

  /** Whether a team has been chosen. Otherwise the lists say what is missing. */
  checkChosen(): boolean {
    return this._lists.checkChosen();
  }

  private _take(): void {
    const { facility, service, team, subteam } = this._lists.chosen;
    Object.assign(this.data, {
      selected_facility_name: facility[0]?.name ?? null,
      selected_service_cd: service[0]?.code ?? null,
      selected_service_name: service[0]?.name ?? null,
      selected_team_id: team[0]?.code ?? null,
      selected_team_name: team[0]?.name ?? null,
      selected_sub_team_id: subteam[0]?.code ?? null,
      selected_sub_team_name: subteam[0]?.name ?? null,
    } satisfies TeamChoice);
    this._retry.hidden = this._lists.state !== 'failed';
  }
}

/** A list with one entry chooses it. A facility that was given holds until another is chosen, also when it isn't offered. */
function onlyEntries(facilityName: string | null): OneTeamRules {
  const only = <Code>(offered: readonly TeamItem<Code>[]) => (offered.length === 1 ? offered[0] : undefined);
  return {
    facility: offered =>
      only(offered) ??
      offered.find(({ name }) => name === facilityName) ??
      (facilityName ? { name: facilityName, code: '' } : undefined),
    service: only,
    team: only,
    subteam: only,
    textOf: ({ parent, name }) => (parent ? `${parent} - ${name}` : name),
  };
}
