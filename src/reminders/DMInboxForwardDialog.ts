import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults } from '../framework';
import { onActions } from '../ui';
import type { CriticalResultDialogData } from './criticalResult';
import template from './DMInboxForwardDialog.html?raw';
import { type ForwardingData, ForwardingPage, forwardingData } from './ForwardingPage';

interface ForwardData extends ForwardingData {
  /** The answer to who has opened the page: true once somebody has got it. */
  reminder_was_forwarded: boolean;
}

const defaults: ComponentDefaults<DMInboxForwardDialog> = {
  tagName: 'inbox-forward-dialog',
  templates: { k7r_tpl_dm_inbox_forward_dialog: template },
  uiBindings: {
    '/^participant_list/': ['.k7r-jq-dm-page-footer'],
    is_sending: ['.k7r-jq-dm-page-footer'],
  },
  data: { ...forwardingData, reminder_was_forwarded: false },
};

/** On this page a clinician hands a critical result on to colleagues. */
export class DMInboxForwardDialog extends ForwardingPage<ForwardData> {
  constructor(parent: DAXELMobile, data: CriticalResultDialogData) {
    super('DMInboxForwardDialog', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { participant_list, is_sending, ...data } = this._data;
    const page = this.renderTemplate('k7r_tpl_dm_inbox_forward_dialog', {
      ...data,
      event: this._eventBlock(),
      can_confirm: participant_list.length > 0 && !is_sending,
    });
    onActions(page, { leave: () => this.parent.goBack(), confirm: () => void this._confirm() });
    return page;
  }

  private async _confirm(): Promise<void> {
    const people = await this._whoGetsIt();
    if (people) await this._forwardResult(people);
  }

  protected override _forwarded(): void {
    this.data.reminder_was_forwarded = true;
  }
}
