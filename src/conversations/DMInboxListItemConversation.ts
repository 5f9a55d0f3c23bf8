import { wholeNumbers } from '../app/text/wholeNumbers';
import {
  InboxRow,
  type RowAction,
  type RowActions,
  type RowArguments,
  type RowFace,
} from '../inboxitems/InboxRow';
import type { ItemPatient } from '../inboxitems/items';
import { compactAge } from '../records/compactAge';
import { announce, type Markup, markup } from '../ui';
import { participantLine } from './ConversationDetails';
import { changeOwnSetting } from './changeOwnSetting';
import { openFollowUp } from './openFollowUp';
import { recordActions } from './recordActions';
import { type ConversationRecord, patientIn } from './records';
import type { OwnSetting } from './resources';

/** What has been read as "\n" is one by now; reports also write "\r", and both in capitals. */
const lineBreak = /\\[nr]/gi;

/** A conversation: whom it is about, who takes part, and what was said last. */
export class DMInboxListItemConversation extends InboxRow<ConversationRecord> {
  constructor(...args: RowArguments<ConversationRecord>) {
    super('DMInboxListItemConversation', ...args);
  }

  override get patient(): ItemPatient {
    return { ...super.patient, age: compactAge(patientIn(this._data)?.birth_date ?? '') };
  }

  /** Who takes part. */
  override get title(): string {
    return participantLine(this._others);
  }

  face(): RowFace {
    const { last_message, unread_messages, dismissed_ind, private_ind, notify_on_reply_ind } = this._data;
    const patient = patientIn(this._data);
    const [about] = this._data.regarding; // a team, if no patient
    const { message, sent_dt_tm, priority_ind } = last_message;
    const mark = (icon: string, label: string) =>
      markup`<ui-icon name="${icon}" aria-label="${label}"></ui-icon> `;
    const people = markup`${private_ind === 1 && mark('lock', 'Private')}${notify_on_reply_ind !== 1 && mark('muted', 'Replies are silent')}${this._picture} ${this.title}`;
    return {
      isUnread: unread_messages > 0,
      isDismissed: dismissed_ind === 1,
      sent: sent_dt_tm,
      ...(!patient && { who: markup`<b>${people}</b>` }),
      what: markup`
        ${priority_ind === 2 && markup`<span class="ui-state ui-bad"><ui-icon name="exclamation"></ui-icon>Important</span> `}
        ${patient ? people : about?.display_name}
        <span class="ui-what ui-brief">${wholeNumbers(message.replace(lineBreak, ' '))}</span>`,
    };
  }

  get actions(): RowActions {
    const { unread_messages, dismissed_ind, last_message } = this._data;
    const encntr_id = this.patient.encntr_id || null;
    const isUnread = unread_messages > 0;
    const isDismissed = dismissed_ind === 1;
    const mark: RowAction = {
      icon: isUnread ? 'read' : 'mail',
      label: isUnread ? 'Read' : 'Unread',
      act: () => void this._mark(isUnread),
    };
    const dismiss: RowAction = {
      icon: isDismissed ? 'restore' : 'dismiss',
      label: isDismissed ? 'Restore' : 'Dismiss',
      act: () => void this._setDismissed(!isDismissed),
    };
    return {
      start: [
        ...this.quickView,
        { icon: 'plus', label: 'Task', act: () => openFollowUp(this.parent, encntr_id, last_message) },
        { icon: 'reply', label: 'Reply', act: () => this.open() },
      ],
      end: [mark, dismiss],
    };
  }

  /** Its page says what has been read. */
  open(): void {
    this.parent.mediator.broadcast('OpenConversation', [this._data.conversation_id]);
  }

  override hold(): void {
    void this.parent.coverWhile(this._mark(this._data.unread_messages > 0));
  }

  /** Stands before the names. */
  protected get _picture(): Markup {
    return markup`<ui-icon name="${this._others.length > 1 ? 'team' : 'person'}"></ui-icon>`;
  }

  protected get _others() {
    return this._data.participants.filter(
      it => it.parent_entity_name !== 'PROVIDER' || it.parent_entity_id !== this.parent.userId,
    );
  }

  private async _setDismissed(isDismissed: boolean): Promise<void> {
    const isDone = await this._change({ dismissed_ind: isDismissed ? 1 : 0 });
    if (isDone) announce(isDismissed ? 'Dismissed' : 'Restored');
  }

  protected async _mark(isRead: boolean, action = 'update the conversation'): Promise<void> {
    const { message_id } = this._data.last_message;
    const isStored = await recordActions(this, '_markRead', message_id, [isRead ? 'READ' : 'UNREAD'], {
      action,
    });
    if (isStored) this.data.unread_messages = isRead ? 0 : 1;
  }

  protected _change(setting: OwnSetting, action = 'update the conversation'): Promise<boolean> {
    return this.parent.coverWhile(changeOwnSetting(this, this.data, setting, action));
  }
}
