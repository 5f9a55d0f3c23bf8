import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { newestCopy } from '../app/pages/pageCopies';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { screenClass } from '../start';
import { announce, onActions, pages } from '../ui';
import './DMNavFooter.css';
import { type BatchAction, InboxBatch } from '../messagecenter/InboxBatch';
import template from './DMNavFooter.html?raw';

interface NavFooterData {
  selected_page: 'PT_LIST' | 'INBOX';
  /** False: it stands in a bar of its owner's. */
  full_footer_mode: boolean;
  unread_items_count: number;
  /** 1 while critical results are among the unread. */
  important_ind: number;
  is_inbox_page_refreshing_list: boolean;
  is_tasklist_view_enabled: boolean;
  // Null: not known yet.
  total_patients: number | null;
  total_patients_displayed_on_screen: number | null;
  total_tasks: number | null;
  total_tasks_displayed_on_screen: number | null;
  /** Of the inbox: "orders", "messages" … */
  message_folder_selected: string;
  /** While it is true, what can be done with the ticked items stands in place of the tabs. */
  is_at_least_an_inbox_item_checked: boolean;
  checked_inbox_items: CheckedInboxItem[];
  /** Their words. As long as they stay, so do the buttons, also beneath a finger. */
  offered_actions: string;
}

/** The list whose boxes are ticked; on other pages there is none. */
interface TickedList {
  checkAllInboxItems?(isChecked: boolean): void;
  uncheck?(ids: readonly number[]): void;
}

const defaults: ComponentDefaults<DMNavFooter> = {
  templates: { k7r_tpl_dm_footer: template },
  uiBindings: {
    unread_items_count: ['nav'],
    important_ind: ['nav'],
    is_inbox_page_refreshing_list: ['nav'],
    is_tasklist_view_enabled: ['nav'],
    '/^total_/': ['nav'],
    offered_actions: true,
  },
  dataBindings: {
    message_folder_selected: { methods: ['_offerActions'] },
    is_at_least_an_inbox_item_checked: { methods: ['_offerActions'] },
    checked_inbox_items: { methods: ['_offerActions'] },
  },
  data: {
    selected_page: 'PT_LIST',
    full_footer_mode: true,
    unread_items_count: 0,
    important_ind: 0,
    is_inbox_page_refreshing_list: false,
    is_tasklist_view_enabled: false,
    total_patients: null,
    total_patients_displayed_on_screen: null,
    total_tasks: null,
    total_tasks_displayed_on_screen: null,
    message_folder_selected: '',
    is_at_least_an_inbox_item_checked: false,
    checked_inbox_items: [],
    offered_actions: '',
  },
};

/**
 * The tabs between the main pages, with the number of patients or tasks and of what is unread; or what can be done with
 * the ticked items of the inbox.
 */
export class DMNavFooter extends ComponentBase<NavFooterData> {
  private _toldCount = '';
  private _searchedFor = '';

  constructor(
    parent: DAXELMobile,
    readonly inboxList: TickedList,
    data?: Partial<NavFooterData>,
  ) {
    super('DMNavFooter', defaults, parent, data);
    this.init();
  }

  protected override _init(): void {
    const { parent, data } = this;
    const { selected_page } = data;
    if (parent.featureEnabled('VOICE')) {
      const VoiceButton = screenClass('DMVoiceButton');
      this.registerChild(new VoiceButton(parent, { selected_page }), 'voice-button');
    }
    if (selected_page !== 'PT_LIST') return;

    const searched = (text: string) => {
      if (text !== this._searchedFor) this._toldCount = ''; // as many as before are news, too
      this._searchedFor = text;
    };
    const handlers: MediatorHandlers = {
      onNewPtListFilter: searched,
      onTaskListFilter: searched,
      onPatientListViewUpdated: view => {
        data.is_tasklist_view_enabled = view === 'Task List';
      },
      onPtListRendered: (patients, _list, view) => {
        if (view === 'Task List') return; // there the tasks are counted
        data.total_patients = patients.length;
        data.total_patients_displayed_on_screen = patients.filter(({ filtered }) => !filtered).length;
        this._tellCount();
      },
      onPtTaskListRendered: tasks => {
        data.is_tasklist_view_enabled = true; // also when the app begins with it
        data.total_tasks = tasks.length;
        data.total_tasks_displayed_on_screen = tasks.filter(({ filtered }) => !filtered).length;
        this._tellCount();
      },
      onPtListEmptied: () => {
        data.total_patients = 0;
        data.total_tasks = 0;
        this._tellCount();
      },
      onPtListFailed: () => {
        data.total_patients = null;
        data.total_tasks = null;
      },
    };
    parent.mediator.add('DMNavFooter', handlers, this);
  }

