import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { InboxRow, type RowFace } from '../inboxitems/InboxRow';
import { checkedTask } from './checkedTask';
import type { Named } from './named';
import { isPending, type MessageCenterItem } from './records';

/** What the rows of all folders but "notify" have in common. */
export abstract class FolderRow extends InboxRow<MessageCenterItem> {
  /** What it is, in one line of text. */
  get subject(): string {
    return this._data.subject;
  }

  override get title(): string {
    return this.subject;
  }

  protected get named(): Named {
    const { person_name: patient_name, encounter_id, folder } = this._data;
    return { patient_name, subject: this.subject, encounter_id, folder };
  }

  protected get itemFace(): Pick<RowFace, 'isUnread' | 'sent'> {
    return { isUnread: isPending(this._data), sent: this._data.creation_dt_tm };
  }

  override checkedItem(): CheckedInboxItem {
    return checkedTask(this._data, this.subject);
  }
}
