import type { DAXELMobile } from '../app/DAXELMobile';
import { numberOf, recordOf, recordsOf, textOf } from '../app/requests/reading';
import type { TextPageCarrier, TextPageProviderDetails } from './resources';

// Relays get these records whole, so a site's own members stay in them.

export function carriersOf({ config }: DAXELMobile): TextPageCarrier[] {
  return recordsOf(config.carriers).map(carrier => ({
    ...carrier,
    name: textOf(carrier.name),
    address: textOf(carrier.address),
    send_type: textOf(carrier.send_type),
    server_address: textOf(carrier.server_address),
    store_length: numberOf(carrier.store_length),
    sender_id: textOf(carrier.sender_id),
    security_code: textOf(carrier.security_code),
  }));
}

export function readPageDetails(reply: unknown): TextPageProviderDetails {
  const details = recordOf(reply);
  return {
    ...details,
    full_name: textOf(details.full_name),
    login: textOf(details.login),
    carrier_account: textOf(details.carrier_account),
    carrier_address: textOf(details.carrier_address),
  };
}

/** Whether the carrier is the one that a device's record names. */
export function isCarrier({ address }: TextPageCarrier, named: string): boolean {
  return address !== '' && address.toUpperCase() === named.toUpperCase();
}
