import type { DAXELMobile } from '../../app/DAXELMobile';
import type { ComponentDefaults } from '../../framework';
import {
  actionsOf,
  chosenVendor,
  type MessagingVendor,
  offeredVendors,
  rememberVendorChoice,
  splitActions,
} from '../../inboxitems/preferredVendor';
import template from './DMInboxVendorConfigurationComponent.html?raw';
import { type SectionData, SettingsSection, type StoredSettings } from './SettingsSection';

interface VendorSettings extends SectionData {
  vendors: MessagingVendor[];
  /** 0: none */
  preferredVendorId: number;
  /** What the alerts offer of the vendor: "message", "call". */
  selected_actions: string[];
}

const actionLabels = [
  { id: 'message', label: 'Send message' },
  { id: 'call', label: 'Make a call' },
];

/** Of these the app has pictures. */
const pictures = ['vocera', 'voalte', 'perfectserve', 'careaware'];

const defaults: ComponentDefaults<DMInboxVendorConfigurationComponent> = {
  templates: { k7r_tpl_dm_inbox_vendor_configuration_section: template },
  uiBindings: { preferredVendorId: ['.k7r-dm-vendor-actions'] },
  data: { havePendingChanges: false },
};

/** By which app of another maker the user writes to colleagues and calls them from an alert. */
export class DMInboxVendorConfigurationComponent extends SettingsSection<VendorSettings> {
  readonly title = 'Secure Messaging/Calling';
  override readonly failed = 'Failed to save vendor settings.';

  constructor(parent: DAXELMobile, { config, userPrefs }: StoredSettings) {
    const vendors = offeredVendors(config);
    const chosen = chosenVendor(vendors, userPrefs);
    super('DMInboxVendorConfigurationComponent', defaults, parent, {
      vendors,
      preferredVendorId: chosen?.vendor_id ?? 0,
      selected_actions: chosen ? actionsOf(chosen, userPrefs) : [],
    });
    this.init();
  }

  protected async _save(): Promise<boolean> {
    const { preferredVendorId, selected_actions } = this._data;
    const actions = this._offeredActions.filter(({ id }) => selected_actions.includes(id));
    const isStored = await this._store('_savePreferredVendorAndAction', {
      mobile_preffered_messaging_vendor: preferredVendorId,
      mobile_preffered_messaging_action: actions.map(({ id }) => id).join(),
    });
    if (isStored) rememberVendorChoice();
    return isStored;
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { vendors, preferredVendorId, selected_actions } = this._data;
    const hasVendors = vendors.length > 0;
    const actions = hasVendors ? this._offeredActions : [];
    const element = this.renderTemplate('k7r_tpl_dm_inbox_vendor_configuration_section', {
      has_vendors: hasVendors,
      vendors: vendors.map(({ vendor_id, vendor_name, vendor_key }) => ({
        vendor_id,
        vendor_name,
        picture: pictures.find(key => key === vendor_key.toLowerCase()),
        is_selected: vendor_id === preferredVendorId,
      })),
      has_actions: actions.length > 0,
      is_without_actions: hasVendors && actions.length === 0,
      actions: actions.map(action => ({ ...action, is_selected: selected_actions.includes(action.id) })),
    });
    if (parts) return element;
    element.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement) this._change(target);
    });
    return element;
  }

  /** Until a vendor is chosen, nothing speaks against either. */
  private get _offeredActions() {
    const { vendors, preferredVendorId } = this._data;
    const vendor = vendors.find(({ vendor_id }) => vendor_id === preferredVendorId);
    if (!vendor) return actionLabels;
    const offered = splitActions(vendor.available_actions);
    return actionLabels.filter(({ id }) => offered.includes(id));
  }

  private _change({ name, value, checked }: HTMLInputElement): void {
    const { _data: data } = this;
    this.data.havePendingChanges = true;
    if (name === 'action') {
      const others = data.selected_actions.filter(id => id !== value);
      data.selected_actions = checked ? [...others, value] : others;
      return;
    }
    data.selected_actions = []; // each vendor's are chosen anew
    this.data.preferredVendorId = Number(value);
  }
}
