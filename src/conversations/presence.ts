import type { AvailabilityStatus } from '../app/session/sessionResources';
import { statusNames } from '../providers/providerList';

/** What the application server says of somebody. */
export interface Presence {
  status: AvailabilityStatus;
  hasAvatar: boolean;
}

/** Whatever else a server says counts as offline. */
export function availabilityOf(status: unknown): AvailabilityStatus {
  return Object.keys(statusNames).find((known): known is AvailabilityStatus => known === status) ?? 'OFFLINE';
}

export function statusIcon(status: AvailabilityStatus) {
  const icon = status.toLowerCase().replaceAll('_', '-');
  return { icon, style: `k7r-jq-dm-user-status-${icon}`, label: statusNames[status] };
}
