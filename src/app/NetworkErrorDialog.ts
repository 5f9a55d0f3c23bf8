import { type Markup, markup } from '../ui';

export interface NetworkErrorDialogOptions {
  error_title?: string;
  error_description?: string | Markup;
  default_buttons?: {
    confirm_button_label?: string;
    confirm_button_data_icon?: string;
    cancel_button_label?: string;
    cancel_button_data_icon?: string;
  };
  /** The failed reply. When there is one, the dialog shows it as technical details. */
  response_obtained_from_request?: string;
  display_technical_details_section?: boolean;
  technical_details_button?: { show_content_button_label?: string; hide_content_button_label?: string };
  technical_error_description?: string;
  technical_details_message?: string;
}

/** The page that tells of failed requests, with a button to try again and one to go back. */
export function renderNetworkErrorDialog(
  options: NetworkErrorDialogOptions,
  onConfirm: () => void,
  onCancel: () => void,
): HTMLElement {
  const response = options.response_obtained_from_request;
  const buttons = options.default_buttons ?? {};
  const toggle = options.technical_details_button ?? {};
  const showDetails = toggle.show_content_button_label ?? 'Show technical details...';
  const hideDetails = toggle.hide_content_button_label ?? 'Hide technical details...';
  const technical = options.display_technical_details_section ?? Boolean(response);
  const description = technical
    ? (options.technical_error_description ??
      'This was due to an API error retrieving the required data (FAIL status)')
    : (options.error_description ?? 'A network error ocurred when the app was trying to get information.');

  const page = markup`
    <div class="ui-page k7r-dm-network-error">
      <header class="ui-header"><h1>Sorry, we encountered a problem.</h1></header>
      <main class="ui-content">
        <ui-icon class="k7r-dm-network-error-sign" name="warning"></ui-icon>
        <h2>${options.error_title ?? 'Network error.'}</h2>
        <div class="k7r-dm-network-error-text">${description}</div>
        <div class="k7r-dm-network-error-buttons">
          <button class="ui-button ui-primary" type="button" data-answer="confirm">
            <ui-icon name="${buttons.confirm_button_data_icon ?? 'refresh'}"></ui-icon>
            ${buttons.confirm_button_label ?? 'Try Again'}
          </button>
          <button class="ui-button" type="button" data-answer="cancel">
            <ui-icon name="${buttons.cancel_button_data_icon ?? 'back'}"></ui-icon>
            ${buttons.cancel_button_label ?? 'Go back'}
          </button>
        </div>
        ${
          technical &&
          markup`
            <button class="ui-link" type="button" aria-expanded="false">${showDetails}</button>
            <pre class="k7r-dm-network-error-details" hidden>${options.technical_details_message ?? response}</pre>`
        }
      </main>
    </div>`.toElement();

  page.querySelector('[data-answer=confirm]')?.addEventListener('click', onConfirm);
  page.querySelector('[data-answer=cancel]')?.addEventListener('click', onCancel);
  const details = page.querySelector<HTMLElement>('.k7r-dm-network-error-details');
  const detailsButton = page.querySelector('.ui-link');
  detailsButton?.addEventListener('click', () => {
    if (!details) return;
    details.hidden = !details.hidden;
    detailsButton.textContent = details.hidden ? showDetails : hideDetails;
    detailsButton.setAttribute('aria-expanded', String(!details.hidden));
  });
  return page;
}
