import type { DAXELMobile } from '../app/DAXELMobile';
import { unbrokenNumbers } from '../app/text/wholeNumbers';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { Markup } from '../ui';
import type { ContactCardRecord, ContactData } from './contactCards';
import './DMContactProviderItem.css';
import template from './DMContactProviderItem.html?raw';
import { TextPageForm } from './TextPageForm';

interface ContactItemData extends Pick<ContactData, 'encounter' | 'team_id'> {
  card: ContactCardRecord;
  /** Another card of the dialog is the open one. */
  many_devices: boolean;
}

const defaults: ComponentDefaults<DMContactProviderItem> = {
  templates: { k7r_tpl_dm_contact_provider_item: template },
};

const icons: Record<ContactCardRecord['kind'], string> = {
  Pager: 'pager',
  Contact: 'information',
  'Hot Pager': 'pager',
  Landline: 'phone',
  'Alternate Contact Info': 'address-card',
  'Public Team Contacts': 'contacts',
};

/** One way to reach somebody: a form for a text page, or what is known of a pager, a telephone or a desk. */
export class DMContactProviderItem extends ComponentBase<ContactItemData> {
  constructor(parent: DAXELMobile, data: ContactItemData) {
    super('DMContactProviderItem', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { card, many_devices, encounter, team_id } = this._data;
    const { name, form, show_pager_warning } = card;
    const element = this.renderTemplate('k7r_tpl_dm_contact_provider_item', {
      ...this._buildDataOptionsTpl(),
      form,
      show_pager_warning,
      many_devices,
    });
    if (form)
      this.fillSlot(
        element,
        'text-page-form',
        () => new TextPageForm(this.parent, { ...form, recipient_name: name, encounter, team_id }),
      );
    return element;
  }

  private _buildDataOptionsTpl() {
    const { kind, name, text, form } = this._data.card;
    const facts = this._facts();
    return {
      icon: icons[kind],
      title: name ? `${kind} - ${name}` : kind,
      facts,
      lines: facts.length === 0 && text && unbrokenNumbers(text),
      is_not_enabled: (kind === 'Pager' || kind === 'Contact') && !form,
      device_not_verified: kind === 'Hot Pager' && !form && name,
    };
  }

  /** No number breaks at its hyphen: "0100" is another extension than 555-0100. */
  private _facts(): { label: string; value: Markup }[] {
    const { kind, name, number, text, form } = this._data.card;
    const fact = (label: string, value: string) => ({ label, value: unbrokenNumbers(value) });
    const textIf = (label: string) => (text ? [fact(label, text)] : []);
    switch (kind) {
      case 'Pager':
      case 'Contact':
        return [
          fact(form ? 'Page Recipient:' : 'Full Name:', name),
          fact('Pager Number:', number),
          ...textIf('Additional Contact Info:'),
        ];
      case 'Hot Pager':
        return [...textIf('Pager Description:'), fact('Pager Number:', number)];
      case 'Landline':
        return [...textIf('Description:'), fact('Number:', number)];
      default:
        return [];
    }
  }
}
