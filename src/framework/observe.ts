/** A key of a record, or a path that begins with one: "title", "patient.name", "rows.length". */
export type PathOf<D> = keyof D extends never ? string : (keyof D & string) | `${keyof D & string}.${string}`;

export interface Change<D extends object = object> {
  /** From the watched record to what changed. A list that grew or shrank reports its "length". */
  path: PathOf<D>;
  value: unknown;
  oldValue: unknown;
  /** The watched record. */
  record: D;
}

interface WatchOptions {
  /** All changes of one turn in one call, after the code that made them. */
  batch?: boolean;
  /** Ends the watch, as the returned function does. */
  signal?: AbortSignal;
  /** Told before all others: for a component's own bindings. */
  first?: boolean;
}

type Raw = Record<PropertyKey, unknown>;

interface Watcher {
  first: boolean;
  tell(path: string, value: unknown, oldValue: unknown): void;
}

/** What is known of one record. Its holders are the records and lists that it stands in, or once stood in. */
interface Observed {
  proxy: object;
  self: WeakRef<Raw>;
  holders: Set<WeakRef<Raw>>;
  watchers: Set<Watcher>;
}

const known = new WeakMap<object, Observed>();
const originals = new WeakMap<object, object>();
const opaques = new WeakSet<object>();

/**
 * Marks a record that is too large, or not ours, to be followed. It is kept and returned as it is. A part of it that
 * goes into data of its own needs its own mark.
 */
export function opaque<T extends object>(record: T): T {
  opaques.add(record);
  return record;
}

/**
 * The same record, reporting every write made through it. Asked twice, it is the same object.
 * Elements, dates, maps and other class instances are left alone.
 */
export function observable<T>(value: T): T {
  const raw = rawOf(value);
  return isRecord(raw) ? (observed(raw).proxy as T) : value;
}

/** Has a record report what was put into it unnoticed, from now on. */
export function adopt(record: object): void {
  const raw = rawOf(record);
  if (isRecord(raw)) for (const member of Object.values(raw)) hold(raw, member);
}

/** The record itself, without reports. */
export function rawOf<T>(value: T): T {
  if (typeof value !== 'object' || value === null) return value;
  return (originals.get(value) ?? value) as T;
}

/** A deep copy of a record or list. What it holds of other kinds, or opaque, is shared. */
export function copyOf<T>(value: T): T {
  const raw = rawOf(value);
  return isPlain(raw) ? (copyMembers(raw) as T) : raw;
}

function copyMembers(record: Raw): unknown {
  if (Array.isArray(record)) return record.map(copyMember);
  const copy: Raw = { ...record };
  for (const key in copy) if (typeof copy[key] === 'object') copy[key] = copyMember(copy[key]);
  return copy;
}

function copyMember(value: unknown): unknown {
  const raw = rawOf(value);
  return isRecord(raw) ? copyMembers(raw) : raw;
}

/** Calls `fn` inside every write that changes the record or what it holds. Returns what ends the watch. */
export function watch<D extends object>(
  record: D,
  fn: (changes: Change<D>[]) => void,
  { batch = false, signal, first = false }: WatchOptions = {},
): () => void {
  const raw = rawOf(record);
  if (!isRecord(raw)) throw new TypeError('Only a plain record or list can be watched');
  const { watchers } = observed(raw);
  const target = observable(record);
  let collected: Change<D>[] = [];

  const deliver = () => {
    const changes = collected;
    collected = [];
    if (watchers.has(watcher)) fn(changes);
  };
  const watcher: Watcher = {
    first,
    tell(path, value, oldValue) {
      collected.push({ path: path as PathOf<D>, value, oldValue, record: target });
      if (!batch) deliver();
      else if (collected.length === 1) queueMicrotask(deliver);
    },
  };
  const stop = () => {
    watchers.delete(watcher);
    signal?.removeEventListener('abort', stop);
  };
  if (!signal?.aborted) {
    watchers.add(watcher);
    signal?.addEventListener('abort', stop);
  }
  return stop;
}

/** Resolves when a flag of the record turns true. */
export function whenTrue<D extends object>(record: D, flag: PathOf<D>): Promise<void> {
  return new Promise(resolve => {
    watch(record, ([change]) => change?.path === flag && change.value === true && resolve());
  });
}

function isPlain(value: unknown): value is Raw {
  if (typeof value !== 'object' || value === null) return false;
  const kind = Object.getPrototypeOf(value);
  return kind === Object.prototype || kind === null || Array.isArray(value);
}

