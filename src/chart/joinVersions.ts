import { _convertCharToAscii } from '../records/storedText';

/** One value in its four versions. A member or row is undefined where it doesn't exist. */
export interface Versions<Value> {
  /** As the server has it now. */
  there: Value;
  /** As the server had it when it was last asked. */
  stored: Value;
  /** As it was sent last, which may be stored by now. */
  sent: Value;
  /** As the user has it. */
  pending: Value;
  /** What was sent may have been stored, and changed again by others before anybody looked. */
  isDoubtful?: boolean;
}

/** What others have done where the user has written, too. */
export interface Unseen {
  /** "missing": it was sent, and is not there. */
  how: 'written' | 'deleted' | 'missing';
  /** As they have written it; of what is gone, all that is left. */
  value: unknown;
  /** The record in which it stands, and where; a value may also be all that there is. */
  holder: object;
  member: string;
}

/** Whether both read alike once they are stored. A blank at the end of a text, which phones add to each word, may get lost. */
export function isSame(one: unknown, other: unknown): boolean {
  const stored = (value: unknown) =>
    JSON.stringify(value, (_name, it) => (typeof it === 'string' ? _convertCharToAscii(it.trimEnd()) : it));
  return one === other || stored(one) === stored(other);
}

function hasMembers(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** What the server has by now, with what the user has changed on top of it. `unseen` gets what both have changed. */
export function joinVersions<Value>(
  versions: Versions<Value>,
  unseen: Unseen[] = [],
  holder: object = {},
  member = '',
): Value {
  const { there, stored, sent, pending } = versions;
  const before = isSame(there, sent) ? sent : stored;
  if (isSame(pending, there) || isSame(there, before)) return pending;
  if (isSame(pending, before)) return there;
  if (hasMembers(there) && hasMembers(pending)) {
    const joined = Object.keys(there).map(name => {
      const [one, two, three, four] = [there, stored, sent, pending].map(it => Object(it)[name]);
      return [
        name,
        joinVersions({ there: one, stored: two, sent: three, pending: four }, unseen, pending, name),
      ];
    });
    // What is gone can't be written in any more.
    for (const [name, lost] of Object.entries(pending))
      if (!(name in there) && hasMembers(lost)) unseen.push(...writtenIn(lost, Object(before)[name]));
    return (Array.isArray(there) ? joined.map(([, it]) => it) : Object.fromEntries(joined)) as Value;
  }
  const isDeleted = there === '';
  unseen.push({
    how: isDeleted ? 'deleted' : 'written',
    value: isDeleted ? before : there,
    holder,
    member,
  });
  return pending;
}

function writtenIn(holder: Record<string, unknown>, before: unknown): Unseen[] {
  return Object.entries(holder)
    .filter(([member, value]) => !isSame(value, Object(before)[member]))
    .map(([member, value]) => ({ how: 'deleted', value, holder, member }));
}

/** What `news` says, in the records that `former` holds: somebody may be writing in them. */
export function intoRecords<Value>(former: Value, news: Value): Value {
  if (!hasMembers(former) || !hasMembers(news)) return news;
  const members = Object.entries(news).map(([name, value]) => {
    const own = former[name];
    return [name, hasMembers(own) && hasMembers(value) ? update(own, value) : value] as const;
  });
  return (Array.isArray(news) ? members.map(([, it]) => it) : Object.fromEntries(members)) as Value;
}

function update(record: Record<string, unknown>, news: Record<string, unknown>): object {
  for (const [name, value] of Object.entries(intoRecords(record, news)))
    if (record[name] !== value) record[name] = value;
  return record;
}
