import type { DAXELMobile } from '../DAXELMobile';
import { insist } from '../requests/insist';
import { Latest } from '../requests/Latest';
import { numberOf, recordsOf } from '../requests/reading';
import type { UserPrefs } from './sessionResources';

const lists = ['nav_history', 'nav_fac_service', 'facility_list', 'service_list', 'team_list'] as const;

/** What is no list in the server's answer is an empty one. */
export function readUserPrefs(reply: UserPrefs): UserPrefs {
  const read = lists.filter(name => name in reply).map(name => [name, recordsOf(reply[name])]);
  const prefs: UserPrefs = { ...reply, ...Object.fromEntries(read) };
  // As a text no code is equal to that of a patient's team.
  for (const entry of [prefs.service_list ?? [], prefs.team_list ?? []].flat())
    entry.code = numberOf(entry.code);
  return prefs;
}

/** Keeps `userPrefs` up to date after the user's teams have changed. */
export class UserPreferences {
  private readonly _refreshes = new Latest();

  constructor(private readonly _app: DAXELMobile) {}

  async refresh(): Promise<void> {
    const { _app: app } = this;
    const isLatest = this._refreshes.start();
    const asker = { parent: app, className: 'DAXELMobile' };
    const dialog = {
      orLogOut: true,
      error_title: 'Unable to load the user configuration.',
      error_description:
        'Failed to retrieve user configuration data. Check your internet connection and try again.',
      response_obtained_from_request: null,
    };
    const settings = { isLatest, dialog, covers: true };
    const before = new Map<string, unknown>(Object.entries(app.userPrefs));
    const userPrefs = await insist(asker, '_refreshUserPrefs', '/user/prefs/get', {}, settings);
    if (!userPrefs || !isLatest()) return;
    // What the user has changed meanwhile is newer than the answer.
    const changed = Object.entries(app.userPrefs).filter(([name, value]) => value !== before.get(name));
    app.userPrefs = { ...readUserPrefs(userPrefs), ...Object.fromEntries(changed) };
    app.mediator.broadcast('UserPrefsUpdated');
  }
}
