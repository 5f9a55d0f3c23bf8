import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, whenTrue } from '../framework';
import template from './DMBypassTeamSelectionConfirmPopup.html?raw';
import { readTeamBypass } from './teamBypass';

interface BypassData {
  checked_automatically_bypass_team_dialog_open_quickview: boolean;
  checked_dont_show_again_checkbox: boolean;
  /** Turns with every tap on "Confirm". */
  confirmed_action_selected: boolean;
}

const defaults: ComponentDefaults<DMBypassTeamSelectionConfirmPopup> = {
  templates: { k7r_tpl_dm_bypass_team_selection_confirmation_popup: template },
  data: { checked_dont_show_again_checkbox: false, confirmed_action_selected: false },
};

/** Warns of what a chart lacks that is opened without a team, and asks whether to go on so from now on. */
export class DMBypassTeamSelectionConfirmPopup extends ComponentBase<BypassData> {
  /** Whoever has opened the popup closes it then. */
  readonly confirmed = whenTrue(this.data, 'confirmed_action_selected');

  constructor(parent: DAXELMobile, data?: Partial<BypassData>) {
    super('DMBypassTeamSelectionConfirmPopup', defaults, parent, data);
    this.init();
  }

  protected override _init(): void {
    this._data.checked_automatically_bypass_team_dialog_open_quickview = readTeamBypass().isAutomatic;
  }

  protected override _render(): HTMLElement {
    const { data } = this;
    const element = this.renderTemplate('k7r_tpl_dm_bypass_team_selection_confirmation_popup', {
      is_auto_bypass_team_selection_on_open_quickview_checked:
        this._data.checked_automatically_bypass_team_dialog_open_quickview,
    });
    element.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      if (target.name === 'dont_show_again') data.checked_dont_show_again_checkbox = target.checked;
      else data.checked_automatically_bypass_team_dialog_open_quickview = target.checked;
    });
    element.querySelector('[data-confirm]')?.addEventListener('click', () => {
      data.confirmed_action_selected = !data.confirmed_action_selected;
    });
    return element;
  }
}
