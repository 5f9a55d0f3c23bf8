import { observable } from '../framework';
import { type InboxItem, isReminder, itemKey } from '../inboxitems/items';
import { isPending } from '../messagecenter/records';
import { isSameRecord } from '../records/records';
import type { ReminderRecord } from '../reminders/records';
import type { ItemSource } from './sources';

/** The items of one folder as far as they have been loaded, in the order on screen. Pushes and what the user does change them. */
export class FolderItems {
  isLoaded = false;
  /** Its user has asked for it as the server has it. Else an order stays opened, which the server doesn't know. */
  isAsked = false;
  private _settled: InboxItem[] = [];
  /** Loaded, but some that are still to come may stand above them. */
  private _waiting: InboxItem[] = [];
  /** So many of these are listed all the same, to fill the first page: often nothing more comes. */
  private _filling = 0;
  private _running: Promise<boolean> | undefined;

  constructor(
    readonly folder: string,
    private readonly _source: ItemSource,
    private readonly _firstRows: number,
  ) {}

  get hasMore(): boolean {
    return this._source.hasMore;
  }

  /** In the order on screen. */
  get listed(): readonly InboxItem[] {
    return [...this._settled, ...this._waiting.slice(0, this._filling)];
  }

  /** The next items, once for all who ask meanwhile. False when that has failed; `action` tells the user of what. */
  load(action?: string): Promise<boolean> {
    this._running ??= this._load(action)
      .catch((error: unknown) => {
        reportError(error);
        return false;
      })
      .finally(() => {
        this._running = undefined;
      });
    return this._running;
  }

  /** An item that was listed before stays one record, for its row and for the pages that it has opened. */
  keepRecords({ listed }: Pick<FolderItems, 'listed'>): void {
    const former = new Map(listed.map(item => [itemKey(item), item]));
    const keep = (item: InboxItem) => {
      const record = former.get(itemKey(item));
      if (record) update(record, this.isAsked ? item : asOpened(item, record));
      return record ?? item;
    };
    this._settled = this._settled.map(keep);
    this._waiting = this._waiting.map(keep);
  }

  find(isMeant: (item: InboxItem) => boolean): InboxItem | undefined {
    return this._settled.find(isMeant) ?? this._waiting.find(isMeant);
  }

  /** It is muted, or not, for all its alerts. */
  shareSubscription({ subscribe, subscribe_id, mute_ind }: ReminderRecord): void {
    const id = subscribe_id || subscribe.subscribe_id;
    for (const item of [...this._settled, ...this._waiting]) {
      if (!isReminder(item) || item.subscribe === subscribe) continue;
      if (id > 0 && (item.subscribe_id || item.subscribe.subscribe_id) === id)
        Object.assign(observable(item), { mute_ind, subscribe });
    }
  }

  /** On top, unless it is there already. */
  add(item: InboxItem): void {
    const key = itemKey(item);
    const listed = this.listed.find(other => itemKey(other) === key);
    if (listed) {
      update(listed, item);
      return;
    }
    this._waiting = this._waiting.filter(other => itemKey(other) !== key);
    this._settled.unshift(item);
  }

  remove(item: InboxItem): void {
    const key = itemKey(item);
    const isOther = (other: InboxItem) => itemKey(other) !== key;
    this._settled = this._settled.filter(isOther);
    this._waiting = this._waiting.filter(isOther);
  }

  private async _load(action?: string): Promise<boolean> {
    const early = this.isLoaded ? [] : this.listed;
    const batch = await this._source.next(action);
    if (!batch) return false;
    this.isLoaded = true;
    // What had come by itself before may have been dealt with since.
    for (const item of early) this.remove(item);
    const known = new Set([...this._settled, ...this._waiting].map(itemKey));
    const fresh = batch.filter(item => !known.has(itemKey(item)) && known.add(itemKey(item)));
    const next = [...this._waiting, ...fresh];
    if (this._source.compare) next.sort(this._source.compare);
    this._settled.push(...next.filter(item => this._source.isSettled(item)));
    this._waiting = next.filter(item => !this._source.isSettled(item));
    this._filling = Math.max(0, this._firstRows - this._settled.length);
    if (early.length > 0) this.keepRecords({ listed: early });
    return true;
  }
}

/** An order with another dose has not been read. */
function asOpened(loaded: InboxItem, record: InboxItem): InboxItem {
  if (!('order_id' in loaded && 'order_id' in record) || !loaded.order_id) return loaded;
  if (!isPending(loaded) || isPending(record)) return loaded;
  const { task_status, task_status_meaning, order_detail } = record;
  return isSameRecord(order_detail, loaded.order_detail)
    ? { ...loaded, task_status, task_status_meaning }
    : loaded;
}

/** Writes only what is another now: each write draws the row. */
function update(record: InboxItem, loaded: InboxItem): void {
  const observed = observable(record);
  for (const [name, value] of Object.entries(loaded))
    if (!isSameRecord(value, Reflect.get(record, name))) Reflect.set(observed, name, value);
}
