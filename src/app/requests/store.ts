import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { type Asker, send } from './ask';
import { type Entry, entryOf } from './journal';
import type { Answer } from './Requests';
import type { ReplyOf, RequestOf, Resource } from './Resources';
import { numberOf, recordOf, recordsOf, textOf } from './reading';
import { isRefusal, wordsOf } from './ServerRefusal';
import type { StoringResource } from './storedThings';
import { takeTurn } from './takeTurn';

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

/**
 * Asks the server to store something, and answers what has become of each item. What is not done has been reported and,
 * with `failed`, told. `reply` is the server's own, unread; there is none when a look has found all done.
 *
 * For several items `request` is a function of those that are still to be done, as a look may have found the others.
 */
export async function store<R extends StoringResource, T extends Item>(
  asker: Asker,
  method: string,
  resource: R,
  request: RequestOf<R> | ((open: readonly T[]) => RequestOf<R>),
  { items, failed, timeout, look, ...reading }: Storing<R, T>,
): Promise<{ isDone: boolean; items: Stored<T>[]; reply?: ReplyOf<R> }> {
  const { parent, className, draft } = asker;
  const { session } = parent;
  let stored = items.map((item): Stored<T> => ({ ...item, outcome: 'unknown', words: '' }));
  const having = (outcome: Verdict['outcome']) => stored.filter(item => item.outcome === outcome);
  const isOpen = () => having('unknown').length > 0;
  const about = typeof request === 'function' ? {} : request;
  const entries = items.map(item => entryOf(resource, { ...about, ...item }, item.id ?? item.name));
  let reply: ReplyOf<R> | undefined;
  /** For the journal: what is known of each item, and of the page where they were written. */
  const note = (tell: (entry: Entry, outcome: Verdict['outcome']) => void) => {
    for (const [index, entry] of entries.entries()) tell(entry, stored[index]?.outcome ?? 'unknown');
    const [worst] = [...having('unknown'), ...having('refused'), ...stored];
    if (draft && worst) tell(draft, worst.outcome);
  };
  /** False while nobody can tell: then nothing may be sent again. */
  const lookForThem = async () => {
    const found = await look?.(having('unknown')).catch(() => undefined);
    stored = stored.map(item =>
      found?.includes(item) ? { ...item, outcome: 'done', words: '', isFound: true } : item,
    );
    return found !== undefined;
  };

  const turn = takeTurn(session, look ? entries.map(({ id }) => id) : []);
  const isAgain = (turn.come && (await turn.come)) || entries.some(({ mayBeDone }) => mayBeDone);
  let isKnown = !look || !isAgain || (await lookForThem());
  // What is no function names all items: it can't be sent for those alone that a look has not found.
  const maySend = isKnown && (typeof request === 'function' || having('done').length === 0);
  if (maySend && isOpen()) {
    const payload = typeof request === 'function' ? request(having('unknown')) : request;
    for (const [index, entry] of entries.entries()) if (stored[index]?.outcome === 'unknown') entry.send();
    draft?.send();
    turn.isSent = true;
    const answer = await send(parent, resource, payload, { timeout }, (answer, isLate) => {
      const judge = judgeBy(answer, reading);
      stored = stored.map(item => (item.outcome === 'unknown' ? { ...item, ...judge(item) } : item));
      note((entry, outcome) => entry.learn(outcome, !isLate));
      if (isLate) turn.end();
      else turn.isSent = false;
    });
    reply = answer.data as ReplyOf<R> | undefined;
    const context = { component: className, method, resource, payload };
    if (having('done').length < items.length) parent.reportFailure(answer.failure ?? 'refused', context);
    if (look && isOpen()) isKnown = await lookForThem();
  }
  turn.end();
  const words = isKnown ? '' : 'It may have been done all the same.';
  if (look) stored = stored.map(item => (item.outcome === 'unknown' ? { ...item, words } : item));
  const isMissing = look !== undefined && isKnown;
  note((entry, outcome) => entry.end(outcome === 'unknown' && isMissing ? 'missing' : outcome));

  const isDone = having('done').length === items.length;
  if (failed && !isDone) tellUndone(parent, failed, stored, look !== undefined, asker.signal?.aborted);
  return { isDone, items: stored, reply };
}

/**
 * For a caller that gave no `failed`, as its user may have left the page. `isLookedFor`: another try does nothing twice.
 * `isLeft`: the user works elsewhere by now, and takes it for done.
 */
export function tellUndone(
  app: DAXELMobile,
  failed: string,
  items: readonly Stored<Item>[],
  isLookedFor: boolean,
  isLeft = false,
): void {
  const having = (outcome: Verdict['outcome']) => items.filter(item => item.outcome === outcome);
  const hint = isLookedFor
    ? 'Please verify your internet connection is active and try again.'
    : 'It may have been done all the same. Please look before you try again.';
  app.showNotification(
    markup`${reasons(failed, having('refused'))}${reasons(failed, having('unknown'), hint)}
      <p>If this error persists, please contact IT Services.</p><small>Error: ${app.errorCode}</small>`,
    { type: 'error', timeout: 8000, untilRead: isLeft },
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
