import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn, membersOf } from '../app/requests/reading';
import {
  type Change,
  ComponentBase,
  type ComponentDefaults,
  MoreRows,
  type NextPage,
  type Resolve,
} from '../framework';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { isSameRecord } from '../records/records';
import { type ReminderRecord, readReminder } from '../reminders/records';
import { processedNotifications, screenClass } from '../start';
import { announce, keepPlace, onActions, pages } from '../ui';
import { filterOptions, type InboxCriteria, readCriteria, storeFilter } from './criteria';
import template from './DMInboxList.html?raw';
import './DMInboxList.css';
import type { InboxRow, RowList } from '../inboxitems/InboxRow';
import { type InboxItem, isReminder, isSameItem } from '../inboxitems/items';
import { type PreferredVendor, preferredVendor } from '../inboxitems/preferredVendor';
import { DMInboxMessageCenterPanel } from './DMInboxMessageCenterPanel';
import { DMInboxPatientDemographics } from './DMInboxPatientDemographics';
import { FolderItems } from './FolderItems';
import { chooseFolders, storeFolders } from './folders';
import { type FolderCount, InboxCounters } from './InboxCounters';
import { InboxLoads } from './InboxLoads';
import { InboxRows } from './InboxRows';
import { InboxSelection } from './InboxSelection';
import { listEvents } from './listEvents';
import { makeRow } from './makeRow';
import { matchesFilter, matchesSearch } from './matches';
import { pushEvents } from './pushEvents';
import type { InboxFilter } from './resources';
import { findConversation, sourceOf } from './sources';

/** The header and the folder bar share this record. */
export interface InboxListData extends InboxCriteria {
  /** "notify", "messages", "orders", "documents", "results" or another that the site has */
  message_folder_selected: string;
  message_center_folders: string[];
  task_counters: FolderCount[];
  /** The counts on screen are old, or there are none yet. */
  has_failed_to_count: boolean;
  /** 1 while critical results are unread. */
  important_ind: number;
  search_text: string;
  /** Whether the header shows its search field. */
  search_enabled: boolean;
  /** How many of the items have a row. */
  items_shown: number;
  checked_inbox_items: CheckedInboxItem[];
  /** What stands in place of the rows. */
  message: 'loading' | 'failed' | 'empty' | '';
  /** While the items on screen are being loaded again. */
  is_refreshing: boolean;
  /** When the items on screen were loaded, if that has failed since: "14:05", or "Mar 04" of another day. */
  outdated_since: string;
  hide_scroll_button: boolean;
  preferred_vendor: PreferredVendor | null;
}

const firstRows = 30;
const moreRows = 15;
/** Among so many the alert of a tapped notification is looked for. */
const mostSought = 200;

const banners = [
  '.k7r-dm-inbox-list-inbox-critical-results-banner-container',
  '.k7r-jq-dm-inbox-list-content-filter-warning-banner-container',
];

const defaults: ComponentDefaults<DMInboxList> = {
  templates: { k7r_tpl_dm_inbox_list_container: template },
  uiBindings: {
    message: ['.k7r-dm-inbox-message', ...banners],
    filter_type: banners,
    important_ind: banners,
    message_folder_selected: banners,
  },
  dataBindings: { message_folder_selected: { methods: ['_changeFolder'] } },
  data: {
    message_center_folders: ['notify'],
    task_counters: [],
    has_failed_to_count: false,
    important_ind: 0,
    search_text: '',
    search_enabled: false,
    items_shown: firstRows,
    checked_inbox_items: [],
    message: 'loading',
    is_refreshing: false,
    outdated_since: '',
    hide_scroll_button: true,
  },
};

/** What waits for the user in one folder, the newest first. */
export class DMInboxList extends ComponentBase<InboxListData> {
  readonly counters = new InboxCounters(this);
  rowList = this._lend();
  items = this.newItems();
  readonly rows = new InboxRows(this);
  readonly loads: InboxLoads;
  /** Resolves when the site's new folders are among the user's: a later choice must not be written over. */
  readonly foldersStored: Promise<void>;
  private readonly _selection = new InboxSelection(this);
  private readonly _more = new MoreRows(this, () => this._showMore());
  /** Whether an item is the alert of the notification that was tapped. */
  private _isTapped: ((item: InboxItem) => boolean) | undefined;
  /** What a search has found has yet to be told. */
  private _isSearching = false;
  private _viewed: readonly ReminderRecord[] | undefined;

