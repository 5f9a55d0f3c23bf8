// The application server: its own resources, and at newer sites the clinical ones too.
import type { Hospital } from './Hospital';
import { serverHandlers } from './handlers';
import { type Incoming, reply } from './http';
import { answerClinical, isClinical } from './proxy';
import { HttpError, Refusal } from './refusals';
import type { ServerResource } from './types';

/** These come without `k7r_data_in` around them. */
const bare =
  /^(\/conversation\/read|\/conversation\/user\/update|\/conversation\/participant\/delete|\/inbox\/.+|\/message\/.+)$/;

const routes = Object.keys(serverHandlers).map(name => ({
  resource: name as ServerResource,
  pattern: new RegExp(`^${name.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`),
}));

async function answerOwn(hospital: Hospital, resource: ServerResource, params: object, incoming: Incoming) {
  const request = incoming.method === 'GET' ? null : await incoming.read();
  const handler = serverHandlers[resource] as (
    request: unknown,
    hospital: Hospital,
    params: object,
  ) => unknown;
  return hospital.carryOut({ resource, request: request as never, ...incoming.record }, () => {
    if (resource !== 'POST /auth') hospital.checkSession(incoming.url, incoming.headers);
    return handler(request, hospital, params);
  });
}

async function answerNewer(hospital: Hospital, resource: string, incoming: Incoming) {
  if (!isClinical(resource) || !hospital.has('USE_DAXEL_V5_API')) throw new HttpError(404);
  const body = Object(await incoming.read());
  const isBare = bare.test(resource);
  if (isBare === 'k7r_data_in' in body) {
    throw new HttpError(400, isBare ? 'Expected no k7r_data_in' : 'Expected k7r_data_in');
  }
  const request = isBare ? body : body.k7r_data_in;
  const result = await hospital.carryOut({ resource, request, ...incoming.record }, () => {
    hospital.checkSession(incoming.url, incoming.headers);
    return answerClinical(resource, request, hospital);
  });
  return isBare ? result : { data: { k7r_data_out: result } };
}

export async function answerServer(hospital: Hospital, path: string, incoming: Incoming): Promise<Response> {
  try {
    for (const { resource, pattern } of routes) {
      const match = pattern.exec(`${incoming.method} ${path}`);
      if (match) return reply(200, await answerOwn(hospital, resource, match.groups ?? {}, incoming));
    }
    return reply(200, await answerNewer(hospital, path, incoming));
  } catch (error) {
    throw error instanceof Refusal ? new HttpError(422, error.message) : error;
  }
}
