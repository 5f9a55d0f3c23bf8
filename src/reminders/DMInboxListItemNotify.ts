import { store } from '../app/requests/store';
import { decodeAndValidateHTML } from '../app/text/decodeAndValidateHTML';
import { siteGround } from '../app/text/siteGround';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import {
  InboxRow,
  type RowAction,
  type RowActions,
  type RowArguments,
  type RowFace,
} from '../inboxitems/InboxRow';
import { isUnanswered, nameOf } from '../inboxitems/items';
import { vendorUrl } from '../inboxitems/preferredVendor';
import { selectVendorAction } from '../inboxitems/selectVendorAction';
import { phone } from '../phone';
import { withNormalcy } from '../results/normalcyMark';
import { type Markup, type MarkupPart, markup, sanitise } from '../ui';
import { checkedReminder } from './checkedReminder';
import { byGravity, mainEventOf, normalcyOf } from './gravity';
import './DMInboxListItemNotify.css';
import { ReminderActions } from './ReminderActions';
import { isMuted, type ReminderRecord } from './records';
import { brief, dateOf } from './texts';

/** An alert in the inbox: whom and what it is about, what has become of it, and all that can be done with it. */
export class DMInboxListItemNotify extends InboxRow<ReminderRecord> {
  private readonly _actions: ReminderActions;

  constructor(...args: RowArguments<ReminderRecord>) {
    super('DMInboxListItemNotify', ...args);
    this._actions = new ReminderActions(this.parent, this._data, {
      className: this.className,
      taskTextOf: ({ reminder_title }) => reminder_title,
      remove: reminder => this.list.remove(reminder),
    });
  }

  face(): RowFace {
    const { reminder_id, read_ind, dismissed_ind, reminder_dt_tm } = this._data;
    const text = this._ownLines() ?? this._title();
    return {
      id: `reminder-id-${reminder_id}`,
      isUnread: read_ind === 0,
      isDismissed: dismissed_ind === 1,
      sent: reminder_dt_tm,
      ...(nameOf(this.patient)
        ? { what: markup`${this._states()}${text}${this._bell()}` }
        : { who: markup`<b>${text}</b>${this._bell()}`, what: this._states() }),
    };
  }

  get actions(): RowActions {
    const { _actions: actions, _data: reminder } = this;
    const isDismissed = reminder.dismissed_ind === 1;
    const isFlagged = reminder.followup_tag_ind === 1;
    const restore = { icon: 'restore', label: 'Restore', act: () => void actions.setDismissed(false) };
    const flag = {
      icon: 'flag',
      label: isFlagged ? 'Unflag F/U' : 'Flag F/U',
      act: () => void actions.setFollowUp(!isFlagged),
    };
    const history = { icon: 'information', label: 'History', act: () => actions.openHistory() };
    const after = isDismissed ? [restore, flag] : [flag];
    if (this._isCritical)
      return {
        start: [
          ...this.quickView,
          { icon: 'check', label: 'Accept', act: () => actions.acknowledge() },
          { icon: 'forward', label: 'Forward', act: () => actions.forward() },
          history,
          ...this._vendor(),
        ],
        end: [{ icon: 'forbidden', label: 'Reject', isDanger: true, act: () => actions.reject() }, ...after],
      };
    const task = { icon: 'plus', label: 'Task', act: () => actions.addTask() };
    const dismiss = { icon: 'dismiss', label: 'Dismiss', act: () => void actions.setDismissed(true) };
    const mute = isMuted(reminder.subscribe)
      ? { icon: 'bell', label: 'Unmute', act: () => void actions.unmute() }
      : { icon: 'muted', label: 'Mute', act: () => actions.mute() };
    return {
      start: [
        ...this.quickView,
        ...(reminder.reminder_type === 'GENERAL_ALERT' ? [] : [task]),
        history,
        ...this._vendor(),
      ],
      end: [mute, ...(isDismissed ? [] : [dismiss]), ...after],
    };
  }

  open(): void {
    void this._actions.open();
  }

  override hold(): void {
    void this._actions.setRead(this._data.read_ind === 0, { isAsked: true });
  }

  override get title(): string {
    const { reminder_title } = this._data;
    const event = mainEventOf(this._data);
    if (!event?.desc || !nameOf(this.patient)) return reminder_title;
    return brief(event.desc, `${event.value} ${event.units}`.trim());
  }

  override checkedItem(): CheckedInboxItem {
    return checkedReminder(this.parent, this._data);
  }

  /** Told once, whatever the server answers. */
  override async seen(): Promise<void> {
    const { parent, whose } = this;
    const { reminder_id, seen_ind } = this._data;
    if (seen_ind) return;
    this._data.seen_ind = 1;
    const { reply } = await store(
      this,
      'seen',
      '/reminder/seen',
      { reminder_id },
      { items: [{ name: whose }] },
    );
    if (!reply?.status || reply.status === 'OK') return;
    const message = markup`<p><b>${whose}</b></p><p>Failed to mark reminder as seen.</p>${parent.supportLines}`;
    parent.showNotification(message, { type: 'error', givesWay: true });
  }

