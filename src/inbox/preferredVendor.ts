import { phoneStorage } from '../app/phoneStorage';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../app/sessionResources';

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
    available_actions: textOf,
    mobile_vendor_ind: numberOf,
    def_inbox_vendor_ind: numberOf,
  }),
);

/** Set once the user has chosen, in the settings of the inbox. */
const chosenKey = 'k7r_user_modified_vendor_settings';

/** Whose button the alerts show; null: none. */
export function preferredVendor({ vendors }: SiteConfig, prefs: UserPrefs): PreferredVendor | null {
  const offered = readVendors(vendors).filter(({ mobile_vendor_ind }) => mobile_vendor_ind === 1);
  const vendor = offered.length === 1 ? offered[0] : offered.find(isPreferred(prefs));
  const actions = splitActions(vendor?.available_actions);
  if (!vendor || actions.length === 0) return null;
  if (actions.length === 1 && !phoneStorage.getItem(chosenKey))
    return { ...vendor, filtered_actions: actions };
  const wanted = splitActions(prefs.mobile_preffered_messaging_action);
  if (wanted.length === 0) return null;
  return { ...vendor, filtered_actions: actions.filter(action => wanted.includes(action)) };
}

function isPreferred({
  mobile_preffered_messaging_vendor: id,
}: UserPrefs): (vendor: MessagingVendor) => boolean {
  return id === 0 ? vendor => vendor.def_inbox_vendor_ind === 1 : vendor => vendor.vendor_id === id;
}

/** "message, call" */
function splitActions(text: string | undefined): string[] {
  const actions = (text ?? '').split(',');
  return actions.map(action => action.trim()).filter(Boolean);
}