  constructor(parent: DAXELMobile) {
    const { folders, selected, grown } = chooseFolders(parent.config, parent.userPrefs);
    super('DMInboxList', defaults, parent, {
      ...readCriteria(),
      message_center_folders: folders,
      message_folder_selected: selected,
      preferred_vendor: preferredVendor(parent.config, parent.userPrefs),
    });
    this.foldersStored = storeFolders(this, grown);
    this.registerChild(new DMInboxMessageCenterPanel(parent, this.data), 'inbox-message-center');
    parent.mediator.add('DMInboxList', { ...listEvents(this), ...pushEvents(this) }, this);
    // A row of today says only when, not on which day.
    this.own(parent.session.every(60_000, () => this.rows.isOfAnotherDay && this.show()));
    addEventListener('scroll', () => this._followScroll(), { passive: true, signal: this.signal });
    processedNotifications.clear(); // what they told of is in what is loaded now
    this.loads = new InboxLoads(this);
    this.init();
  }

  get folder(): string {
    return this._data.message_folder_selected;
  }

  get isViewer(): boolean {
    return this._viewed !== undefined;
  }

  // What others ask for

  /** Shows a folder from its beginning, without a search, also one that is still being typed. */
  open(folder: string, filter: InboxFilter = ''): void {
    this._isTapped = undefined;
    this.quietly(() => {
      this.data.message_folder_selected = folder;
    });
    Object.assign(this.data, { search_text: '', search_enabled: false });
    this._filter(filter);
  }

  /** The user has changed what the inbox shows, or how. */
  followSettings(): void {
    const { config, userPrefs } = this.parent;
    const { folders } = chooseFolders(config, userPrefs);
    const vendor = preferredVendor(config, userPrefs);
    const isOther = !isSameRecord(vendor, this._data.preferred_vendor);
    this.data.message_center_folders = folders;
    this.data.preferred_vendor = vendor;
    if (!folders.includes(this.folder)) this.open('notify');
    else if (isOther) this._startOver({});
    else this._reloadInboxList();
  }

  /** The alert of a notification is to be seen, whatever the user's order. */
  openTapped(notification: object): void {
    this.open('notify');
    const { reminder_id, notification_id: id } = readReminder(notification);
    if (reminder_id > 0 || id)
      this._isTapped = item =>
        isReminder(item) &&
        (item.reminder_id === reminder_id || item.notifications.some(it => it.notification_id === id));
  }

  /** Shows these alerts alone, to somebody who has yet to sign in; without any, the inbox again. */
  view(alerts?: readonly ReminderRecord[]): void {
    this._viewed = alerts;
    this._more.stop();
    if (alerts) this.show();
    else this.open('notify');
  }

  _reloadInboxList(): void {
    this.loads.reload();
  }

  /** Shows the folder from its beginning by other criteria. */
  choose(criteria: Partial<InboxCriteria>): void {
    if (isSameRecord(criteria, this._data)) return;
    this._isTapped = undefined;
    this._startOver(criteria);
  }

  search(text: string): void {
    if (text === this._data.search_text) return;
    this._isTapped = undefined; // hidden by the search, it would pass for gone
    this.data.search_text = text;
    this.data.items_shown = firstRows;
    this._isSearching = text !== '';
    // A colleague may have just sent what is sought, and only alerts and conversations come by themselves.
    if (text && this.folder !== 'notify') this._reloadInboxList();
    this.show();
    // Above the eye the newest match would be overlooked. The search begins by itself: a finger may be on its way.
    if (text && this._isOnScreen) keepPlace(this.rows.element, () => scrollTo(0, 0));
    if (this.items.isLoaded) this._more.start();
  }

  get isAllChecked(): boolean {
    const offered = this.rows.shown.filter(row => row.checkedItem);
    return offered.length > 0 && offered.length === this._data.checked_inbox_items.length;
  }

  checkAllInboxItems(isChecked: boolean): void {
    this._selection.check(this.rows.shown, isChecked);
  }

  /** What has been done with ticked items takes their ticks off. */
  uncheck(ids: readonly number[]): void {
    const isMeant = (row: InboxRow) => ids.includes(row.checkedItem?.().id ?? 0);
    this._selection.check(this.rows.shown.filter(isMeant), false);
  }

