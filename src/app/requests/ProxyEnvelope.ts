import { jsonLower } from './jsonLower';
import { isRecord } from './reading';

/** What goes to the health-record proxy. The order of the members decides the key of a cached answer. */
export interface ProxyRequestEnvelope {
  username: string | null;
  password: string | null;
  domain: string | null;
  server: string | null;
  report_name: string | null;
  user_id: number | null;
  api_resource: string;
  /** The payload, as JSON text. */
  parameters: string;
  auth_type: string | null;
}

/** What comes back, as far as it can be relied on. */
export interface ProxyResponseEnvelope {
  /** "OK", or the request was refused. */
  status?: unknown;
  message?: unknown;
  data?: unknown;
}

/** The result, its names in lower case; nothing when the envelope holds no data. */
export function resultOf({ data }: ProxyResponseEnvelope): unknown {
  if (!isRecord(data)) return undefined;
  const { K7R_DATA_OUT: inCapitals, k7r_data_out: result } = data;
  if (isObject(inCapitals)) return jsonLower(inCapitals);
  return isObject(result) ? result : {};
}

/** A record or a list. */
export function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}
