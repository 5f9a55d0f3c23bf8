import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import './component.css';
import { type PageComponentData, type PageComponentPlace, pageComponentFlags } from './PageComponent';

const defaults: ComponentDefaults<PageComponentStandIn> = {
  templates: {
    k7r_tpl_dm_handoff_stand_in: `<section class="k7r-dm-component">
      <h2>{{header_title}}</h2><p class="ui-soft">This part is not in this version yet.</p>
    </section>`,
  },
  data: { ...pageComponentFlags, quickview_rendered: false },
};

/** Holds the place of a component that is still to come. */
export class PageComponentStandIn extends ComponentBase<PageComponentData & { quickview_rendered: boolean }> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('PageComponentStandIn', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_stand_in', this._data.comp_def);
  }

  /** As the quick view tells it: the other components wait for that. */
  protected override _afterInDocument(): void {
    this.data.quickview_rendered = true;
  }
}