  /** Nothing is left to do with it. */
  remove(...items: InboxItem[]): void {
    for (const item of items) this.items.remove(item);
    this.counters.refresh();
    this.show();
    this.loads.changed();
  }

  /** An alert or a conversation that has just come. */
  add(item: InboxItem): void {
    this.counters.refresh();
    if (this.folder !== 'notify' || !matchesFilter(item, this._data.filter_type)) return;
    const { length } = this.items.listed;
    this.items.add(item);
    // Who has come to the end of the list can ask for no more: the last one keeps its row.
    this.data.items_shown += this.items.listed.length - length;
    this.show();
    this.loads.changed();
  }

  /** Also one that has no row, as another folder shows. */
  openItem(item: InboxItem): void {
    const row = this.rows.shown.find(({ _data }) => isSameItem(item, _data));
    const opener = row ?? makeRow('notify', this.parent, item, this.rowList);
    this.whenSignedIn(() => opener.open());
  }

  openConversation(id: number): void {
    this.parent.routeStart.open(`conversation/${id}`);
  }

  /** It may be older than what has been loaded. */
  async fetchConversation(id: number): Promise<void> {
    if (this.folder !== 'notify') return;
    const found = await findConversation(this, id, this._criteria);
    if (found) this.add(found);
  }

  /** Brings the items on screen as they are now. */
  show(): void {
    const items = this._matching();
    this.rows.show(items.slice(0, this._data.items_shown));
    this._selection.tell();
    if (!this.items.isLoaded) return;
    const { search_text, is_refreshing } = this._data;
    const isSought = search_text !== '' && is_refreshing;
    this.data.message = items.length > 0 || this.items.hasMore ? '' : isSought ? 'loading' : 'empty';
    if (this._isSearching) this._tellFound(items.length);
  }

  // What the loads ask and tell

  newItems(): FolderItems {
    return new FolderItems(this.folder, sourceOf(this, this.folder, this._criteria), firstRows);
  }

  /** Who reads or has ticked something further down finds it again, and who has tapped a notification finds its alert. */
  wantsMoreThan({ listed }: FolderItems): boolean {
    const { hide_scroll_button: isAtTop, checked_inbox_items } = this._data;
    const isSought = this._isTapped && listed.length < mostSought && !listed.some(this._isTapped);
    const isInUse = !isAtTop || checked_inbox_items.length > 0;
    const former = this.items.listed.length;
    return isSought || listed.length < (isInUse ? former : Math.min(former, firstRows));
  }

  take(items: FolderItems): void {
    if (items !== this.items) this.rows.quietly(() => items.keepRecords(this.items));
    this.items = items;
    this.show();
    if (!this._viewed) this._more.start();
  }

  showTapped(): void {
    const { _isTapped: isTapped } = this;
    if (!isTapped) return;
    this._isTapped = undefined;
    const place = this._matching().findIndex(isTapped);
    this.data.items_shown = Math.max(firstRows, place + 1);
    this.show();
    const row = this.rows.shown[place];
    row?.jqDom.classList.add('k7r-dm-inbox-tapped');
    row?.jqDom.scrollIntoView({ block: 'center' });
    if (!row)
      this.parent.showNotification(
        'The alert was not found in your inbox. It may be older than your inbox settings show, or have been dealt with already.',
        { type: 'warning' },
      );
  }

  // What the rows tell

  changed({ _data: item }: InboxRow, changes: readonly Change<InboxItem>[]): void {
    const names = new Set(changes.map(({ path }) => path.split('.')[0]));
    if (names.has('subscribe') && isReminder(item)) this.items.shareSubscription(item);
    if (['read_ind', 'unread_messages', 'dismissed_ind', 'task_status'].some(name => names.has(name)))
      this.counters.refresh();
    if (names.has('dismissed_ind')) this.show();
    else this._selection.tell();
    this.loads.changed();
  }

  check(row: InboxRow, isChecked: boolean): void {
    this._selection.check([row], isChecked);
  }

  uncheckAll(): void {
    this.checkAllInboxItems(false);
  }

  whenSignedIn(act: () => void): void {
    const { loginPage, daxelInbox } = this.parent;
    if (this._viewed)
      loginPage?._checkAuthenticationMethodToUse(false, () => {
        daxelInbox?._hideNotificationViewer();
        act();
      });
    else act();
  }

