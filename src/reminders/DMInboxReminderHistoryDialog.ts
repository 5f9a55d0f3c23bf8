import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { onActions } from '../ui';
import template from './DMInboxReminderHistoryDialog.html?raw';
import { readHistory, sentenceOf } from './history';
import type { ReminderHistoryEntry } from './resources';

interface HistoryData {
  reminder_id: number;
  /** The patient's name, and which result or note. */
  whose: string;
  about: string;
  /** Null until it is there. */
  history: ReminderHistoryEntry[] | null;
  has_failed: boolean;
}

const defaults: ComponentDefaults<DMInboxReminderHistoryDialog> = {
  templates: { k7r_tpl_dm_inbox_history_dialog: template },
  initList: [{ method: '_fetchReminderHistory', blocks: false }],
  uiBindings: { history: ['.k7r-dm-history-entries'], has_failed: ['.k7r-dm-history-entries'] },
  data: { history: null, has_failed: false },
};

/** What has happened to one alert: who has seen it, and what they have done. */
export class DMInboxReminderHistoryDialog extends ComponentBase<HistoryData> {
  constructor(parent: DAXELMobile, data: Pick<HistoryData, 'reminder_id' | 'whose' | 'about'>) {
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
    const { history, has_failed, whose, about } = this._data;
    const { daxelMobileUtilities } = this.parent;
    const page = this.renderTemplate('k7r_tpl_dm_inbox_history_dialog', {
      ...{ whose, about, has_failed },
      is_loading: !has_failed && !history,
      history: history?.map(entry => ({
        date: daxelMobileUtilities._parseAndFormatDateContent(entry.activity_dt_tm) || 'Unknown date',
        text: sentenceOf(entry),
      })),
    });
    onActions(page, {
      back: () => this.parent.goBack(),
      retry: () => void this._fetchReminderHistory(),
    });
    return page;
  }
}
