import { wholeNumbers } from '../app/text/wholeNumbers';
import {
  InboxRow,
  type RowAction,
  type RowActions,
  type RowArguments,
  type RowFace,
} from '../inboxitems/InboxRow';
import { nameOf } from '../inboxitems/items';
import { ReminderActions } from '../reminders/ReminderActions';
import { isMuted, type ReminderRecord } from '../reminders/records';
import { aboutOf } from '../reminders/texts';
import { markup } from '../ui';
import { findingsLine, findingsPopup } from './findings';

const icons: Partial<Record<string, string>> = {
  ORDER: 'sign',
  NOTE: 'note',
  RESULT: 'laboratory',
  DIAGNOSIS_SUGGESTION: 'ticked-box',
  SAFETY_ALERT: 'critical',
};

/** An alert in the earlier inbox. */
export class ReminderRow extends InboxRow<ReminderRecord> {
  private readonly _actions: ReminderActions;

  constructor(...args: RowArguments<ReminderRecord>) {
    super('DMInbox', ...args);
    const taskTextOf = (reminder: ReminderRecord) => {
      const [order] = reminder.reminder_type === 'ORDER' ? reminder.orders : [];
      if (!order) return aboutOf(this.parent, reminder);
      return `${order.order_name}, ${this.parent.daxelMobileUtilities._parseAndFormatDateContent(order.ordered_dt_tm)}`;
    };
    const remove = (reminder: ReminderRecord) => this.list.remove(reminder);
    this._actions = new ReminderActions(this.parent, this._data, {
      className: 'DMInbox',
      taskTextOf,
      remove,
    });
  }

  override get title(): string {
    return this._data.reminder_title;
  }

  face(): RowFace {
    const { reminder_type: type, reminder_title, reminder_text, ...reminder } = this._data;
    const icon = markup`<ui-icon name="${icons[type] ?? 'information'}"></ui-icon>`;
    const title = markup`${icon} <span${type === 'NOTE' && markup` class="k7r-dm-alert-note"`}>${reminder_title}</span>`;
    const hasFindings = ['ORDER', 'RESULT', 'NOTE'].includes(type);
    const text = markup`<span class="ui-what ui-brief">${hasFindings ? findingsLine(this._data) : wholeNumbers(reminder_text)}</span>`;
    return {
      isUnread: reminder.read_ind === 0,
      isDismissed: reminder.dismissed_ind === 1,
      sent: reminder.reminder_dt_tm,
      ...(nameOf(this.patient)
        ? { what: markup`${title}${text}` }
        : { who: markup`<b>${title}</b>`, what: text }),
    };
  }

  get actions(): RowActions {
    const { _actions: actions, _data: reminder } = this;
    const { subscribe, dismissed_ind, mute_ind = Number(isMuted(subscribe)) } = reminder;
    return {
      start: [...this.quickView, { icon: 'plus', label: 'Task', act: () => actions.addTask() }],
      end: [
        mute_ind === 1
          ? { icon: 'bell', label: 'Unmute', act: () => void actions.endMute() }
          : { icon: 'muted', label: 'Mute', act: () => actions.mute(subscribe.parent_entity_desc) },
        dismissed_ind === 1
          ? { icon: 'restore', label: 'Restore', act: () => void actions.setDismissed(false) }
          : { icon: 'dismiss', label: 'Dismiss', act: () => void actions.setDismissed(true) },
      ],
    };
  }

  async open(): Promise<void> {
    if (['ORDER', 'RESULT'].includes(this._data.reminder_type)) {
      const [chart] = this.quickView;
      if (chart) this.prepareChart();
      this.parent.showPopup(findingsPopup(this._data, chart), true);
    } else if (!(await this._actions.openStandard())) return;
    void this._actions.setRead(true);
  }

  protected override get quickView(): RowAction[] {
    return super.quickView.map(action => ({ ...action, label: 'Open QuickView' }));
  }

  override hold(): void {
    void this._actions.setRead(this._data.read_ind === 0, { isAsked: true });
  }
}
