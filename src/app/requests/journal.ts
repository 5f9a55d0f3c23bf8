import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { loadMask, pages, whenToastRead } from '../../ui';
import { phoneStorage, secretOwner } from '../device/phoneStorage';
import type { Session } from '../session/Session';
import type { Resource } from './Resources';
import { numberOf, parseRecord, recordOf } from './reading';
import { shownNowhere, storedThings } from './storedThings';

/**
 * "begun": it is surely not stored. "missing": a look has not found it, but it may still arrive. "sent": no answer yet.
 * "unsure": none will come, and it may be stored. "stored": after the end of the session, so that nobody knows yet.
 */
export type State = 'begun' | 'missing' | 'sent' | 'unsure' | 'stored';

const states = { done: 'stored', refused: 'begun', missing: 'missing', unknown: 'unsure' } as const;
type Outcome = keyof typeof states;

interface Note {
  what: string;
  /** Whose it is; 0 when it is about no patient. */
  encntr_id: number;
  state: State;
  /** The sign-in after which it was begun; empty once the user has read what is left of it. */
  by: string;
  since: number;
}

type Journal = ReturnType<typeof journalOfUser>;
const journalOfUser = (username?: string) => `k7r_dm_journal_${secretOwner(username)}` as const;

/** What may be stored is kept from another try until the user has read so, and for a shift after it was sent. */
const shift = 12 * 3_600_000;

function read(journal: Journal): Map<string, Note> {
  const notes = Object.entries(parseRecord(phoneStorage.getItem(journal) ?? '') as Record<string, Note>);
  return new Map(
    notes.filter(([, { what, by, since }]) => (what && by) || Math.abs(Date.now() - since) < shift),
  );
}

function write(journal: Journal, notes: Map<string, Note>): void {
  if (notes.size > 0) phoneStorage.setItem(journal, JSON.stringify(Object.fromEntries(notes)));
  else phoneStorage.removeItem(journal);
}

/** A desktop browser may have the app open in several tabs. Each holds a lock of this name as long as it lives. */
const tab = String(Math.random());
void navigator.locks?.request(tab, () => new Promise(() => {}));
let signIns = 0;
const signIn = () => `${tab} ${signIns}`;
/** Of who has signed in here: in another tab somebody else may have. */
let own: Journal | undefined;
const ownJournal = () => own ?? journalOfUser();
/** Stands for a sign-in that is over: what is noted under it is told. */
const formerSignIn = `${tab} 0`;
/** Of what its user is being told, by the entries' ids. `isShown`: the message is on screen, or comes back after a lock. */
const messages = new Map<string, { isShown: boolean }>();
/** For an answer that comes after the end of its session: its user may have signed in again, and reads the news. */
let tellNews = () => {};

/**
 * One thing that the user has begun, from the first letter or tap until its outcome is known. It is noted on the phone:
 * neither a lock of the app nor its end forgets it, and an answer that comes after them still counts. So nothing is done
 * twice unseen, and after the next sign-in its user reads what is left. The note holds no patient's data: only what was
 * done in fixed words, the encounter's id, and a digest that tells the same thing again.
 */
export class Entry {
  private readonly _journal = ownJournal(); // whoever signs in before the answer comes
  /** More was begun while it was being sent. */
  private _isMore = false;
  readonly id: string;

  /** Without a `thing` it is a draft: what the user writes on one page, and still has there when it is refused. */
  constructor(
    readonly what: string,
    private _encounter = 0,
    private readonly _thing?: string,
  ) {
    this.id = _thing ? bytesToHex(md5(utf8ToBytes(_thing))).slice(0, 12) : tab + Math.random();
  }

  /** Nobody knows whether it is stored. */
  get mayBeDone(): boolean {
    return (this._noted?.state ?? 'begun') !== 'begun';
  }

  get isUnderWay(): boolean {
    const { state, by = '' } = this._noted ?? {};
    if (state === 'sent') return by.startsWith(tab);
    return state === 'begun' && by === signIn() && !messages.has(this.id);
  }

  begin(encounter = this._encounter): void {
    const noted = this._noted;
    messages.delete(this.id);
    this._encounter = encounter;
    if (noted?.state === 'sent') this._isMore = true;
    if (noted?.by === signIn() && noted.encntr_id === encounter) return;
    this._note(noted && noted.state !== 'stored' ? noted.state : 'begun');
  }

  send(): void {
    messages.delete(this.id);
    this._isMore = false;
    this._note('sent');
  }

  /** `isHeard`: also by the screen that has sent it. None is there after the end of the session. */
  learn(outcome: Outcome, isHeard = true): void {
    const noted = this._noted;
    if (!noted) return; // given up, or the app has been reset
    const state = outcome === 'done' && this._isMore && !this._thing ? 'begun' : states[outcome];
    // Who has signed in since may look at a screen that came before it was stored.
    const isShown = isHeard || (noted.by === signIn() && !shownNowhere.has(this.what));
    if (outcome === 'done' && (isHeard || (state === 'stored' && isShown))) this.strike();
    else
      this._keep({ ...noted, state, by: noted.by || (isHeard || outcome === 'unknown' ? '' : formerSignIn) });
    if (!isHeard && this._journal === own) tellNews();
  }

