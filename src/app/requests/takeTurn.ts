import type { Session } from '../session/Session';

export interface Turn {
  /** There only when there were others before: it comes when they have ended, and never after the end of the session. */
  come?: Promise<true>;
  /** Its request is under way: it lasts until the answer, also when the session ends before. */
  isSent: boolean;
  end(): void;
}

/** The newest try to store each thing. */
const newest = new Map<string, Promise<void>>();

/**
 * Who tries to store the same once more waits until the try before has ended: a look finds nothing of what is still on
 * its way, and both would be stored.
 */
export function takeTurn(session: Session, ids: readonly string[]): Turn {
  const before = ids.flatMap(id => newest.get(id) ?? []);
  let leave = () => {};
  const left = new Promise<void>(resolve => {
    leave = resolve;
  });
  for (const id of ids) newest.set(id, left);
  const turn: Turn = {
    isSent: false,
    end() {
      turn.isSent = false;
      stop();
      for (const id of ids) if (newest.get(id) === left) newest.delete(id);
    },
  };
  const stop = session.own(() => turn.isSent || leave());
  if (before.length > 0)
    turn.come = Promise.all(before).then(() => (session.ended ? new Promise(() => {}) : true));
  return turn;
}
