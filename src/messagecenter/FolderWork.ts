import { type Asker, attempt } from '../app/requests/ask';
import { type Entry, entryOf } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import { store, type Verdict } from '../app/requests/store';
import type { StoringResource } from '../app/requests/storedThings';
import type { FolderType } from '../inbox/resources';
import { labelOf, type Named, type Outcome, refreshAfter } from './named';
import { readFolder } from './readFolder';
import type { MessageCenterItem } from './records';
import type { TaskStatus } from './resources';

export type IdName = 'order_id' | 'event_id' | 'notification_uid';

export interface Deed<R extends StoringResource, Id extends IdName, T> {
  /** For the report of a failure. */
  method: string;
  folder: FolderType;
  /** What an item that is done has there; without it, it has left the folder. */
  status?: TaskStatus;
  /** Tells an item from the others of its folder. */
  idName: Id;
  resource: R;
  request(items: readonly T[]): RequestOf<R>;
  /** What holds that id in the answer's list of outcomes. */
  listedAs?: Parameters<typeof store<R, { name: string }>>[4]['idName'];
  /** False: an answer without `status_ind` says that it is done. */
  needsStatus?: false;
  /** "rejected", of what may also leave its folder in another way. */
  past?: string;
  /** What a colleague may change in an item: nothing is done with one that no longer is what its user has confirmed. */
  describe?(item: MessageCenterItem): string;
}

/** Two ways to deal with an item: neither begins while the other is under way. */
const ways: StoringResource[][] = [
  ['/message_center/order/cosign', '/message_center/order/refuse'],
  ['/message_center/message/status/update', '/message_center/status/update'],
];

const changed: Verdict = {
  outcome: 'refused',
  words: 'It has been changed meanwhile. Please read it again in the list.',
};
const twice: Verdict = {
  outcome: 'refused',
  words: 'This order waits for you twice. Please decide on each by itself.',
};

/** One deed with items of a folder: it is done with none that is no longer as its user has read it, and with none twice. */
export class FolderWork<
  R extends StoringResource,
  Id extends IdName,
  T extends Named & Pick<MessageCenterItem, Id>,
> {
  /** Those that are not sent, and why. */
  private readonly _held = new Map<T, Verdict>();

  constructor(
    private readonly _asker: Asker,
    private readonly _items: readonly T[],
    private readonly _deed: Deed<R, Id, T>,
  ) {}

  async run(): Promise<Outcome<T>[]> {
    for (const item of this._items) this._hold(item, this._whatHoldsIt(item));
    for (const item of this._open) this._entryOf(item).begin();
    if (this._deed.describe) await this._readAgain();
    const outcomes = [...(await this._store()), ...this._held].map(([item, verdict]) => ({
      ...verdict,
      item,
      name: labelOf(item),
    }));
    refreshAfter(this._asker.parent, outcomes);
    return outcomes;
  }

  private get _folder(): string {
    return this._items[0]?.folder || this._deed.folder;
  }

  private get _open(): T[] {
    return this._items.filter(item => !this._held.has(item));
  }

  private _hold(item: T, verdict: Verdict | undefined): void {
    if (verdict) this._held.set(item, verdict);
  }

  private _entryOf(item: T, way: StoringResource = this._deed.resource): Entry {
    return entryOf(way, { encntr_id: item.encounter_id }, item[this._deed.idName]);
  }

  private _otherEntriesOf(item: T): Entry[] {
    const { resource } = this._deed;
    const both = ways.find(resources => resources.includes(resource)) ?? [];
    return both.filter(way => way !== resource).map(way => this._entryOf(item, way));
  }

  private _whatHoldsIt(item: T): Verdict | undefined {
    const { idName } = this._deed;
    const own = this._entryOf(item);
    const other = this._otherEntriesOf(item).find(({ isUnderWay }) => isUnderWay);
    const words = ({ what }: Entry) => `It is still being sent${what && `: ${what}`}.`;
    if (other) return { outcome: 'refused', words: words(other) };
    if (own.isUnderWay) return { outcome: 'unknown', words: words(own) };
    // An answer could not tell them apart.
    return this._items.find(it => it[idName] === item[idName]) === item ? undefined : twice;
  }

  private async _readAgain(): Promise<void> {
    const reading = {
      method: this._deed.method,
      resource: '/message_center/folder/get' as const,
      payload: { type: this._folder },
    };
    const now = await attempt(this._asker, readFolder(this._asker.parent, this._folder), reading);
    for (const item of this._open) {
      const verdict = this._compare(item, now);
      this._hold(item, verdict);
      if (verdict) this._entryOf(item).end(verdict.outcome);
    }
  }

  private _compare(item: T, now: readonly MessageCenterItem[] | undefined): Verdict | undefined {
    const { idName, describe } = this._deed;
    if (!now) {
      // An earlier try may have done it.
      const outcome = this._entryOf(item).mayBeDone ? 'unknown' : 'refused';
      return { outcome, words: 'It was not sent this time, as it could not be read again.' };
    }
    const found = this._findIn(now, item);
    if (found) return describe?.(found) === item.subject ? undefined : changed;
    if ([this._entryOf(item), ...this._otherEntriesOf(item)].some(({ mayBeDone }) => mayBeDone))
      return this._gone(item);
    // The server says why it has gone; but not of the same order that waits for something else by now.
    return now.some(it => it[idName as IdName] === item[idName]) ? changed : undefined;
  }

  private _findIn(waiting: readonly MessageCenterItem[], item: T): MessageCenterItem | undefined {
    const { idName } = this._deed;
    const { order_notification_id: notification } = item;
    return waiting.find(
      it =>
        it[idName as IdName] === item[idName] &&
        (notification === undefined || it.order_notification_id === notification),
    );
  }

  private async _store(): Promise<[T, Verdict][]> {
    const { method, resource, request, listedAs, past, needsStatus = true } = this._deed;
    const items = this._open.map(item => ({
      id: item[this._deed.idName],
      name: labelOf(item),
      item,
      encntr_id: item.encounter_id,
    }));
    const { items: stored } = await store(
      { parent: this._asker.parent, className: this._asker.className }, // what the user has confirmed outlives its page
      method,
      resource,
      left => request(left.map(({ item }) => item)),
      {
        items,
        idName: listedAs,
        needsStatus,
        look: async asked => {
          const now = await readFolder(this._asker.parent, this._folder);
          return asked.filter(({ item }) => this._isDone(item, now));
        },
      },
    );
    return stored.map(({ item, outcome, words, isFound }) => {
      const verdict = isFound && past ? this._gone(item) : { outcome, words, isFound };
      if (outcome === 'done') for (const entry of this._otherEntriesOf(item)) entry.end('done');
      return [item, verdict];
    });
  }

  private _isDone(item: T, now: readonly MessageCenterItem[]): boolean {
    const { status = 'DELETED' } = this._deed;
    return (this._findIn(now, item)?.task_status.toUpperCase() ?? 'DELETED') === status;
  }

  /** It no longer waits, and no answer has told why. */
  private _gone(item: T): Verdict {
    const open = this._otherEntriesOf(item).filter(({ mayBeDone }) => mayBeDone);
    const words = [
      `It is not known whether it was ${this._deed.past}.`,
      ...open.map(({ what }) => `No answer has come to this: ${what}.`),
    ];
    for (const entry of open) entry.end('done'); // its user reads so now
    return { outcome: 'done', words: words.join(' '), isFound: true };
  }
}
