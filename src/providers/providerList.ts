import type { AvailabilityStatus } from '../app/session/sessionResources';
import { type Markup, markup } from '../ui';
import { type OfferedProvider, shownName } from './providerDirectory';

export const statusNames: Record<AvailabilityStatus, string> = {
  AVAILABLE: 'Available',
  AWAY: 'Away',
  BUSY: 'Busy',
  DO_NOT_DISTURB: 'Do Not Disturb',
  OFFLINE: 'Offline',
};

/** Rows to tap, each with the provider's id in `data-person-id`. `isTicked` gives them boxes. */
export function providerList(
  providers: readonly OfferedProvider[],
  isDisabled: (provider: OfferedProvider) => boolean,
  isTicked?: (provider: OfferedProvider) => boolean,
): Markup {
  if (providers.length === 0) return markup`<p role="status">No matches found.</p>`;
  const rows = providers.map(provider => providerRow(provider, isDisabled(provider), isTicked?.(provider)));
  return markup`<ul class="ui-list">${rows}</ul>`;
}

function providerRow(provider: OfferedProvider, isDisabled: boolean, isTicked?: boolean): Markup {
  const { person_id, position, availability_status: status, avatar_file } = provider;
  const look = status?.toLowerCase().replaceAll('_', '-');
  const hasBox = isTicked !== undefined;
  return markup`
    <li>
      <button type="button" class="ui-row k7r-dm-provider ${isDisabled && 'ui-disabled'}" data-person-id="${person_id}"
        ${hasBox && markup`role="checkbox" aria-checked="${String(isTicked)}"`}>
        ${hasBox && markup`<span class="ui-box"></span>`}
        <span class="k7r-dm-provider-picture">
          <ui-icon name="${person_id === 0 ? 'nobody' : 'person'}"></ui-icon>
          ${avatar_file !== null && markup`<img alt="" data-media="/user/${person_id}/avatar">`}
        </span>
        <span>
          <b>${shownName(provider)}</b>
          <span class="k7r-dm-provider-status">
            ${isDisabled ? 'No mobile messaging' : position}
            ${status && markup`<ui-icon name="${look}" class="k7r-dm-${look}"></ui-icon>${statusNames[status]}`}
          </span>
        </span>
      </button>
    </li>`;
}
