import type { DAXELMobile } from '../app/DAXELMobile';
import type { MessageCenterItem, Recipient } from '../messagecenter/records';
import { InboxRow, type RowActions, type RowFace, type RowList } from './InboxRow';
import { type InboxItem, isConversation, isReminder } from './items';
import { makeRow } from './rowClasses';

const alertLabels: Partial<Record<string, string>> = { CRITICAL_RESULT: 'CRIT', ADHOC: 'ADHOC', RULE: 'ORG' };

/** An item in a folder of any kind: the row of its own kind, which also says what is asked of the user. */
export class DMInboxListItem extends InboxRow {
  private readonly _own: InboxRow;

  constructor(parent: DAXELMobile, item: InboxItem, list: RowList) {
    super('DMInboxListItem', parent, item, list);
    const own = makeRow(folderOf(item), parent, item, list);
    this._own = own;
    this.own(() => own.destroy());
    if (own.hold) this.hold = () => own.hold?.();
    if (own.seen) this.seen = () => own.seen?.();
    this.checkedItem = own.checkedItem?.bind(own);
  }

  override get keepsChecks(): boolean {
    return this._own.keepsChecks;
  }

  face(): RowFace {
    return { ...this._own.face(), label: this._label() };
  }

  get actions(): RowActions {
    return this._own.actions;
  }

  open(): void {
    this._own.open();
  }

  private _label(): string {
    const { _data: item } = this;
    if (isReminder(item)) return alertLabels[item.reminder_class] ?? '';
    if (isConversation(item)) return '';
    const own = item.recipients.filter(({ to_prsnl_id }) => to_prsnl_id === this.parent.userId);
    const labels = { documents: askedOf(own), results: 'End.', orders: 'Co-sign', messages: 'Review' };
    return labels[folderOf(item)];
  }
}

/** Its members tell. */
function folderOf(item: InboxItem): 'documents' | 'results' | 'orders' | 'messages' {
  const { order_id, document_detail, events }: Partial<MessageCenterItem> =
    isReminder(item) || isConversation(item) ? {} : item;
  if (order_id) return 'orders';
  if (document_detail?.event) return 'documents';
  return events?.length ? 'results' : 'messages';
}

function askedOf(user: readonly Recipient[]): string {
  const isReview = ({ reason }: Recipient) => reason === 'REVIEW_REQUESTED';
  if (user.length === 0) return 'No action';
  if (user.every(isReview)) return 'Review';
  return user.some(isReview) ? 'Sign/Review' : 'Sign';
}
