import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { ComponentBase, type ComponentDefaults, copyOf } from '../framework';
import type { DMProviderSearch } from '../providers/DMProviderSearch';
import type { OfferedProvider } from '../providers/providerDirectory';
import { screenClass } from '../start';
import { onActions } from '../ui';
import type { CoverageKind } from './coverageRows';
import './DMInboxSelectRecipient.css';
import template from './DMInboxSelectRecipient.html?raw';
import { DMSelectServiceTeamRole } from './DMSelectServiceTeamRole';
import { type EntityToken, isSameEntity } from './EntityToken';
import { openTab } from './openTab';
import { onTokenRemoved, tokenList } from './tokens';

interface RecipientPageData {
  recipients: EntityToken[];
  unsaved_changes: boolean;
  /** Of the patient whom the message is about: those who care for them are offered first. */
  encntr_id: number | null;
}

const defaults: ComponentDefaults<DMInboxSelectRecipient> = {
  templates: { k7r_tpl_dm_messaging_select_conversation_recipient: template },
  uiBindings: {
    '/^recipients/': ['.k7r-dm-chosen-recipients'],
    unsaved_changes: ['.ui-footer'],
  },
  data: { recipients: [], unsaved_changes: false, encntr_id: null },
};

/**
 * The page on which the recipients of a message are chosen, by name or by what they cover. It works on copies: only "Save"
 * hands over what has become of them. Who opens it as a main page finds again what was searched for.
 */
export class DMInboxSelectRecipient extends ComponentBase<RecipientPageData> {
  private readonly _search: DMProviderSearch;
  private readonly _coverage: DMSelectServiceTeamRole;

  constructor(
    parent: DAXELMobile,
    readonly fnReturnSelections: (recipients: EntityToken[]) => void,
    data?: Partial<RecipientPageData>,
    kinds: readonly CoverageKind[] = ['SERVICE', 'TEAM', 'TEAM_ROLE', 'PROVIDER'],
  ) {
    super('DMInboxSelectRecipient', defaults, parent, data);
    const { recipients: selections, encntr_id } = this._data;
    const ProviderSearch = screenClass('DMProviderSearch');
    this._search = new ProviderSearch(
      parent,
      provider => this.addRecipient(tokenOf(provider)),
      provider => this.removeRecipient(tokenOf(provider)),
      { selections },
      {
        select_multiple: true,
        disable_non_mobile: true,
        show_self: false,
        show_remove: false,
        render_full_page: false,
        show_instructions: false,
      },
    );
    this._coverage = new DMSelectServiceTeamRole(
      parent,
      entity => this.addRecipient(entity),
      entity => this.removeRecipient(entity),
      { selections, encntr_id },
      kinds,
    );
    this.registerChild(this._search, 'provider-search');
    this.registerChild(this._coverage, 'select-service-team-role');
    this.init();
  }

  /** Not all that it offers could be loaded: whoever chooses again gets another page. */
  get isIncomplete(): boolean {
    return this._search.lacksRecent || this._coverage.isIncomplete;
  }

  /** Those chosen before, each time it opens. */
  setSelections(recipients: readonly EntityToken[]): void {
    const { data } = this;
    data.recipients.splice(0, data.recipients.length, ...copyOf(recipients));
    data.unsaved_changes = false;
  }

  addRecipient(entity: EntityToken): void {
    const { parent } = this;
    const self = { parent_entity_name: 'PROVIDER', parent_entity_id: parent.userId ?? 0 };
    const isKnown = this._data.recipients.some(recipient => isSameEntity(recipient, entity));
    if (isSameEntity(entity, self))
      parent.showNotification('You cannot add yourself as a recipient.', { type: 'error' });
    else if (isKnown)
      parent.showNotification(`${entity.display_name} has already been added.`, { type: 'error' });
    else this._change(recipients => recipients.push(entity));
  }

  removeRecipient(entity: EntityToken): void {
    const place = this._data.recipients.findLastIndex(recipient => isSameEntity(recipient, entity));
    if (place >= 0) this._change(recipients => recipients.splice(place, 1));
  }

  finishSelection(submit: boolean): void {
    if (submit) this.fnReturnSelections(copyOf(this._data.recipients));
    this.parent.closePage(this.jqDom);
  }

  protected override _render(): HTMLElement {
    const { recipients, unsaved_changes } = this._data;
    const page = this.renderTemplate('k7r_tpl_dm_messaging_select_conversation_recipient', {
      has_recipients: recipients.length > 0,
      tokens: tokenList(recipients),
      unsaved_changes,
    });
    onActions(page, {
      back: () => this._goBack(),
      save: () => this.finishSelection(true),
      cancel: () => this.finishSelection(false),
    });
    page.addEventListener('backkey', press => {
      if (!this._data.unsaved_changes) return;
      press.preventDefault();
      this._goBack();
    });
    onTokenRemoved(page, index => {
      const recipient = this._data.recipients[index];
      if (recipient) this.removeRecipient(recipient);
    });
    for (const [index, tab] of page.querySelectorAll('nav > button').entries())
      tab.addEventListener('click', () => openTab(page, index));
    openTab(page, 0);
    return page;
  }

  /** The rows below stay under the finger while the recipients above them take more or less room. */
  private _change(change: (recipients: EntityToken[]) => void): void {
    const tabs = part(this.jqDom, 'nav', HTMLElement);
    const { top } = tabs.getBoundingClientRect();
    change(this.data.recipients);
    this.data.unsaved_changes = true;
    this.flush();
    scrollBy(0, part(this.jqDom, 'nav', HTMLElement).getBoundingClientRect().top - top);
  }

  private _goBack(): void {
    if (!this._data.unsaved_changes) {
      this.finishSelection(false);
      return;
    }
    const answer = (submit: boolean | null) => submit !== null && this.finishSelection(submit);
    this.parent.showConfirm('Would you like to save your recipient selections?', true, answer, true);
  }
}

function tokenOf({ person_id, full_name }: OfferedProvider): EntityToken {
  return { parent_entity_name: 'PROVIDER', parent_entity_id: person_id, display_name: full_name };
}
