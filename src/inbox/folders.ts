import { phoneStorage } from '../app/device/phoneStorage';
import { type Asker, tryAsk } from '../app/requests/ask';
import { isOn, textOf } from '../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../app/session/sessionResources';

const selectedKey = 'k7r_dm_selected_message_center_folder';
const offeredKey = 'k7r_dm_previous_message_center_folders';

interface FolderChoice {
  /** Those that the user sees, "notify" first. */
  folders: string[];
  /** Where the inbox opens. */
  selected: string;
  /** The user's own choice, with what the site has come to offer since: to be stored. */
  grown?: string[];
}

/** "Notify, Orders" names the folders "notify" and "orders". */
function readFolders(text: unknown): string[] {
  const ids = textOf(text).toLowerCase().split(',');
  return ids.map(id => id.trim()).filter(Boolean);
}

/** What users can choose from, "notify" among them; nothing where the site has no message center. */
export function offeredFolders(config: SiteConfig): string[] {
  if (!isOn(config.message_center_ind)) return [];
  const offered = readFolders(config.const_mobile_message_center_folders_available);
  return offered.length > 0 ? offered : readFolders(config.const_mobile_message_center_folders_default);
}

/** The folders that the site offers and the user keeps; who has not chosen any keeps them all. */
export function chooseFolders(config: SiteConfig, prefs: UserPrefs): FolderChoice {
  if (!isOn(config.message_center_ind)) return { folders: ['notify'], selected: 'notify' };
  const offered = offeredFolders(config);
  const known = readFolders(phoneStorage.getItem(offeredKey) ?? offered.join());
  const kept = readFolders(prefs.mobile_message_center_folders_selected);
  const fresh = kept.length > 0 ? offered.filter(id => !known.includes(id) && !kept.includes(id)) : [];
  const seen = kept.length > 0 ? [...kept, ...fresh].filter(id => offered.includes(id)) : offered;
  const folders = [...new Set(['notify', ...seen])];
  if (fresh.length === 0) rememberOffered(config);
  const stored = phoneStorage.getItem(selectedKey) ?? '';
  return {
    folders,
    selected: folders.includes(stored) ? stored : 'notify',
    grown: fresh.length > 0 ? [...kept, ...fresh] : undefined,
  };
}

/** Once the user's own choice takes them into account: those that the site adds later are new. */
export function rememberOffered(config: SiteConfig): void {
  phoneStorage.setItem(offeredKey, offeredFolders(config).join());
}

export function rememberFolder(id: string): void {
  phoneStorage.setItem(selectedKey, id);
}

/** The inbox opens where it does at first. */
export function forgetFolder(): void {
  phoneStorage.removeItem(selectedKey);
}

export async function storeFolders(asker: Asker, folders: readonly string[] | undefined): Promise<void> {
  if (!folders) return;
  const chosen = { mobile_message_center_folders_selected: folders.join(',') };
  const method = '_saveFoldersInUserPreferences';
  const isStored = await tryAsk(asker, method, '/user/prefs/update', chosen, { isWrite: true });
  if (!isStored) return;
  Object.assign(asker.parent.userPrefs, chosen);
  rememberOffered(asker.parent.config);
}
