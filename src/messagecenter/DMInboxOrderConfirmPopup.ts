import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { isOn, listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import template from './DMInboxOrderConfirmPopup.html?raw';
import { setUpItemsPopup } from './itemsPopup';
import type { Named } from './named';
import type { RefuseReason } from './resources';

export interface OrderConfirmPopupData {
  title: string;
  text: string;
  /** What it will be done with. */
  items: Named[];
  /** It takes something away: its button is red. */
  is_danger: boolean;
  /** Asks for the reason of a refusal. */
  display_reject_section: boolean;
  /** Null until they are there. */
  reject_reason_list: RefuseReason[] | null;
  selected_reject_reason_item: RefuseReason | null;
  /** Without the blanks around it. */
  reject_reason_freetext: string;
  is_other_reject_reason_selected: boolean;
  /** The answer: turns true when the user confirms. */
  confirmed_action_selected: boolean;
}

const defaults: ComponentDefaults<DMInboxOrderConfirmPopup> = {
  templates: { k7r_tpl_dm_inbox_order_confirmation_popup: template },
  initList: [{ method: '_getRejectReasonList', blocks: false }],
  uiBindings: {
    reject_reason_freetext: ['.ui-buttons'],
    reject_reason_list: ['select', '.ui-buttons'],
    is_other_reject_reason_selected: ['.ui-buttons'],
  },
  data: {
    title: '',
    text: '',
    items: [],
    is_danger: false,
    display_reject_section: false,
    reject_reason_list: null,
    selected_reject_reason_item: null,
    reject_reason_freetext: '',
    is_other_reject_reason_selected: false,
    confirmed_action_selected: false,
  },
};

const readReasons = listOf(
  recordReader<RefuseReason>({ reason_cd: numberOf, reason: textOf, other_ind: numberOf }),
);

/** Asks before something is done with items of the inbox, names each of them, and takes the reason of a refusal. */
export class DMInboxOrderConfirmPopup extends ComponentBase<OrderConfirmPopupData> {
  constructor(parent: DAXELMobile, data: Partial<OrderConfirmPopupData>) {
    super('DMInboxOrderConfirmPopup', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const popup = this.renderTemplate(
      'k7r_tpl_dm_inbox_order_confirmation_popup',
      this._buildDataOptionsTpl(),
    );
    this._setupEvents(popup);
    return popup;
  }

  _buildDataOptionsTpl() {
    const { reject_reason_list, selected_reject_reason_item: selected, ...data } = this._data;
    const needsComment = data.is_other_reject_reason_selected && !data.reject_reason_freetext;
    return {
      ...data,
      reasons: reject_reason_list?.map(reason => ({
        ...reason,
        is_selected: reason.reason_cd === selected?.reason_cd,
      })),
      disable_confirm_btn: data.display_reject_section && (!reject_reason_list?.length || needsComment),
    };
  }

  _setupEvents(popup: HTMLElement): void {
    setUpItemsPopup(popup, this._data.items, () => {
      this.data.confirmed_action_selected = true;
    });
    popup.querySelector('select')?.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLSelectElement)) return;
      const code = Number(target.value);
      this._choose(this._data.reject_reason_list?.find(({ reason_cd }) => reason_cd === code));
    });
    const comment = popup.querySelector('textarea');
    comment?.addEventListener('input', () => {
      this.data.reject_reason_freetext = comment.value.trim();
    });
  }

  async _getRejectReasonList(resolve: Resolve): Promise<void> {
    if (this._data.display_reject_section) {
      const resource = '/message_center/refuse/reason/get';
      const action = 'retrieve the list of reject reasons';
      const reply = await tryAsk(this, '_getRejectReasonList', resource, {}, { action });
      const reasons = readReasons(reply?.list);
      if (reasons.length > 0) {
        this._choose(reasons[0]);
        this.data.reject_reason_list = reasons;
      }
    }
    resolve();
  }

  private _choose(reason: RefuseReason | undefined): void {
    if (!reason) return;
    this.data.selected_reject_reason_item = reason;
    this.data.is_other_reject_reason_selected = isOn(reason.other_ind);
  }
}
