import { DMInboxListItemConversation } from '../conversations/DMInboxListItemConversation';
import type { OwnSetting } from '../conversations/resources';
import type { RowAction, RowActions, RowFace } from '../inboxitems/InboxRow';
import type { ItemPatient } from '../inboxitems/items';
import { silences } from '../reminders/DMInboxMuteNotificationRulePopup';
import { closePopup, type Markup, markup, onTap } from '../ui';
import { openConversation } from './openConversation';

/** A conversation in the earlier inbox: with the number of its unread messages, and the picture of who is alone in it. */
export class ConversationRow extends DMInboxListItemConversation {
  override get patient(): ItemPatient {
    const { age, gender, ...patient } = super.patient;
    return { ...patient, age: age.toLowerCase(), gender: gender.toLowerCase() };
  }

  override face(): RowFace {
    const { unread_messages: count } = this._data;
    const face = super.face();
    const unread = markup`<span class="ui-badge">${count > 99 ? '>99' : count}<span class="ui-unseen"> unread</span></span> `;
    return { ...face, what: markup`${count > 0 && unread}${face.what}` };
  }

  override get actions(): RowActions {
    const { start, end } = super.actions;
    const mute: RowAction =
      this._data.notify_on_reply_ind === 1
        ? { icon: 'muted', label: 'Mute', act: () => this._showSilencePopup() }
        : { icon: 'bell', label: 'Unmute', act: () => void this._change({ notify_on_reply_ind: 1 }) };
    return { start: start.filter(({ label }) => label !== 'Reply'), end: end.toSpliced(1, 0, mute) };
  }

  protected override get quickView(): RowAction[] {
    return super.quickView.map(action => ({ ...action, label: 'Open QuickView' }));
  }

  override open(): void {
    openConversation(this.parent, this._data.conversation_id);
  }

  protected override _render(): HTMLElement {
    const row = super._render();
    this.parent._jqmEnhance(row);
    return row;
  }

  protected override get _picture(): Markup {
    const [first, another] = this._others;
    const picture = super._picture;
    if (another || first?.parent_entity_name !== 'PROVIDER') return picture;
    return markup`<span class="k7r-dm-earlier-inbox-picture">${picture}<img data-media="/user/${first.parent_entity_id}/avatar" alt=""></span>`;
  }

  protected override async _mark(isRead: boolean): Promise<void> {
    const work = super._mark(isRead, `mark as ${isRead ? 'read' : 'unread'} to conversation`);
    await this.parent.coverWhile(work);
  }

  protected override _change(setting: OwnSetting): Promise<boolean> {
    return super._change(setting, wishFor(setting));
  }

  /** The hospital knows no end of it, however long the user has chosen. */
  private _showSilencePopup(): void {
    const popup = markup`
      <div class="k7r-dm-mute-popup">
        <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
        <h3>Silence for...</h3>
        <div class="k7r-dm-mute-choices">${silences.map(({ label }) => markup`<button type="button" class="ui-button" data-silence>${label}</button>`)}</div>
      </div>`.toElement();
    onTap(
      popup,
      async () => {
        closePopup();
        if (await this._change({ notify_on_reply_ind: 0 }))
          this.parent.showNotification('Replies are silent until you unmute the conversation.');
      },
      { on: '[data-silence]' },
    );
    this.parent.showPopup(popup, true);
  }
}

function wishFor(setting: OwnSetting): string {
  if ('dismissed_ind' in setting) return `${setting.dismissed_ind ? 'dismiss' : 'restore'} conversation`;
  return `${setting.notify_on_reply_ind ? 'subscribe' : 'unsubscribe'} to conversation`;
}
