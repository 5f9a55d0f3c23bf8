// What tests and the page of switches ask of the hospitals themselves.
import { say } from './conversations';
import { Hospital } from './Hospital';
import type { HospitalServer } from './HospitalServer';
import { handlers, serverHandlers } from './handlers';
import { type Incoming, reply } from './http';
import { HttpError, refusedAuthorisations } from './refusals';
import { type Site, type SiteName, sites } from './sites';
import switches from './switches.html?raw';
import type { AnyResource, Registration } from './types';

const registration: Record<Registration, true> = {
  'GET /site_code/:code': true,
  'GET /site_list': true,
  'GET /daxel-mobile/availability-check/': true,
  'GET /bundle': true,
  'GET /quickview/:file': true,
  'POST /usage/log': true,
  'POST /relay': true,
};

function page({ hospitals }: HospitalServer): Response {
  const options = (values: string[]) => values.map(value => `<option>${value}</option>`).join('');
  const resources = [handlers, serverHandlers, registration].flatMap(Object.keys).sort();
  const html = switches
    .replace('<!-- sites -->', options([...hospitals.keys()]))
    .replace('<!-- resources -->', options(resources));
  return new Response(html, { statusText: 'OK', headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

async function openHospital(server: HospitalServer, incoming: Incoming): Promise<Response> {
  const { site, changes } = Object(await incoming.read()) as { site: SiteName; changes: Partial<Site> };
  const siteCode = `${site}${server.hospitals.size + 1}`;
  const hospital = server.add(new Hospital(siteCode, { ...sites[site], ...changes }));
  return reply(200, { siteCode: hospital.siteCode, siteCodeUrl: server.siteCodeUrl });
}

/** `/hospital`: the page, and new hospitals for tests. */
export async function answerControls(server: HospitalServer, incoming: Incoming): Promise<Response> {
  return incoming.method === 'POST' ? openHospital(server, incoming) : page(server);
}

/** What the hospital's own screens show a user, for the simulated phone to scan. */
function qrCodes({ siteCode, site, data }: Hospital) {
  return data.users
    .filter(({ username }) => !(username in refusedAuthorisations))
    .map(({ username, userId, multiFactorSecret }) => ({
      site_code: siteCode,
      username,
      ...(site.multiFactor && { mfa_secret: multiFactorSecret, user_id: userId }),
    }));
}

/** `/hospital/DEMO/received`, `/hospital/DEMO/failures` and the others. */
export async function answerControl(hospital: Hospital, path: string, incoming: Incoming): Promise<Response> {
  const [what, id] = path.split('/');
  if (what === 'received') {
    const resource = incoming.url.searchParams.get('resource');
    return reply(200, resource ? hospital.exchanges(resource as AnyResource) : hospital.latest);
  }
  if (what === 'qr-codes') return reply(200, qrCodes(hospital));
  if (what === 'messages') {
    const { message } = Object(await incoming.read());
    const [conversation] = hospital.data.conversations;
    if (conversation) say(hospital, conversation, 1002, { priority_ind: 1, message_type: 'TEXT', message });
    return reply(200, {});
  }
  if (what !== 'failures') throw new HttpError(404);
  if (incoming.method === 'POST') {
    const { resource, failure } = Object(await incoming.read());
    return reply(200, { id: hospital.addFailure(resource, failure) });
  }
  if (incoming.method === 'DELETE') hospital.liftFailure(Number(id));
  return reply(200, hospital.failures);
}
