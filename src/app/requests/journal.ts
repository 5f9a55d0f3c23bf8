import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { markup, showToast } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { phoneStorage, secretOwner } from '../device/phoneStorage';
import type { Resource } from './Resources';
import { numberOf, parseRecord, recordOf, textOf } from './reading';

/** What is stored at the hospital, in the user's words. A loss of anything else is of no consequence. */
const names: Partial<Record<Resource, string>> = {
  '/add_pt/add': 'Addition to a list',
  '/conversation/create': 'Message',
  '/inbox/settings/update': 'Settings',
  '/message/create': 'Message',
  '/message_center/document/update': 'Signature or rejection of a document',
  '/message_center/message/reply': 'Message',
  '/message_center/order/cosign': 'Co-signing of an order',
  '/message_center/order/refuse': 'Rejection of an order',
  '/message_center/reminder/create': 'Reminder',
  '/message_center/results_fyi/endorse': 'Endorsement of a result',
  '/message_center/results_fyi/review': 'Review of a result',
  '/pt_data/diagnosis/add': 'Diagnosis',
  '/pt_data/disch_plan/update': 'Discharge plan',
  '/pt_data/input/update': 'Chart',
  '/pt_data/order/add': 'Order',
  '/pt_data/problem/add': 'Problem',
  '/pt_data/result/endorse': 'Endorsement of a result',
  '/pt_data/task_list/update': 'Task',
  '/pt_list/pt/remove': 'Removal from a list',
  '/pt_list/pt/update_provider': 'Sign-out',
  '/pt_list/text_page/send': 'Page',
  '/reminder/critical/acknowledge': 'Acknowledgement of a critical result',
  '/reminder/critical/reject': 'Rejection of a critical result',
  '/reminder/forward': 'Forwarding of a critical result',
  '/reminder/update': 'Status of an alert',
  '/subscription/create': 'Subscription',
  '/subscriptions/delete': 'Subscription',
  '/subscriptions/update': 'Subscription',
  '/team/prsnl/add': 'Membership of a team',
  '/team/role/default_provider/update': "Sign-out of a team's new patients",
  '/user/prefs/update': 'Settings',
};

/** "begun": it is surely not stored. "sent": no answer yet. "unsure": none will come, and it may be stored. */
type State = 'begun' | 'sent' | 'unsure';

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
const journalOfUser = () => `k7r_dm_journal_${secretOwner()}` as const;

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
  private readonly _id: string;

  /** Without a `thing` it is a draft: what the user writes on one page, and still has there when it is refused. */
  constructor(
    readonly what: string,
    private _encounter = 0,
    private readonly _thing?: string,
  ) {
    this._id = _thing ? bytesToHex(md5(utf8ToBytes(_thing))).slice(0, 12) : tab + Math.random();
  }

  /** Nobody knows whether it is stored. */
  get mayBeDone(): boolean {
    return (this._noted?.state ?? 'begun') !== 'begun';
  }

  get isUnderWay(): boolean {
    const { state, by = '' } = this._noted ?? {};
    return state === 'sent' ? by.startsWith(tab) : state === 'begun' && by === signIn();
  }

  begin(encounter = this._encounter): void {
    const noted = this._noted;
    this._encounter = encounter;
    if (noted?.state === 'sent') this._isMore = true;
    if (noted?.by === signIn() && noted.encntr_id === encounter) return;
    this._note(noted?.state ?? 'begun');
  }

  send(): void {
    this._isMore = false;
    this._note('sent');
  }

  /** `isTold`: who has sent it tells the user, which nobody does after the end of the session. */
  end(outcome: 'done' | 'refused' | 'unknown', isTold = true): void {
    const noted = this._noted;
    if (!noted) return; // given up, or the app has been reset
    if (outcome === 'done' && this._isMore && !isTold && !this._thing)
      this._keep({ ...noted, state: 'begun' });
    else if (outcome === 'done' || (outcome === 'refused' && isTold && this._thing)) this.strike();
    else this._keep({ ...noted, state: outcome === 'refused' ? 'begun' : 'unsure' });
  }

  strike(): void {
    this._keep(undefined);
  }

  private get _noted(): Note | undefined {
    return read(this._journal).get(this._id);
  }

  private _note(state: State): void {
    this._keep({ what: this.what, encntr_id: this._encounter, state, by: signIn(), since: Date.now() });
  }

  private _keep(note: Note | undefined): void {
    const notes = read(this._journal);
    if (note) notes.set(this._id, note);
    else notes.delete(this._id);
    write(this._journal, notes);
  }
}

/** Of a request that stores something. `id` tells it from what else goes to the same resource. */
export function entryOf(resource: Resource, request: object, id: unknown = JSON.stringify(request)): Entry {
  const { encntr_id, read_ind } = recordOf(request);
  const what = read_ind === undefined ? names[resource] : ''; // nobody misses a mark that something was read
  return new Entry(what ?? '', numberOf(encntr_id), `${resource} ${id}`);
}

/** Whether a page must not offer this again: no answer has come, and nothing tells whether it was done. */
export function mayBeDone(resource: Resource, id: number | string): boolean {
  return entryOf(resource, {}, id).mayBeDone;
}

/** After a sign-in: what the user had begun when the time in the app ended, and whose it was. */
export async function tellUnfinished(app: DAXELMobile): Promise<void> {
  signIns += 1;
  own = journalOfUser();
  const journal = own;
  const current = signIn();
  const tabs = ((await navigator.locks?.query())?.held ?? []).filter(({ name }) => name !== tab);
  const isOpen = ({ by }: Note) => by === current || tabs.some(({ name }) => by.startsWith(`${name} `));
  const left = [...read(journal)].filter(([, note]) => note.by && note.what && !isOpen(note));
  if (left.length === 0) return;

  const whose = (encntr_id: number) =>
    new Promise<string>(resolve => {
      const tell = (info?: object) => resolve(`${textOf(recordOf(info).full_name) || 'Unknown patient'}: `);
      if (encntr_id) app.apiCall(true, '/encounter/info/get', { encntr_id }, tell, () => tell());
      else resolve('');
    });
  const encounters = [...new Set(left.map(([, { encntr_id }]) => encntr_id))];
  const patients = await Promise.all(encounters.map(whose));
  const linesOf = (isLost: boolean) =>
    left
      .filter(([, { state }]) => (state === 'begun') === isLost)
      .map(([, { what, encntr_id }]) => `${patients[encounters.indexOf(encntr_id)]}${what}`);
  const unsure = new Set(linesOf(false));
  const lost = new Set(linesOf(true));
  const list = (reason: string, lines: Set<string>) =>
    lines.size > 0 && markup`<p>${reason}</p>${[...lines].map(line => markup`<p><b>${line}</b></p>`)}`;

  const forget = () => {
    const notes = read(journal);
    for (const [id, { by }] of left) {
      const note = notes.get(id);
      if (note?.by !== by) continue; // it has been begun again
      if (note.state === 'begun') notes.delete(id);
      else notes.set(id, { ...note, by: '' });
    }
    write(journal, notes);
  };
  // The page that the user was on may open next.
  const close = showToast(
    markup`
      ${list('The app was locked or closed before this was stored. It is lost:', lost)}
      ${list('The app was locked or closed before an answer came to this. It may have been stored. Please look before you do it again:', unsure)}`,
    { kind: 'warning', untilRead: true, onTap: forget },
  );
  app.session.own(close); // the next sign-in tells it anew
}
