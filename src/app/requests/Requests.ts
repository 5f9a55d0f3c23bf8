import { loadMask } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import type { Failure } from '../Reports';
import { answerCache } from './answerCache';
import { answerLists, neverEmpty, withSomeList } from './answerLists';
import { type HttpFailure, type HttpReply, type HttpRequest, type RequestHandle, send } from './Http';
import { outline } from './outline';
import { PasswordGate } from './PasswordGate';
import { isObject, type ProxyRequestEnvelope, type ProxyResponseEnvelope, resultOf } from './ProxyEnvelope';
import { writePayload } from './payload';
import type { HttpMethod, ReplyOf, RequestOf, Resource, ServerBody, ServerReplyTo } from './Resources';
import { numberOf, parseRecord, recordOf, textOf } from './reading';
import { ServerRefusal } from './ServerRefusal';
import { asksForPassword, serverAccess } from './serverAccess';

/** `failure` is absent when the server says that it has worked. A refusal, too, may say what has been done. */
export interface Answer {
  data?: unknown;
  failure?: unknown;
}

export interface RequestOptions {
  /** In milliseconds, in place of the app's default. */
  timeout?: number;
  /**
   * The request stores something. Once the server has said that it did, an error in the success callback
   * is reported as an error of its own, never as a failed request.
   */
  isWrite?: boolean;
  /** Once it is aborted, the answer reaches nobody: for what a component loads to show. */
  signal?: AbortSignal;
  /** Nobody has asked for it: where only the user's password would open another session, it fails. */
  isUnasked?: boolean;
  /**
   * Takes the answer in the place of both callbacks once their session has ended: for the journal, which keeps what has
   * become of the request. No screen may hear of it then.
   */
  takeLate?: (answer: Answer) => void;
  /** Hands the data of a refused request to the failure callback as well. */
  returnResponseDataOnFailCallback?: boolean;
  /** Replaces the whole address. */
  url?: string;
  /** Replaces the handling of a failed exchange; the failure callback isn't called then. */
  error?: (failure: HttpFailure) => void;
}

/** Resources that the newer service takes without "k7r_data_in" around them. */
const bareResources =
  /^(\/conversation\/read|\/conversation\/user\/update|\/conversation\/participant\/delete|\/inbox\/.+|\/message\/.+)$/;

/** How long a cached answer holds that changes by the hour, in milliseconds. */
const lifetimes = new Map([
  ['/team/coverage/get', 5 * 60_000],
  ['/team_service/summary/get', 5 * 60_000],
]);

/** What a request is about, and its answer then, too. */
const subjects = Object.entries({ encntr_id: 'encounter', conversation_id: 'conversation' });

/** They begin a session, and are refused for reasons of their own. */
const openings = ['/auth', '/mobile/authorize'];

type Road = 'proxy' | 'server';

/** A request as its caller asked for it. */
interface Call {
  /** The page on screen is covered until the answer is there. */
  covers: boolean;
  resource: string;
  requestData: object | null;
  cached: boolean;
  options: RequestOptions;
  succeed: (result: unknown) => void;
  fail?: ((failure: Failure, data?: unknown) => void) | null;
}

/** A request under way. */
interface Exchange {
  handle?: RequestHandle;
  /** Whether the user ended it at the load mask. */
  stopped: boolean;
}

/**
 * The roads to the health-record proxy and to the application server. A request is sent again only when it was refused for
 * want of a session or a password. No failure is told here.
 */
export class Requests {
  private readonly _exchanges = new Set<Exchange>();
  /** On each road the one request whose upload the load mask shows. */
  private readonly _shownUploads = new Map<Road, Exchange>();
  private readonly _gate: PasswordGate;

  constructor(private readonly _app: DAXELMobile) {
    this._gate = new PasswordGate(_app);
  }

