import type { DAXELMobile } from '../app/DAXELMobile';
import { type PageComponentData, type PageComponentPlace, pageComponentFlags } from '../chart/PageComponent';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';

const defaults: ComponentDefaults<DMHandoffSectionHeader> = {
  templates: { k7r_tpl_dm_handoff_test: '<h2 class="k7r-dm-handoff-section-header">{{header_title}}</h2>' },
  data: pageComponentFlags,
};

/** The heading of a section of the chart. */
export class DMHandoffSectionHeader extends ComponentBase<PageComponentData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffSectionHeader', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_test', this._data.comp_def);
  }
}
