import type { DAXELMobile } from '../../app/DAXELMobile';
import { inertWhile } from '../../app/pages/inertWhile';
import { part } from '../../app/pages/part';
import { insist } from '../../app/requests/insist';
import { Entry } from '../../app/requests/journal';
import { isOn } from '../../app/requests/reading';
import { store } from '../../app/requests/store';
import { tellDropped } from '../../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, loadingPage, type Resolve, watch } from '../../framework';
import { inboxRequest } from '../../inboxitems/inboxRequest';
import { closeToast, markup, onActions, SelectList, type SelectOption } from '../../ui';
import { lookBackDays } from '../sources';
import './DMInboxSettings.css';
import template from './DMInboxSettings.html?raw';
import { DMInboxSoundManagementPanel } from './DMInboxSoundManagementPanel';
import { DMInboxVendorConfigurationComponent } from './DMInboxVendorConfigurationComponent';
import { DMMessageCenterSettings } from './DMMessageCenterSettings';
import { daysBack, hoursBack } from './lookBack';
import type { InboxChoices } from './resources';
import { type SettingsSection, type StoredSettings, storePreferences } from './SettingsSection';

const defaults: ComponentDefaults<DMInboxSettings> = {
  templates: { k7r_tpl_dm_inbox_settings_page: template },
  loadingTemplate: loadingPage,
  initList: [{ method: '_fetchSettings' }],
};

/** How a failure names what is changed on the page itself. */
const titles = {
  inbox_show_dismissed: 'Dismissed items',
  inbox_show_hours_back: 'From how long ago',
  mobile_message_center_lookback_days: 'Message Center Lookback',
};

/** What the inbox shows, and how its alerts are heard. It opens with what is stored: nothing is written over unseen. */
export class DMInboxSettings extends ComponentBase {
  private _stored: StoredSettings = { config: {}, userPrefs: {} };
  private _sections: SettingsSection[] = [];
  /** What the user has changed on the page itself. */
  private _pendingChanges: Pick<InboxChoices, keyof typeof titles> = {};
  /** The save before has stored only some of what was changed. */
  private _isUnfinished = false;
  private _isSaving = false;
  private readonly _draft = new Entry('Settings');

  constructor(parent: DAXELMobile) {
    super('DMInboxSettings', defaults, parent);
  }

  async _fetchSettings(resolve: Resolve): Promise<void> {
    const { parent } = this;
    await parent.daxelInbox?.inboxList.foldersStored;
    const [config, userPrefs] = await Promise.all([
      insist(this, '_fetchSettings', '/config/get', {}),
      insist(this, '_fetchSettings', '/user/prefs/get', {}),
    ]);
    if (config && userPrefs) {
      parent.config = config;
      // They may have been changed elsewhere since the sign-in.
      const { inbox_show_dismissed, inbox_show_hours_back, mobile_message_center_lookback_days } = userPrefs;
      Object.assign(parent.userPrefs, {
        inbox_show_dismissed,
        inbox_show_hours_back,
        mobile_message_center_lookback_days,
      });
      this._stored = { config, userPrefs };
      resolve();
    } else parent.closePage(this.jqDom);
  }

  protected override _init(): void {
    const folders = new DMMessageCenterSettings(this.parent, this._stored);
    const sounds = new DMInboxSoundManagementPanel(this.parent, this._stored);
    const vendors = new DMInboxVendorConfigurationComponent(this.parent, this._stored);
    this.registerChild(folders, 'inbox-message-center-management-panel');
    this.registerChild(sounds, 'inbox-sound-management-panel');
    this.registerChild(vendors, 'inbox-vendor-configuration-panel');
    this._sections = [folders, sounds, vendors];
    for (const { data } of this._sections) watch<object>(data, () => this._note(), this);
  }

  protected override _render(): HTMLElement {
    const { userPrefs } = this._stored;
    const page = this.renderTemplate('k7r_tpl_dm_inbox_settings_page', {
      shows_dismissed: isOn(userPrefs.inbox_show_dismissed),
      has_folders: Boolean(userPrefs.mobile_message_center_folders_selected),
    });
    const hours = choiceOf(
      'From how long ago?',
      hoursBack,
      inboxRequest(userPrefs).inbox_show_hours_back,
      value => this._change({ inbox_show_hours_back: value }),
    );
    const lookback = choiceOf('Message Center Lookback', daysBack, lookBackDays(userPrefs), value =>
      this._change({ mobile_message_center_lookback_days: value }),
    );
    page.querySelector('[data-slot="hours"]')?.replaceWith(hours);
    page.querySelector('[data-slot="lookback"]')?.replaceWith(lookback);
    const dismissed = part(page, '[name="dismissed"]', HTMLInputElement);
    dismissed.addEventListener('change', () =>
      this._change({ inbox_show_dismissed: Number(dismissed.checked) }),
    );
    onActions(page, { back: () => this.parent.goBack(), save: () => void this._save() });
    return page;
  }

