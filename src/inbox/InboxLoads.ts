import dayjs from 'dayjs';
import { onReturn } from '../app/device/foreground';
import type { AnyComponent } from '../framework';
import { pages } from '../ui';
import type { InboxListData } from './DMInboxList';
import type { FolderItems } from './FolderItems';

/** In milliseconds: who comes to the inbox later than that has it loaded again. */
const freshFor = 60_000;

/** What the loads know of the list, ask it and tell it. */
interface LoadedList extends Pick<AnyComponent, 'parent' | 'signal' | 'jqDom' | 'own' | 'timeout'> {
  readonly data: Pick<InboxListData, 'message' | 'is_refreshing' | 'outdated_since' | 'has_failed_to_count'>;
  readonly counters: { refresh(): void };
  /** On screen. */
  readonly items: FolderItems;
  readonly isViewer: boolean;
  /** Such as the user wants to see now, none of which has been asked for. */
  newItems(): FolderItems;
  /** Whether the user needs more of them at once than have come. */
  wantsMoreThan(items: FolderItems): boolean;
  /** They have come: they take the place of those on screen, or are these. */
  take(items: FolderItems): void;
  /** As much has come as was wanted, or will come: the alert of a tapped notification is there, or gone. */
  showTapped(): void;
  show(): void;
}

/** When the inbox is loaded, and what the screen says of that. The newest load wins. */
export class InboxLoads {
  /** On their way: the list's own, for the first time, or others that take their place. */
  private _loading: FolderItems | undefined;
  /** Something that may be missing in them. */
  private _hasChanged = false;
  /** When those on screen came. */
  private _loadedAt = 0;

  /** The list is loaded now, or once the patients are on screen, and kept up to date from then on. */
  constructor(private readonly _list: LoadedList) {
    const { session, daxelPatientList } = _list.parent;
    _list.own(session.every(60_000, () => this._keepUp()));
    _list.own(pages.onChange(page => page.contains(_list.jqDom) && this.followTime()));
    // What comes while the phone is in a pocket is told to nobody.
    _list.own(onReturn(() => this.reload()));
    if (daxelPatientList) this._loadAfterPatients();
    else this.followTime();
  }

  /** The list shows other items from now on. */
  startOver(): void {
    this._list.data.outdated_since = '';
    this._tellAwaited();
    void this._load(this._list.items);
  }

  /** Those on screen stay there, each in its row, until they have been loaded again. */
  reload(): void {
    this._list.data.is_refreshing = true;
    this._tellAwaited();
    void this._load(this._list.newItems());
  }

  /** For its user, who wants the folder as the server has it. */
  refresh(): void {
    this._list.parent.mediator.broadcast('RefreshInboxList'); // the list hears it, too, and is loaded again
    if (this._loading) this._loading.isAsked = true;
  }

  /** For who comes to the inbox again: nothing else tells of new orders, messages and documents, or of their changes. */
  followTime(): void {
    if (this._list.isViewer) return;
    this._tellAwaited();
    const isOld = Math.abs(Date.now() - this._loadedAt) > freshFor;
    if (this._loading || !(isOld || !this._list.items.isLoaded)) return;
    if (this._list.parent.password) this._loadAgain();
    else this._tellFailure(); // who has put off the password comes back here, and would be asked for it again at once
  }

  /** The answer that is on its way may lack it: then the list is loaded once more. */
  changed(): void {
    this._hasChanged = true;
  }

  /** What could not be loaded is asked for again. Its failure stays meanwhile: it is read aloud once, not each minute. */
  private _keepUp(): void {
    const { outdated_since, message, has_failed_to_count } = this._list.data;
    // Who has put off the password would be asked for it each minute.
    if (this._loading || !this._list.parent.password) return;
    if (outdated_since || message === 'failed') this._loadAgain();
    else if (has_failed_to_count) this._list.counters.refresh();
  }

  private _loadAgain(): void {
    const { items } = this._list;
    if (items.isLoaded) this.reload();
    else void this._load(items);
  }

  /** They are on screen first, and the phone has no time for both. The counts show there, too. */
  private _loadAfterPatients(): void {
    const { _list: list } = this;
    const { mediator } = list.parent;
    const name = 'DMInboxListStart';
    const begin = () => {
      mediator.del(name);
      stopWaiting();
      this.followTime();
    };
    const soon = () => void list.timeout(begin, 100); // by then they have been drawn
    const stopWaiting = list.timeout(begin, 5000);
    const starts = {
      onPtListRendered: soon,
      onPtListEmptied: soon,
      onPtListFailed: soon,
      onOpenInbox: begin,
    };
    mediator.add(name, starts, list);
    list.counters.refresh();
  }

  private async _load(items: FolderItems): Promise<void> {
    const { _list: list } = this;
    this._loading = items;
    this._hasChanged = false;
    list.counters.refresh();
    let isLoaded = false;
    do isLoaded = await items.load();
    while (isLoaded && items === this._loading && items.hasMore && list.wantsMoreThan(items));
    if (items === this._loading) this._end(items, isLoaded);
    // They have been asked for again meanwhile: until that answer comes, these show.
    else if (items === list.items && isLoaded) this._take(items);
  }

  private _end(items: FolderItems, isLoaded: boolean): void {
    const { _list: list } = this;
    this._loading = undefined;
    list.data.is_refreshing = false;
    // Of a folder that has just been opened, what has come shows.
    const isFirst = items === list.items;
    const isThere = isFirst ? items.isLoaded : isLoaded;
    if (!isThere) this._tellFailure();
    else if (isFirst || !this._hasChanged) {
      this._take(items);
      list.showTapped();
    }
    if (isThere && this._hasChanged) this.reload();
  }

  private _take(items: FolderItems): void {
    this._loadedAt = Date.now();
    this._list.data.outdated_since = '';
    this._list.take(items);
  }

  /** Also where it has failed before, or is being tried again already. */
  private _tellAwaited(): void {
    const { items, data } = this._list;
    if (!items.isLoaded) data.message = 'loading';
  }

  /** An old list must not pass for what waits now. */
  private _tellFailure(): void {
    const { items, data, parent } = this._list;
    const time = dayjs(this._loadedAt).format('HH:mm');
    // Of today it is the time alone.
    const date = parent.daxelMobileUtilities._addDateFormatByCriteria(new Date(this._loadedAt));
    if (!items.isLoaded) data.message = 'failed';
    else data.outdated_since = date === time ? time : `${date} ${time}`;
    this._list.show();
  }
}
