import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import type { AvailabilityStatus } from '../app/session/sessionResources';
import { openNewConversation } from '../conversations/openNewConversation';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import type { DMNavPanel } from '../navigation/DMNavPanel';
import { openSortPopup } from '../navigation/openSortPopup';
import { SearchField } from '../navigation/SearchField';
import { announce, keepPlace, markup, onActions, openMenu } from '../ui';
import '../navigation/mainHeader.css';
import { filterOptions, sortOptions, storeFilter, storeSort } from './criteria';
import template from './DMInboxHeader.html?raw';
import type { DMInboxList, InboxListData } from './DMInboxList';
import type { InboxFilter } from './resources';
import { DMInboxSettings } from './settings/DMInboxSettings';

interface InboxHeaderData extends InboxListData {
  availability_status: AvailabilityStatus | undefined;
}

const left = ['.k7r-jq-dm-header-left'];
const right = ['.k7r-jq-dm-header-right'];
const below = ['.k7r-jq-dm-header-banner'];

const defaults: ComponentDefaults<DMInboxHeader> = {
  templates: { k7r_tpl_dm_inbox_header: template },
  uiBindings: {
    checked_inbox_items: [...left, ...right],
    availability_status: left,
    message_folder_selected: right,
    search_enabled: right,
    filter_type: right,
    sort_type: right,
    sort_direction: right,
    hide_scroll_button: right,
    is_refreshing: below,
    outdated_since: below,
    has_failed_to_count: below,
    message: below,
  },
  dataBindings: {
    search_enabled: { methods: ['_endSearch'] },
    checked_inbox_items: { methods: ['_tellSelected'] },
  },
};

/** The bar above the inbox: order, search and filter, and how many items are ticked. It shares the list's record. */
export class DMInboxHeader extends ComponentBase<InboxHeaderData> {
  private readonly _search = new SearchField(this, '#k7r-dm-inbox-search', 1300, text =>
    this.parent.mediator.broadcast('SearchInInboxList', [text]),
  );
  private _toldSelected = 0;
  private readonly _actions: Record<string, () => void> = {
    menu: () => this._navPanel.openPanel(),
    write: () => openNewConversation(this.parent),
    sort: () => this._openSortInboxDialog(),
    search: () => this._toggleSearch(),
    filter: () => this._openFilters(),
    refresh: () => this._inboxList.loads.refresh(),
    top: () => scrollTo({ top: 0, behavior: 'smooth' }),
    settings: () => this.parent.openPage(new DMInboxSettings(this.parent).render(), null, true),
  };

  constructor(
    parent: DAXELMobile,
    private readonly _navPanel: Pick<DMNavPanel, 'openPanel'>,
    private readonly _inboxList: Pick<
      DMInboxList,
      'checkAllInboxItems' | 'isAllChecked' | 'data' | 'loads' | 'rows'
    >,
  ) {
    super('DMInboxHeader', defaults, parent, _inboxList.data);
    this.data.availability_status = parent.userPrefs.availability_status;
    this._search.label = 'Search in list';
    const onAvailabilityStatusChanged = (status: AvailabilityStatus) => {
      this.data.availability_status = status;
    };
    parent.mediator.add('DMInboxHeader', { onAvailabilityStatusChanged }, this);
    this.init();
  }

  override flush(): void {
    keepPlace(this._inboxList.rows.element, () => super.flush());
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_inbox_header', this._buildDataOptionsTpl());
    if (parts) return element;
    part(element, '.k7r-jq-dm-header-center', HTMLElement).append(this._search.element);
    onActions(element, this._actions);
    element.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === 'checkbox')
        this._inboxList.checkAllInboxItems(target.checked);
    });
    return element;
  }

  _buildDataOptionsTpl() {
    const { _data: data } = this;
    const sort = sortOptions.find(({ sort_type }) => sort_type === data.sort_type);
    const isAscending = data.sort_direction === 'ASC';
    return {
      ...data,
      selected: data.checked_inbox_items.length,
      all_inbox_items_selected: this._inboxList.isAllChecked,
      is_not_disturb_status_selected: data.availability_status === 'DO_NOT_DISTURB',
      can_write: this.parent.featureEnabled('MESSAGING'),
      is_notify: data.message_folder_selected === 'notify',
      /** Where the list itself is missing or old, that is what the user is told. */
      has_old_counts:
        data.has_failed_to_count && !data.outdated_since && !['loading', 'failed'].includes(data.message),
      filter: filterOptions.find(({ filter_type }) => filter_type === data.filter_type)?.button_label,
      sort: {
        icon: sort?.icon,
        caret: isAscending ? 'caret-up' : 'caret-down',
        order: `${sort?.label} ${isAscending ? 'ascending' : 'descending'}`,
      },
    };
  }

  /** Whether a search was open. */
  closeSearch(): boolean {
    const isOpen = this._data.search_enabled;
    this.data.search_enabled = false;
    return isOpen;
  }

  private _toggleSearch(): void {
    if (this.closeSearch()) return;
    this.data.search_enabled = true;
    this._search.open(); // at once: otherwise the phone keeps its keyboard back
  }

  /** The list ends a search, too. */
  _endSearch(resolve: Resolve): void {
    if (!this._data.search_enabled) this._search.close();
    resolve();
  }

  _tellSelected(resolve: Resolve): void {
    const { length } = this._data.checked_inbox_items;
    if (length > 0 && length !== this._toldSelected) announce(`${length} selected`);
    this._toldSelected = length;
    resolve();
  }

  _openSortInboxDialog(): void {
    const { parent } = this;
    const { sort_type, sort_direction } = this._data;
    openSortPopup(parent, {
      title: 'Inbox List Sort',
      question: 'How would you like to sort the inbox list?',
      group: 'inbox-list-sort',
      idPrefix: 'k7r-inbox-',
      buttonClass: 'k7r-jq-inbox-sort',
      choices: sortOptions.map(({ sort_type: key, label, icon }) => ({ key, label, icon })),
      key: sort_type,
      direction: sort_direction === 'ASC' ? 'ASC' : 'DSC',
      onSort: (key, order) => {
        const direction = order === 'ASC' ? 'ASC' : 'DESC';
        storeSort({ sort_type: key, sort_direction: direction });
        parent.mediator.broadcast('SortInboxList', [key, direction]);
      },
    });
  }

  private _openFilters(): void {
    const { filter_type, task_counters, important_ind } = this._data;
    const notify = task_counters.find(({ type }) => type === 'NOTIFY');
    const critical = notify?.critical_results.total_unread;
    const counts: Partial<Record<InboxFilter, number>> = {
      UNREAD: notify?.total_unread,
      // A hospital may say only that there are some.
      CRITICAL_RESULT_UNREAD: critical === 0 && important_ind === 1 ? undefined : critical,
    };
    const entries = filterOptions.map(({ filter_type: filter, label }) => {
      const count = counts[filter];
      const look = count && filter === 'CRITICAL_RESULT_UNREAD' ? 'ui-bad' : '';
      return {
        label,
        isCurrent: filter === filter_type,
        note: count !== undefined && markup`<span class="ui-badge ${look}">${count}</span>`,
        act: () => this._applyFilterByCriteria(filter),
      };
    });
    openMenu(entries, { label: 'Filter' });
  }

  _applyFilterByCriteria(filter: InboxFilter): void {
    storeFilter(filter);
    this.parent.mediator.broadcast('FilterInboxList', [filter]);
  }
}
