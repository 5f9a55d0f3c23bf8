import type { DAXELMobile } from '../DAXELMobile';
import type { FailureContext } from '../Reports';
import { type Entry, entryOf } from './journal';
import type { RequestOptions } from './Requests';
import type { HttpMethod, ReplyOf, RequestOf, Resource, ServerBody, ServerReplyTo } from './Resources';
import { isRefusal } from './ServerRefusal';

export interface AskOptions extends RequestOptions {
  /** The same question is asked once; later the session's memory answers it. */
  cached?: boolean;
  /** Of what is stored, when its user has begun it before. */
  entry?: Entry;
}

/** `apiCall` as a promise. It rejects with the failure; after the end of the session, or of what asks, it does neither. */
export function ask<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  { cached, entry: begun, ...options }: AskOptions = {},
): Promise<ReplyOf<R>> {
  return new Promise((resolve, reject) => {
    if (options.signal?.aborted) return;
    if (!options.isWrite) {
      app.apiCall(true, resource, request, resolve, reject, cached, options);
      return;
    }
    const { session, userId, clientId } = app;
    // Before the sign-in is complete there is no session to end.
    const isOver = () => session.ended || app.userId !== userId || app.clientId !== clientId;
    const entry = begun ?? entryOf(resource, request);
    const settle = (outcome: Parameters<Entry['end']>[0], callBack: () => void) => {
      entry.end(outcome, !isOver());
      if (!isOver()) callBack();
    };
    const take = (reply: ReplyOf<R>) => settle('done', () => resolve(reply));
    const fail = (failure: unknown) =>
      settle(isRefusal(failure) ? 'refused' : 'unknown', () => reject(failure));
    entry.send();
    app.apiCall(true, resource, request, take, fail, cached, { ...options, outlives: true });
  });
}

/** The same for what the application server itself is asked. */
export function askServer<M extends HttpMethod, P extends string>(
  app: DAXELMobile,
  method: M,
  resource: P,
  request: ServerBody<M, P>,
  options: RequestOptions = {},
): Promise<ServerReplyTo<M, P>> {
  return new Promise((resolve, reject) => {
    const take = resolve as (reply: unknown) => void; // the checker can't follow the type through both
    app.webApiCall(true, method, resource, request, take, reject, false, options);
  });
}

/** On whose behalf something is asked, for the report of a failure. A component fits as it is: what it loads ends with it. */
export interface Asker {
  readonly parent: DAXELMobile;
  readonly className: string;
  readonly signal?: AbortSignal;
  /** What its user writes there, until it is stored. */
  readonly draft?: Entry;
}

export interface Telling {
  /** What the user wanted: "retrieve patient list" shows "Failed to retrieve patient list." */
  action?: string;
  /** A failure that comes after the next question is told to nobody. */
  isLatest?: () => boolean;
}

/** The answer, or nothing: then the failure has been reported and, with an `action`, told. */
export function tryAsk<R extends Resource>(
  asker: Asker,
  method: string,
  resource: R,
  request: RequestOf<R>,
  { action, isLatest, ...options }: AskOptions & Telling = {},
): Promise<ReplyOf<R> | undefined> {
  const { parent, signal, draft: entry } = asker;
  const answer = ask(parent, resource, request, {
    ...(options.isWrite ? { entry } : { signal }),
    ...options,
  });
  return attempt(asker, answer, { method, resource, payload: request, action, isLatest });
}

/** The same for work that takes several requests. */
export async function attempt<T>(
  { parent, className }: Asker,
  work: Promise<T>,
  { isLatest, ...context }: Omit<FailureContext, 'component'> & Telling,
): Promise<T | undefined> {
  try {
    return await work;
  } catch (failure) {
    if (isLatest?.() !== false) parent.reportFailure(failure, { component: className, ...context });
    return undefined;
  }
}
