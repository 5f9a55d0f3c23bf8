import inbox from '@fortawesome/fontawesome-free/svgs/solid/inbox.svg?raw';
import list from '@fortawesome/fontawesome-free/svgs/solid/list.svg?raw';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { addIcons } from '../ui';
import template from './DMNavFooter.html?raw';

declare module '../start/classes' {
  interface ScreenClasses {
    DMNavFooter: typeof DMNavFooter;
  }
}

addIcons({ inbox, list });

interface NavFooterData {
  selected_page: 'PT_LIST' | 'INBOX';
  /** False: it stands in a bar of its owner's. */
  full_footer_mode: boolean;
  unread_items_count: number;
  important_ind: number;
}

const defaults: ComponentDefaults<DMNavFooter> = {
  tagName: 'nav-footer',
  templates: { k7r_tpl_dm_footer: template },
  uiBindings: { unread_items_count: true, important_ind: true },
  data: { selected_page: 'PT_LIST', full_footer_mode: true, unread_items_count: 0, important_ind: 0 },
};

/** The place of the tabs between the main pages. */
export class DMNavFooter extends ComponentBase<NavFooterData> {
  constructor(
    parent: DAXELMobile,
    readonly inboxList: object,
    data?: Partial<NavFooterData>,
  ) {
    super('DMNavFooter', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { selected_page, unread_items_count } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_footer', {
      pt_list_selected: selected_page === 'PT_LIST',
      inbox_selected: selected_page === 'INBOX',
      unread_items_count,
    });
    element.addEventListener('click', ({ target }) => {
      const tab = target instanceof Element && target.closest<HTMLElement>('[data-page]');
      if (tab) this.parent.mediator.broadcast(tab.dataset.page === 'INBOX' ? 'OpenInbox' : 'OpenPatientList');
    });
    return element;
  }
}
