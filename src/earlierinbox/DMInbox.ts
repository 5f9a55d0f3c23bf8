import type { DAXELMobile } from '../app/DAXELMobile';
import { onReturn } from '../app/device/foreground';
import { tryAsk } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { isOn, isUnset } from '../app/requests/reading';
import { openNewConversation } from '../conversations/openNewConversation';
import { type Change, ComponentBase, type ComponentDefaults, MoreRows, type NextPage } from '../framework';
import listTemplate from '../inbox/DMInboxList.html?raw';
import { FolderItems } from '../inbox/FolderItems';
import { type FolderCount, readCounts } from '../inbox/InboxCounters';
import { InboxRows } from '../inbox/InboxRows';
import { DMInboxSettings } from '../inbox/settings/DMInboxSettings';
import { NotifySource, sourceOf } from '../inbox/sources';
import type { InboxRow, RowList } from '../inboxitems/InboxRow';
import {
  compareByDate,
  type InboxItem,
  type ItemPatient,
  isConversation,
  isReminder,
  isSameItem,
  nameOf,
} from '../inboxitems/items';
import { isPending } from '../messagecenter/records';
import { screenClass } from '../start';
import { type Markup, markup, onActions, pages } from '../ui';
import '../navigation/mainHeader.css';
import template from './DMInbox.html?raw';
import './DMInbox.css';
import { DraggedRows } from './DraggedRows';
import { FolderTabs } from './FolderTabs';
import { inboxEvents } from './inboxEvents';
import { makeEarlierRow } from './makeEarlierRow';
import { openConversation } from './openConversation';
import { rowDate } from './rowDate';

interface EarlierInboxData {
  /** "notify" stands for alerts and conversations. Without the folders of the health record it is alone. */
  message_center_folders: string[];
  message_folder_selected: string;
  task_counters: FolderCount[];
  /** What stands in place of the rows. */
  message: 'loading' | 'failed' | 'empty' | '';
  is_at_top: boolean;
}

const pageSize = 15;
const newestFirst = { filter_type: '', sort_type: 'DATE', sort_direction: 'DESC' } as const;

const defaults: ComponentDefaults<DMInbox> = {
  templates: { k7r_tpl_dm_inbox_page: template, k7r_tpl_dm_inbox_list_container: listTemplate },
  uiBindings: { message: ['.k7r-dm-inbox-message'], is_at_top: ['.k7r-jq-dm-header-right'] },
  data: {
    message_center_folders: ['notify'],
    message_folder_selected: 'notify',
    task_counters: [],
    message: 'loading',
    is_at_top: true,
  },
};

/**
 * The inbox as it was: alerts and conversations in one list, and a tab for each folder of the health record. It hears of
 * pushes as the other one does, so only one of them may be there. Whoever wants it opens the page that `render()` answers.
 */
export class DMInbox extends ComponentBase<EarlierInboxData> {
  /** Told of each change of an alert or a conversation. */
  readonly counters = { refresh: () => this._changed('notify') };
  readonly rowList: RowList = {
    patientLine: { write: writePatient },
    vendor: null,
    isChecked: () => false,
    remove: item => this.remove(item),
    dateOf: rowDate,
  };
  readonly rows = new InboxRows(this, { make: makeEarlierRow, Slides: DraggedRows });
  private readonly _more = new MoreRows(this, () => this._showMore());
  private readonly _folders: Map<string, FolderItems>;
  /** On their way: they take the place of those that are held. */
  private readonly _loading = new Map<string, FolderItems>();
  /** Something in these may be missing in the answer that is on its way. */
  private readonly _haveChanged = new Set<string>();
  /** What is held of these may be old. */
  private readonly _haveFailed = new Set<string>();
  /** The user waits for these folders: their rows are gone. */
  private readonly _awaited = new Set<string>();
  private readonly _countings = new Latest();
  private readonly _navPanel = new (screenClass('DMNavPanel'))(this.parent, 'INBOX');
  /** Of the health record's folders. */
  private _counts: FolderCount[] = [];
  /** How many items of a folder have a row. */
  private _rowsShown = pageSize;
  /** Came since the list was drawn: they stand above it, whatever it shows. */
  private _onTop: InboxItem[] = [];
  /** Conversations that the user's settings hide. */
  private readonly _noFetchConversation = new Set<number>();

