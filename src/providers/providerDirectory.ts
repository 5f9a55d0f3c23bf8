import type { DAXELMobile } from '../app/DAXELMobile';
import { ask, askServer } from '../app/requests/ask';
import type { RequestOf } from '../app/requests/Resources';
import { isUnset, numberOf, recordsOf, textOf } from '../app/requests/reading';
import type { AvailabilityStatus } from '../app/session/sessionResources';
import type { ProviderSearchEntry } from '../patientlist/resources';

/** A clinician on offer, with what the application server knows of them. */
export interface OfferedProvider extends Omit<ProviderSearchEntry, 'mobile_messaging_enabled_ind'> {
  mobile_messaging_enabled_ind?: number;
  position?: string;
  availability_status: AvailabilityStatus | null;
  avatar_file: string | null;
}

/** Those to whom the user lately signed patients out, "nobody" among them. */
export async function recentProviders(
  app: DAXELMobile,
  request: RequestOf<'/pt_list/sign_out/providers/get'>,
): Promise<OfferedProvider[]> {
  const { provider_list } = await ask(app, '/pt_list/sign_out/providers/get', request);
  return askPresence(app, readProviderEntries(provider_list));
}

export async function findProviders(
  app: DAXELMobile,
  request: RequestOf<'/provider/search'>,
): Promise<OfferedProvider[]> {
  const { providers } = await ask(app, '/provider/search', request, { cached: true });
  return askPresence(app, messagingFirst(readProviderEntries(providers)));
}

/** Only users of the app's messages are known to the application server. */
async function askPresence(app: DAXELMobile, providers: OfferedProvider[]): Promise<OfferedProvider[]> {
  const users = providers.filter(usesMessaging).map(({ person_id }) => person_id);
  return withPresence(providers, await askServer(app, 'POST', '/users', { users }));
}

/** Those of a reply who can be chosen. One without an id would pass for "nobody", one without a name for anybody. */
export function readProviderEntries(list: unknown): OfferedProvider[] {
  return recordsOf(list)
    .filter(entry => isId(entry.person_id) && shownName(entry) !== '')
    .map(entry => ({
      ...entry,
      person_id: numberOf(entry.person_id),
      full_name: textOf(entry.full_name),
      person_name: textOf(entry.person_name),
      position: textOf(entry.position),
      mobile_messaging_enabled_ind: isUnset(entry.mobile_messaging_enabled_ind)
        ? undefined
        : numberOf(entry.mobile_messaging_enabled_ind),
      availability_status: null,
      avatar_file: null,
    }));
}

export function shownName({
  person_name,
  full_name,
}: {
  person_name?: unknown;
  full_name?: unknown;
}): string {
  return textOf(person_name) || textOf(full_name);
}

function usesMessaging(provider: OfferedProvider): boolean {
  return provider.mobile_messaging_enabled_ind === 1;
}

/** Users of the app's messages come first, the last found of them at the top. */
export function messagingFirst(providers: readonly OfferedProvider[]): OfferedProvider[] {
  return [...providers.filter(usesMessaging).reverse(), ...providers.filter(it => !usesMessaging(it))];
}

/** Adds what the application server has answered about its users. */
export function withPresence(providers: readonly OfferedProvider[], users: unknown): OfferedProvider[] {
  const known = new Map(recordsOf(users).map(user => [numberOf(user.user_id), user]));
  return providers.map(provider => {
    const user = known.get(provider.person_id);
    return {
      ...provider,
      availability_status: isStatus(user?.availability_status) ? user.availability_status : null,
      avatar_file: textOf(user?.avatar_file) || null,
    };
  });
}

/** What to search for, the last name first: from "First Last" or "Last, First". */
export function searchTerms(typed: string): string[] {
  if (typed === '') return [];
  const hasComma = typed.includes(',');
  const [last = '', first = ''] = typed.split(',').map(piece => piece.replaceAll(' ', ''));
  const words = (hasComma ? `${last} ${first}` : typed).replace(/[^\w\s]/g, '').split(' ');
  const [one = '', two] = words.map(word => word.toUpperCase());
  if (two === undefined) return [one];
  return hasComma ? [one, two] : [two, one];
}

const statuses: ReadonlySet<unknown> = new Set<AvailabilityStatus>([
  'AVAILABLE',
  'AWAY',
  'BUSY',
  'DO_NOT_DISTURB',
  'OFFLINE',
]);

function isStatus(value: unknown): value is AvailabilityStatus {
  return statuses.has(value);
}

function isId(value: unknown): boolean {
  return typeof value === 'number' || (typeof value === 'string' && /^\d+$/.test(value));
}
