import type { DAXELMobile } from '../app/DAXELMobile';
import { type ComponentDefaults, whenTrue } from '../framework';
import type { EntityToken } from '../recipients/EntityToken';
import type { CriticalResultDialogData } from './criticalResult';
import { type ForwardingData, ForwardingPage, forwardingData } from './ForwardingPage';

interface ForwardData extends ForwardingData {
  /** True once somebody has got it. */
  reminder_was_forwarded: boolean;
}

const defaults: ComponentDefaults<DMInboxForwardDialog> = {
  templates: {},
  uiBindings: {
    '/^participant_list/': ['.k7r-jq-dm-page-footer'],
    is_sending: ['.k7r-jq-dm-page-footer'],
  },
  data: { ...forwardingData, reminder_was_forwarded: false },
};

/** On this page a clinician hands a critical result on to colleagues. */
export class DMInboxForwardDialog extends ForwardingPage<ForwardData> {
  readonly stored = whenTrue(this.data, 'reminder_was_forwarded');

  /** `participant_list`: who is chosen when it opens. */
  constructor(
    parent: DAXELMobile,
    data: CriticalResultDialogData & { readonly participant_list?: EntityToken[] },
  ) {
    // A message may open it over any page, which stays.
    super('DMInboxForwardDialog', defaults, parent, { ...data, event_type: '' });
    this.init();
  }

  protected override _render(): HTMLElement {
    const canConfirm = this._data.participant_list.length > 0;
    return this._renderPage({ title: 'Forward Notification', canConfirm }, this._sendTo());
  }

  protected override async _confirm(): Promise<void> {
    const people = await this._whoGetsIt();
    if (people) await this._forwardResult(people);
  }

  protected override _pageFor(participant_list: EntityToken[]): DMInboxForwardDialog {
    const page = new DMInboxForwardDialog(this.parent, { ...this._data, participant_list });
    void page.stored.then(() => this._forwarded()); // whoever opened this one marks the alert
    return page;
  }

  protected override _forwarded(): void {
    this.data.reminder_was_forwarded = true;
  }
}
