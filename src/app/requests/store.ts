import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { type Asker, sendWrite } from './ask';
import { type Entry, entryOf } from './journal';
import type { Answer } from './Requests';
import type { ReplyOf, RequestOf, Resource } from './Resources';
import { numberOf, recordOf, recordsOf, textOf } from './reading';
import { isRefusal, wordsOf } from './ServerRefusal';
import type { StoringResource } from './storedThings';
import { type Turn, takeTurn } from './takeTurn';

/** What a request stores, or does: one order of those to co-sign, one reply. */
interface Item {
  /** Tells it from the others of the request, and from what other requests to the same resource store. */
  id?: number | string;
  /** Whose it is, for the user. */
  name: string;
  /** Where the request itself doesn't say it. */
  encntr_id?: number;
}

export interface Verdict {
  /** "unknown": no answer says so. The server may have done it all the same. */
  outcome: 'done' | 'refused' | 'unknown';
  /** Why not, in the server's own words, or that nobody can tell: for the screen alone. */
  words: string;
  /** No answer has said that it is done, a look has found it so: somebody else may have done it. */
  isFound?: boolean;
}

type Stored<T> = T & Verdict;

/** An entry of the outcomes that the answer lists. */
type ListedIn<R extends Resource> =
  Required<ReplyOf<R>> extends { status: (infer Entry)[] }
    ? Entry
    : Required<ReplyOf<R>> extends { list: (infer Entry)[] }
      ? Entry
      : never;

type ListedName<R extends Resource> = keyof ListedIn<R> & string;

interface Storing<R extends Resource, T> {
  items: readonly T[];
  /** The answer lists an outcome for each item: this member of it holds the item's id, such as "order_id". Two names: either. */
  idName?: ListedName<R> | readonly ListedName<R>[];
  /** An answer without `status_ind` or "OK" is a refusal; else it says that all is done. */
  needsStatus?: boolean;
  /** Where the answer says it otherwise, such as by the id of what it has added. */
  isDone?: (reply: Partial<ReplyOf<R>>) => boolean;
  /** "Failed to delete message." The user is told so of each item that is not done, and why; without it, the caller tells. */
  failed?: string;
  /** In milliseconds, in place of the app's default. */
  timeout?: number;
  /**
   * Answers those of the items that are done. It is asked when no answer has come, and before the next try: what can't
   * be done twice without harm is looked for first.
   */
  look?: (items: T[]) => Promise<readonly T[]>;
}

/** For several items a function makes it for those that are still to be done, as a look may have found the others. */
type RequestFor<R extends Resource, T> = RequestOf<R> | ((open: readonly T[]) => RequestOf<R>);

/**
 * Asks the server to store something, and answers what has become of each item. What is not done has been reported and,
 * with `failed`, told. `reply` is the server's own, unread; there is none when a look has found all done.
 */
export function store<R extends StoringResource, T extends Item>(
  asker: Asker,
  method: string,
  resource: R,
  request: RequestFor<R, T>,
  storing: Storing<R, T>,
): Promise<{ isDone: boolean; items: Stored<T>[]; reply?: ReplyOf<R> }> {
  return new Try(asker, method, resource, request, storing).run();
}

/** One try to store something, step by step. */
class Try<R extends StoringResource, T extends Item> {
  private readonly _items: Stored<T>[];
  /** What the journal notes of each item. */
  private readonly _entries: Map<Stored<T>, Entry>;
  /** False when a look has failed: nobody can tell what is there, and nothing may be sent again. */
  private _isKnown = true;

  constructor(
    private readonly _asker: Asker,
    private readonly _method: string,
    private readonly _resource: R,
    private readonly _request: RequestFor<R, T>,
    private readonly _storing: Storing<R, T>,
  ) {
    const about = typeof _request === 'function' ? {} : _request;
    const entryFor = (item: Stored<T>) => entryOf(_resource, { ...about, ...item }, item.id ?? item.name);
    this._items = _storing.items.map(item => ({ ...item, outcome: 'unknown', words: '' }));
    this._entries = new Map(this._items.map(item => [item, entryFor(item)]));
  }

  async run() {
    const { look, failed } = this._storing;
    const { parent } = this._asker;
    const entries = [...this._entries.values()];
    const turn = takeTurn(parent.session, look ? entries.map(({ id }) => id) : []);
    const isAgain = (turn.come && (await turn.come)) || entries.some(({ mayBeDone }) => mayBeDone);
    if (look && isAgain) await this._lookForOpen(look);
    const payload = this._makePayload();
    let reply: ReplyOf<R> | undefined;
    if (payload) {
      reply = await this._send(payload, turn);
      if (look && this._open.length > 0) await this._lookForOpen(look);
    }
    turn.end();
    this._conclude();

    const { _items: items, _isDone: isDone } = this;
    if (failed && !isDone) tellUndone(parent, failed, items, look !== undefined, this._asker.signal?.aborted);
    return { isDone, items, reply };
  }

  private get _open(): Stored<T>[] {
    return this._items.filter(({ outcome }) => outcome === 'unknown');
  }

  private get _isDone(): boolean {
    return this._items.every(({ outcome }) => outcome === 'done');
  }