  /** What comes and goes above the rows leaves the finger the one it was on. */
  override flush(): void {
    keepPlace(this.rows.element, () => super.flush());
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { message, filter_type, important_ind } = this._data;
    const isNotify = this.folder === 'notify';
    const hasBanner = isNotify && message !== 'empty';
    const filter = filterOptions.find(it => isNotify && filter_type && it.filter_type === filter_type);
    const element = this.renderTemplate('k7r_tpl_dm_inbox_list_container', {
      message: { [message]: true },
      filter: filter?.label, // of yesterday, perhaps: an empty list must not pass for an empty inbox
      is_filtered: hasBanner && filter_type !== '',
      has_critical: hasBanner && filter_type === '' && important_ind === 1,
    });
    this.fillSlot(element, 'inbox-critical-results-banner', () => {
      const Banner = screenClass('DMInboxCriticalResultsBanner');
      return new Banner(this.parent, { is_inbox: true });
    });
    if (parts) return element;

    element.querySelector('inbox-list-items')?.replaceWith(this.rows.element);
    element.querySelector('more-rows')?.replaceWith(this._more.element);
    onActions(element, {
      retry: () => this._startOver({}),
      unfilter: () => {
        this._filter('');
        this.parent.mediator.broadcast('RemovedFilterFromInboxBanner');
      },
    });
    return element;
  }

  // Its own steps

  private _lend(): RowList {
    return {
      patientLine: new DMInboxPatientDemographics(this.parent, this.folder),
      vendor: this._data.preferred_vendor,
      isChecked: item => this._selection.has(item),
      remove: item => this.remove(item),
    };
  }

  private get _criteria(): InboxCriteria {
    return membersOf(this._data, ['filter_type', 'sort_type', 'sort_direction']);
  }

  /** The user has chosen another one in the folder bar. */
  _changeFolder(resolve: Resolve): void {
    this.open(this.folder);
    resolve();
  }

  private _filter(filter_type: InboxFilter): void {
    storeFilter(filter_type);
    this._startOver({ filter_type });
  }

  private _startOver(criteria: Partial<InboxCriteria>): void {
    Object.assign(this.data, criteria, { items_shown: firstRows });
    this._more.stop();
    this.rows.clear();
    this._selection.tell();
    this.rowList = this._lend();
    this.items = this.newItems();
    if (this._isOnScreen) scrollTo(0, 0);
    else this.jqDom.closest('.ui-page')?.setAttribute('scroll_position', '0');
    this.loads.startOver();
  }

  /** The eye sees it at a glance. That nothing was found stands in the list. */
  private _tellFound(count: number): void {
    const { items_shown, is_refreshing } = this._data;
    const { hasMore } = this.items;
    if (is_refreshing || (hasMore && count < items_shown)) return; // more is on its way
    this._isSearching = false;
    if (count > 0) announce(`${hasMore ? 'At least ' : ''}${count} ${count === 1 ? 'item' : 'items'} found`);
  }

  private async _showMore(): Promise<NextPage> {
    const { items } = this;
    const isRunningOut = () => this._matching().length < this._data.items_shown + moreRows;
    if (items.hasMore && isRunningOut() && !(await items.load('retrieve inbox list'))) return 'failed';
    if (items !== this.items) return 'all';
    this.data.items_shown += moreRows;
    this.show();
    return items.hasMore || this._matching().length > this._data.items_shown ? 'more' : 'all';
  }

  private _matching(): readonly InboxItem[] {
    if (this._viewed) return this._viewed;
    const { search_text } = this._data;
    const showsDismissed = isOn(this.parent.userPrefs.inbox_show_dismissed);
    const isDismissed = (item: InboxItem) => 'dismissed_ind' in item && item.dismissed_ind === 1;
    return this.items.listed.filter(
      item => (showsDismissed || !isDismissed(item)) && matchesSearch(item, search_text),
    );
  }

  /** The way back to the top shows once there is one. */
  private _followScroll(): void {
    if (!this._isOnScreen) return;
    if (scrollY >= 50) this.data.hide_scroll_button = false;
    if (scrollY === 0) this.data.hide_scroll_button = true;
  }

  private get _isOnScreen(): boolean {
    return pages.active?.contains(this.jqDom) ?? false;
  }
}
