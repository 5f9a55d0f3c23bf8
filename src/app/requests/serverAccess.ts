import type { DAXELMobile } from '../DAXELMobile';

/** Whether requests to the application server wait for the user's password when it has ended the session. */
export function asksForPassword(app: Pick<DAXELMobile, 'authType' | 'featureEnabled'>): boolean {
  return app.authType === 'TOKEN' || app.featureEnabled('USE_DAXEL_V5_API');
}

/** What opens the application server: a session's key in the address, or a token in a header. */
export function serverAccess({ authType, accessToken, sessionId, sessionKey }: DAXELMobile): {
  /** Parameters of the address. */
  query: string[];
  headers: Record<string, string>;
} {
  return authType === 'TOKEN'
    ? { query: [], headers: { Authorization: `Bearer ${accessToken}` } }
    : { query: [`session_id=${sessionId}`, `session_key=${sessionKey}`], headers: {} };
}
