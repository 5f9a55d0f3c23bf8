import { type Asker, ask } from '../../app/requests/ask';
import { store } from '../../app/requests/store';
import type { SiteConfig, UserPrefs } from '../../app/session/sessionResources';
import { ComponentBase } from '../../framework';

/** What the hospital had when the page opened. */
export interface StoredSettings {
  config: SiteConfig;
  userPrefs: UserPrefs;
}

export interface SectionData {
  havePendingChanges: boolean;
}

/** A part of the inbox settings, which keeps preferences of its own. */
export abstract class SettingsSection<D extends SectionData = SectionData> extends ComponentBase<D> {
  /** Names it when it could not be saved. */
  abstract readonly title: string;
  readonly failed: string = 'Failed to save inbox settings.';
  private _earlier: Promise<unknown> = Promise.resolve();

  /** Whether the server has what is chosen now. */
  async save(): Promise<boolean> {
    const isStored = await this._save();
    if (isStored) this._data.havePendingChanges = false;
    return isStored;
  }

  protected abstract _save(): Promise<boolean>;

  /** One after the other, so that the server ends with the last. */
  protected _store(method: string, prefs: UserPrefs): Promise<boolean> {
    const stored = this._earlier.then(() => storePreferences(this, method, prefs));
    this._earlier = stored;
    return stored;
  }
}

/** What the server has taken counts in the app at once. */
export async function storePreferences(asker: Asker, method: string, prefs: UserPrefs): Promise<boolean> {
  const { parent, className } = asker;
  const { isDone } = await store(
    asker,
    method,
    '/user/prefs/update',
    { ...prefs },
    {
      items: [{ name: className }],
      look: async items => {
        const stored = await ask(parent, '/user/prefs/get', {}, { timeout: 10_000 });
        return isStoredIn(stored, prefs) ? items : [];
      },
    },
  );
  if (isDone) Object.assign(parent.userPrefs, prefs);
  return isDone;
}

/** A server may keep 720 as a text, and true as 1. */
function isStoredIn(stored: UserPrefs, prefs: UserPrefs): boolean {
  const asText = (value: unknown) =>
    typeof value === 'object'
      ? JSON.stringify(value)
      : String(typeof value === 'boolean' ? Number(value) : value);
  return Object.entries(prefs).every(([name, value]) => asText(value) === asText(Reflect.get(stored, name)));
}
