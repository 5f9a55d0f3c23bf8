import { watch } from '../framework';
import type { RowActions, RowArguments, RowFace } from '../inboxitems/InboxRow';
import { readWrittenDate } from '../records/dates';
import { screenClass } from '../start';
import { markup } from '../ui';
import { FolderRow } from './FolderRow';
import { changeStatus } from './folderActions';
import { isPending, type MessageCenterItem } from './records';

/** A document to sign or to review. */
export class DMInboxListItemDocument extends FolderRow {
  constructor(...args: RowArguments<MessageCenterItem>) {
    super('DMInboxListItemDocument', ...args);
  }

  override get subject(): string {
    const { event, event_title_text } = this._data.document_detail;
    return this._writtenAs(event_title_text || event);
  }

  override get title(): string {
    return this._data.document_detail.event;
  }

  face(): RowFace {
    const { event, event_title_text } = this._data.document_detail;
    const title = event_title_text !== event && event_title_text;
    return { ...this.itemFace, what: markup`${this._writtenAs(event)}${title && markup`<br>${title}`}` };
  }

  get actions(): RowActions {
    return { start: this.quickView, end: [] };
  }

  open(): void {
    const { parent, _data: item } = this;
    const { event_id, person_id, person_name, encounter_id: encntr_id, encntr_class } = item;
    const NoteViewer = screenClass('DMClinicalNoteViewer');
    const viewer = new NoteViewer(parent, {
      event_id,
      person_id,
      encntr_id,
      encntr_class,
      person_name,
      reminder_class: 'FOLDER_RESULT',
    });
    watch(viewer.data, changes => {
      if (changes.some(({ path, value }) => path === 'note' && value !== null)) void this._markOpened();
    });
    // Who has signed it may still have to review it.
    void viewer.endorsed.then(({ action, isLast }) => {
      if (isLast || action === 'REJECT') this.list.remove(item);
    });
    parent.openPage(viewer.render(), null, true);
  }

  private _writtenAs(name: string): string {
    const { creation_dt_tm, document_detail } = this._data;
    const { performed_prsnl_name: author } = document_detail;
    const date = this.parent.daxelMobileUtilities._addDateFormatByCriteria(readWrittenDate(creation_dt_tm));
    return `${name}${date && ` on ${date}`}${author && ` by ${author}`}`;
  }

  private async _markOpened(): Promise<void> {
    if (!isPending(this._data)) return;
    const task = { ...this.named, notification_uid: this._data.notification_uid };
    const [outcome] = await changeStatus(this, 'DOCUMENTS', [task], 'OPENED');
    if (outcome?.outcome === 'done') this.data.task_status = 'opened';
  }
}
