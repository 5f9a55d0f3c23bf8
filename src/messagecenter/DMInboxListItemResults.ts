import { isOn } from '../app/requests/reading';
import { watch } from '../framework';
import type { RowActions, RowArguments, RowFace } from '../inboxitems/InboxRow';
import { screenClass } from '../start';
import { markup } from '../ui';
import type { DMInboxMesageCenterEventResult } from './DMInboxMesageCenterEventResult';
import { FolderRow } from './FolderRow';
import type { MessageCenterItem } from './records';

/** Results to take note of and to endorse. */
export class DMInboxListItemResults extends FolderRow {
  constructor(...args: RowArguments<MessageCenterItem>) {
    super('DMInboxListItemResults', ...args);
  }

  override get subject(): string {
    const { event_document_ind, event_title_text, result_detail } = this._data;
    const { total_count, abnormal_cnt, critical_cnt } = result_detail;
    return isOn(event_document_ind)
      ? event_title_text
      : `Count: ${total_count} (Abnormal: ${abnormal_cnt}, Critical: ${critical_cnt})`;
  }

  face(): RowFace {
    const { event_document_ind, event_flowsheet_ind, event_title_text, result_detail } = this._data;
    const { total_count, abnormal_cnt, critical_cnt } = result_detail;
    const title = isOn(event_document_ind) && event_title_text;
    const counts =
      isOn(event_flowsheet_ind) &&
      markup`Count: ${total_count} (Abnormal: <span class="ui-state${abnormal_cnt > 0 && ' ui-warn'}">${abnormal_cnt}</span>, Critical: <span class="ui-state${critical_cnt > 0 && ' ui-bad'}">${critical_cnt}</span>)`;
    return {
      ...this.itemFace,
      label: 'End.',
      what: markup`${title}${title && counts && markup`<br>`}${counts}`,
    };
  }

  get actions(): RowActions {
    return { start: this.quickView, end: [] };
  }

  open(): void {
    const { parent, _data: item } = this;
    const EventResult = screenClass('DMInboxMesageCenterEventResult');
    const page = new EventResult(parent, { ...item, encntr_id: item.encounter_id });
    // Also what is done when it has been left.
    watch(page.data, changes => {
      for (const { path } of changes) {
        if (path === 'task_status') this.data.task_status = page._data.task_status;
        if (path === 'is_any_event_endorsed') this._endorsed(page._data);
      }
    });
    parent.openPage(page.render(), null, true);
  }

  /** The server counts what is left. Also where nothing is, another result may have come since the list was read. */
  private _endorsed({ events, rows, missing }: DMInboxMesageCenterEventResult['_data']): void {
    const read = isOn(this._data.event_document_ind) ? events.slice(0, 1) : events; // of reports one is on screen
    const isNew = ({ event_id }: { event_id: number }) => !read.some(it => it.event_id === event_id);
    if (rows.length + missing === 0 && !this._data.events.some(isNew)) this.list.remove(this._data);
    this.parent.mediator.broadcast('RefreshInboxList');
  }
}
