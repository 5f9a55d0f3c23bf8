import type { DAXELMobile } from '../app/DAXELMobile';
import { findForWish } from '../app/pages/wishes';
import { tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import {
  type CoverageRole,
  type CoverageTeam,
  type PatientTeamCoverage,
  readCoverage,
} from '../contacts/coverage';
import { openContact } from '../contacts/openContact';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import { onActions, onTap } from '../ui';
import '../chart/component.css';
import { type PageComponentData, type PageComponentPlace, pageComponentFlags } from '../chart/PageComponent';
import template from './DMHandoffCoverage.html?raw';

interface CoverageData extends PageComponentData {
  coverage_info: PatientTeamCoverage | undefined;
  is_loading: boolean;
}

const defaults: ComponentDefaults<DMHandoffCoverage> = {
  templates: { k7r_tpl_dm_handoff_coverage_container: template },
  initList: [{ method: '_fetchCoverage', blocks: false }],
  uiBindings: { is_loading: true, coverage_info: true },
  data: { ...pageComponentFlags, coverage_info: undefined, is_loading: true },
};

/** Who cares for the patient, and the way to reach them. */
export class DMHandoffCoverage extends ComponentBase<CoverageData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffCoverage', defaults, parent, data, options);
    this.init();
  }

  retry(): void {
    if (!this._data.is_loading && !this._data.coverage_info) void this._fetchCoverage();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_coverage_container', this._buildDataOptionsTpl());
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, coverage_info, is_loading } = this._data;
    return {
      title: comp_def.header_title,
      is_loading,
      has_failed: !is_loading && !coverage_info,
      teams: !is_loading && coverage_info?.teams.map(teamOptions),
    };
  }

  _setupEvents(element: HTMLElement): void {
    onActions(element, { 'retry-coverage': () => this._fetchCoverage() });
    onTap(element, (_tap, { dataset }) => this._contact(Number(dataset.team), Number(dataset.role)), {
      on: '[data-role]',
    });
  }

  async _fetchCoverage(resolve?: () => void): Promise<void> {
    const { person_id, encntr_id } = this._data;
    this.data.is_loading = true;
    const reply = await tryAsk(this, '_fetchCoverage', '/team/coverage/get', { person_id, encntr_id });
    this._data.coverage_info = Array.isArray(reply?.teams) ? readCoverage(reply) : undefined;
    this.data.is_loading = false;
    resolve?.();
  }

  /** Asks who holds the role now: the chart may have been open for hours. */
  private async _contact(teamPosition: number, rolePosition: number): Promise<void> {
    const { coverage_info, person_id, encntr_id } = this._data;
    const shown = coverage_info?.teams[teamPosition];
    const tapped = shown?.roles[rolePosition];
    if (!tapped) return;
    const patient = { person_id, encntr_id };
    const options = { action: 'load the contact' };
    const reply = await findForWish(this, () =>
      tryAsk(this, '_contact', '/team/coverage/get', { ...patient }, options),
    );
    if (!reply) return;
    const coverage = readCoverage(reply);
    this.data.coverage_info = coverage;
    const team = coverage.teams.find(
      ({ team_id, sub_team_id }) => team_id === shown?.team_id && sub_team_id === shown.sub_team_id,
    );
    const sharing = (roles: readonly CoverageRole[] = []) =>
      roles.filter(({ role_id, role_name }) => role_id === tapped.role_id && role_name === tapped.role_name);
    const holders = sharing(team?.roles);
    const role =
      holders.find(it => it.assign_parent_entity_id === tapped.assign_parent_entity_id) ??
      holders[sharing(shown?.roles).indexOf(tapped)] ??
      holders[0]; // who shared it holds it alone by now
    openContact(this.parent, patient, coverage.patient_name, team, role);
  }
}

function teamOptions(
  { service_name, team_name, sub_team_name, primary_ind, roles }: CoverageTeam,
  team: number,
) {
  const names = [service_name, team_name, sub_team_name === '-' ? '' : sub_team_name].filter(Boolean);
  const listed = roles.flatMap((role, position) => {
    const contact = contactOf(role);
    return contact ? [{ team, role: position, name: role.role_name, contact }] : [];
  });
  return {
    title: [...new Set(names)].join(' - '),
    is_primary: isOn(primary_ind),
    has_roles: listed.length > 0,
    roles: listed,
  };
}

/** Who or what answers for a role; nothing when there is no way to reach it. */
function contactOf(role: CoverageRole): string | undefined {
  const { devices, role_contact_mode, role_alternate_contact_info } = role;
  const holder = role.assign_person_id > 0 && (role.assign_full_name || role.assign_name);
  if (holder) return holder;
  const hasText = role_contact_mode === 'ALTTEXT' && role_alternate_contact_info !== '';
  if (!hasText && devices.length > 1) return 'Multiple Hot Pagers';
  const [device] = devices;
  return hasText || device ? (!hasText && device?.device_name) || 'Alt Contact Info' : undefined;
}
