// For tests that run inside the browser: a hospital of their own on the server that the test run has started.
import { inject } from 'vitest';
import type { Site, SiteName } from './sites';
import type { AnyResource, Exchange, Failure, Received } from './types';

declare module 'vitest' {
  interface ProvidedContext {
    hospitals: string;
  }
}

async function ask(method: string, path: string, body?: object) {
  const response = await fetch(inject('hospitals') + path, { method, body: body && JSON.stringify(body) });
  if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${await response.text()}`);
  return response.json();
}

export interface HospitalClient {
  siteCode: string;
  siteCodeUrl: string;
  /** Makes a resource fail until the function returned is called. */
  fail<R extends AnyResource>(resource: R, failure: Failure<R>): Promise<() => Promise<void>>;
  /** What was asked of a resource so far, the oldest first. */
  received<R extends AnyResource>(resource: R): Promise<Received<R>[]>;
  /** The same with address, headers and body. */
  exchanges<R extends AnyResource>(resource: R): Promise<Exchange<R>[]>;
}

/** `changes` replaces members of the site, such as its features or parts of its profile. */
export async function newHospital(site: SiteName = 'DEMO', changes?: Partial<Site>): Promise<HospitalClient> {
  const { siteCode, siteCodeUrl } = await ask('POST', '/hospital', { site, changes });
  const path = `/hospital/${siteCode}`;
  const exchanges = <R extends AnyResource>(resource: R): Promise<Exchange<R>[]> =>
    ask('GET', `${path}/received?resource=${encodeURIComponent(resource)}`);
  return {
    siteCode,
    siteCodeUrl,
    exchanges,
    received: async resource => (await exchanges(resource)).map(({ request }) => request),
    async fail(resource, failure) {
      const { id } = await ask('POST', `${path}/failures`, { resource, failure });
      return async () => {
        await ask('DELETE', `${path}/failures/${id}`);
      };
    },
  };
}