  /** The same, and the screen tells its user now. */
  end(outcome: Outcome, isHeard = true): void {
    this.learn(outcome, isHeard);
    if (isHeard && this._thing) void this.tell();
  }

  /** A message about it comes in a moment. It stays noted until that has been read, or has gone by itself. */
  async tell(): Promise<void> {
    if (!this._noted) return;
    const message = { isShown: false };
    const isOver = () => messages.get(this.id) !== message; // it has been begun again, or the session has ended
    messages.set(this.id, message);
    // Who waits for other answers as well has covered the page, and tells of all together.
    do await new Promise(resolve => setTimeout(resolve, 50));
    while (loadMask.isShown);
    await whenDialogLeft(); // unlike a message it doesn't come back after a lock
    if (isOver()) return;
    message.isShown = true;
    const isRead = await whenToastRead();
    if (isOver()) return;
    messages.delete(this.id);
    const noted = this._noted;
    if (!noted) return;
    if (isRead) this._keep(this._thing ? settled(noted) : undefined);
    else this._keep({ ...noted, by: formerSignIn });
  }

  strike(): void {
    this._keep(undefined);
  }

  private get _noted(): Note | undefined {
    return read(this._journal).get(this.id);
  }

  private _note(state: State): void {
    this._keep({ what: this.what, encntr_id: this._encounter, state, by: signIn(), since: Date.now() });
  }

  private _keep(note: Note | undefined): void {
    const notes = read(this._journal);
    if (note) notes.set(this.id, note);
    else notes.delete(this.id);
    write(this._journal, notes);
  }
}

/** Of many things a popup or a page tells, and no message: comes when the user has left it. */
function whenDialogLeft(): Promise<void> {
  return new Promise(resolve => {
    const popup = document.querySelector('dialog[open]');
    if (document.querySelector('.ui-toast')) resolve();
    else if (popup) popup.addEventListener('close', () => resolve(), { once: true });
    else if (pages.active?.matches('.ui-dialog')) {
      const stop = pages.onChange(() => {
        stop();
        resolve();
      });
    } else resolve();
  });
}

/** What is left of a note once the user has read of it: what may be stored is still not to be done twice. */
function settled(note: Note): Note | undefined {
  return note.state === 'begun' || note.state === 'stored' ? undefined : { ...note, by: '' };
}

/** Of a request that stores something. `id` tells it from what else goes to the same resource. */
export function entryOf(resource: Resource, request: object, id: unknown = JSON.stringify(request)): Entry {
  const { encntr_id, read_ind } = recordOf(request);
  const names: Partial<Record<Resource, string>> = storedThings;
  const what = read_ind === undefined ? names[resource] : ''; // nobody misses a mark that something was read
  return new Entry(what ?? '', numberOf(encntr_id), `${resource} ${id}`);
}

/** Whether a page must not offer this again: no answer has come, and nothing tells whether it was done. */
export function mayBeDone(resource: Resource, id: number | string): boolean {
  return entryOf(resource, {}, id).mayBeDone;
}

/** Whether the user has written such a thing since the last sign-in that is still to be saved, also after a failed try. */
export function isBegun(what: string): boolean {
  const open: State[] = ['begun', 'missing', 'unsure'];
  return [...read(ownJournal())].some(
    ([id, note]) =>
      note.what === what && open.includes(note.state) && note.by === signIn() && !messages.has(id),
  );
}

/**
 * A sign-in of whoever it is: what is begun from now on is theirs. `onNews`: an answer has come after the end of the
 * session before.
 */
export function openJournal(
  { session, username }: { session: Session; username: string | null },
  onNews: () => void,
): void {
  signIns += 1;
  own = journalOfUser(username ?? undefined);
  tellNews = onNews;
  session.own(() => {
    tellNews = () => {};
    for (const [id, { isShown }] of messages) if (!isShown) messages.delete(id);
  });
}

/** What nobody works on any more, here or in another tab, and no message tells of. `forget`: its user has read so. */
export async function readUnfinished(): Promise<{ notes: Note[]; forget: () => void }> {
  const journal = ownJournal();
  const tabs = ((await navigator.locks?.query())?.held ?? []).filter(({ name }) => name !== tab);
  const isOpen = ({ by }: Note) => by === signIn() || tabs.some(({ name }) => by.startsWith(`${name} `));
  const left = [...read(journal)].filter(
    ([id, note]) => note.by && note.what && !isOpen(note) && !messages.has(id),
  );
  const forget = () => {
    const notes = read(journal);
    for (const [id, { by }] of left) {
      const note = notes.get(id);
      if (note?.by !== by) continue; // it has been begun again
      const rest = settled(note);
      if (rest) notes.set(id, rest);
      else notes.delete(id);
    }
    write(journal, notes);
  };
  return { notes: left.map(([, note]) => note), forget };
}
