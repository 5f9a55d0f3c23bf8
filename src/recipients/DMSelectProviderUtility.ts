import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { onActions, pages } from '../ui';
import type { CoverageKind } from './coverageRows';
import { DMInboxSelectRecipient } from './DMInboxSelectRecipient';
import template from './DMSelectProviderUtility.html?raw';
import type { EntityToken } from './EntityToken';
import { onTokenRemoved, tokenList } from './tokens';

interface SendToData {
  /** The creator's own list, which is changed in place. */
  participant_list: EntityToken[];
  show_required_particpant_legend: boolean;
}

const defaults: ComponentDefaults<DMSelectProviderUtility> = {
  templates: { k7r_tpl_dm_select_provider: template },
  uiBindings: {
    '/^participant_list/': ['.k7r-dm-send-to-tokens'],
    show_required_particpant_legend: ['.k7r-dm-send-to-explanation'],
  },
  data: { participant_list: [], show_required_particpant_legend: false },
};

interface SendToOptions {
  /** What can be chosen: people alone, unless it says more. Alerts go to nobody else. */
  kinds: readonly CoverageKind[];
  /** The patient whom it is about, so that those who care for them are offered first. */
  encounterId(): number | null;
}

/** Who covers what changes by the hour: what was loaded this long ago, in milliseconds, is not offered as new. */
const lifetime = 5 * 60_000;

/** The part of a page that says who gets something. */
export class DMSelectProviderUtility extends ComponentBase<SendToData, SendToOptions> {
  private _page: DMInboxSelectRecipient | undefined;
  private _pageMadeAt = 0;

  constructor(parent: DAXELMobile, data?: Partial<SendToData>, options?: Partial<SendToOptions>) {
    super('DMSelectProviderUtility', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { participant_list, show_required_particpant_legend } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_select_provider', {
      show_required_particpant_legend,
      tokens: tokenList(participant_list),
    });
    onActions(element, { 'choose-recipients': () => this._chooseRecipients() });
    onTokenRemoved(element, index => this.data.participant_list.splice(index, 1));
    return element;
  }

  protected override _afterInDocument(): void {
    this.prepare();
  }

  /** Who can be chosen for this patient is loaded before anybody asks for it: that may take long. */
  prepare(): DMInboxSelectRecipient {
    const encntr_id = this.options.encounterId?.() ?? null;
    const isOpen = this._page?.jqDom === pages.active;
    const isOutdated = Math.abs(Date.now() - this._pageMadeAt) > lifetime && !isOpen;
    if (this._page?.data.encntr_id !== encntr_id || this._page.isIncomplete || isOutdated) {
      this._page?.destroy();
      this._page = this._makePage(encntr_id);
      this._pageMadeAt = Date.now();
    }
    return this._page;
  }

  private _chooseRecipients(): void {
    const page = this.prepare();
    page.setSelections(this._data.participant_list);
    this.parent.openPage(page.jqDom);
    this.data.show_required_particpant_legend = false;
  }

  /** It lives as long as this, or until it is about another patient. */
  private _makePage(encntr_id: number | null): DMInboxSelectRecipient {
    const { parent, data, options } = this;
    const take = (chosen: EntityToken[]) =>
      data.participant_list.splice(0, data.participant_list.length, ...chosen);
    const { kinds = ['PROVIDER'] } = options;
    const page = new DMInboxSelectRecipient(parent, take, { encntr_id }, kinds);
    this.own(() => {
      parent.closePage(page.jqDom); // it may be on screen
      page.destroy();
    });
    page.render();
    return page;
  }
}
