import { type Markup, markup, showToast } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { openJournal, readUnfinished, type State } from './journal';
import { Latest } from './Latest';
import { recordOf, textOf } from './reading';
import { isRefusal } from './ServerRefusal';

const reasons: [string, State[]][] = [
  ['The app was locked or closed before this was stored. It is lost:', ['begun', 'missing']],
  [
    'The app was locked or closed before an answer came to this. It may have been stored. Please look before you do it again:',
    ['sent', 'unsure'],
  ],
  ['The app was locked or closed before an answer came to this. It has been stored:', ['stored']],
];

/**
 * After a sign-in: what the user had begun when the time in the app ended, and whose it was. An answer that comes even
 * later changes what they read.
 */
export async function tellUnfinished(app: DAXELMobile): Promise<void> {
  const { session } = app;
  const names = new Map([[0, '']]);
  /** Who can't be named now is named as soon as the hospital answers. */
  const findName = async (encntr_id: number, isAgain = false): Promise<void> => {
    const name = await patientName(app, encntr_id);
    if (name === undefined) session.after(10_000, () => void findName(encntr_id, true));
    if (name === undefined && isAgain) return;
    names.set(encntr_id, name || 'Unknown patient');
    if (isAgain) await tell();
  };
  const tellings = new Latest();
  let close = () => {};
  const tell = async () => {
    const isLatest = tellings.start();
    const { notes, forget } = await readUnfinished();
    const encounters = new Set(notes.map(({ encntr_id }) => encntr_id));
    await Promise.all([...encounters].map(id => names.has(id) || findName(id)));
    const told = notes.map(it => ({ ...it, patient: names.get(it.encntr_id) ?? '' }));
    if (!isLatest() || session.ended) return;
    close();
    if (told.length === 0) return;
    const lists = reasons.map(([reason, states]) =>
      list(
        reason,
        told.filter(({ state }) => states.includes(state)),
      ),
    );
    // The page that the user was on may open next.
    close = showToast(markup`${lists}`, { kind: 'warning', untilRead: true, onTap: forget });
  };
  openJournal(app, tell);
  session.own(() => close()); // the next sign-in tells it anew
  await tell();
}

/** Nothing when no answer has come. */
function patientName(app: DAXELMobile, encntr_id: number): Promise<string | undefined> {
  return new Promise(resolve => {
    const tell = (info: object) => resolve(textOf(recordOf(info).full_name));
    const fail = (failure: unknown) => resolve(isRefusal(failure) ? '' : undefined);
    // Its user has to know soon, with the name or without.
    app.apiCall(true, '/encounter/info/get', { encntr_id }, tell, fail, false, { timeout: 8000 });
  });
}

/** What was done, and with whom: each thing once, as many patients may have shared it. */
function list(reason: string, things: { what: string; patient: string }[]): Markup | false {
  const lines = [...new Set(things.map(({ what }) => what))].map(what => {
    const patients = new Set(things.filter(it => it.what === what).map(({ patient }) => patient));
    const isOfNobody = patients.size === 1 && patients.has('');
    const whose = [...patients].map(name => name || 'no patient').join('; ');
    return markup`<p><b>${what}</b>${!isOfNobody && `: ${whose}`}</p>`;
  });
  return lines.length > 0 && markup`<p>${reason}</p>${lines}`;
}
