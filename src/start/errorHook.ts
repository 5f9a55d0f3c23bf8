import { monitoring, withoutData } from './monitoring';

/** Reports every error that nobody has caught. The browser still treats it in its own way. */
export function reportUncaughtErrors(): void {
  window.addEventListener('error', event => report(event.message, event.error));
  window.addEventListener('unhandledrejection', ({ reason }) => report(messageOf(reason), reason));
}

function report(message: string, error: unknown): void {
  const text = withoutData(message);
  console.warn(text);
  if (error instanceof Error && error.stack) console.warn(withoutData(error.stack));

  const notice = new Error(`An OTHER_ERROR has occurred. Error message: ${text}`);
  monitoring.noticeError(notice, {
    DM_ERROR_MESSAGE: text,
    DM_ERROR_STACK: notice.stack ?? '',
    DM_ERROR_TYPE: 'OTHER_ERROR',
  });
}

/** The phone's shell rejects with plain records. */
function messageOf(reason: unknown): string {
  const record: { message?: unknown } = typeof reason === 'object' && reason !== null ? reason : {};
  return typeof record.message === 'string' ? record.message : String(reason);
}
