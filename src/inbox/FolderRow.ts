import { isPending, type MessageCenterItem } from '../messagecenter/records';
import type { CheckedInboxItem } from './CheckedInboxItem';
import { InboxRow, type RowFace } from './InboxRow';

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
    const { _data: item, subject } = this;
    const { task_id, person_name, notification_uid, event_id, events, person_id, task_status } = item;
    const { order_id, order_notification_id } = item;
    return {
      id: order_id || task_id,
      person_name,
      patient_name: person_name,
      subject,
      status: task_status,
      notification_uid,
      event_id,
      events,
      person_id,
      order_id,
      order_notification_id,
      item,
    };
  }
}
