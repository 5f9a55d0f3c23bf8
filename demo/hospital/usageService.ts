// The usage service gets every site's events. They are noted at the hospital whose client id they bear.
import type { UsageReport } from '../../src/start';
import type { HospitalServer } from './HospitalServer';
import { type Incoming, reply } from './http';

export async function answerUsageService(
  { hospitals }: HospitalServer,
  incoming: Incoming,
): Promise<Response | undefined> {
  if (incoming.url.pathname !== '/usage-service/usage/log') return undefined;
  const request = (await incoming.read()) as UsageReport;
  const isOfClient = (id: unknown) => id !== undefined && String(id) === String(request.client_id);
  const hospital = [...hospitals.values()].find(it => isOfClient(it.data.config.const_dwh_api_client_id));
  if (!hospital) return reply(200, { success: false });
  const exchange = { resource: 'POST /usage/log' as const, request, ...incoming.record };
  return reply(200, await hospital.carryOut(exchange, () => ({ success: true })));
}
