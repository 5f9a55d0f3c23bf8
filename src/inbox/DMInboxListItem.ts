import { isPending } from '../messagecenter/records';
import { InboxRow, type RowActions, type RowArguments, type RowFace } from './InboxRow';
import { type InboxItem, isConversation, isReminder } from './items';

/** An item that has no row of its own: whom and what it is about. */
export class DMInboxListItem extends InboxRow {
  constructor(...args: RowArguments<InboxItem>) {
    super('DMInboxListItem', ...args);
  }

  face(): RowFace {
    const { _data: item } = this;
    if (isReminder(item))
      return { isUnread: !item.read_ind, sent: item.reminder_dt_tm, what: item.reminder_title };
    if (isConversation(item)) {
      const { sent_dt_tm, message } = item.last_message;
      return { isUnread: item.unread_messages > 0, sent: sent_dt_tm, what: message };
    }
    return { isUnread: isPending(item), sent: item.creation_dt_tm, what: item.subject };
  }

  get actions(): RowActions {
    return { start: this.quickView, end: [] };
  }

  open(): void {}
}
