import type { RowActions, RowArguments, RowFace } from '../inboxitems/InboxRow';
import { screenClass } from '../start';
import { markup } from '../ui';
import { decideOrder } from './decideOrder';
import { describeOrder, orderTitle } from './describeOrder';
import { FolderRow } from './FolderRow';
import { plainText } from './noteText';
import { isPending, type MessageCenterItem } from './records';

/** An order that waits for the user's signature. */
export class DMInboxListItemOrders extends FolderRow {
  constructor(...args: RowArguments<MessageCenterItem>) {
    super('DMInboxListItemOrders', ...args);
  }

  override get keepsChecks(): boolean {
    return true;
  }

  override get subject(): string {
    return describeOrder(this._data);
  }

  override get title(): string {
    return orderTitle(this._data);
  }

  face(): RowFace {
    const details = plainText(this._data.order_detail.detail_display);
    return { ...this.itemFace, what: markup`${this.title}<br>${details}` };
  }

  get actions(): RowActions {
    return {
      start: [
        ...this.quickView,
        { icon: 'eye', label: 'View', act: () => this.open() },
        { icon: 'sign', label: 'Co-sign', act: () => void this._decide('COSIGN') },
      ],
      end: [{ icon: 'forbidden', label: 'Reject', isDanger: true, act: () => void this._decide('REJECT') }],
    };
  }

  /** That it has been opened is known to this phone alone. */
  open(): void {
    const { parent, _data: item } = this;
    const { person_id, encounter_id, encntr_class, person_name } = item;
    const { folder, order_id, order_notification_id, order_detail } = item;
    const OrderViewer = screenClass('DMInboxOrderViewer');
    const viewer = new OrderViewer(parent, {
      person_id,
      encntr_id: encounter_id,
      encntr_class,
      person_name,
      folder,
      order_id,
      order_notification_id,
      order_detail,
      order_title: item.subject,
      order_status: item.task_status,
      order_provider: item.sender_name,
      order_action: item.task_activity,
    });
    parent.openPage(viewer.render(), null, true);
    if (isPending(item)) this.data.task_status = 'opened';
  }

  private async _decide(action: Parameters<typeof decideOrder>[2]): Promise<void> {
    await decideOrder(this, this._data, action);
  }
}
