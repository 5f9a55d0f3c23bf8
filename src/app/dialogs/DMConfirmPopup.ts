import { ComponentBase, type ComponentDefaults, type ComponentOptions, whenTrue } from '../../framework';
import type { DAXELMobile } from '../DAXELMobile';
import template from './DMConfirmPopup.html?raw';

interface ConfirmPopupData {
  title: string;
  text: string;
  confirmed_action_selected: boolean;
  canceled_action_selected: boolean;
}

const defaults: ComponentDefaults<DMConfirmPopup> = {
  templates: { k7r_tpl_dm_confirmation_popup: template },
  data: { title: '', text: '', confirmed_action_selected: false, canceled_action_selected: false },
};

/**
 * Asks to confirm something: show it with `showPopup(popup.render(), true)`, and await `popup.confirmed`. Each question
 * takes a new popup.
 */
export class DMConfirmPopup extends ComponentBase<ConfirmPopupData> {
  readonly confirmed = whenTrue(this.data, 'confirmed_action_selected');

  constructor(
    parent: DAXELMobile,
    data?: Partial<ConfirmPopupData> | null,
    options?: ComponentOptions | null,
  ) {
    super('DMConfirmPopup', defaults, parent, data ?? {}, options ?? {});
    this.init();
  }

  override _render(): HTMLElement {
    const popup = this.renderTemplate('k7r_tpl_dm_confirmation_popup', this._data);
    popup.querySelector('.k7r-dm-confirm-btn')?.addEventListener('click', () => {
      this.data.confirmed_action_selected = true;
    });
    return popup;
  }
}
