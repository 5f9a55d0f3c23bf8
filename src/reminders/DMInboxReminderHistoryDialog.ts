import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { _convertAsciiToChar } from '../records/storedText';
import { onActions } from '../ui';
import template from './DMInboxReminderHistoryDialog.html?raw';
import type { ReminderHistoryEntry } from './resources';

interface HistoryData {
  reminder_id: number;
  /** Null until it is there. */
  history: ReminderHistoryEntry[] | null;
  has_failed: boolean;
}

const defaults: ComponentDefaults<DMInboxReminderHistoryDialog> = {
  tagName: 'inbox-history-dialog',
  templates: { k7r_tpl_dm_inbox_history_dialog: template },
  initList: [{ method: '_fetchReminderHistory', blocks: false }],
  uiBindings: { history: ['.k7r-dm-history-entries'], has_failed: ['.k7r-dm-history-entries'] },
  data: { history: null, has_failed: false },
};

const readHistory = listOf(
  recordReader<ReminderHistoryEntry>({
    activity_dt_tm: textOf,
    activity_desc: value => _convertAsciiToChar(textOf(value)), // it may tell why somebody has rejected it
    action_prsnl: textOf,
    action_prsnl_id: numberOf,
  }),
);

/** What has happened to one alert: who has seen it, and what they have done. */
export class DMInboxReminderHistoryDialog extends ComponentBase<HistoryData> {
  constructor(parent: DAXELMobile, data: Pick<HistoryData, 'reminder_id'>) {
    super('DMInboxReminderHistoryDialog', defaults, parent, data);
    this.init();
  }

  async _fetchReminderHistory(resolve?: Resolve): Promise<void> {
    const { reminder_id } = this._data;
    this.data.has_failed = false;
    const reply = await tryAsk(this, '_fetchReminderHistory', '/reminder/history/get', { reminder_id });
    if (reply) this.data.history = readHistory(reply.history);
    else this.data.has_failed = true;
    resolve?.();
  }

  protected override _render(): HTMLElement {
    const { history, has_failed } = this._data;
    const page = this.renderTemplate('k7r_tpl_dm_inbox_history_dialog', {
      has_failed,
      is_loading: !has_failed && !history,
      history: history?.map(({ activity_dt_tm, activity_desc, action_prsnl, action_prsnl_id }) => ({
        date: activity_dt_tm || 'Unknown date',
        text:
          action_prsnl !== 'SYSTEM' && action_prsnl_id > 0
            ? `${activity_desc} by ${action_prsnl}.`
            : `${activity_desc}.`,
      })),
    });
    onActions(page, {
      back: () => this.parent.goBack(),
      retry: () => void this._fetchReminderHistory(),
    });
    return page;
  }
}
