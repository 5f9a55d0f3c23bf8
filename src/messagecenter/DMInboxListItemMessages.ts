import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { tellUndone } from '../app/requests/store';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { clearNotifications } from '../inboxitems/clearNotifications';
import type { RowActions, RowArguments, RowFace } from '../inboxitems/InboxRow';
import { readWrittenDate, startOfDay } from '../records/dates';
import { type Markup, markup } from '../ui';
import { deleteMessage } from './deleteMessage';
import { FolderRow } from './FolderRow';
import { changeMessage } from './folderActions';
import { type MessageData, messageOf, openMessageCenterReply, openMessageCenterViewer } from './messages';
import { isPending, type MessageCenterItem } from './records';
import { waitHere } from './waitHere';

/** A colleague's message, which asks for something. */
export class DMInboxListItemMessages extends FolderRow {
  constructor(...args: RowArguments<MessageCenterItem>) {
    super('DMInboxListItemMessages', ...args);
  }

  override get keepsChecks(): boolean {
    return true;
  }

  override checkedItem(): CheckedInboxItem {
    return { ...super.checkedItem(), person_name: this._data.sender_name };
  }

  face(): RowFace {
    const { subject, sender_name, recipients, message_detail } = this._data;
    const addressee = recipients.find(({ reason }) => reason === 'SENDTO')?.to_prsnl_name;
    const people = `From: ${sender_name} To: ${addressee ?? ''}`;
    return {
      ...this.itemFace,
      what: markup`Subject: ${subject}<br>${people}<br>${this._due(message_detail.msg_due_dt_tm)}`,
    };
  }

  get actions(): RowActions {
    return {
      start: [
        ...this.quickView,
        { icon: 'eye', label: 'View', act: () => this.open() },
        { icon: 'reply', label: 'Reply', act: () => void this._openAsRead(openMessageCenterReply) },
      ],
      end: [{ icon: 'trash', label: 'Delete', isDanger: true, act: () => void this._delete() }],
    };
  }

  open(): void {
    void this._openAsRead(openMessageCenterViewer);
  }

  private _due(written: string): Markup {
    const due = readWrittenDate(written);
    if (!due) return markup`Due: ${written || 'Not-Set'}`;
    const day = this.parent.daxelMobileUtilities._parseAndFormatDateContent(dayjs(due).format('MM/DD'));
    const now = new Date();
    const tomorrow = dayjs(now).add(1, 'day').hour(23).minute(59).second(59).millisecond(0);
    if (due < startOfDay(now))
      return markup`<span class="ui-state ui-bad"><ui-icon name="calendar"></ui-icon>Overdue: ${day}</span>`;
    if (tomorrow.isAfter(due))
      return markup`<span class="ui-state ui-warn"><ui-icon name="calendar"></ui-icon>Due: ${day}</span>`;
    return markup`Due: ${day}`;
  }

  /** Who opens a message has read it; the server says so before its page opens. */
  private async _openAsRead(openPage: (app: DAXELMobile, message: MessageData) => void): Promise<void> {
    const { parent, _data: item } = this;
    const message = messageOf(item);
    if (!isPending(item)) {
      openPage(parent, message);
      return;
    }
    const opened = changeMessage(this, this._task, 'OPENED');
    const { result, hasWaited } = await waitHere(parent, opened);
    if (result.outcome === 'unknown') {
      tellUndone(parent, 'Failed to update the Message.', [result], true);
      return;
    }
    this.data.task_status = 'OPENED';
    clearNotifications(parent, item);
    if (hasWaited) openPage(parent, message); // nobody is taken away from where they have gone
  }

  private async _delete(): Promise<void> {
    await deleteMessage(this, this._task);
  }

  private get _task() {
    const { notification_uid, task_id } = this._data;
    return { ...this.named, notification_uid, task_id };
  }
}