  /** Shown by the standard view, whatever the site has for it. */
  _openReminder(): void {
    void this._actions.openStandard();
  }

  private get _isCritical(): boolean {
    return this._data.reminder_class === 'CRITICAL_RESULT';
  }

  private _vendor(): RowAction[] {
    const { vendor } = this.list;
    const url = vendor && vendorUrl(vendor);
    if (!url) return [];
    const { vendor_name, filtered_actions } = vendor;
    const open = () => phone()?.openInBrowser(url);
    const [only, another] = filtered_actions.map(action => action.trim());
    if (only === 'call' && !another)
      return [{ icon: 'phone', label: 'Call', note: `(${vendor_name})`, act: open }];
    if (only === 'message' && !another)
      return [{ icon: 'mail', label: 'Message', note: vendor_name, act: open }];
    const act = only && !another ? open : () => selectVendorAction(this.parent, vendor, open);
    return [{ icon: 'phone', label: 'Msg/Call', note: `(${vendor_name})`, act }];
  }

  // What it shows

  private _states(): Markup[] {
    const it = this._data;
    const state = (isSo: unknown, icon: string, word: string, look = '') =>
      isSo ? markup`<span class="ui-state ${look}"><ui-icon name="${icon}"></ui-icon>${word}</span> ` : [];
    const isCritical = this._isCritical;
    return [
      state(isUnanswered(it), 'critical', 'Critical', 'ui-bad'),
      state(it.escalated_ind, 'leave', 'Escalated', 'ui-warn'),
      state(isCritical && it.rejected_ind, 'forbidden', 'Rejected', 'ui-bad'),
      state(isCritical && it.acknowledged_ind, 'check', 'Acknowledged', 'ui-good'),
      state(isCritical && it.was_forwarded_ind, 'forward', 'Forwarded to you'),
      state(isCritical && it.forwarded_ind, 'arrow-right', 'Forwarded'),
      state(!isCritical && isMuted(it.subscribe), 'muted', 'Muted'),
      state(it.modified_ind, 'corrected', 'Outdated', 'ui-bad'), // another alert has the right value
      state(it.is_modified_ind, 'corrected', 'Corrected', 'ui-bad'),
      state(it.followup_tag_ind, 'flag', 'Follow-up'),
    ].flat();
  }

  /** Most alerts have it: it comes last. */
  private _bell(): MarkupPart {
    const rings = !this._isCritical && !isMuted(this._data.subscribe);
    return rings && markup` <ui-icon name="bell" class="ui-soft" aria-label="Not muted"></ui-icon>`;
  }

  /** The site's own, in place of the title. */
  private _ownLines(): Markup | undefined {
    const { tpl_inbox_text_1, tpl_inbox_text_2 } = this._data;
    const first = tpl_inbox_text_1 && decodeAndValidateHTML(tpl_inbox_text_1);
    const second = tpl_inbox_text_2 && decodeAndValidateHTML(tpl_inbox_text_2);
    if (!first) return undefined;
    const line = (text: Markup) =>
      markup`<span class="k7r-dm-alert-line ${siteGround(text)}">${withoutControls(text)}</span>`;
    return markup`${line(first)}${second && markup`<br>${line(second)}`}`;
  }

  private _title(): MarkupPart {
    const { reminder_type, reminder_title, reminder_subtitle, events, regarding } = this._data;
    switch (reminder_type) {
      case 'NOTE': {
        const { desc } = mainEventOf(this._data) ?? { desc: reminder_title }; // the one that a tap opens
        const subtitle = reminder_subtitle !== desc && reminder_subtitle;
        return markup`<b class="k7r-dm-alert-note">${desc}</b>${subtitle && markup`<br>${subtitle}`}`;
      }
      case 'RESULT':
        return events.length > 0 ? this._results() : reminder_title;
      case 'GENERAL_ALERT':
      case 'ORDER':
        return reminder_title;
      case 'MEDICATION':
        return `${reminder_subtitle} given${regarding.display_name && ` for ${regarding.display_name}`}`;
      default:
        return '';
    }
  }

  /** The gravest is read first. Each is named, unless it is the same once more. */
  private _results(): Markup[] {
    const { events } = this._data;
    const sorted = byGravity(events, normalcyOf);
    return sorted.map((event, index) => {
      const isSame = event.desc === sorted[index - 1]?.desc;
      const performer = event.performed_by || events[0]?.performed_by;
      const value = withNormalcy(`${event.value} ${event.units}`.trim(), normalcyOf(event));
      const date = dateOf(this.parent, event.performed_dt_tm, 'MM/DD HH:mm');
      return markup`${!isSame && markup`${index > 0 && markup`<br>`}<b>${event.desc}</b> `}${value}${date && ` on ${date}`}${performer && ` by ${performer}`}. `;
    });
  }
}

/** They would end the button in which the row's text stands. */
function withoutControls(text: Markup): Markup {
  const content = document.createElement('div');
  content.append(text.toFragment());
  for (const control of content.querySelectorAll('a, button, input, label, select, summary, textarea'))
    control.replaceWith(...control.childNodes);
  return sanitise(content.innerHTML);
}
