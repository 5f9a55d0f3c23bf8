import { readNumber } from '../text/numbers';

// Reads what a server sent or the phone has stored: a member that is missing or of another kind is an empty one.

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function recordOf(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export function recordsOf(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
}

/** What is compared with a word: reports may fill it up with blanks. */
export function wordOf(value: unknown): string {
  return textOf(value).trim();
}

/** Where a missing text is not an empty one. */
export function optionalText(value: unknown): string | undefined {
  return value === undefined || value === null ? undefined : textOf(value);
}

/** A flag may come as true in place of 1: as 0 an active allergy would be none. */
export function numberOf(value: unknown): number {
  if (value === true) return 1;
  const number = typeof value === 'string' ? readNumber(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : 0;
}

/** An id that may be absent, which the server writes as an empty text. */
export function idOf(value: unknown): number | '' {
  return value === '' || value === null || value === undefined ? '' : numberOf(value);
}

/** Whether a flag is on: servers send the number 1, the text "1" or true. */
export function isOn(flag: unknown): boolean {
  return Number(flag) === 1;
}

/** Whether nobody has made a setting: servers leave it out, or send null or an empty text. */
export function isUnset(setting: unknown): setting is undefined | null | '' {
  return setting === undefined || setting === null || setting === '';
}

/** What a JSON text says; nothing when it can't be read. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function parseRecord(text: string): Record<string, unknown> {
  return recordOf(parseJson(text));
}

/** Reads a record member by member, each in its own way: `recordReader<Team>({ id: numberOf, name: textOf })`. */
export function recordReader<T extends object>(
  members: {
    [K in keyof T]-?: (value: unknown) => T[K];
  },
): (value: unknown) => T {
  const readers = Object.entries<(value: unknown) => unknown>(members);
  // A record that has all its members from the start is read and copied faster ever after.
  const empty: Record<string, unknown> = Object.fromEntries(readers.map(([name]) => [name, undefined]));
  return value => {
    const record = recordOf(value);
    const result = { ...empty };
    for (const [name, read] of readers) result[name] = read(record[name]);
    return result as T;
  };
}

export function listOf<T>(read: (value: unknown) => T): (value: unknown) => T[] {
  return value => recordsOf(value).map(read);
}

/** The same for a list that a report may make longer than it fills: what is left at its end is no patient and no order. */
export function filledListOf<T>(read: (value: unknown) => T): (value: unknown) => T[] {
  return value => {
    const records = recordsOf(value);
    return records.slice(0, records.findLastIndex(isFilled) + 1).map(read);
  };
}

function isFilled(value: unknown): boolean {
  if (typeof value === 'string') return value.trim() !== '';
  return typeof value === 'object' && value !== null ? Object.values(value).some(isFilled) : Boolean(value);
}

/** A record of these members alone. */
export function membersOf<T extends object, K extends keyof T>(record: T, names: readonly K[]): Pick<T, K> {
  return Object.fromEntries(names.map(name => [name, record[name]])) as Pick<T, K>;
}
