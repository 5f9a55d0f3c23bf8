// What tests and the page of switches ask of the hospitals themselves.
import { Hospital } from './Hospital';
import type { HospitalServer } from './HospitalServer';
import { handlers, serverHandlers } from './handlers';
import { type Incoming, reply } from './http';
import { HttpError } from './refusals';
import { type SiteName, sites } from './sites';
import switches from './switches.html?raw';
import type { AnyResource, Registration } from './types';

const registration: Record<Registration, true> = {
  'GET /site_code/:code': true,
  'GET /site_list': true,
  'GET /daxel-mobile/availability-check/': true,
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
  const { site } = Object(await incoming.read()) as { site: SiteName };
  const hospital = server.add(new Hospital(`${site}${server.hospitals.size + 1}`, sites[site]));
  return reply(200, { siteCode: hospital.siteCode, siteCodeUrl: server.siteCodeUrl });
}

/** `/hospital`: the page, and new hospitals for tests. */
export async function answerControls(server: HospitalServer, incoming: Incoming): Promise<Response> {
  return incoming.method === 'POST' ? openHospital(server, incoming) : page(server);
}

/** `/hospital/DEMO/received` and `/hospital/DEMO/failures`. */
export async function answerControl(hospital: Hospital, path: string, incoming: Incoming): Promise<Response> {
  const [what, id] = path.split('/');
  if (what === 'received') {
    const resource = incoming.url.searchParams.get('resource');
    return reply(200, resource ? hospital.exchanges(resource as AnyResource) : hospital.latest);
  }
  if (what !== 'failures') throw new HttpError(404);
  if (incoming.method === 'POST') {
    const { resource, failure } = Object(await incoming.read());
    return reply(200, { id: hospital.addFailure(resource, failure) });
  }
  if (incoming.method === 'DELETE') hospital.liftFailure(Number(id));
  return reply(200, hospital.failures);
}
