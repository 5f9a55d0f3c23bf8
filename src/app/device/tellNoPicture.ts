import { type CaptureError, phoneError } from '../../phone';
import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';

const reasons: Partial<Record<number, string>> = {
  2: 'Please verify that the application has permission to access the camera.',
  3: 'The camera failed, or the picture can not be used. Try again, or choose another one.',
} satisfies Partial<Record<CaptureError['code'], string>>;

/** Who has chosen none needs no message. */
export function tellNoPicture(app: DAXELMobile, reason: unknown): void {
  const { code, message } = phoneError(reason);
  console.log('No picture was chosen:', message);
  const why = reasons[code];
  if (why)
    app.showNotification(markup`<p><b><big>Failed to take picture.</big></b></p><p>${why}</p>`, {
      type: 'error',
    });
}
