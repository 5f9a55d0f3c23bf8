// The health-record proxy: envelopes in, envelopes out, credentials checked each time.
import type { Resource } from '../../src/app/requests/Resources';
import type { Hospital } from './Hospital';
import { handlers, upperCase } from './handlers';
import { type Incoming, reply } from './http';
import { Refusal } from './refusals';
import type { Received } from './types';

/** The report that reads the parameters resets large integers to 0 unless they are written as 5.00. */
function readParameters(text: string): unknown {
  if (text.includes('^')) throw new Refusal('The report failed on "^"', 'PROXY_INVALID_JSON');
  const strings = /"(?:[^"\\]|\\.)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;
  return JSON.parse(
    text.replace(strings, it => (/^-?\d+$/.test(it) && Math.abs(Number(it)) > 2 ** 32 ? '0' : it)),
  );
}

function upperCased(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(upperCased);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, it]) => [name.toUpperCase(), upperCased(it)]));
}

export function isClinical(name: unknown): name is Resource {
  return typeof name === 'string' && Object.hasOwn(handlers, name);
}

/** Handler and request belong to the same resource, which the checker can't follow through the table. */
export function answerClinical<R extends Resource>(resource: R, request: Received<R>, hospital: Hospital) {
  return handlers[resource](request, hospital);
}

const beforeSession: Resource[] = ['/user/get/me', '/mobile/authorize'];

function readEnvelope(body: string) {
  try {
    const envelope = JSON.parse(body);
    return { envelope, request: Object(readParameters(envelope.parameters)).k7r_data_in };
  } catch (error) {
    throw error instanceof Refusal ? error : new Refusal('The request is no envelope', 'PROXY_INVALID_JSON');
  }
}

function checkEnvelope(hospital: Hospital, envelope: Record<string, unknown>): void {
  const { server, domain, report_name, auth_type } = hospital.profile;
  const expected = { server, domain, report_name, auth_type };
  for (const [name, value] of Object.entries(expected)) {
    if ((envelope[name] ?? undefined) !== value) {
      throw new Refusal(`${name} is not that of the site`, 'PROXY_INVALID_TUNNEL');
    }
  }
}

export async function answerProxy(hospital: Hospital, incoming: Incoming): Promise<Response> {
  try {
    if (incoming.method !== 'POST') throw new Refusal('The proxy takes POST', 'PROXY_INVALID_REQUEST_METHOD');
    const { envelope, request } = readEnvelope(incoming.text);
    const resource = envelope.api_resource;
    if (!isClinical(resource)) throw new Refusal(`The report does not know ${resource}`);
    const result = await hospital.carryOut({ resource, request, ...incoming.record }, () => {
      checkEnvelope(hospital, envelope);
      hospital.signIn(envelope.username, envelope.password);
      if (hospital.site.authType === 'TOKEN' && !beforeSession.includes(resource)) {
        hospital.checkSession(incoming.url, incoming.headers);
      }
      if (resource !== '/user/get/me' && typeof request?.user_id !== 'number')
        throw new Refusal('No user_id');
      return answerClinical(resource, request, hospital);
    });
    const data = upperCase.has(resource) ? { K7R_DATA_OUT: upperCased(result) } : { k7r_data_out: result };
    return reply(200, { status: 'OK', message: '', data });
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    const { message, errorType, data } = error;
    return reply(200, { status: 'FAIL', errorType, message, data: { k7r_data_out: data } });
  }
}