  apiCall<R extends Resource>(
    async: boolean,
    resource: R,
    requestData: RequestOf<R>,
    callbackSuccess?: ((result: ReplyOf<R>) => void) | null,
    callbackFail?: ((failure: Failure, data?: ReplyOf<R>) => void) | null,
    bCache?: boolean | null,
    options: RequestOptions = {},
  ): RequestHandle | undefined {
    if (!('user_id' in requestData)) Object.assign(requestData, { user_id: this._app.userId });
    const call: Call = {
      covers: !async,
      resource,
      requestData,
      cached: bCache === true,
      options,
      // Here an answer takes the type that its resource promises.
      succeed: result => callbackSuccess?.(result as ReplyOf<R>),
      fail: callbackFail && ((failure, data) => callbackFail(failure, data as ReplyOf<R> | undefined)),
    };
    return this._app.featureEnabled('USE_DAXEL_V5_API') ? this._askNewerService(call) : this._askProxy(call);
  }

  webApiCall<M extends HttpMethod, P extends string>(
    async: boolean,
    requestMethod: M,
    resource: P,
    requestData: ServerBody<M, P>,
    callbackSuccess?: ((body: ServerReplyTo<M, P>) => void) | null,
    callbackFail?: ((failure: Failure) => void) | null,
    bCache?: boolean | null,
    options: RequestOptions = {},
  ): RequestHandle {
    return this._askServer(requestMethod, {
      covers: !async,
      resource,
      requestData,
      cached: bCache === true,
      options,
      succeed: body => callbackSuccess?.((body ?? {}) as ServerReplyTo<M, P>),
      fail: callbackFail,
    });
  }

  envelope(resource: string, requestData: object | null): ProxyRequestEnvelope {
    const { username, password, domain, cernerApiUrl, reportName, userId, authType } = this._app;
    return {
      username,
      password,
      domain,
      server: cernerApiUrl,
      report_name: reportName,
      user_id: userId,
      api_resource: resource,
      parameters: `{"k7r_data_in":${writePayload(requestData)}}`,
      auth_type: authType,
    };
  }

  private _askProxy(call: Call): RequestHandle | undefined {
    // It may have to wait for the password: what is edited meanwhile belongs to the next request.
    const { parameters } = this.envelope(call.resource, call.requestData);
    const envelope = () => ({ ...this.envelope(call.resource, null), parameters });
    // The password stays out: it could be guessed from the digest.
    const cacheKey = call.cached
      ? answerCache.key(JSON.stringify({ ...envelope(), password: null }))
      : undefined;
    const kept = cacheKey && answerCache.get(cacheKey);
    if (kept) {
      openEnvelope(kept, call, cacheKey);
      return undefined;
    }
    const url = this._spread(`${this._app.proxyURL}?r=${call.resource}`);
    return this._exchange(
      'proxy',
      call,
      () => ({ method: 'POST', url, body: JSON.stringify(envelope()) }),
      ({ body }, heard) => {
        if (cacheKey) answerCache.keep(cacheKey, recordOf(body), lifetimes.get(call.resource));
        openEnvelope(body, heard, cacheKey);
      },
      (failure, stopped, heard) => {
        const reason = timedOutBehindProxy(failure) ? 'timeout' : failureText(failure, stopped);
        if (heard.fail) return heard.fail(reason);
        throw new Error(
          `DAXELMobile::apiCall() failed while processing: Cerner API resource: '${call.resource}', requestData: '${outline(call.requestData)}'.. Error message: ${reason}`,
        );
      },
    );
  }

  /** A clinical resource that the site serves from its application server. */
  private _askNewerService(call: Call): RequestHandle {
    const requestData = bareResources.test(call.resource)
      ? call.requestData
      : { k7r_data_in: call.requestData };
    const open = (body: unknown, heard: Call) => openBody(body, { ...heard, requestData: call.requestData }); // it tells whom the answer must be about
    return this._askServer('POST', { ...call, requestData }, open);
  }

