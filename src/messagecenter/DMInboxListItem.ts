import { InboxRow, type RowActions, type RowArguments, type RowFace } from '../inboxitems/InboxRow';
import type { FolderRow } from './FolderRow';
import { folderRows } from './folderRows';
import type { MessageCenterItem, Recipient } from './records';

/**
 * An item in a folder that only this site has: the row of its kind, which also says what is asked of the user. It has
 * no box, as nothing can be done there with several items at once.
 */
export class DMInboxListItem extends InboxRow<MessageCenterItem> {
  private readonly _own: FolderRow;

  constructor(...args: RowArguments<MessageCenterItem>) {
    super('DMInboxListItem', ...args);
    const own = new folderRows[kindOf(this._data)](...args);
    this._own = own;
    this.own(() => own.destroy());
  }

  override get title(): string {
    return this._own.title;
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
    const own = this._data.recipients.filter(({ to_prsnl_id }) => to_prsnl_id === this.parent.userId);
    const labels = { documents: askedOf(own), results: 'End.', orders: 'Co-sign', messages: 'Review' };
    return labels[kindOf(this._data)];
  }
}

/** Its members tell. */
function kindOf({ order_id, document_detail, events }: MessageCenterItem) {
  if (order_id) return 'orders';
  if (document_detail.event) return 'documents';
  return events.length > 0 ? 'results' : 'messages';
}

function askedOf(user: readonly Recipient[]): string {
  const isReview = ({ reason }: Recipient) => reason === 'REVIEW_REQUESTED';
  if (user.length === 0) return 'No action';
  if (user.every(isReview)) return 'Review';
  return user.some(isReview) ? 'Sign/Review' : 'Sign';
}
