import { isSame, joinVersions, type Unseen, type Versions } from './joinVersions';

/** Those of a list that come and go, each under a name that only this page knows. */
export type Rows<Row extends object> = Record<string, Row>;

/** What the rows of a list are like. */
export interface RowKind<Row extends object> {
  /** Holds the number that the server gives a row; 0 before that. Without it rows are known by what they say. */
  id?: keyof Row;
  /** What the user can change, the row's text first. The rest is the server's. */
  edits: readonly [keyof Row & string, ...(keyof Row & string)[]];
  /** The one of them that holds its date. */
  date?: keyof Row & string;
  /** Else a text that the user empties gets its former one back. */
  mayBeEmpty?: boolean;
}

let named = 0;

export function newName(): string {
  return `row ${++named}`;
}

/** Names loaded rows as they are known already, or anew. */
export function nameRows<Row extends object>(
  loaded: readonly Row[],
  { stored, sent }: Pick<Versions<Rows<Row>>, 'stored' | 'sent'>,
  { id, edits, date }: RowKind<Row>,
): Rows<Row> {
  const names = new Map<Row, string>();
  const taken = new Set<string>();
  const find = (known: Rows<Row>, isIt: (row: Row, candidate: Row, name: string) => boolean) => {
    for (const row of loaded.filter(it => !names.has(it))) {
      const found = Object.entries(known).find(([name, it]) => !taken.has(name) && isIt(row, it, name));
      if (!found) continue;
      names.set(row, found[0]);
      taken.add(found[0]);
    }
  };
  const numberOf = (row: Row) => id && row[id];
  const isAlike = (row: Row, candidate: Row) =>
    !numberOf(candidate) &&
    edits.every(it => typeof candidate[it] !== 'string' || isSame(row[it], candidate[it]));
  find(stored, (row, candidate) => !!numberOf(candidate) && numberOf(row) === numberOf(candidate));
  find(stored, isAlike);
  find(sent, isAlike);
  // Of two doses with the same words each is told from the other by its day.
  if (!id) find(stored, (row, candidate) => isSame(row[edits[0]], candidate[edits[0]]));
  const isReworded = (row: Row, candidate: Row, name: string) =>
    !numberOf(candidate) &&
    name in stored &&
    (!date || isSame(row[date], candidate[date])) &&
    hasMostWords(saidBy(row, edits), saidBy(candidate, edits), date) &&
    hasSamePlace(
      [loaded.map(it => names.get(it) ?? ''), loaded.indexOf(row)],
      [Object.keys(stored), Object.keys(stored).indexOf(name)],
    );
  find(stored, isReworded);
  find(sent, isReworded);
  return Object.fromEntries(loaded.map(row => [names.get(row) ?? newName(), row]));
}

/** Of what others have reworded. */
function hasMostWords(row: object, candidate: object, date: string | undefined): boolean {
  const wordsOf = (texts: object) =>
    Object.entries(texts).flatMap(([member, text]) =>
      typeof text === 'string' && member !== date ? (text.match(/\S+/g) ?? []) : [],
    );
  const [words, known] = [wordsOf(row), wordsOf(candidate)];
  const common = known.filter(it => words.includes(it));
  return common.length > Math.min(words.length, known.length) / 2;
}

/** Whether the row before or after is the same in both lists, of those that stand in both. */
function hasSamePlace(...lists: [names: string[], place: number][]): boolean {
  const isInBoth = (name: string) => lists.every(([names]) => names.includes(name));
  const [one, other] = lists.map(([names, place]) => [
    names.slice(0, place).findLast(isInBoth),
    names.slice(place + 1).find(isInBoth),
  ]);
  return one?.some((name, side) => name === other?.[side]) ?? false;
}

/** The rows that the server has by now, with what the user has done to them. */
export function joinRows<Row extends object>(
  { there, stored, sent, pending, isDoubtful }: Versions<Rows<Row>>,
  { id, edits }: RowKind<Row>,
  unseen: Unseen[] = [],
): Rows<Row> {
  const [text] = edits;
  const join = (name: string): Row | undefined => {
    const [now, own] = [there[name], pending[name]];
    const said = (rows: Rows<Row>) => rows[name] && saidBy(rows[name], edits);
    const versions = { there: said(there), stored: said(stored), sent: said(sent), pending: said(pending) };
    if (now && own) return { ...now, ...joinVersions(versions, unseen, own) };
    const before = isSame(versions.there, versions.sent) ? sent[name] : stored[name];
    if (!before) {
      if (own && isDoubtful && name in sent)
        unseen.push({ how: 'missing', value: own[text], holder: own, member: text });
      return now ?? own; // it is new
    }
    if (now) {
      if (isSame(versions.there, saidBy(before, edits))) return undefined;
      unseen.push({ how: 'written', value: now[text], holder: now, member: text });
      return now; // it is not deleted unread
    }
    // A tick is of no use without its row.
    const isReworded = edits.some(it => typeof own?.[it] === 'string' && !isSame(own[it], before[it]));
    if (!isReworded) return undefined;
    unseen.push({ how: 'deleted', value: before[text], holder: before, member: text });
    return own && id ? { ...own, [id]: 0 } : own; // it will be a new one
  };
  const unmoved = Object.keys({ ...stored, ...pending }).filter(name => name in pending); // new ones come last
  const isMoved = !isSame(Object.keys(pending), unmoved);
  const names = Object.keys(isMoved ? { ...pending, ...there } : { ...there, ...pending });
  return Object.fromEntries(
    names.flatMap(name => {
      const row = join(name);
      return row ? [[name, row]] : [];
    }),
  );
}

/** What the user has done to the rows of a list, in the order in which they are stored. */
export function changedRows<Row extends object>(
  stored: Rows<Row>,
  rows: Rows<Row>,
): { row: Row; isDeleted: boolean }[] {
  return Object.entries({ ...stored, ...rows }).flatMap(([name, row]) => {
    const isDeleted = !(name in rows);
    return isDeleted || !isSame(row, stored[name]) ? [{ row, isDeleted }] : [];
  });
}

function saidBy<Row extends object>(row: Row, edits: readonly (keyof Row & string)[]): Partial<Row> {
  return Object.fromEntries(edits.map(it => [it, row[it]])) as Partial<Row>;
}
