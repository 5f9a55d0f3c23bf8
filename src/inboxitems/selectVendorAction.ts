import type { DAXELMobile } from '../app/DAXELMobile';
import { closePopup, markup, onTap } from '../ui';
import type { PreferredVendor } from './preferredVendor';

const icons: Partial<Record<string, string>> = { call: 'phone', message: 'mail' };

/** Asks in which way to reach colleagues, where a vendor's app offers several. */
export function selectVendorAction(
  app: DAXELMobile,
  { filtered_actions }: Pick<PreferredVendor, 'filtered_actions'>,
  onConfirmedAction: (action: string) => void,
): void {
  const buttons = filtered_actions.map(it => {
    const action = it.trim();
    const label = action.charAt(0).toUpperCase() + action.slice(1);
    return markup`<button type="button" class="ui-button" data-vendor-action="${action}"><ui-icon name="${icons[action] ?? 'next'}"></ui-icon>${label}</button>`;
  });
  const popup = markup`
    <div>
      <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
      <h3>Select Action</h3>
      <p>There is no default action to use, please select one:</p>
      <div class="ui-buttons">${buttons}</div>
    </div>`.toElement();
  onTap(
    popup,
    (_, { dataset }) => {
      closePopup();
      onConfirmedAction(dataset.vendorAction ?? '');
    },
    { on: '[data-vendor-action]' },
  );
  app.showPopup(popup, true);
}