  private _askServer(
    method: HttpMethod,
    call: Call,
    open = (body: unknown, { succeed }: Call) => succeed(body),
  ): RequestHandle {
    const { resource, requestData } = call;
    const body = requestData === null || method === 'GET' ? undefined : JSON.stringify(requestData);
    const address = () => {
      const session = resource === '/auth' ? [] : serverAccess(this._app).query;
      return this._spread(`${this._app.daxelApiUrl}${resource}?${[`r=${resource}`, ...session].join('&')}`);
    };
    const fail = (failure: HttpFailure, stopped: boolean, heard: Call) => {
      const { status, body } = failure;
      const reason = body ? new ServerRefusal(`HTTP ${status}`, () => body) : failureText(failure, stopped);
      if (heard.fail) return heard.fail(reason);
      throw new Error(`DAXELMobile::apiCall() failed while processing. Error message: ${reason}`);
    };
    return this._exchange(
      'server',
      call,
      () => ({ method, url: address(), body, cache: call.cached }),
      ({ status, body }, heard) => {
        if (!isPage(body)) return open(body, heard);
        return (heard.options.error ?? fail)(
          { kind: 'unreadable', status, reason: '', body: '' },
          false,
          heard,
        );
      },
      fail,
    );
  }

  /**
   * Sends, and calls one of the two back, with who hears of it; neither once the user's session has ended, or another user
   * signs in, unless somebody takes late answers.
   */
  private _exchange(
    road: Road,
    call: Call,
    request: () => Pick<HttpRequest, 'method' | 'url' | 'body' | 'cache'>,
    onReply: (reply: HttpReply, heard: Call) => void,
    onFailure: (failure: HttpFailure, stopped: boolean, heard: Call) => void,
  ): RequestHandle {
    const { covers, resource, options } = call;
    const { session, userId, clientId, authType } = this._app;
    const uncover = covers ? this._app.showLoad() : undefined;
    const exchange: Exchange = { stopped: false };
    const settle = (callBack: (heard: Call) => void) => {
      this._exchanges.delete(exchange);
      if (this._shownUploads.get(road) === exchange) this._shownUploads.delete(road);
      uncover?.();
      const isSameUser = this._app.userId === userId && this._app.clientId === clientId;
      if (!isSameUser || session.ended) {
        if (options.takeLate) callBack(lateCall(call, options.takeLate));
      } else if (!options.signal?.aborted) callBack(call);
    };
    this._exchanges.add(exchange);
    const write = (): HttpRequest => ({
      ...request(),
      ...(options.url && { url: options.url }),
      // The token is for the site's own servers.
      headers:
        authType === 'TOKEN' && !options.url ? { Authorization: `Bearer ${this._app.accessToken}` } : {},
      timeout: options.timeout ?? this._app.defaultTimeout,
      onUploadProgress: percent => this._showUpload(road, exchange, percent),
    });
    const take = (reply: HttpReply) => settle(heard => onReply(reply, heard));
    const fail = (failure: HttpFailure) =>
      settle(heard =>
        heard.options.error ? heard.options.error(failure) : onFailure(failure, exchange.stopped, heard),
      );
    // Elsewhere the proxy checks the password by itself, and the application server opens another session for it.
    const failOnce = (failure: HttpFailure) => {
      if (failure.status !== 401 || road === 'proxy' || session.ended || this._app.userId !== userId)
        return fail(failure);
      return void this._app.reopenSession().then(isOpen => {
        if (isOpen) exchange.handle = send(write(), take, fail);
        else fail(failure);
      });
    };
    const needsPassword = road === 'proxy' || asksForPassword(this._app);
    const isOwn = !options.url && !openings.includes(resource) && !(needsPassword && options.isUnasked);
    exchange.handle =
      isOwn && needsPassword
        ? this._gate.send(resource, write, take, fail, road === 'proxy')
        : send(write(), take, isOwn ? failOnce : fail);
    return exchange.handle;
  }

  private _showUpload(road: Road, exchange: Exchange, percent: number): void {
    if (percent < 100 && !this._shownUploads.has(road)) this._shownUploads.set(road, exchange);
    if (this._shownUploads.get(road) !== exchange) return;
    if (percent === 100) this._shownUploads.delete(road);
    loadMask.progress(percent, () => this._stopAll());
  }

  private _stopAll(): void {
    for (const exchange of [...this._exchanges]) {
      exchange.stopped = true;
      exchange.handle?.abort();
    }
  }

  /** Some sites answer under five host names, because the web view limits the connections to each. */
  private _spread(url: string): string {
    if (!this._app.featureEnabled('MULTI_API_CONN')) return url;
    return url.replace('https://', `https://${Math.floor(Math.random() * 5) + 1}.`);
  }
}

