/** A refused request: an HTTP success whose envelope says FAIL. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly errorType?: string,
    readonly data: object = {},
  ) {
    super(message);
  }
}

/** An HTTP error, with a text or a record as its body. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: string | object = '',
    readonly reason?: string,
  ) {
    super(`HTTP ${status}`);
  }
}

/** An error of the simulation itself, which its developer should see. */
export function unexpected(error: unknown): HttpError {
  console.error('The simulated hospital failed:', error);
  return new HttpError(500, String(error));
}

/** The proxy's HTTP error for a sign-in that the health record refused; its `response` is two records in a row. */
function signInError(errorType: string, status: string): HttpError {
  const response = `{"status":"${status}"}{"message":"The health record answered ${status}"}`;
  return new HttpError(401, { errorType, response });
}

const wrongPassword = 'PROXY_EXCEPTION_MPAGES_WS_INVALID_PASSWORD';

export const invalidUser = () => signInError(wrongPassword, 'INVALID_USER');
export const invalidPassword = () => signInError(wrongPassword, 'INVALID_PASSWORD');

const refused = (errorType: string) => () => new Refusal(`Simulated refusal ${errorType}`, errorType);

/** User names whose sign-in is refused, whatever the password, each in its own way. */
export const refusedUsers: Record<string, () => Refusal | HttpError> = {
  'bad-method': refused('PROXY_INVALID_REQUEST_METHOD'),
  'bad-site': refused('PROXY_INVALID_SITE_CODE'),
  'bad-tunnel': refused('PROXY_INVALID_TUNNEL'),
  'bad-json': refused('PROXY_INVALID_JSON'),
  'bad-host': refused('MPAGES_WS_HOSTNAME_FAIL'),
  'bad-address': refused('MPAGES_WS_IP_FAIL'),
  'bad-password': refused(wrongPassword),
  expired: refused('PROXY_EXCEPTION_MPAGES_WS_PASSWORD_EXPIRED'),
  unspecified: refused('PROXY_EXCEPTION_MPAGES_WS_UNKNOWN'),
  'failed-service': refused('PROXY_EXCEPTION_MPAGES_WS'),
  'too-many': () => signInError('TOO_MANY_LOGIN_FAILURES', 'LOCKED'),
  disabled: () => signInError('PROXY_INVALID_JSON', 'ACCOUNT_DISABLED'),
  unknown: () => signInError('PROXY_INVALID_JSON', 'UNKNOWN'),
  unreadable: () => signInError('PROXY_INVALID_JSON', 'GARBLED'),
  crash: () => new HttpError(500, 'The proxy has crashed'),
};

/** Users who sign in and are then refused by the application server. */
export const refusedAuthorisations: Record<
  string,
  { error_code: 'MFA_ERROR' | 'AUTH_ERROR'; error_message: string }
> = {
  'mfa-error': { error_code: 'MFA_ERROR', error_message: 'The code could not be checked' },
  'auth-error': {
    error_code: 'AUTH_ERROR',
    error_message: 'The account has no licence for the phone client',
  },
};
