import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../../framework';
import type { DAXELMobile } from '../DAXELMobile';
import { phoneStorage } from '../device/phoneStorage';
import './explanation.css';
import './DMOverlayHelper.css';
import template from './DMOverlayHelper.html?raw';

/** The overlay's part of the page's own record. */
interface OverlayHelperData {
  /** Turns false when the user has read it. */
  show_overlay: boolean;
  /** "Don't show this message again" is ticked. */
  is_checked: boolean;
}

const defaults: ComponentDefaults<DMOverlayHelper> = {
  templates: { k7r_tpl_dm_overlay_helper: template },
  data: { show_overlay: true, is_checked: false },
};

/** Explains, over a patient's first handoff pages, how to find one's way there. */
export class DMOverlayHelper extends ComponentBase<OverlayHelperData> {
  constructor(
    parent: DAXELMobile,
    data?: Partial<OverlayHelperData> | null,
    options?: ComponentOptions | null,
  ) {
    super('DMOverlayHelper', defaults, parent, data, options);
    this.init();
  }

  override _render(): HTMLElement {
    const overlay = this.renderTemplate('k7r_tpl_dm_overlay_helper', this._data);
    overlay.querySelector('input')?.addEventListener('change', ({ target }) => {
      this.data.is_checked = target instanceof HTMLInputElement && target.checked;
    });
    overlay.querySelector('button')?.addEventListener('click', () => {
      if (this._data.is_checked) phoneStorage.setItem('show_overlay', 'false');
      this.data.show_overlay = false;
    });
    return overlay;
  }

  override _afterInDocument(): void {
    this.jqDom.querySelector('h2')?.focus({ preventScroll: true });
  }
}
