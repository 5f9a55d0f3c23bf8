import type { DAXELMobile } from '../app/DAXELMobile';
import { findForWish } from '../app/pages/wishes';
import { tryAsk } from '../app/requests/ask';
import { isOn, textOf } from '../app/requests/reading';
import {
  ComponentBase,
  type ComponentDefaults,
  type ComponentOptions,
  type Reject,
  type Resolve,
} from '../framework';
import { type ContactData, contactCards, knownDevices, mergeDevices } from './contactCards';
import { readDevices } from './coverage';
import template from './DMContactProvider.html?raw';
import { DMContactProviderItem } from './DMContactProviderItem';

interface ContactProviderData extends ContactData {
  public_contact: string;
}

const defaults: ComponentDefaults<DMContactProvider> = {
  templates: { k7r_tpl_dm_contact_provider: template },
  initList: [{ method: '_fetchTeamInfo', preventRender: true }],
  data: { public_contact: '' },
};

/** The dialog that lists the ways to reach the people behind a role of a patient's care team. */
export class DMContactProvider extends ComponentBase<ContactProviderData> {
  constructor(parent: DAXELMobile, data: ContactData, options?: ComponentOptions) {
    super('DMContactProvider', defaults, parent, data, options);
    this.init();
  }

  /** Shows the dialog once all is there, unless the user has turned to something else by then. */
  async open(): Promise<void> {
    this.render();
    const isReady = () =>
      this.whenReady().then(
        () => true,
        () => false, // the user has been told why
      );
    if (await findForWish(this, isReady)) this.parent.showDialog(this.jqDom);
    else this.destroy();
  }

  async _fetchTeamInfo(resolve: Resolve, reject: Reject): Promise<void> {
    const { team_id, role } = this._data;
    if (team_id <= 0) return resolve();
    const [team, contacts] = await Promise.all([
      tryAsk(this, '_fetchTeamInfo', '/team/info/get', { team_id }, { action: 'retrieve team info' }),
      isOn(this.parent.config.const_show_public_team_contacts_ind)
        ? tryAsk(
            this,
            '_fetchTeamInfo',
            '/contacts/team_service/get',
            { team_id },
            { action: 'load contacts' },
          )
        : undefined,
    ]);
    if (!team) return reject();
    role.devices = mergeDevices(readDevices(role.devices), knownDevices(role, team.roles));
    this._data.public_contact = textOf(contacts?.public_contact);
    resolve();
  }

  protected override _render(): HTMLElement {
    const { encounter, team_id, public_contact } = this._data;
    const { config, userPrefs } = this.parent;
    const dialog = this.renderTemplate('k7r_tpl_dm_contact_provider');
    this.fillSlot(dialog, 'contact-provider-list', () =>
      contactCards(this._data, public_contact, config, userPrefs).map(
        (card, index) =>
          new DMContactProviderItem(this.parent, { card, encounter, team_id, many_devices: index > 0 }),
      ),
    );
    return dialog;
  }
}
