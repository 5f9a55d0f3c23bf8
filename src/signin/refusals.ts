import { recordOf, textOf } from '../app/requests/reading';
import { type Markup, markup } from '../ui';

/** Why the health record or its proxy let nobody in. Members that an answer lacks are empty. */
export interface Refusal {
  errorType: string;
  /** The health record's own word, where the proxy passes one on. */
  status: string;
  message: string;
}

interface Text {
  title: string;
  text: Markup;
}

const title = 'Error during login';
const support = markup`<br><br>If this error persists, please contact support.`;
const connection = markup`<br><br>Please verify that you are connected to your organization's Wi-Fi or VPN and you are using the correct site code.`;

const wrongCredentials: Text = {
  title: 'Invalid username or password',
  text: markup`Please use your PowerChart username and password to login to DAXEL Mobile.${support}`,
};

export function readRefusal(answer: unknown): Refusal {
  const { errorType, status, message } = recordOf(answer);
  return { errorType: textOf(errorType), status: textOf(status), message: textOf(message) };
}

/** The body of an HTTP error: its `response` is a row of records, whose members count together. Nothing when it is no refusal. */
export function readErrorBody(body: string): Refusal | undefined {
  try {
    const { errorType, response } = recordOf(JSON.parse(body));
    if (typeof errorType !== 'string') return undefined;
    const records: object[] = JSON.parse(`[${textOf(response).replace(/\}\s*\{/g, '},{')}]`);
    return readRefusal({ ...Object.assign({}, ...records), errorType });
  } catch {
    return undefined;
  }
}

/** Whether the user is told to enter other credentials. */
export function isWrongPassword({ errorType, status }: Refusal): boolean {
  return (
    errorType === 'PROXY_EXCEPTION_MPAGES_WS_INVALID_PASSWORD' ||
    (errorType === 'PROXY_INVALID_JSON' && status === 'UNKNOWN')
  );
}

/** What the user is told when the proxy has answered with a refusal. */
export function refusalText(refusal: Refusal): Markup {
  const { title, text } = explain(refusal);
  return markup`${title}. ${text}`;
}

/** The same for an answer that was itself an HTTP error. */
export function errorText(refusal: Refusal): Markup {
  const { title, text } = explainError(refusal);
  return markup`${title}<br><br>${text}`;
}

function explain({ errorType, message }: Refusal): Text {
  switch (errorType) {
    case 'PROXY_INVALID_REQUEST_METHOD':
      return {
        title,
        text: markup`The proxy request method was invalid.<br><br><small>${message.slice(0, 150)}</small>`,
      };
    case 'PROXY_INVALID_SITE_CODE':
      return {
        title,
        text: markup`Your site code is not valid.<br><br>Please enter the correct site code above and retry.${support}<small>${message}</small>`,
      };
    case 'PROXY_INVALID_TUNNEL':
      return {
        title,
        text: markup`Your site code points to an invalid tunnel.<br><br><small>${message}</small>`,
      };
    case 'PROXY_INVALID_JSON':
      return {
        title,
        text: markup`Proxy received an invalid response from the MPages Web Service.<br><br><small>${message}</small>`,
      };
    case 'MPAGES_WS_HOSTNAME_FAIL':
      return {
        title,
        text: markup`Proxy failed to resolve the hostname of the MPages Web Service.${connection}${support}`,
      };
    case 'MPAGES_WS_IP_FAIL':
      return {
        title,
        text: markup`Proxy failed to open an HTTPS connection with your MPages Web Service.${connection}${support}`,
      };
    case 'PROXY_EXCEPTION_MPAGES_WS_INVALID_PASSWORD':
      return wrongCredentials;
    case 'PROXY_EXCEPTION_MPAGES_WS_PASSWORD_EXPIRED':
      return {
        title: 'Login failed',
        text: markup`Your PowerChart password has expired.<br><br>Please login to PowerChart using a desktop to set a new password.`,
      };
    case 'PROXY_EXCEPTION_MPAGES_WS_UNKNOWN':
      return {
        title,
        text: markup`We received an unspecified error from the MPages Web Service.${support}`,
      };
    default:
      return {
        title,
        text: markup`The proxy request to the MPages web service failed.<br><br><small>${message}</small>`,
      };
  }
}

function explainError(refusal: Refusal): Text {
  const { errorType, status } = refusal;
  switch (`${errorType} ${status}`) {
    case 'PROXY_EXCEPTION_MPAGES_WS_INVALID_PASSWORD INVALID_USER':
      return {
        title: 'Invalid username',
        text: markup`Please use your PowerChart username to login to DAXEL Mobile.${support}`,
      };
    case 'PROXY_EXCEPTION_MPAGES_WS_INVALID_PASSWORD INVALID_PASSWORD':
      return {
        title: 'Invalid password',
        text: markup`Please use your PowerChart password to login to DAXEL Mobile.${support}`,
      };
    case 'PROXY_INVALID_JSON ACCOUNT_DISABLED':
      return {
        title: 'Your account has been disabled.',
        text: markup`Please contact support to fix your account login credentials.`,
      };
    case 'PROXY_INVALID_JSON UNKNOWN':
      return wrongCredentials;
  }
  if (errorType === 'TOO_MANY_LOGIN_FAILURES') {
    return {
      title: 'Too many bad logins.',
      text: markup`Please wait five minutes before re-attempting.${support}`,
    };
  }
  return explain(refusal);
}
