import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMInboxCriticalResultsBanner.html?raw';
import './DMInboxCriticalResultsBanner.css';

interface BannerData {
  /** Whether it stands on the inbox itself. */
  is_inbox: boolean;
}

const defaults: ComponentDefaults<DMInboxCriticalResultsBanner> = {
  templates: { k7r_tpl_dm_inbox_critical_results_banner: template },
};

/** Leads to the critical results that nobody has read yet. */
export class DMInboxCriticalResultsBanner extends ComponentBase<BannerData> {
  constructor(parent: DAXELMobile, data: BannerData) {
    super('DMInboxCriticalResultsBanner', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_inbox_critical_results_banner', this._data);
    element.addEventListener('click', () => {
      const { mediator } = this.parent;
      mediator.broadcast('InboxCriticalBannerClicked', ['CRITICAL_RESULT_UNREAD']);
      if (!this._data.is_inbox) mediator.broadcast('OpenInbox');
    });
    return element;
  }
}
