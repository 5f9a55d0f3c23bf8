import type { AnswerOf, ArgsOf, MediatorEvent, MediatorHandlers } from './MediatorEvents';
import type { Session } from './session/Session';

interface Entry {
  handlers: MediatorHandlers;
  /** Any of them ends it. */
  signals: (AbortSignal | undefined)[];
}

/** Lets components talk to one another without holding each other. An event calls the handlers in the order of registration. */
export class Mediator {
  private readonly _entries = new Map<string, Entry>();
  private readonly _session: () => Session;
  /** How many `listen` has given a name. */
  private _listeners = 0;

  /** Handlers belong to the session in which they were added. */
  constructor(session: () => Session) {
    this._session = session;
  }

  /**
   * Replaces what was added under the same name, and calls it last. A component gives its own signal, to be left out once
   * it is gone.
   */
  add(name: string, handlers: MediatorHandlers, { signal }: { signal?: AbortSignal } = {}): void {
    this._entries.delete(name);
    for (const other of this._entries.keys()) this._live(other); // nothing holds on to components that are gone
    this._entries.set(name, { handlers, signals: [this._session().signal, signal] });
  }

  /** For a component whose class may be on several pages at once, one above the other: each goes on listening. */
  listen(component: { className: string; signal: AbortSignal }, handlers: MediatorHandlers): void {
    this._listeners += 1;
    this.add(`${component.className} ${this._listeners}`, handlers, component);
  }

  del(name: string): void {
    this._entries.delete(name);
  }

  get(name: string): MediatorHandlers | false {
    return this._live(name)?.handlers ?? false;
  }

  has(name: string): boolean {
    return this._live(name) !== undefined;
  }

  /** Answers what the last handler answered. An error in one is reported; it reaches neither the caller nor the others. */
  broadcast<E extends MediatorEvent>(
    event: E,
    ...[args, source]: [] extends ArgsOf<E>
      ? [args?: ArgsOf<E>, source?: object]
      : [args: ArgsOf<E>, source?: object]
  ): AnswerOf<E> | undefined {
    let answer: AnswerOf<E> | undefined;
    for (const [name, entry] of [...this._entries]) {
      if (this._live(name) !== entry) continue;
      const handler: unknown = entry.handlers[`on${event}`];
      if (typeof handler !== 'function') continue;
      try {
        answer = handler.apply(source ?? entry.handlers, args ?? []);
      } catch (error) {
        reportError(error);
      }
    }
    return answer;
  }

  private _live(name: string): Entry | undefined {
    const entry = this._entries.get(name);
    if (!entry?.signals.some(signal => signal?.aborted)) return entry;
    this._entries.delete(name);
    return undefined;
  }
}
