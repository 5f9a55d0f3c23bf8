import type { DAXELMobile } from '../app/DAXELMobile';
import { askAboutFailure } from '../app/requests/askAboutFailure';
import { markup } from '../ui';

/**
 * Tells that a message was not sent although its page has been left. It stays until it is answered. It may come under a
 * finger that was meant for another page: only who says so twice discards the message, all else brings it back.
 */
export function tellUnsent(
  app: DAXELMobile,
  whose: string,
  reopen: () => void,
  discard: () => void,
  remark = '',
): void {
  const askAgain = () =>
    app.showConfirm(
      markup`<p><b>${whose}</b></p><p>Would you like to discard the message that was not sent?</p>`,
      true,
      isMeant => (isMeant ? discard() : reopen()),
      false,
      'ui-erases',
    );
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
    { confirm: reopen, back: reopen, cancel: askAgain },
  );
}