function lateCall(call: Call, take: (answer: Answer) => void): Call {
  return {
    ...call,
    options: { isWrite: true, returnResponseDataOnFailCallback: true },
    succeed: data => take({ data }),
    fail: (failure, data) => take({ data, failure: failure ?? 'no answer' }),
  };
}

function openEnvelope(body: unknown, call: Call, cacheKey: string | undefined): void {
  const envelope: ProxyResponseEnvelope = recordOf(body);
  if (envelope.status !== 'OK') {
    if (cacheKey) answerCache.drop(cacheKey);
    refuse(call, envelope);
    return;
  }
  handOver(call, resultOf(envelope), () => cacheKey && answerCache.drop(cacheKey));
}

/** The newer service answers with a result, with or without the envelope, and with nothing when it has stored something. */
function openBody(body: unknown, call: Call): void {
  const envelope: ProxyResponseEnvelope = recordOf(body);
  const isEmpty = body === undefined || body === null;
  if (isRefused(envelope) || !(isEmpty || isObject(body))) refuse(call, envelope);
  else handOver(call, [recordOf(envelope.data).k7r_data_out, body].find(isObject));
}

/** In a record without an envelope `status` means what its resource says, such as "TIMEOUT" beside an empty list. */
function isRefused(body: ProxyResponseEnvelope & { success?: unknown }): boolean {
  const { status, message, data, success, ...others } = body;
  if (status === 'FAIL' || success === false) return true;
  const hasData = isObject(data);
  if (!hasData && Object.keys(others).length > 0) return false;
  if (typeof status === 'string' && status) return status !== 'OK';
  return !hasData && typeof status !== 'number' && textOf(message) !== '';
}

function refuse(call: Call, envelope: ProxyResponseEnvelope): void {
  const { message: words } = envelope;
  const message = typeof words === 'string' ? new ServerRefusal('refused', () => words) : undefined;
  if (!call.fail) throw message ?? new Error();
  if (call.options.returnResponseDataOnFailCallback) call.fail(message, resultOf(envelope));
  else call.fail(message);
}

/** A load has failed when its answer lacks what was asked for or can't be used. What is stored has not. */
function handOver(call: Call, result: unknown, forget?: () => void): void {
  try {
    if (!call.options.isWrite) checkAnswer(call, result);
    call.succeed(result ?? {});
  } catch (error) {
    forget?.();
    if (!call.fail || call.options.isWrite) throw error;
    call.fail(error instanceof Error ? error : String(error));
  }
}

function checkAnswer({ resource, requestData }: Call, result: unknown): void {
  if (!result) throw new Error('The answer holds no data.');
  const answer = recordOf(result);
  const lists = new Map(Object.entries(answerLists)).get(resource) ?? [];
  for (const list of [lists].flat())
    if (!Array.isArray(answer[list])) throw new Error(`The answer holds no ${list}.`);
  if (withSomeList.has(resource) && !Object.values(answer).some(Array.isArray))
    throw new Error('The answer holds no lists.');
  if (neverEmpty.has(resource) && Object.keys(answer).length === 0) throw new Error('The answer is empty.');
  for (const [name, what] of subjects) {
    const [asked, told] = [recordOf(requestData), answer].map(record => numberOf(record[name]));
    if (asked && told && asked !== told) throw new Error(`The answer is about another ${what}.`);
  }
}

/** What a gateway puts in the place of an answer. */
function isPage(body: unknown): boolean {
  return typeof body === 'string' && body.trimStart().startsWith('<');
}

function failureText({ kind, status, reason, error }: HttpFailure, stopped: boolean): string | ServerRefusal {
  if (kind === 'timeout') return 'timeout';
  if (kind === 'aborted' && !stopped) return 'abort';
  if (error?.message) return error.message;
  return reason ? new ServerRefusal(`HTTP ${status}`, () => reason) : 'error';
}

/** A gateway whose own request ran out of time says so in the body of an error without a reason phrase. */
function timedOutBehindProxy({ kind, reason, body }: HttpFailure): boolean {
  if (kind !== 'status' || reason) return false;
  return textOf(parseRecord(body).response).includes('timed out');
}
