import type { DAXELMobile } from '../../app/DAXELMobile';
import type { ComponentDefaults } from '../../framework';
import { readTeamBypass, storeTeamBypass } from '../../teams/teamBypass';
import { onActions } from '../../ui';
import { chooseFolders, forgetFolder, offeredFolders, rememberOffered } from '../folders';
import template from './DMMessageCenterSettings.html?raw';
import { type SectionData, SettingsSection, type StoredSettings } from './SettingsSection';

interface FolderSettings extends SectionData {
  /** Those of the site, in its order; none while it has no message center. */
  available_folders: MessageCenterFolderOption[];
  isBypassSelectTeamDialogWhenOpeningQuickview: boolean;
  isConfirmPopupBypassSelectTeamDialogDontShowAgain: boolean;
}

interface MessageCenterFolderOption {
  folder_name: string;
  selected: boolean;
  /** Nobody can do without alerts. */
  default_not_editable: boolean;
}

const defaults: ComponentDefaults<DMMessageCenterSettings> = {
  templates: { k7r_tpl_dm_inbox_message_center_panel: template },
  data: { havePendingChanges: false },
};

const withoutTeam =
  "Opening the mobile Quickview (chart) will load the default view when a service-specific view isn't automatically matched based upon the patient's and provider's team relationships. Service-specific content and handoff fields will not be available for review or editing.";

/** Which folders the inbox shows, and how it opens a patient's chart. */
export class DMMessageCenterSettings extends SettingsSection<FolderSettings> {
  readonly title = 'Inbox Folder';

  constructor(parent: DAXELMobile, { config, userPrefs }: StoredSettings) {
    const { folders } = chooseFolders(config, userPrefs); // with those that the site has added since
    const { isAutomatic, isUnasked } = readTeamBypass();
    super('DMMessageCenterSettings', defaults, parent, {
      available_folders: offeredFolders(config).map(folder_name => ({
        folder_name,
        selected: folders.includes(folder_name),
        default_not_editable: folder_name === 'notify',
      })),
      isBypassSelectTeamDialogWhenOpeningQuickview: isAutomatic,
      isConfirmPopupBypassSelectTeamDialogDontShowAgain: isUnasked,
    });
    if (userPrefs.mobile_message_center_folders_selected === '') void this._storeFolders();
    this.init();
  }

  protected async _save(): Promise<boolean> {
    if (!(await this._storeFolders())) return false;
    storeTeamBypass({
      isAutomatic: this._data.isBypassSelectTeamDialogWhenOpeningQuickview,
      isUnasked: this._data.isConfirmPopupBypassSelectTeamDialogDontShowAgain,
    });
    return true;
  }

  protected override _render(): HTMLElement {
    const { _data: data } = this;
    const element = this.renderTemplate('k7r_tpl_dm_inbox_message_center_panel', {
      ...data,
      has_folders: data.available_folders.length > 0,
    });
    element.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement) this._change(target);
    });
    onActions(element, { explain: () => this.parent.showPopup(withoutTeam, true) });
    return element;
  }

  private _change({ name, value, checked }: HTMLInputElement): void {
    const { _data: data } = this;
    this.data.havePendingChanges = true;
    if (name === 'automatic') data.isBypassSelectTeamDialogWhenOpeningQuickview = checked;
    if (name === 'unasked') data.isConfirmPopupBypassSelectTeamDialogDontShowAgain = checked;
    const folder = data.available_folders.find(({ folder_name }) => folder_name === value);
    if (name === 'folder' && folder) folder.selected = checked;
  }

  /** Where the site offers none, the user's choice stays for the day when it does. */
  private async _storeFolders(): Promise<boolean> {
    const { available_folders: offered } = this._data;
    if (offered.length === 0) return true;
    const chosen = offered.filter(({ selected }) => selected).map(({ folder_name }) => folder_name);
    const isStored = await this._store('_saveMessageCenterSettings', {
      mobile_message_center_folders_selected: chosen.join(),
    });
    if (!isStored) return false;
    forgetFolder();
    rememberOffered(this.parent.config);
    return true;
  }
}