  /** Who has switched a sound on, and goes back, must not rely on it. */
  protected override _destroy(): void {
    const { parent, _unsaved: unsaved } = this;
    if (parent.session.ended || this._isSaving) return;
    this._draft.strike();
    if (unsaved.length > 0) tellDropped(parent, unsaved.join('; '), 'the inbox settings');
  }

  private _change(change: typeof this._pendingChanges): void {
    Object.assign(this._pendingChanges, change);
    this._note();
  }

  private _note(): void {
    if (this._unsaved.length > 0) this._draft.begin();
    else this._draft.strike();
  }

  private async _save(): Promise<void> {
    const { parent, _unsaved: unsaved } = this;
    closeToast(); // it may tell of the try before
    const isChanged = this._isUnfinished || unsaved.length > 0;
    this._isSaving = true;
    if (unsaved.length > 0) this._draft.send();
    const controls = this.jqDom.querySelectorAll<HTMLElement>('main, [data-action="save"]');
    const storing = inertWhile(this._storeAll(isChanged), ...controls);
    const failed = await parent.coverWhile(storing, this.jqDom);
    this._isSaving = false;
    if (this.signal.aborted) this._draft.strike();
    else this._note();
    if (failed) this._draft.learn('unknown'); // some of it may have been stored

    this._isUnfinished = isChanged && failed !== undefined;
    const hasStored = this._unsaved.length < unsaved.length;
    if (hasStored || (isChanged && !failed)) parent.mediator.broadcast('InboxSettingsChange');
    if (failed) this._tellFailure(failed);
    else if (isChanged) this._leave();
    else
      parent.showNotification(
        markup`<p><b><big>No Changes</big></b></p><p>There are no pending changes to save.</p>`,
        { type: 'warning', timeout: 3000 },
      );
  }

  /** One part after the other; the first that fails is answered, and those after it stay as they were. */
  private async _storeAll(isChanged: boolean): Promise<string | undefined> {
    for (const section of this._sections) if (!(await section.save())) return section.failed;
    return isChanged && !(await this._saveSettings()) ? 'Failed to save inbox settings.' : undefined;
  }

  /** The hospital keeps it twice: for what is listed now, and for the next sign-in. */
  private async _saveSettings(): Promise<boolean> {
    const { inbox_show_role, inbox_show_regarding } = this._stored.userPrefs;
    const choices: InboxChoices = {
      ...this._pendingChanges,
      inbox_show_role: inbox_show_role ?? [],
      inbox_show_regarding: inbox_show_regarding ?? [],
    };
    const options = { items: [{ name: this.className }], timeout: 20_000 };
    const { isDone } = await store(this, '_saveSettings', '/inbox/settings/update', { ...choices }, options);
    if (!isDone) return false;
    this._draft.strike(); // a lock can take nothing but this last request, which is noted by itself
    if (!(await storePreferences(this, '_saveSettings', choices))) return false;
    this._pendingChanges = {};
    return true;
  }

  /** What the user has changed, and the hospital doesn't have. */
  private get _unsaved(): string[] {
    const sections = this._sections.filter(section => section._data.havePendingChanges);
    const own = Object.keys(this._pendingChanges).map(key => titles[key as keyof typeof titles]);
    return [...sections.map(({ title }) => title), ...own];
  }

  private _tellFailure(failed: string): void {
    const { parent, _unsaved: unsaved } = this;
    parent.reportError('Failed to save Inbox Settings.', 'INBOX_SETTINGS_FAILED');
    parent.showNotification(
      markup`<p><b><big>${failed}</big></b></p>
        ${unsaved.length > 0 && markup`<p>Not saved: <b>${unsaved.join('; ')}</b></p>`}
        <p>Please verify your internet connection is active and try again.</p>
        ${parent.supportLines}`,
      { type: 'error', timeout: 8000, untilRead: this.signal.aborted },
    );
  }

  private _leave(): void {
    const { parent } = this;
    parent.showNotification(
      markup`<p><b><big>Settings saved.</big></b></p><p>Your inbox settings have been saved successfully.</p>`,
      { type: 'success', timeout: 3000 },
    );
    parent.closePage(this.jqDom);
  }
}

function choiceOf(
  label: string,
  options: SelectOption<number>[],
  stored: number | undefined,
  onChange: (value: number) => void,
): HTMLElement {
  const chosen = options.find(({ value }) => value === stored) ?? options[0];
  const list = new SelectList({
    label,
    options,
    value: chosen?.value,
    onChange: ([value = 0]) => onChange(value),
  });
  return list.element;
}
