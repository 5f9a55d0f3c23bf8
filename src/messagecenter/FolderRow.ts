import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { InboxRow, type RowFace } from '../inboxitems/InboxRow';
import { checkedTask } from './checkedTask';
import { isPending, type MessageCenterItem } from './records';

/** What the rows of all folders but "notify" have in common. */
export abstract class FolderRow extends InboxRow<MessageCenterItem> {
  /** What it is, in one line of text. */
  get subject(): string {
    return this._data.subject;
  }

  protected get itemFace(): Pick<RowFace, 'isUnread' | 'sent'> {
    return { isUnread: isPending(this._data), sent: this._data.creation_dt_tm };
  }

  override checkedItem(): CheckedInboxItem {
    return checkedTask(this._data, this.subject);
  }
}
