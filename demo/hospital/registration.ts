// The service that tells a site's profile for its site code, and the check that a server is there at all.
import type { HospitalServer } from './HospitalServer';
import { type Incoming, reply } from './http';
import type { Registration } from './types';

function siteList({ hospitals }: HospitalServer) {
  const entries = [...hospitals.values()].map(({ site, siteCode }) => ({
    org_name: site.name,
    site_code: siteCode,
  }));
  return { status: 'OK', data: { k7r_data_out: entries } };
}

/** What concerns no hospital alone is noted at the first one, and fails when any of them says so. */
async function answerForAll(
  { hospitals }: HospitalServer,
  resource: Registration,
  incoming: Incoming,
  work: () => unknown,
): Promise<Response> {
  const all = [...hospitals.values()];
  const hospital = all.find(it => it.failures.some(failure => failure.resource === resource)) ?? all[0];
  if (!hospital) return reply(200, work());
  return reply(200, await hospital.carryOut({ resource, request: null, ...incoming.record }, work));
}

export async function answerRegistration(
  server: HospitalServer,
  incoming: Incoming,
): Promise<Response | undefined> {
  const { pathname } = incoming.url;
  if (pathname === '/daxel-mobile/availability-check/') {
    return answerForAll(server, 'GET /daxel-mobile/availability-check/', incoming, () => 'available');
  }
  if (pathname === '/registration/site_list') {
    return answerForAll(server, 'GET /site_list', incoming, () => siteList(server));
  }
  const code = /^\/registration\/site_code\/(.+)$/.exec(pathname)?.[1];
  if (!code) return undefined;
  const hospital = server.hospitals.get(decodeURIComponent(code));
  if (!hospital) return reply(200, { status: 'FAIL' });
  const exchange = { resource: 'GET /site_code/:code' as const, request: null, ...incoming.record };
  const profiles = () => ({ status: 'OK', data: { profiles: [hospital.profile] } });
  return reply(200, await hospital.carryOut(exchange, profiles));
}
