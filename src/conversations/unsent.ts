import type { DAXELMobile } from '../app/DAXELMobile';
import { askAboutFailure } from '../app/requests/askAboutFailure';
import { markup } from '../ui';

/**
 * Tells that a message was not sent although its page has been left. It stays until it is answered; all but "Discard"
 * brings the message back.
 */
export function tellUnsent(
  app: DAXELMobile,
  whose: string,
  reopen: () => void,
  discard: () => void,
  remark = '',
): void {
  askAboutFailure(
    app,
    {
      error_title: 'Failed to send message.',
      error_description: markup`<p><b>${whose}</b></p>${remark && markup`<p>${remark}</p>`}<p>What you have written, and what you have attached, is still here.</p>`,
      default_buttons: {
        confirm_button_label: 'Open message',
        confirm_button_data_icon: 'edit',
        cancel_button_label: 'Discard',
        cancel_button_data_icon: 'trash',
      },
    },
    { confirm: reopen, back: reopen, cancel: discard },
  );
}
