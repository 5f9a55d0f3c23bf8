import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { onTap, pages } from '../ui';
import './DMInboxMessageCenterPanel.css';
import template from './DMInboxMessageCenterPanel.html?raw';
import { rememberFolder } from './folders';
import type { FolderCount } from './InboxCounters';

interface FolderBarData {
  message_center_folders: string[];
  message_folder_selected: string;
  task_counters: FolderCount[];
  /** 1 while critical results are unread. A hospital may say no more of them. */
  important_ind?: number;
}

/** With large text the bar scrolls sideways: it stays where it is when these are drawn again. */
const tabs = ['[data-folder]'];

const defaults: ComponentDefaults<DMInboxMessageCenterPanel> = {
  templates: { k7r_tpl_dm_inbox_message_center: template },
  uiBindings: {
    message_center_folders: true,
    message_folder_selected: tabs,
    task_counters: tabs,
    important_ind: tabs,
  },
  dataBindings: {
    message_folder_selected: { methods: ['_showChosen'], after: true },
    task_counters: { methods: ['_followCounts'], after: true },
  },
};

const faces: Partial<Record<string, { label: string; icon: string }>> = {
  notify: { label: 'Notify', icon: 'bell' },
  messages: { label: 'Messages', icon: 'mail' },
  orders: { label: 'Orders', icon: 'sign' },
  documents: { label: 'Documents', icon: 'note' },
  results: { label: 'Results', icon: 'laboratory' },
};

/** The folders of the inbox, each with the number of what is unread. It shares the list's record. */
export class DMInboxMessageCenterPanel extends ComponentBase<FolderBarData> {
  private _shownAt = 0;

  constructor(parent: DAXELMobile, data: FolderBarData) {
    super('DMInboxMessageCenterPanel', defaults, parent, data);
    this.own(pages.onChange(page => page.contains(this.jqDom) && this._showChosen()));
    this.init();
  }

  protected override _render(): HTMLElement {
    const { message_center_folders: folders, message_folder_selected, task_counters } = this._data;
    const isImportant = this._data.important_ind === 1;
    const element = this.renderTemplate('k7r_tpl_dm_inbox_message_center', {
      folders: (folders.length > 1 ? folders : []).map(id => ({
        id,
        ...(faces[id] ?? { label: id.charAt(0).toUpperCase() + id.slice(1), icon: 'list' }), // the site's own
        is_selected: id === message_folder_selected,
        ...countOf(
          task_counters.find(({ type }) => type.toLowerCase() === id),
          id === 'notify' && isImportant,
        ),
      })),
    });
    onTap(element, (_, { dataset }) => this._choose(dataset.folder ?? ''), { on: '[data-folder]' });
    return element;
  }

  protected override _afterInDocument(): void {
    this._showChosen();
  }

  /** A notification, or the user's last visit, may have chosen a folder beyond the edge. */
  _showChosen(resolve?: Resolve): void {
    const { jqDom: bar } = this;
    const chosen = bar.querySelector('[aria-current]')?.getBoundingClientRect();
    const { left, right } = bar.getBoundingClientRect();
    if (chosen) bar.scrollLeft += Math.max(0, chosen.right - right) + Math.min(0, chosen.left - left);
    this._shownAt = bar.scrollLeft;
    resolve?.();
  }

  /** Numbers make the folders wider. Who has scrolled on is about to tap: nothing moves then. */
  _followCounts(resolve: Resolve): void {
    if (this.jqDom.scrollLeft === this._shownAt) this._showChosen();
    resolve();
  }

  protected _choose(folder: string): void {
    if (folder === this._data.message_folder_selected) return;
    rememberFolder(folder);
    this.data.message_folder_selected = folder;
  }
}

/** The number, and how urgent it looks; nothing until it is known. */
function countOf(count: FolderCount | undefined, isImportant: boolean) {
  if (!count) return {};
  const { total, total_unread, warning_ind, critical_results } = count;
  const has_critical = isImportant || (total > 0 && critical_results.total_unread > 0);
  return {
    is_counted: true,
    unread: total_unread,
    has_critical,
    mark:
      { 1: 'k7r-dm-inbox-ui-panel-element-warning', 2: 'k7r-dm-inbox-ui-panel-element-alert' }[warning_ind] ??
      '',
    badge:
      has_critical || warning_ind === 1
        ? 'k7r-dm-message-center-warning'
        : total === 0
          ? 'k7r-dm-message-center-no-items-found'
          : total_unread > 0
            ? 'k7r-dm-message-center-has-unread-items'
            : 'k7r-dm-message-center-read-all-items',
  };
}
