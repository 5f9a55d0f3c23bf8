import { copyOf } from '../framework';
import { _convertCharToAscii } from '../records/storedText';

type Row = Record<string, unknown>;

/**
 * Of a list whose rows come and go. Each row has a `delete_ind`; one that isn't stored yet is stored as deleted, so that
 * both lists have the same places.
 */
export interface RowNames {
  /** Holds the number that the server gives a row; 0 before that. Without it rows are known by what they say. */
  id?: string;
  /** Hold what a row says. */
  content: readonly string[];
}

interface Versions<Value> {
  /** As the server had it when it was last asked. */
  stored: Value;
  /** As it was sent, while nobody knows whether that was stored. */
  sent: Value | undefined;
  /** As the user has it. */
  pending: Value;
}

/** What others have done to a text that the user has changed or deleted, too. */
export interface Unseen {
  /** As it is now; one that is deleted, as it was. */
  text: string;
  isDeleted: boolean;
}

/** Whether both read alike once they are stored. A blank at the end of a text, which phones add to each word, may get lost. */
export function isSame(one: unknown, other: unknown): boolean {
  const stored = (value: unknown) =>
    JSON.stringify(value, (_, it) => (typeof it === 'string' ? _convertCharToAscii(it.trimEnd()) : it));
  return one === other || stored(one) === stored(other);
}

/** What the server has by now, with what the user has changed on top of it. */
export function joinVersions<Value>(
  there: Value,
  { stored, sent, pending }: Versions<Value>,
  names?: RowNames,
): Versions<Value> & { unseen: Unseen[] } {
  const unseen: Unseen[] = [];
  if (!names) {
    const joined = joinValue([there, stored, sent, pending], unseen) as Value;
    return { stored: there, sent, pending: joined, unseen };
  }
  const rows = joinRows([there, stored, sent ?? [], pending] as Row[][], names, unseen);
  const column = (place: 0 | 1 | 2) => rows.map(row => row[place]) as Value;
  return { stored: column(0), pending: column(1), sent: sent && column(2), unseen };
}

function joinValue([there, stored, sent, pending]: unknown[], unseen: Unseen[]): unknown {
  const before = isSame(there, sent) ? sent : stored;
  if (isSame(pending, there)) return pending;
  if (isSame(pending, before)) return copyOf(there);
  if (isSame(there, before)) return pending;
  if (typeof there === 'object' && there) {
    const joined = copyOf(there);
    for (const name of Object.keys(there)) {
      const members = [there, stored, sent, pending].map(it => Reflect.get(Object(it), name));
      Reflect.set(joined, name, joinValue(members, unseen));
    }
    return joined;
  }
  if (typeof there === 'string') unseen.push({ text: there || String(before), isDeleted: !there });
  return pending;
}

/** Each row as it is stored, as the user has it, and as it was sent: first those that the user knows, in their order. */
function joinRows(
  [there = [], stored = [], sent = [], pending = []]: Row[][],
  { id = '', content }: RowNames,
  unseen: Unseen[],
): [Row, Row, Row?][] {
  const left = new Set(there);
  const numbers = new Set(stored.map(row => row[id]));
  const saysSame = (one: Row, other: Row) => content.every(name => isSame(one[name], other[name]));
  const find = (row: Row | undefined) => {
    if (!row || (row.delete_ind && !row[id])) return undefined; // it was never stored
    const isIt = (it: Row) =>
      row[id] ? it[id] === row[id] : !(id && numbers.has(it[id])) && saysSame(it, row);
    const found = [...left].find(isIt);
    if (found) left.delete(found);
    return found;
  };
  const tell = (row: Row, isDeleted: boolean) =>
    unseen.push({ text: String(row[content[0] ?? '']), isDeleted });
  const known = pending.flatMap((row, place): [Row, Row, Row?][] => {
    const [before = row, tried] = [stored[place], sent[place]];
    const found = find(before) ?? find(tried);
    if (found) {
      const isRewritten = ![before, tried].some(it => it && saysSame(found, it));
      if (row.delete_ind && isRewritten) tell(found, false);
      const joined = joinValue([found, before, tried, row], unseen) as Row;
      // A new row now has its number: it stays the one that the user may be writing in.
      return [[found, before[id] ? joined : Object.assign(row, joined), tried]];
    }
    if (row.delete_ind) return [];
    if (before.delete_ind) return [[before, row, tried]]; // new
    if (saysSame(row, before)) return []; // deleted elsewhere
    tell(before, true);
    const again = id ? { ...row, [id]: 0 } : row;
    return [[{ ...again, delete_ind: 1 }, again]];
  });
  return [...known, ...[...left].map((row): [Row, Row] => [row, copyOf(row)])];
}