  constructor(parent: DAXELMobile) {
    const hasFolders = parent.config.const_mobile_inbox_show_message_center === 1;
    const folders = hasFolders ? ['notify', 'documents', 'results', 'orders', 'messages'] : ['notify'];
    super('DMInbox', defaults, parent, { message_center_folders: folders });
    this._folders = new Map(folders.map(folder => [folder, this._newItems(folder)]));
    this.registerChild(new FolderTabs(parent, this.data), 'inbox-message-center');
    const NavFooter = screenClass('DMNavFooter');
    this.registerChild(new NavFooter(parent, {}, { selected_page: 'INBOX' }), 'inbox-footer');
  }

  /** Of the tab on screen. */
  get folder(): string {
    return this._data.message_folder_selected;
  }

  /** Alerts and conversations. */
  get items(): FolderItems {
    return this.itemsOf('notify');
  }

  itemsOf(folder: string): FolderItems {
    return this._folders.get(folder) ?? this._newItems(folder);
  }

  // What others ask for

  /** Draws the list from its beginning: as the server has it now, or as it is held. */
  refreshInboxUI(fetchData: boolean): void {
    this._rowsShown = pageSize;
    this._onTop = [];
    this.data.is_at_top = true;
    this.rows.clear();
    if (this._isOnScreen) scrollTo(0, 0);
    else this.jqDom.setAttribute('scroll_position', '0');
    if (fetchData) {
      for (const folder of this._folders.keys()) this._awaited.add(folder);
      this._fetchAll();
    }
    this._insertInboxList();
    this._goOn();
  }

  /** The user has changed what the inbox shows. */
  followSettings(): void {
    this._noFetchConversation.clear();
    this.refreshInboxUI(true);
  }

  /** Something has been dealt with elsewhere. Who reads stays where they are. */
  reload(): void {
    this._fetchAll(false);
  }

  open(folder: string): void {
    if (!this._folders.has(folder)) return;
    this.data.message_folder_selected = folder;
    this.refreshInboxUI(false);
  }

  /** What has just come stands on top; one that is there already is only brought up to date. */
  add(item: InboxItem): void {
    const isHeld = this.items.find(other => isSameItem(item, other));
    this.items.add(item);
    if (!isHeld) this._onTop.unshift(item);
    this._changed('notify');
  }

  /** Nothing is left to do with it. */
  remove(item: InboxItem): void {
    const [folder = 'notify'] = [...this._folders].find(([, { listed }]) => listed.includes(item)) ?? [];
    this.itemsOf(folder).remove(item);
    this._onTop = this._onTop.filter(other => other !== item);
    if ('task_status' in item) this._lowerCount(folder, { total: 1, total_unread: Number(isPending(item)) });
    this._changed(folder);
  }

  openItem(item: InboxItem): void {
    makeEarlierRow('notify', this.parent, item, this.rowList).open();
  }

  openConversation(id: number): void {
    openConversation(this.parent, id);
  }

  async fetchConversation(id: number): Promise<void> {
    if (this._noFetchConversation.has(id)) return;
    const newest = await this._newSource().next();
    const found = newest?.find(item => isConversation(item) && item.conversation_id === id);
    if (found) this.add(found);
    else if (newest) this._noFetchConversation.add(id);
  }

  _broadcastUnreadConvCount(): void {
    const shown = this.items.listed.filter(item => this._isShown(item));
    const unread = shown.reduce((sum, item) => sum + unreadIn(item), 0);
    this.parent.mediator.broadcast('NewUnreadConvCount', [unread]);
    const notify = { type: 'NOTIFY', total: shown.length, total_unread: unread };
    this.data.task_counters = [...readCounts(this.items.isLoaded ? [notify] : []), ...this._counts];
  }

  // What the rows tell

