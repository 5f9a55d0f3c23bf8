import type { DAXELMobile } from './DAXELMobile';
import type { RequestOptions } from './Requests';
import type { ReplyOf, RequestOf, Resource } from './Resources';

/** `apiCall` as a promise, for several requests at once. It rejects with the failure; after the session's end it does neither. */
export function ask<R extends Resource>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  options?: RequestOptions,
): Promise<ReplyOf<R>> {
  return new Promise((resolve, reject) => {
    app.apiCall(true, resource, request, resolve, reject, false, options);
  });
}
