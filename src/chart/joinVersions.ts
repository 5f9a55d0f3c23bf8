import { copyOf } from '../framework';
import { _convertCharToAscii } from '../records/storedText';

/** Those of a list that come and go, each under a name that only this page knows. */
export type Rows<Row extends object> = Record<string, Row>;

/** How the rows of a list are known again when they are loaded anew. */
export interface RowNames {
  /** Holds the number that the server gives a row; 0 before that. Without it rows are known by what they say. */
  id?: string;
  /** Hold what a row says, its text first. */
  content: readonly [string, ...string[]];
  /** Else a text that the user empties gets its former one back. */
  mayBeEmpty?: boolean;
}

/** What others have done to a text that the user has changed, too. */
export interface Unseen {
  /** As it is now; one that is deleted, as it was. */
  text: string;
  isDeleted: boolean;
}

/** One value, as the server has it now, as it had it when last asked, as it was sent last, and as the user has it. */
type Versions<Value> = [there: Value, stored: Value, sent: Value, pending: Value];

/** The user changes none of them. */
const ofServer = new Set(['task_id', 'sequence', 'provider_name', 'upcoming_ind', 'overdue_ind']);

/** Whether both read alike once they are stored. A blank at the end of a text, which phones add to each word, may get lost. */
export function isSame(one: unknown, other: unknown): boolean {
  const stored = (value: unknown) =>
    JSON.stringify(value, (name, it) => {
      if (ofServer.has(name)) return undefined;
      return typeof it === 'string' ? _convertCharToAscii(it.trimEnd()) : it;
    });
  return one === other || stored(one) === stored(other);
}

/**
 * What the server has by now, with what the user has changed on top of it. A row or member is undefined where it doesn't
 * exist. What was sent counts as known once the server has it. Texts that others have written over go into `unseen`.
 */
export function joinVersions<Value>(versions: Versions<Value>, unseen: Unseen[] = []): Value {
  const [there, stored, sent, pending] = versions;
  const before = isSame(there, sent) ? sent : stored;
  if (isSame(pending, there) || isSame(there, before)) return pending;
  if (isRecord(there) && isRecord(pending)) {
    // Member by member, so that rows that stay are the same records: somebody may be writing in them.
    const isMoved = !isSame(Object.keys(pending), Object.keys(Object(stored)));
    const names = isMoved ? { ...pending, ...there } : { ...there, ...pending };
    const known = [there, stored ?? sent, sent, pending];
    const members = Object.keys(names).map(name => {
      const [one, two, three, four] = known.map(it => Reflect.get(Object(it), name));
      return [name, joinVersions([one, two, three, four], unseen)] as const;
    });
    const joined = Object.fromEntries(members.filter(([, value]) => value !== undefined));
    return (Array.isArray(there) ? Object.values(joined) : joined) as Value;
  }
  if (isSame(pending, before)) return copyOf(there);
  const text = textOf(there) || textOf(before);
  if (text) unseen.push({ text, isDeleted: !textOf(there) });
  return pending ?? copyOf(there); // what others have reworded is not deleted unread
}

/** Names loaded rows as they are known already, or anew. */
export function nameRows(loaded: object, known: object[], { id = '', content }: RowNames): Rows<object> {
  const candidates = known.flatMap(rows => Object.entries<object>({ ...rows }));
  const rows: object[] = Object.values(loaded);
  const names = new Map<object, string>();
  const name = (isIt: (row: object, candidate: object) => boolean) => {
    for (const row of rows.filter(it => !names.has(it))) {
      const taken = new Set(names.values());
      const found = candidates.find(([free, candidate]) => !taken.has(free) && isIt(row, candidate));
      if (found) names.set(row, found[0]);
    }
  };
  const number = (row: object) => Reflect.get(row, id);
  const isAlike = (members: readonly string[]) => (row: object, candidate: object) =>
    !number(candidate) && members.every(it => isSame(Reflect.get(row, it), Reflect.get(candidate, it)));
  name((row, candidate) => number(candidate) && number(row) === number(candidate));
  name(isAlike(content));
  if (!id) name(isAlike(content.slice(0, 1)));
  return Object.fromEntries(rows.map(row => [names.get(row) ?? newName(), row]));
}

/** What the user has done to the rows of a list, in the order in which they are stored. A new one has no former one. */
export function changedRows<Row extends object>(
  stored: Rows<Row>,
  rows: Rows<Row>,
): { row: Row; former: Row | undefined; isDeleted: boolean }[] {
  return Object.entries({ ...stored, ...rows }).flatMap(([name, row]) => {
    const former = stored[name];
    const isDeleted = !(name in rows);
    return isDeleted || !isSame(row, former) ? [{ row, former, isDeleted }] : [];
  });
}

let named = 0;

export function newName(): string {
  return `row ${++named}`;
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

/** The first text of a row tells which it is. */
function textOf(value: unknown): string {
  const text = isRecord(value) ? Object.values(value).find(it => it && typeof it === 'string') : value;
  return typeof text === 'string' ? text : '';
}
