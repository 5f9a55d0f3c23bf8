import { monitoring, withoutData } from '../start';
import { markup } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import { outline } from './requests/outline';

/** What a failure callback gets: the server's message, "timeout", "error", a reason phrase, or an error that a callback raised. */
export type Failure = string | Error | undefined;

export interface FailureContext {
  /** The class and its method, for support. */
  component: string;
  method: string;
  /** The request that failed, and what it sent. */
  resource?: string;
  payload?: object | null;
  /** For a failure that isn't one request. */
  errorType?: string;
  /** What the user wanted, such as "retrieve patient list": shown as "Failed to retrieve patient list." */
  action?: string;
  /** For what is loaded before anybody asks for it: a message on screen is not replaced. */
  givesWay?: boolean;
}

/** What support gets to know about failures. Free text and secrets stay on the phone. */
export class Reports {
  constructor(private readonly _app: DAXELMobile) {}

  reportFailure(failure: unknown, context: FailureContext): void {
    const { component, method, resource, payload, errorType, action, givesWay } = context;
    const message = `${withoutData(String(failure))}(${this._app.errorCode}) in function ${method} within component: ${component}`;
    console.error(message);
    if (failure instanceof Error && failure.stack) console.warn(withoutData(failure.stack));
    if (resource) this.reportApiError(message, resource, payload);
    else this.reportError(message, errorType ?? 'PROMISE_FAILED');
    if (!action) return;
    this._app.showNotification(
      markup`<p><b><big>Failed to ${action}.</big></b></p><p>Please verify your internet connection is active and try again.</p>${this._app.supportLines}`,
      { type: 'error', givesWay },
    );
  }

  reportError(errorMessage: string, errorType: string): void {
    const message = withoutData(errorMessage);
    this._notice(
      `An ${errorType} has occurred. Error code: ${this._app.errorCode} Error message: ${message}`,
      message,
      errorType,
    );
  }

  reportApiError(errorMessage: string, apiUrl: string, payload?: object | null): void {
    const message = withoutData(errorMessage);
    this._notice(
      `API request failed: ${apiUrl}. Error code: ${this._app.errorCode} Error message: ${message}`,
      message,
      'APICALL_ERROR',
      { DM_API_URL: apiUrl, DM_API_PAYLOAD: outline(payload) },
    );
  }

  private _notice(text: string, message: string, type: string, more: Record<string, string> = {}): void {
    const error = new Error(text);
    monitoring.noticeError(error, {
      ...more,
      DM_ERROR_MESSAGE: message,
      DM_ERROR_STACK: error.stack ?? '',
      DM_ERROR_TYPE: type,
    });
  }
}
