import { dialogPage, type Markup, markup } from '../../ui';
import './NetworkErrorDialog.css';

export interface NetworkErrorDialogOptions {
  error_title?: string;
  error_description?: string | Markup;
  default_buttons?: {
    confirm_button_label?: string;
    confirm_button_data_icon?: string;
    cancel_button_label?: string;
    cancel_button_data_icon?: string;
  };
  /** The failed reply. When there is one, the dialog offers it as technical details. */
  response_obtained_from_request?: string | null;
  display_technical_details_section?: boolean;
  technical_details_button?: { show_content_button_label?: string; hide_content_button_label?: string };
  technical_error_description?: string | Markup;
  technical_details_message?: string;
}

/** The page that tells of failed requests, with one button to try again and one to go back. */
export function renderNetworkErrorDialog(
  options: NetworkErrorDialogOptions,
  onAnswer: (answer: 'confirm' | 'cancel') => void,
): HTMLElement {
  const response = options.response_obtained_from_request;
  const hasDetails = options.display_technical_details_section ?? Boolean(response);
  const {
    confirm_button_label = 'Try Again',
    confirm_button_data_icon = 'refresh',
    cancel_button_label = 'Go back',
    cancel_button_data_icon = 'back',
  } = options.default_buttons ?? {};
  const {
    show_content_button_label = 'Show technical details...',
    hide_content_button_label = 'Hide technical details...',
  } = options.technical_details_button ?? {};
  const description = hasDetails
    ? (options.technical_error_description ??
      'This was due to an API error retrieving the required data (FAIL status)')
    : (options.error_description ?? 'A network error ocurred when the app was trying to get information.');

  const page = dialogPage(
    { title: 'Sorry, we encountered a problem.', closable: false, className: 'k7r-dm-network-error' },
    markup`
      <ui-icon class="k7r-dm-network-error-sign" name="warning"></ui-icon>
      <h2>${options.error_title ?? 'Network error.'}</h2>
      <div>${description}</div>
      ${
        hasDetails &&
        markup`
          <button type="button" class="ui-button ui-quiet k7r-dm-network-error-toggle" aria-expanded="false">
            ${show_content_button_label}
          </button>
          <pre hidden>${options.technical_details_message ?? response}</pre>`
      }
      <div class="ui-buttons">
        <button type="button" class="ui-button ui-primary" data-answer="confirm">
          <ui-icon name="${confirm_button_data_icon}"></ui-icon>${confirm_button_label}
        </button>
        <button type="button" class="ui-button" data-answer="cancel">
          <ui-icon name="${cancel_button_data_icon}"></ui-icon>${cancel_button_label}
        </button>
      </div>`,
  );

  for (const answer of ['confirm', 'cancel'] as const)
    page.querySelector(`[data-answer=${answer}]`)?.addEventListener('click', () => onAnswer(answer));

  const toggle = page.querySelector('.k7r-dm-network-error-toggle');
  const details = page.querySelector('pre');
  toggle?.addEventListener('click', () => {
    const isShown = details?.toggleAttribute('hidden') === false;
    toggle.textContent = isShown ? hide_content_button_label : show_content_button_label;
    toggle.setAttribute('aria-expanded', String(isShown));
  });
  return page;
}
