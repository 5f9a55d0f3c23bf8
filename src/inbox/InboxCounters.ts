import { type Asker, tryAsk } from '../app/requests/ask';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { lookBackDays } from './sources';

/** How much waits in a folder. */
export interface FolderCount {
  /** "NOTIFY", "ORDERS" … */
  type: string;
  total: number;
  total_unread: number;
  /** 1 warning, 2 alert */
  warning_ind: number;
  critical_results: { total_unread: number };
}

const readCount = recordReader<FolderCount>({
  type: textOf,
  total: numberOf,
  total_unread: numberOf,
  warning_ind: numberOf,
  critical_results: recordReader<FolderCount['critical_results']>({ total_unread: numberOf }),
});
export const readCounts = listOf(readCount);

interface Counted {
  task_counters: FolderCount[];
  important_ind: number;
  has_failed_to_count: boolean;
}

/** Asks the server what is unread, and tells all who show it. */
export class InboxCounters {
  private _asked = 0;
  /** Up to which question the answers have come. Older ones count no more. */
  private _answered = 0;
  private _isDue = false;

  constructor(private readonly _list: Asker & { readonly data: Counted }) {}

  /** However much the running code changes, it is counted once. */
  refresh(): void {
    if (this._isDue) return;
    this._isDue = true;
    queueMicrotask(() => {
      this._isDue = false;
      void this._count();
    });
  }

  private async _count(): Promise<void> {
    const question = ++this._asked;
    const isLatest = () => question > this._answered;
    const request = { mobile_message_center_lookback_days: lookBackDays(this._list.parent.userPrefs) };
    const reply = await tryAsk(this._list, '_getMessageCenterCounters', '/inbox/count/get', request, {
      isLatest,
    });
    if (!isLatest()) return;
    this._answered = question;
    const { data, parent } = this._list;
    // What shows stays, and is older than what has been asked for.
    data.has_failed_to_count = !/^\d/.test(String(reply?.all_unread));
    if (!reply || data.has_failed_to_count) return;
    const unread = numberOf(reply.all_unread);
    const important = numberOf(reply.important_ind);
    // Conversations are counted with the alerts, beside which they stand.
    const alerts = readCount(reply.reminders);
    const total = Math.max(alerts.total, unread);
    const notify = { ...alerts, type: 'NOTIFY', total, total_unread: unread };
    data.task_counters = [notify, ...readCounts(reply.folder)];
    data.important_ind = important;
    parent.mediator.broadcast('NewUnreadItemsCount', [unread, important]);
    if (reply.count !== undefined) this._showOnIcon(numberOf(reply.count)).catch(() => {});
  }

  /** Otherwise it would tell of what has been read until the next notification comes. Not every shell can do it. */
  private async _showOnIcon(count: number): Promise<void> {
    await this._list.parent.pushNotificationPluginListener?.pushPlugin?.setBadge(count);
  }
}
