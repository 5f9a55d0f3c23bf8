import { phoneStorage } from '../app/device/phoneStorage';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';

/** An app of another maker in which colleagues write to and call each other. */
export interface MessagingVendor {
  vendor_id: number;
  vendor_name: string;
  vendor_key: string;
  /** "message, call" */
  available_actions: string;
  mobile_vendor_ind: number;
  /** 1: for those who have not chosen another */
  def_inbox_vendor_ind: number;
}

/** The user's own, with what its button offers: "message", "call". */
export interface PreferredVendor extends MessagingVendor {
  filtered_actions: string[];
}

const readVendors = listOf(
  recordReader<MessagingVendor>({
    vendor_id: numberOf,
    vendor_name: textOf,
    vendor_key: textOf,
    available_actions: value => (Array.isArray(value) ? value.join() : textOf(value)),
    mobile_vendor_ind: numberOf,
    def_inbox_vendor_ind: numberOf,
  }),
);

/** Set once the user has chosen, in the settings of the inbox. */
const chosenKey = 'k7r_user_modified_vendor_settings';

export function rememberVendorChoice(): void {
  phoneStorage.setItem(chosenKey, 'true');
}

/** Those that the site offers on phones. */
export function offeredVendors({ vendors }: SiteConfig): MessagingVendor[] {
  return readVendors(vendors).filter(({ mobile_vendor_ind }) => mobile_vendor_ind === 1);
}

/** The user's own; the site's for who has not chosen any. */
export function chosenVendor(
  offered: readonly MessagingVendor[],
  { mobile_preffered_messaging_vendor: id }: UserPrefs,
): MessagingVendor | undefined {
  if (offered.length === 1) return offered[0];
  const isChosen: (vendor: MessagingVendor) => boolean =
    Number(id) === 0
      ? vendor => vendor.def_inbox_vendor_ind === 1
      : vendor => vendor.vendor_id === Number(id);
  return offered.find(isChosen);
}

/** What the user wants of that which a vendor can do. */
export function actionsOf({ available_actions }: MessagingVendor, prefs: UserPrefs): string[] {
  const actions = splitActions(available_actions);
  if (actions.length === 1 && !phoneStorage.getItem(chosenKey)) return actions;
  const wanted = splitActions(prefs.mobile_preffered_messaging_action);
  return actions.filter(action => wanted.includes(action));
}

/** Whose button the alerts show; null: none. */
export function preferredVendor(config: SiteConfig, prefs: UserPrefs): PreferredVendor | null {
  const vendor = chosenVendor(offeredVendors(config), prefs);
  const filtered_actions = vendor ? actionsOf(vendor, prefs) : [];
  return vendor && filtered_actions.length > 0 ? { ...vendor, filtered_actions } : null;
}

/** "message, call" */
export function splitActions(text: unknown): string[] {
  const actions = textOf(text).split(',');
  return actions.map(action => action.trim()).filter(Boolean);
}

/** What opens the vendor's app on the phone, if this build knows it. */
export function vendorUrl({ vendor_key }: MessagingVendor): string | undefined {
  const urls = new Map(Object.entries(window.messagingVendorUrls ?? {}));
  return urls.get(vendor_key.toLowerCase()) ?? window.messagingVendorUrl;
}
