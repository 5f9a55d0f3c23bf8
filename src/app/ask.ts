import type { DAXELMobile } from './DAXELMobile';
import type { RequestOptions } from './Requests';
import type { ReplyOf, RequestOf, Resource } from './Resources';

interface AskOptions extends RequestOptions {
  /** The same question is asked once; later the session's memory answers it. */
  cached?: boolean;
}

/** `apiCall` as a promise, for several requests at once. It rejects with the failure; after the session's end it does neither. */
export function ask<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  { cached, ...options }: AskOptions = {},
): Promise<ReplyOf<R>> {
  return new Promise((resolve, reject) => {
    app.apiCall(true, resource, request, resolve, reject, cached, options);
  });
}

/** On whose behalf something is asked, for the report of a failure. A component fits as it is: what it loads ends with it. */
interface Asker {
  readonly parent: DAXELMobile;
  readonly className: string;
  readonly signal?: AbortSignal;
}

/** The answer, or nothing: then the failure has been reported and, with an `action`, told. */
export async function tryAsk<R extends Resource>(
  { parent, className, signal }: Asker,
  method: string,
  resource: R,
  request: RequestOf<R>,
  { action, ...options }: AskOptions & { action?: string } = {},
): Promise<ReplyOf<R> | undefined> {
  try {
    return await ask(parent, resource, request, options.isWrite ? options : { signal, ...options });
  } catch (failure) {
    parent.reportFailure(failure, { component: className, method, resource, payload: request, action });
    return undefined;
  }
}