  protected override _render(): HTMLElement {
    const view = { ...this._buildDataOptionsTpl(), actions: this._batchActions() };
    const element = this.renderTemplate('k7r_tpl_dm_footer', view);
    for (const [index, button] of element.querySelectorAll('[data-batch]').entries())
      button.addEventListener('click', () => void this._batchActions()[index]?.run());
    onActions(element, { uncheck: () => this.inboxList.checkAllInboxItems?.(false) });
    element.addEventListener('click', ({ target }) => {
      const tab = target instanceof Element && target.closest<HTMLElement>('[data-page]');
      if (tab) this.parent.mediator.broadcast(tab.dataset.page === 'INBOX' ? 'OpenInbox' : 'OpenPatientList');
    });
    return element;
  }

  _buildDataOptionsTpl() {
    const { selected_page, unread_items_count, is_inbox_page_refreshing_list } = this._data;
    const critical = this._data.important_ind === 1;
    const voice_enabled = this.parent.featureEnabled('VOICE');
    const inbox_feature_enabled = this.parent.hasInbox();
    return {
      ...this._data,
      ...this._patientsTab(),
      /** Keeps the focus on a tab that is drawn anew. */
      id: `k7r-dm-nav-${selected_page}`,
      footer_visible: voice_enabled || inbox_feature_enabled,
      voice_enabled,
      inbox_feature_enabled,
      pt_list_selected: selected_page !== 'INBOX',
      inbox_selected: selected_page === 'INBOX',
      inbox_unread_items_enabled: unread_items_count > 0 && !is_inbox_page_refreshing_list,
      inbox_critical_results_found: critical,
      unread:
        unread_items_count > 0 ? `${unread_items_count} unread${critical ? ', critical results' : ''}` : '',
    };
  }

  _offerActions(resolve: Resolve): void {
    this.data.offered_actions = this._batchActions()
      .map(({ label }) => label)
      .join();
    resolve();
  }

  private _batchActions(): BatchAction[] {
    const { is_at_least_an_inbox_item_checked, message_folder_selected, checked_inbox_items } = this._data;
    if (!is_at_least_an_inbox_item_checked) return [];
    const uncheck = (ids: readonly number[]) => this.inboxList.uncheck?.(ids);
    return new InboxBatch(this, message_folder_selected, checked_inbox_items, uncheck).actions;
  }

  /** The eye sees what a search or a new list has brought; a screen reader is told how many there are. */
  private _tellCount(): void {
    const { label, description = label } = this._patientsTab();
    const page = this.parent.jqPtListPage;
    if (description === this._toldCount || !page || newestCopy(page) !== pages.active) return;
    this._toldCount = description;
    announce(description);
  }

  private _patientsTab(): { label: string; count?: string; description?: string } {
    const { _data: data } = this;
    if (data.selected_page === 'INBOX') return { label: 'Pt List' };
    const [thing, label, total, shown] = data.is_tasklist_view_enabled
      ? (['task', 'Tasks', data.total_tasks, data.total_tasks_displayed_on_screen] as const)
      : (['patient', 'Pt List', data.total_patients, data.total_patients_displayed_on_screen] as const);
    if (total === 0) return { label: `No ${thing}s` };
    if (total === null) return { label };
    if (total === 1) return { label, description: `${shown} of 1 ${thing}` };
    return shown === total
      ? { label, count: `${total}`, description: `${total} ${thing}s` }
      : { label, count: `${shown}/${total}`, description: `${shown} of ${total} ${thing}s` };
  }
}
