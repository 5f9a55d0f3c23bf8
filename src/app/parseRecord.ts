import { readRecord } from './ProxyEnvelope';

/** The members of a JSON text; none when it can't be read or is no record. */
export function parseRecord(text: string): Record<string, unknown> {
  try {
    return readRecord(JSON.parse(text));
  } catch {
    return {};
  }
}