  changed({ _data: item }: InboxRow, changes: readonly Change<InboxItem>[]): void {
    for (const { path, oldValue } of changes) {
      if (path === 'subscribe' && isReminder(item)) this.items.shareSubscription(item);
      if (path === 'task_status' && isPending({ task_status: String(oldValue) }))
        this._lowerCount(this.folder, { total: 0, total_unread: 1 });
    }
    this._changed(isReminder(item) || isConversation(item) ? 'notify' : this.folder);
  }

  check(): void {}

  uncheckAll(): void {}

  whenSignedIn(act: () => void): void {
    act();
  }

  protected override _init(): void {
    const onNewsMissed = () => this._catchUp();
    this.parent.mediator.add('DMInbox', { ...inboxEvents(this), onNewsMissed }, this);
    const followScroll = () => {
      if (this._isOnScreen) this.data.is_at_top = scrollY < 1;
    };
    addEventListener('scroll', followScroll, { passive: true, signal: this.signal });
    this.own(onReturn(() => this._catchUp()));
    this.own(this.parent.session.every(60_000, () => this._keepUp()));
    this.refreshInboxUI(true);
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { parent } = this;
    const { message, is_at_top } = this._data;
    const has_folders = isOn(parent.config.const_mobile_inbox_show_message_center);
    const can_write = has_folders && parent.featureEnabled('MESSAGING');
    const view = { is_at_top, has_folders, can_write };
    const page = this.renderTemplate('k7r_tpl_dm_inbox_page', view);
    const list = this.renderTemplate('k7r_tpl_dm_inbox_list_container', { message: { [message]: true } });
    page.querySelector('main')?.replaceWith(list);
    if (parts) return page;

    list.querySelector('inbox-list-items')?.replaceWith(this.rows.element);
    list.querySelector('more-rows')?.replaceWith(this._more.element);
    page.querySelector('.ui-header')?.addEventListener('click', () => this.rows.slideBack());
    onActions(page, {
      menu: () => this._navPanel.openPanel(),
      write: () => openNewConversation(parent),
      patients: () => parent.mediator.broadcast('OpenPatientList'),
      refresh: () => this.refreshInboxUI(true),
      top: () => scrollTo({ top: 0, behavior: 'smooth' }),
      settings: () => parent.openPage(new DMInboxSettings(parent).render(), null, true),
      retry: () => this.refreshInboxUI(true),
    });
    return page;
  }

  // Its own steps

  private _newSource(): NotifySource {
    return new NotifySource(this, newestFirst, pageSize);
  }

  private _newItems(folder: string): FolderItems {
    const source = folder === 'notify' ? this._newSource() : sourceOf(this, folder, newestFirst);
    return new FolderItems(folder, source, pageSize);
  }

  /** What comes while the phone is in a pocket is told to nobody. By then, what came before is no longer the newest. */
  private _catchUp(): void {
    this._onTop = [];
    this._fetchAll(this._isOnScreen);
  }

  /** A row of today says only when, not on which day. What could not be loaded is asked for again. */
  private _keepUp(): void {
    if (this.rows.isOfAnotherDay) this._insertInboxList();
    if (!this.parent.password) return; // who has put it off would be asked for it each minute
    for (const folder of this._haveFailed) if (!this._loading.has(folder)) void this._load(folder);
  }

  private _fetchAll(isTold = true): void {
    for (const folder of this._folders.keys()) void this._load(folder, isTold);
    if (this._folders.size > 1) void this._getTaskCounters(isTold);
  }

  /** Only a newer load of the same folder makes its answer void. */
  private async _load(folder: string, isTold = false): Promise<void> {
    const items = this._newItems(folder);
    this._loading.set(folder, items);
    this._haveChanged.delete(folder);
    const isAwaited = this._awaited.has(folder);
    // The user may read on meanwhile.
    const isShorter = () => !isAwaited && items.listed.length < this.itemsOf(folder).listed.length;
    const isNewest = () => this._loading.get(folder) === items;
    let isLoaded = false;
    do isLoaded = await items.load(isTold ? 'retrieve inbox' : undefined);
    while (isLoaded && isNewest() && items.hasMore && isShorter());
    if (!isNewest()) return;
    this._loading.delete(folder);
    this._awaited.delete(folder);
    if (isLoaded) this._haveFailed.delete(folder);
    else this._haveFailed.add(folder);
    const isOutdated = isLoaded && this._haveChanged.has(folder);
    if (isLoaded && (isAwaited || !isOutdated)) this._takeOver(items);
    this._changed(folder);
    if (folder === this.folder) this._goOn();
    if (isOutdated) void this._load(folder);
  }

