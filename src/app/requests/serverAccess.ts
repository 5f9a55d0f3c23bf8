import type { DAXELMobile } from '../DAXELMobile';

/** What opens the application server to pictures and uploads, which go there on roads of their own. */
export function serverAccess({ authType, accessToken, sessionId, sessionKey }: DAXELMobile): {
  /** Parameters of the address. */
  query: string[];
  headers: Record<string, string>;
} {
  return authType === 'TOKEN'
    ? { query: [], headers: { Authorization: `Bearer ${accessToken}` } }
    : { query: [`session_id=${sessionId}`, `session_key=${sessionKey}`], headers: {} };
}
