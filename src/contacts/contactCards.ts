import Mustache from 'mustache';
import { isOn, numberOf, recordsOf, textOf } from '../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';
import { type CoverageRole, readDevices, type TeamDevice } from './coverage';

/** Whom the contact dialog is about: the patient, a role of one of the care teams, and who holds it. */
export interface ContactData {
  encounter: { person_id: number; encntr_id: number; full_name: string; last_name: string };
  provider?: ContactedProvider;
  role: Partial<CoverageRole>;
  /** Whose devices and public contacts are offered; 0 without a team. */
  team_id: number;
}

interface ContactedProvider {
  person_id: number;
  full_name: string;
  pager: string;
  carrier: string;
  pager_verified: string;
  paging_enabled: string;
  addl_contact_info: string;
}

/** What a form for a text page starts with, and whom it reaches: a provider, or the team's device. */
export interface PageForm {
  recipient_id: number;
  team_r_device_flex_id: number;
  subject: string;
  callback_number: string;
  show_urgency: boolean;
  /** Whether the message starts as one that other users don't get to see. */
  is_private: boolean;
}

/** One way to reach somebody. */
export interface ContactCardRecord {
  kind: 'Pager' | 'Contact' | 'Hot Pager' | 'Landline' | 'Alternate Contact Info' | 'Public Team Contacts';
  /** The provider or the device. */
  name: string;
  number: string;
  /** Of a device its description, of a provider what else is known, else the whole text. */
  text: string;
  form?: PageForm;
  /** Pages go by e-mail, and may come late or never. */
  show_pager_warning: boolean;
}

/**
 * The ways to reach a role, in the order of the dialog: the provider first, the team's devices in theirs, public
 * contacts last.
 */
export function contactCards(
  { encounter, provider, role, team_id }: ContactData,
  publicContact: string,
  config: SiteConfig,
  prefs: UserPrefs,
): ContactCardRecord[] {
  const { role_contact_mode: mode = '', devices = [] } = team_id > 0 ? role : {};
  const providerId = provider?.person_id || role.assign_parent_entity_id || 0;
  const providerName = provider?.full_name || role.assign_name || '';
  const isHeld = provider !== undefined && providerId > 0 && providerName !== '';
  const takesPages =
    isHeld &&
    provider.pager !== '' &&
    provider.carrier !== '' &&
    provider.pager_verified === 'YES' &&
    provider.paging_enabled === 'YES';
  const form = {
    subject: presetMessage(config.const_text_page_message_template, encounter.last_name),
    show_urgency: isOn(config.const_pager_show_urgency),
  };

  const deviceCard = (device: TeamDevice): ContactCardRecord => {
    const isPager = device.device_type === 'PAGER';
    const isVerified = device.verified_ind !== 0;
    return {
      kind: isPager ? 'Hot Pager' : 'Landline',
      name: device.device_name,
      number: device.device_number,
      text: device.device_descr,
      form:
        isPager && isVerified
          ? {
              ...form,
              recipient_id: 0, // or the page would go to the provider's own pager
              team_r_device_flex_id: device.team_r_device_flex_id,
              callback_number: provider ? textOf(prefs.call_back_num) : '',
              is_private: false,
            }
          : undefined,
      show_pager_warning: takesPages && (!isPager || isVerified),
    };
  };
  const providerCard = (): ContactCardRecord => ({
    kind: takesPages || provider?.pager ? 'Pager' : 'Contact',
    name: providerName,
    number: provider?.pager ?? '',
    text: isOn(config.const_show_prsnl_additional_contact_info_ind)
      ? (provider?.addl_contact_info ?? '')
      : '',
    form: takesPages
      ? { ...form, recipient_id: providerId, team_r_device_flex_id: 0, callback_number: '', is_private: true }
      : undefined,
    show_pager_warning: takesPages,
  });
  const textCard = (kind: ContactCardRecord['kind'], text: string): ContactCardRecord => ({
    kind,
    name: '',
    number: '',
    text,
    show_pager_warning: false,
  });
  const contacts = withLineBreaks(publicContact);

  const showsDevices =
    ['HOTPAGER', 'HOTPAGERONLY', 'HOTPAGERALTSHOW'].includes(mode) || (mode === 'HOTPAGERALT' && !isHeld);
  const deviceCards = showsDevices ? devices.map(deviceCard) : [];
  const replacesProvider = mode === 'HOTPAGERONLY' && deviceCards.length > 0;
  // As alternatives to a provider the devices stand in the opposite order.
  if (mode === 'HOTPAGERALTSHOW' && isHeld) deviceCards.reverse();
  return [
    ...(isHeld && !replacesProvider ? [providerCard()] : []),
    ...deviceCards,
    ...(mode === 'ALTTEXT'
      ? [textCard('Alternate Contact Info', withLineBreaks(role.role_alternate_contact_info))]
      : []),
    ...(contacts.trim() ? [textCard('Public Team Contacts', contacts)] : []),
  ];
}

/** They come as a backslash and n, in public contacts with a backslash and r before. */
function withLineBreaks(text = ''): string {
  return text.replace(/(\\r)?\\n/g, '\n');
}

/** A message is text, not markup: O'Brien keeps the apostrophe. A site's mistake in it keeps nobody from paging. */
function presetMessage(template: string | undefined, last_name: string): string {
  try {
    return Mustache.render(template ?? '', { last_name }, undefined, { escape: String });
  } catch (error) {
    console.error('const_text_page_message_template is no template:', error);
    return '';
  }
}

const idOf = (device: { team_r_device_flex_id?: unknown }) => numberOf(device.team_r_device_flex_id);

/** What the team's own settings know of a role's devices. The day's role and the night's may share an id, but no device. */
export function knownDevices({ role_id, devices }: Partial<CoverageRole>, roles: unknown) {
  const ids = new Set(devices?.map(idOf));
  const lists = recordsOf(roles)
    .filter(role => role.role_id === role_id)
    .map(role => recordsOf(role.devices));
  return lists.find(list => list.some(device => ids.has(idOf(device)))) ?? lists[0] ?? [];
}

/**
 * A role's devices with what the team's own settings know of them. The same device has the same id; one without an id
 * is told by its place.
 */
export function mergeDevices(
  devices: readonly TeamDevice[],
  known: readonly Record<string, unknown>[],
): TeamDevice[] {
  const ids = new Set(devices.map(idOf));
  const others = known.filter(device => !idOf(device) || !ids.has(idOf(device)));
  const merged = devices.map(device => ({
    ...device,
    ...(idOf(device) ? known.find(entry => idOf(entry) === idOf(device)) : others.shift()),
  }));
  return readDevices([...merged, ...others]);
}
