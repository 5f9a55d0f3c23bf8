import { recordOf, textOf } from '../app/requests/reading';
import { ServerRefusal } from '../app/requests/ServerRefusal';
import { isSecureAddress } from '../app/requests/secureAddress';
import type { TextPageCarrier, TextPageMessage, TextPageProviderDetails } from './resources';

/** A page, who sends it, and what it shall reach. */
export interface AddressedPage {
  carrier: TextPageCarrier;
  message: TextPageMessage;
  recipient: TextPageProviderDetails;
  sender: TextPageProviderDetails;
}

export function isTigerText({ send_type, address }: TextPageCarrier): boolean {
  return send_type.toUpperCase() === 'API' && address === 'tigertext';
}

/** What a relay takes: a form in which each field is the form text of one record. */
export function relayFields({ carrier, message, recipient, sender }: AddressedPage): [string, string][] {
  const account = { field_1: carrier.sender_id, field_2: carrier.security_code };
  return [
    ['options', formText(carrier)],
    ...(isTigerText(carrier) ? [['carrier_details', formText(account)] satisfies [string, string]] : []),
    ['message', formText(message)],
    ['recipient', formText(recipient)],
    ['sender', formText(sender)],
  ];
}

function formText(record: object): string {
  const pairs = Object.entries(record).map(([name, value]) => [name, String(value ?? '')]);
  return new URLSearchParams(pairs).toString();
}

/**
 * Hands a page to a carrier's relay and returns its answer. It takes a whole address, over which nobody reads whom the page
 * is about: anything less would bring it, and the carrier's code, to the app's own server. After another failure than a refusal nobody knows whether the
 * page has gone.
 */
export async function postToRelay(
  address: string,
  body: URLSearchParams | FormData,
  headers?: Record<string, string>,
): Promise<Record<string, unknown>> {
  const refuse = (kind: string, reason: string) => new ServerRefusal(kind, () => reason);
  if (!isSecureAddress(address)) throw refuse('refused', 'The carrier has no relay with a secure address');
  const response = await fetch(address, {
    method: 'POST',
    body,
    headers,
    credentials: 'omit',
    cache: 'no-store',
    signal: AbortSignal.timeout(60_000),
  });
  if (!response.ok) throw refuse(`HTTP ${response.status}`, 'The relay has failed');
  const answer = recordOf(await response.json());
  // What it tracks it has taken, whatever it calls that.
  const isTaken = answer.status === 'OK' || textOf(recordOf(answer.data).trackingNumber) !== '';
  if ('status' in answer && !isTaken) throw refuse('refused', textOf(answer.message));
  return answer;
}
