import type { DAXELMobile } from '../DAXELMobile';
import type { FailureContext } from '../Reports';
import { type Entry, entryOf } from './journal';
import type { Answer, RequestOptions } from './Requests';
import type { HttpMethod, ReplyOf, RequestOf, Resource, ServerBody, ServerReplyTo } from './Resources';
import { isRefusal } from './ServerRefusal';
import type { StoringResource } from './storedThings';

/** Only what has a name in the journal can be stored. */
type MayWrite = { [R in Resource]: R extends StoringResource ? boolean : false };

export interface AskOptions<R extends Resource = never> extends RequestOptions {
  isWrite?: MayWrite[R];
  /** The same question is asked once; later the session's memory answers it. */
  cached?: boolean;
  /** Of what is stored, when its user has begun it before. */
  entry?: Entry;
}

/** `apiCall` as a promise. It rejects with the failure; after the end of the session, or of what asks, it does neither. */
export async function ask<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  { cached, entry: begun, ...options }: AskOptions<R> = {},
): Promise<ReplyOf<R>> {
  if (!options.isWrite)
    return new Promise((resolve, reject) => {
      if (!options.signal?.aborted) app.apiCall(true, resource, request, resolve, reject, cached, options);
    });
  const entry = begun ?? entryOf(resource, request);
  entry.send();
  const { data, failure } = await sendWrite(app, resource, request, options, ({ failure }, isLate) => {
    const outcome = isRefusal(failure) ? 'refused' : 'unknown';
    entry.end(failure === undefined ? 'done' : outcome, !isLate);
  });
  if (failure !== undefined) throw failure;
  return data as ReplyOf<R>;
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
  /** For what is loaded before anybody asks for it: a message on screen is not replaced. */
  givesWay?: boolean;
  /** A failure that comes after the next question is told to nobody. */
  isLatest?: () => boolean;
}

/** The answer, or nothing: then the failure has been reported and, with an `action`, told. */
export function tryAsk<R extends Resource>(
  asker: Asker,
  method: string,
  resource: R,
  request: RequestOf<R>,
  { action, givesWay, isLatest, ...options }: AskOptions<R> & Telling = {},
): Promise<ReplyOf<R> | undefined> {
  const { parent, signal, draft: entry } = asker;
  const answer = ask(parent, resource, request, {
    ...(options.isWrite ? { entry } : { signal }),
    ...options,
  });
  return attempt(asker, answer, { method, resource, payload: request, action, givesWay, isLatest });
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

/**
 * Sends what stores something. `note` is for the journal: it hears of the answer whenever that comes. Whoever waits for
 * the promise hears of it only during the session.
 */
export function sendWrite<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  { timeout }: RequestOptions,
  note: (answer: Answer, isLate: boolean) => void,
): Promise<Answer> {
  return new Promise(resolve => {
    const take = (answer: Answer) => {
      note(answer, false);
      resolve(answer);
    };
    app.apiCall(
      true,
      resource,
      request,
      data => take({ data }),
      (failure, data) => take({ data, failure: failure ?? 'no answer' }),
      false,
      {
        timeout,
        isWrite: true,
        returnResponseDataOnFailCallback: true,
        takeLate: answer => note(answer, true),
      },
    );
  });
}
