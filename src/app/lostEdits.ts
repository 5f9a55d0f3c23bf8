import { markup } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import { phoneStorage, secretOwner } from './phoneStorage';
import { tryAsk } from './requests/ask';
import { numberOf, textOf } from './requests/reading';

const key = () => `k7r_dm_unsaved_charts_${secretOwner()}` as const;

/**
 * What this user has begun, by encounter: "6101" a chart with edits, "m6101" a message about the patient, "m0" one about
 * nobody, "s6101" one that is being sent, "f6101-8001" a critical result that goes to others, with its alert. It outlives a lock of the app,
 * and its end by the phone.
 */
function readNotes(): string[] {
  return (phoneStorage.getItem(key()) ?? '').split(',').filter(Boolean);
}

/**
 * Begun since the last sign-in, and what lets go of it: that is not lost. A desktop browser may have the app open in
 * several tabs; each holds a lock on what it has begun, as long as it lives.
 */
const current = new Map<string, () => void>();

/** Who holds which message: several about one patient may be open at a time. */
const writers = new Map<string, Set<object>>();

const lockOf = (begun: string) => `${key()} ${begun}`;

function hold(begun: string): () => void {
  let release = () => {};
  const ended = new Promise<void>(resolve => {
    release = resolve;
  });
  void navigator.locks?.request(lockOf(begun), { mode: 'shared' }, () => ended);
  return release;
}

/** Lets go of all that is begun here, and answers what is open in another tab. */
async function openElsewhere(): Promise<Set<string>> {
  const own = [...current.keys()].map(lockOf);
  for (const release of current.values()) release();
  current.clear();
  writers.clear();
  const held = (await navigator.locks?.query())?.held ?? [];
  return new Set(held.flatMap(({ name = '' }) => (own.includes(name) ? [] : name)));
}

function note(begun: string, isOpen: boolean): void {
  if (!isOpen) {
    current.get(begun)?.();
    current.delete(begun);
  } else if (!current.has(begun)) current.set(begun, hold(begun));
  const notes = readNotes().filter(other => other !== begun);
  if (isOpen) notes.push(begun);
  if (notes.length > 0) phoneStorage.setItem(key(), notes.join());
  else phoneStorage.removeItem(key());
}

export function noteEdits(encntrId: number, hasEdits: boolean): void {
  note(String(encntrId), hasEdits);
}

/** `writer` stands for one message. Without a patient the id is 0. No state: it is sent, or given up. */
export function noteMessage(writer: object, encntrId: number, state?: 'begun' | 'sending'): void {
  const hold = (begun: string, isOpen: boolean) => {
    const open = writers.get(begun) ?? new Set();
    writers.set(begun, open);
    if (isOpen) open.add(writer);
    else open.delete(writer);
    note(begun, open.size > 0);
  };
  hold(`m${encntrId}`, state === 'begun');
  hold(`s${encntrId}`, state === 'sending');
}

/** Until everybody chosen has the result, or the user has read who has not. */
export function noteForward(encntrId: number, reminderId: number, isOpen: boolean): void {
  note(`f${encntrId}-${reminderId}`, isOpen);
}

/** After a sign-in: what was not saved or sent when the user's time in the app ended, and whose it was. */
export async function tellLostEdits(app: DAXELMobile): Promise<void> {
  const before = readNotes();
  const elsewhere = await openElsewhere();
  const notes = before.filter(begun => !elsewhere.has(lockOf(begun)));
  if (notes.length === 0) return;
  const asker = { parent: app, className: 'DMHandoffNew', signal: app.session.signal };
  const whose = async (begun: string) => {
    const encntr_id = numberOf(/\d+/.exec(begun)?.[0]);
    if (!encntr_id) return 'About no patient';
    const info = await tryAsk(asker, 'tellLostEdits', '/encounter/info/get', { encntr_id });
    return textOf(info?.full_name) || 'Unknown patient';
  };
  const [charts = [], messages = [], sent = [], results = []] = await Promise.all(
    [/^\d/, /^m/, /^s/, /^f/].map(kind => Promise.all(notes.filter(begun => kind.test(begun)).map(whose))),
  );
  const forget = () => {
    for (const begun of notes) if (!current.has(begun)) note(begun, false);
  };
  const list = (reason: string, names: string[]) =>
    names.length > 0 &&
    markup`<p>${reason}</p>${[...new Set(names)].map(name => markup`<p><b>${name}</b></p>`)}`;
  // The page that the user was on may open next.
  app.showNotification(
    markup`
      ${list('The app was locked or closed before these charts were saved. Your last changes are lost:', charts)}
      ${list('The app was locked or closed before these messages were sent. They are lost:', messages)}
      ${list('The app was locked or closed while these messages were being sent. They may have been sent. Please look before you write them again:', sent)}
      ${list('The app was locked or closed while a critical result of these patients was being forwarded. It may not have reached anybody:', results)}`,
    { type: 'warn', untilRead: true, onCloseClick: forget },
  );
}
