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