  private _takeOver(items: FolderItems): void {
    const { folder } = items;
    items.isAsked = true; // no order is opened here: what the server says of one holds
    this.rows.quietly(() => items.keepRecords(this.itemsOf(folder)));
    if (folder === 'notify') for (const item of this._onTop.toReversed()) items.add(item);
    this._folders.set(folder, items);
  }

  private async _getTaskCounters(isTold: boolean): Promise<void> {
    const isLatest = this._countings.start();
    const action = isTold ? 'retrieve inbox' : undefined;
    const options = { isLatest, action };
    const reply = await tryAsk(this, '_getTaskCounters', '/message_center/count/get', {}, options);
    if (!reply?.folder || !isLatest()) return;
    this._counts = readCounts(reply.folder);
    this._broadcastUnreadConvCount();
  }

  private _lowerCount(folder: string, by: Pick<FolderCount, 'total' | 'total_unread'>): void {
    this._counts = this._counts.map(count =>
      count.type.toLowerCase() === folder
        ? {
            ...count,
            total: Math.max(0, count.total - by.total),
            total_unread: Math.max(0, count.total_unread - by.total_unread),
          }
        : count,
    );
  }

  private _changed(folder: string): void {
    this._haveChanged.add(folder);
    this._insertInboxList();
    this._broadcastUnreadConvCount();
  }

  /** Brings the items on screen as they are now. */
  private _insertInboxList(): void {
    const { folder, _onTop: onTop } = this;
    const { listed, hasMore, isLoaded } = this.itemsOf(folder);
    const isAwaited = this._awaited.has(folder);
    const below = isAwaited ? [] : listed.filter(item => !onTop.includes(item));
    const items = below.filter(item => this._isShown(item)).toSorted(compareByDate(newestFirst));
    const rows = folder === 'notify' ? items : items.slice(0, this._rowsShown);
    this.rows.show([...onTop.filter(item => this._isShown(item)), ...rows]);
    const isEmpty = this.rows.shown.length === 0 && !hasMore;
    this.data.message = isAwaited ? 'loading' : !isLoaded ? 'failed' : isEmpty ? 'empty' : '';
  }

  /** The list may be longer than what is on screen. */
  private _goOn(): void {
    if (this._data.message === '' && this._hasMore) this._more.start();
    else this._more.stop();
  }

  private get _hasMore(): boolean {
    const { listed, hasMore } = this.itemsOf(this.folder);
    return this.folder === 'notify' ? hasMore : listed.length > this._rowsShown;
  }

  private async _showMore(): Promise<NextPage> {
    if (this.folder !== 'notify') this._rowsShown += pageSize;
    else if (!(await this.items.load('retrieve Inbox list'))) return 'failed';
    this._insertInboxList();
    this._broadcastUnreadConvCount();
    return this._hasMore ? 'more' : 'all';
  }

  private _isShown(item: InboxItem): boolean {
    const isDismissed = 'dismissed_ind' in item && item.dismissed_ind === 1;
    const { inbox_show_dismissed: shown } = this.parent.userPrefs;
    return !isDismissed || isUnset(shown) || Number(shown) !== 0;
  }

  private get _isOnScreen(): boolean {
    return pages.active === this.jqDom;
  }
}

function unreadIn(item: InboxItem): number {
  if (isConversation(item)) return item.unread_messages;
  return Number(isReminder(item) && item.read_ind === 0);
}

/** "**BIRCHLEY, TOMAS** 46y male, 3N 12" */
function writePatient(patient: ItemPatient): Markup {
  const { age, gender, unit, room } = patient;
  const facts = [`${age} ${gender}`, `${unit} ${room}`].map(text => text.trim()).filter(Boolean);
  return markup`<b>${nameOf(patient)}</b> <span class="k7r-dm-inbox-facts">${facts.join(', ')}</span>`;
}