  private async _lookForOpen(look: NonNullable<Storing<R, T>['look']>): Promise<void> {
    const open = this._open;
    const found = await look(open).catch(() => undefined);
    this._isKnown = found !== undefined;
    for (const item of open)
      if (found?.includes(item)) Object.assign(item, { outcome: 'done', words: '', isFound: true });
  }

  /** Nothing when nothing may be sent. A request that is no function names all items, also those that a look has found. */
  private _makePayload(): RequestOf<R> | undefined {
    const { _request: request, _open: open } = this;
    if (!this._isKnown || open.length === 0) return undefined;
    if (typeof request === 'function') return request(open);
    return open.length === this._items.length ? request : undefined;
  }

  private async _send(payload: RequestOf<R>, turn: Turn): Promise<ReplyOf<R> | undefined> {
    const { _method: method, _resource: resource } = this;
    const { parent, className: component, draft } = this._asker;
    const { timeout } = this._storing;
    for (const item of this._open) this._entries.get(item)?.send();
    draft?.send();
    turn.isSent = true;
    const { data, failure } = await sendWrite(parent, resource, payload, { timeout }, (answer, isLate) => {
      const judge = judgeBy(answer, this._storing);
      for (const item of this._open) Object.assign(item, judge(item));
      this._note((entry, outcome) => entry.learn(outcome, !isLate));
      if (isLate) turn.end();
      else turn.isSent = false;
    });
    if (!this._isDone) parent.reportFailure(failure ?? 'refused', { component, method, resource, payload });
    return data as ReplyOf<R> | undefined;
  }

  /** What a look has not found is missing: it can be tried again. */
  private _conclude(): void {
    const { look } = this._storing;
    const words = this._isKnown ? '' : 'It may have been done all the same.';
    if (look) for (const item of this._open) Object.assign(item, { words });
    const ofOpen = look && this._isKnown ? 'missing' : 'unknown';
    this._note((entry, outcome) => entry.end(outcome === 'unknown' ? ofOpen : outcome));
  }

  /** Tells the journal what is known of each item, and the worst of it for the page where they were written. */
  private _note(tell: (entry: Entry, outcome: Verdict['outcome']) => void): void {
    for (const [item, entry] of this._entries) tell(entry, item.outcome);
    const { draft } = this._asker;
    const outcomes = new Set(this._items.map(({ outcome }) => outcome));
    const worst = (['unknown', 'refused', 'done'] as const).find(outcome => outcomes.has(outcome));
    if (draft && worst) tell(draft, worst);
  }
}

/**
 * For a caller that gave no `failed`, as its user may have left the page. `isLookedFor`: another try does nothing twice.
 * `isLeft`: the user works elsewhere by now, and takes it for done. `about`: who tries again, and closes it then.
 */
export function tellUndone(
  app: DAXELMobile,
  failed: string,
  items: readonly Stored<Item>[],
  isLookedFor: boolean,
  isLeft = false,
  about?: object,
): void {
  const having = (outcome: Verdict['outcome']) => items.filter(item => item.outcome === outcome);
  const hint = isLookedFor
    ? 'Please verify your internet connection is active and try again.'
    : 'It may have been done all the same. Please look before you try again.';
  app.showNotification(
    markup`${reasons(failed, having('refused'))}${reasons(failed, having('unknown'), hint)}${app.supportLines}`,
    { type: 'error', timeout: 8000, untilRead: isLeft, about },
  );
}

function judgeBy<R extends Resource>(
  { data, failure }: Answer,
  { idName, needsStatus, isDone }: Pick<Storing<R, never>, 'idName' | 'needsStatus' | 'isDone'>,
) {
  const { status_ind, status_message, status, message, list } = recordOf(data);
  const idNames: readonly string[] = [idName ?? []].flat();
  const entries = idName ? recordsOf(Array.isArray(status) ? status : list) : [];
  const read = (indicator: unknown, otherwise: Verdict['outcome']) =>
    textOf(indicator) === '' ? otherwise : numberOf(indicator) > 0 ? 'done' : 'refused';
  const ofSuccess = needsStatus ? 'refused' : 'done';
  const ofFailure = isRefusal(failure) ? 'refused' : 'unknown';
  const inWords = typeof status === 'string' && status ? Number(status === 'OK') : undefined;
  const said =
    isDone && failure === undefined ? Number(isDone(recordOf(data) as Partial<ReplyOf<R>>)) : status_ind;
  const whole = read(said ?? inWords, failure === undefined ? ofSuccess : ofFailure);
  // Only a server has words: "error" or "timeout" says nothing to the user.
  const words =
    textOf(status_message) || textOf(message) || (failure instanceof Error ? wordsOf(failure) : '');

  return ({ id }: Item): Verdict => {
    const entry = entries.find(it => idNames.some(name => textOf(it[name]) === textOf(id)));
    if (entry)
      return { outcome: read(entry.status_ind, whole), words: textOf(entry.status_message) || words };
    // It speaks of others, and says nothing of this one.
    return { outcome: entries.length > 0 ? 'unknown' : whole, words };
  };
}

/** Those with the same reason stand together. */
function reasons(failed: string, items: readonly Stored<Item>[], hint = '') {
  return [...new Set(items.map(({ words }) => words))].map(words => {
    const names = new Set(items.filter(item => item.words === words).map(({ name }) => name));
    return markup`<p><b>${[...names].join('; ')}</b></p><p>${failed} ${words}</p>${hint && markup`<p>${hint}</p>`}`;
  });
}
