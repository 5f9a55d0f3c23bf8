import { store, tellUndone } from '../app/requests/store';
import { InboxRow, type RowActions, type RowArguments, type RowFace } from '../inboxitems/InboxRow';
import { DMInboxListItemDocument } from '../messagecenter/DMInboxListItemDocument';
import { findEndorsed, resultsIn } from '../messagecenter/endorseResults';
import { labelOf } from '../messagecenter/named';
import { isPending, type MessageCenterItem } from '../messagecenter/records';
import { type Markup, markup } from '../ui';

const icons: Partial<Record<string, string>> = {
  messages: 'mail',
  orders: 'sign',
  documents: 'note',
  results: 'laboratory',
};

/** An item of a folder in the earlier inbox. Documents open, results are endorsed; the others only show. */
export class FolderItemRow extends InboxRow<MessageCenterItem> {
  /** Knows how it opens, and what becomes of it then. */
  private _document: DMInboxListItemDocument | undefined;

  constructor(
    private readonly _folder: string,
    ...args: RowArguments<MessageCenterItem>
  ) {
    super('DMInbox', ...args);
  }

  face(): RowFace {
    const { subject, event_title_text, creation_dt_tm } = this._data;
    return {
      isUnread: isPending(this._data),
      sent: creation_dt_tm,
      what: markup`${this._marks()}<ui-icon name="${icons[this._folder]}"></ui-icon> ${subject || event_title_text}<br>${this._detail()}`,
    };
  }

  get actions(): RowActions {
    const endorse = { icon: 'check', label: 'Endorse', act: () => void this._endorse() };
    return { start: [], end: this._folder === 'results' ? [endorse] : [] };
  }

  open(): void {
    if (this._folder !== 'documents') return;
    if (!this._document) {
      this._document = new DMInboxListItemDocument(this.parent, this._data, this.list);
      this.registerChild(this._document, 'document');
    }
    this._document.open();
  }

  /** There is no button where a tap does nothing. */
  protected override _render(): HTMLElement {
    const row = super._render();
    if (this._folder !== 'results') row.querySelector('[data-action="more"]')?.remove();
    const button = row.querySelector('[data-action="open"]');
    if (button && this._folder !== 'documents') {
      const text = document.createElement('div');
      text.className = button.className;
      text.append(...button.childNodes);
      button.replaceWith(text);
    }
    return row;
  }

  private _marks(): Markup[] {
    const { msg_overdue_ind, msg_remind_dt_tm, msg_priority_stat_ind } = this._data.message_detail;
    const state = (isSo: unknown, icon: string, word: string, look = '') =>
      isSo ? markup`<span class="ui-state ${look}"><ui-icon name="${icon}"></ui-icon>${word}</span> ` : [];
    return [
      state(msg_overdue_ind, 'bell', 'Overdue', 'ui-bad'),
      state(msg_remind_dt_tm, 'bell', 'Reminder'),
      state(msg_priority_stat_ind, 'critical', 'Important', 'ui-bad'),
    ].flat();
  }

  private _detail(): string {
    const { task_type, sender_name, creation_dt_tm, notification_type, ...item } = this._data;
    switch (this._folder) {
      case 'messages':
        return `${task_type}: ${sender_name} ${creation_dt_tm} (Due: ${item.message_detail.msg_due_dt_tm})`;
      case 'orders':
        return item.order_detail.detail_display;
      case 'documents': {
        const { event_title_text, performed_prsnl_name } = item.document_detail;
        const type = notification_type.replace(' Doc', '');
        return `${type && `${type}: `}${event_title_text} ${performed_prsnl_name}`;
      }
      default: {
        const { result_val, result_units, creation_dt_tm: resulted } = item.result_detail;
        return `${result_val} ${result_units} ${resulted}`;
      }
    }
  }

  /** The hospital takes one result at a time. The item leaves when none is left. */
  private async _endorse(): Promise<void> {
    const { parent, _data: item } = this;
    const { task_id, person_name: patient_name, subject, event_title_text } = item;
    const name = labelOf({ patient_name, subject: subject || event_title_text });
    const answers = resultsIn(item).map(({ event_id }) =>
      store(
        this,
        '_endorse',
        '/pt_data/result/endorse',
        { event_id, action: 'ENDORSE' },
        {
          items: [{ id: event_id, event_id, name }],
          isDone: ({ success_ind }) => success_ind === 1,
          look: asked => findEndorsed(parent, task_id, asked),
        },
      ),
    );
    const outcomes = (await parent.coverWhile(Promise.all(answers))).flatMap(({ items }) => items);
    const left = outcomes.filter(({ outcome }) => outcome !== 'done');
    if (left.length === 0) this.list.remove(item);
    else {
      this.data.events = left.map(({ event_id }) => ({ event_id }));
      tellUndone(parent, 'Failed to endorse the result.', left, true, this.signal.aborted);
    }
  }
}
