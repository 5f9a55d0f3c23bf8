import type { RequestOf, Resource, ServerResources } from '../../src/app/requests/Resources';
import type { UsageReport } from '../../src/start';

/** What the site-code registration service answers, the site's code bundle and reports, the usage service, and the carriers of pages. */
export type Registration =
  | 'GET /site_code/:code'
  | 'GET /site_list'
  | 'GET /daxel-mobile/availability-check/'
  | 'GET /bundle'
  | 'GET /quickview/:file'
  | 'POST /usage/log'
  | 'POST /relay';
export type ServerResource = keyof ServerResources;
export type AnyResource = Resource | ServerResource | Registration;

/** A request as a handler gets it, without its wrapping. Every clinical one names its user, once that is known. */
export type Received<R extends AnyResource> = R extends '/user/get/me'
  ? RequestOf<R>
  : R extends Resource
    ? RequestOf<R> & { user_id: number }
    : R extends ServerResource
      ? ServerResources[R]['request']
      : R extends 'POST /usage/log'
        ? UsageReport
        : R extends 'POST /relay'
          ? RelayedPage
          : null;

/** A page on its way through a carrier's relay: every record came as a form, all values as text. */
export type RelayedPage = Record<'options' | 'message' | 'recipient' | 'sender', Record<string, string>> & {
  carrier_details?: Record<string, string>;
};

type Names<P extends string> = P extends `${string}/:${infer Name}/${infer Tail}`
  ? Name | Names<`/${Tail}`>
  : P extends `${string}/:${infer Name}`
    ? Name
    : never;
/** The ":name" pieces of a path. */
export type Params<P extends string> = { [N in Names<P>]: string };

/**
 * What goes wrong with a resource. With `delay`, `silent` or `lost` alone the hospital still does what it was asked;
 * only its answer is late or missing.
 */
export interface Failure<R extends AnyResource = AnyResource> {
  /** Milliseconds until the answer leaves. */
  delay?: number;
  /** The answer waits until the failure is lifted. */
  silent?: boolean;
  /** The connection breaks when all is done. */
  lost?: boolean;
  /** An HTTP error status, with its reason phrase and body. */
  status?: number;
  reason?: string;
  body?: string | object;
  /** A refused envelope with this message; on the application server an HTTP error. */
  refused?: string;
  /** The connection breaks before anything is done. */
  cut?: boolean;
  /** How many requests it strikes; all, when absent. */
  times?: number;
  /** Strikes only requests with these members. */
  when?: Partial<Received<R>>;
}

/** A request as it came in. */
export interface Exchange<R extends AnyResource = AnyResource> {
  resource: R;
  /** Without its wrapping. */
  request: Received<R>;
  /** Path and query. */
  address: string;
  headers: Record<string, string>;
  body: string;
}
