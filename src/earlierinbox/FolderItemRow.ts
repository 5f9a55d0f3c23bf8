import { tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import { store, tellUndone } from '../app/requests/store';
import { InboxRow, type RowActions, type RowArguments, type RowFace } from '../inboxitems/InboxRow';
import { DMInboxListItemDocument } from '../messagecenter/DMInboxListItemDocument';
import { DMInboxListItemResults } from '../messagecenter/DMInboxListItemResults';
import { orderTitle } from '../messagecenter/describeOrder';
import {
  confirmEndorsement,
  findEndorsed,
  type ResultToEndorse,
  resultsIn,
} from '../messagecenter/endorseResults';
import type { FolderRow } from '../messagecenter/FolderRow';
import { itemResults, withWarning } from '../messagecenter/itemResults';
import { labelOf } from '../messagecenter/named';
import { readFolder } from '../messagecenter/readFolder';
import { isPending, type MessageCenterItem } from '../messagecenter/records';
import { type Markup, markup, pages } from '../ui';

const icons: Partial<Record<string, string>> = {
  messages: 'mail',
  orders: 'sign',
  documents: 'note',
  results: 'laboratory',
};

/** An item of a folder in the earlier inbox. Documents open, results are endorsed; the others only show. */
export class FolderItemRow extends InboxRow<MessageCenterItem> {
  /** Knows how it opens, and what becomes of it then. */
  private _opener: FolderRow | undefined;

  constructor(
    private readonly _folder: string,
    ...args: RowArguments<MessageCenterItem>
  ) {
    super('DMInbox', ...args);
  }

  override get title(): string {
    if (this._folder === 'orders') return orderTitle(this._data);
    return this._data.subject || this._data.event_title_text;
  }

  face(): RowFace {
    return {
      isUnread: isPending(this._data),
      sent: this._data.creation_dt_tm,
      what: markup`${this._marks()}<ui-icon name="${icons[this._folder]}"></ui-icon> ${this.title}<br>${this._detail()}`,
    };
  }

  get actions(): RowActions {
    const endorse = { icon: 'check', label: 'Endorse', act: () => void this._endorse() };
    return { start: [], end: this._folder === 'results' ? [endorse] : [] };
  }

  open(): void {
    if (this._folder === 'documents') this._openAs(DMInboxListItemDocument);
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
    const { msg_overdue_ind, msg_reminder_ind, msg_priority_stat_ind } = this._data.message_detail;
    const state = (isSo: unknown, icon: string, word: string, look = '') =>
      isSo ? markup`<span class="ui-state ${look}"><ui-icon name="${icon}"></ui-icon>${word}</span> ` : [];
    return [
      state(msg_overdue_ind, 'bell', 'Overdue', 'ui-bad'),
      state(msg_reminder_ind, 'bell', 'Reminder'),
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

  private _openAs(Row: new (...row: RowArguments<MessageCenterItem>) => FolderRow): void {
    if (!this._opener) {
      this._opener = new Row(this.parent, this._data, this.list);
      this.registerChild(this._opener, 'opener');
    }
    this._opener.open();
  }

  /** The row shows one value of several: the question names them all. A report has to be read. */
  private async _endorse(): Promise<void> {
    const { parent, _data: item } = this;
    if (isOn(item.event_document_ind)) {
      this._openAs(DMInboxListItemResults);
      return;
    }
    const { person_id, person_name: patient_name, encounter_id } = item;
    const event_ids = resultsIn(item);
    const resource = '/pt_data/clinical_event/get';
    const action = 'retrieve the results';
    const reply = await parent.coverWhile(
      tryAsk(this, '_endorse', resource, { person_id, event_ids }, { action }),
    );
    if (!reply) return;
    const results = itemResults(reply.events, event_ids).map(found => ({
      event_id: found.event_id,
      subject: withWarning(found),
      patient_name,
      encounter_id,
    }));
    if (results.length === 0) {
      parent.showNotification('The results could not be loaded.', { type: 'error' });
      return;
    }
    const missing = event_ids.length - results.length;
    const remark = missing > 0 ? `${missing} could not be loaded.` : '';
    if (await confirmEndorsement(parent, results, remark)) await this._send(results);
  }

  /** The hospital takes one result at a time. */
  private async _send(results: readonly ResultToEndorse[]): Promise<void> {
    const { parent, _data: item } = this;
    const page = pages.active; // who has left it meanwhile is not held up
    const answers = results.map(result =>
      store(
        this,
        '_endorse',
        '/pt_data/result/endorse',
        { event_id: result.event_id, action: 'ENDORSE' },
        {
          items: [{ ...result, id: result.event_id, name: labelOf(result), encntr_id: result.encounter_id }],
          isDone: ({ success_ind }) => isOn(success_ind),
          look: asked => findEndorsed(parent, item.task_id, asked),
        },
      ),
    );
    const outcomes = (await parent.coverWhile(Promise.all(answers))).flatMap(({ items }) => items);
    const undone = outcomes.filter(({ outcome }) => outcome !== 'done');
    if (undone.length > 0)
      tellUndone(parent, 'Failed to endorse the result.', undone, true, this.signal.aborted);
    const done = outcomes.filter(({ outcome }) => outcome === 'done').map(({ event_id }) => event_id);
    const look = this._showWhatIsLeft(done);
    if (done.length > 0) await parent.coverWhile(look, page); // until then they stand there as if they waited
  }

  /** Others may have joined the item since the question, or been endorsed elsewhere: it leaves with its last result. */
  private async _showWhatIsLeft(done: readonly number[]): Promise<void> {
    const { parent, _data: item } = this;
    const now = await readFolder(parent, 'RESULTS').catch(() => [item]);
    const events = now
      .filter(({ task_id }) => task_id === item.task_id)
      .flatMap(resultsIn)
      .filter(({ event_id }) => !done.includes(event_id))
      .map(({ event_id }) => ({ event_id }));
    if (events.length > 0) this.data.events = events;
    else this.list.remove(item);
  }
}