/** What is followed. */
function isRecord(value: unknown): value is Raw {
  return isPlain(value) && Object.isExtensible(value) && !opaques.has(value);
}

function observed(record: Raw): Observed {
  const found = known.get(record);
  if (found) return found;
  const proxy = new Proxy(record, traps);
  const made = {
    proxy,
    self: new WeakRef(record),
    holders: new Set<WeakRef<Raw>>(),
    watchers: new Set<Watcher>(),
  };
  known.set(record, made);
  originals.set(proxy, record);
  for (const [key, member] of Object.entries(record)) {
    if (typeof member === 'object' && member !== null) {
      const raw = rawOf(member);
      if (raw !== member) record[key] = raw;
      hold(record, raw);
    }
  }
  return made;
}

function hold(holder: Raw, value: unknown): void {
  const member = rawOf(value);
  if (!isRecord(member)) return;
  const { holders } = observed(member);
  holders.add(observed(holder).self);
  // A record that outlives many holders (a team in each redrawn row) forgets them now and then.
  if (holders.size >= 64 && Number.isInteger(Math.log2(holders.size))) {
    for (const ref of holders) if (!ref.deref()) holders.delete(ref);
  }
}

const traps: ProxyHandler<Raw> = {
  get(record, key) {
    const value = Reflect.get(record, key);
    if (typeof value === 'object') {
      hold(record, value);
      return observable(value);
    }
    if (typeof value === 'function' && Array.isArray(record)) return listMethod(record, key, value);
    return value;
  },

  set(record, key, value) {
    const next = rawOf(value);
    const before = rawOf(Reflect.get(record, key));
    const length = Array.isArray(record) ? record.length : 0;
    if (!Reflect.set(record, key, next)) return false;
    hold(record, next);
    if (typeof key === 'symbol' || Object.is(next, before)) return true;
    if (Array.isArray(record) && record.length > length && key !== 'length') {
      report(record, 'length', record.length, length);
    } else report(record, key, next, before);
    return true;
  },

  deleteProperty(record, key) {
    const before = Reflect.get(record, key);
    if (!Reflect.deleteProperty(record, key)) return false;
    if (typeof key === 'string' && before !== undefined) report(record, key, undefined, before);
    return true;
  },
};

const changing = new Set<PropertyKey>([
  'push',
  'pop',
  'shift',
  'unshift',
  'splice',
  'sort',
  'reverse',
  'fill',
  'copyWithin',
]);
const searching = new Set<PropertyKey>(['includes', 'indexOf', 'lastIndexOf']);

/** One call on a list is one change: of its length, or of the whole list when only its members changed. */
function listMethod(list: Raw & unknown[], name: PropertyKey, method: CallableFunction) {
  if (searching.has(name)) return (...args: unknown[]) => Reflect.apply(method, list, args.map(rawOf));
  if (!changing.has(name)) return method;
  return (...args: unknown[]): unknown => {
    const before = list.slice();
    const result = Reflect.apply(method, list, args.map(rawOf));
    for (const member of list) hold(list, member);
    if (list.length !== before.length) report(list, 'length', list.length, before.length);
    else if (list.some((member, index) => member !== before[index])) report(list, '', list, before);
    return observable(result);
  };
}

function report(record: Raw, key: string, value: unknown, oldValue: unknown): void {
  const listeners: [Watcher, Set<Watcher>, string][] = [];
  collect(record, key, [], listeners);
  for (const first of [true, false]) {
    for (const [watcher, watchers, path] of listeners) {
      if (watcher.first !== first || !watchers.has(watcher)) continue;
      try {
        watcher.tell(path, observable(value), observable(oldValue));
      } catch (error) {
        // The write is done: a failing watcher neither undoes it nor keeps it from the others.
        reportError(error);
      }
    }
  }
}

/** Everyone who watches the record or something that holds it, each with the path from there. */
function collect(
  record: Raw,
  path: string,
  below: Raw[],
  listeners: [Watcher, Set<Watcher>, string][],
): void {
  const { watchers, holders } = observed(record);
  const chain = [...below, record];
  for (const watcher of watchers) listeners.push([watcher, watchers, path]);
  for (const ref of holders) {
    const holder = ref.deref();
    const keys = holder ? Object.keys(holder).filter(key => rawOf(holder[key]) === record) : [];
    if (!holder || keys.length === 0) holders.delete(ref);
    else if (!chain.includes(holder)) {
      for (const key of keys) collect(holder, path ? `${key}.${path}` : key, chain, listeners);
    }
  }
}
