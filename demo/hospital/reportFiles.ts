/*
 * Answers with the text of a page from the quickview folder, read while the hospital carries out
 * the exchange; a missing file ends in a 404.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Hospital } from './Hospital';
import { type Incoming, reply } from './http';
import { HttpError } from './refusals';

/** `/hospital/DEMO/quickview/surgery.html` */
export async function answerReportFile(hospital: Hospital, incoming: Incoming): Promise<Response> {
  // Only the last part of the path counts, so the hospital's code plays no role.
  const file = join(import.meta.dirname, 'quickview', incoming.url.pathname.split('/').at(-1) ?? '');
  const exchange = { resource: 'GET /quickview/:file' as const, request: null, ...incoming.record };
  const text = await hospital.carryOut(exchange, () => {
    if (!existsSync(file)) throw new HttpError(404);
    return readFileSync(file, 'utf8');
  });
  return reply(200, text);
}
