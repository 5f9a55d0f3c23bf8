import type { DAXELMobile } from '../app/DAXELMobile';
import { DMConfirmPopup } from '../app/dialogs/DMConfirmPopup';
import { isOnScreen } from '../app/pages/pageCopies';
import { findForWish } from '../app/pages/wishes';
import { store } from '../app/requests/store';
import { copyOf, observable } from '../framework';
import { clearNotifications } from '../inboxitems/clearNotifications';
import { isUnanswered } from '../inboxitems/items';
import type { DMClinicalNoteViewer } from '../messagecenter/DMClinicalNoteViewer';
import type { AddTaskOptions } from '../patients/DMAddTask';
import { isSameRecord } from '../records/records';
import { _convertAsciiToChar } from '../records/storedText';
import { taskFor } from '../records/taskFor';
import { screenClass } from '../start';
import { announce, pages } from '../ui';
import type { CriticalResultPage } from './CriticalResultPage';
import { type CriticalResultDialogData, criticalResultOf } from './criticalResult';
import { currentState } from './currentState';
import { DMInboxAcknowledgeResultDialog } from './DMInboxAcknowledgeResultDialog';
import { DMInboxForwardDialog } from './DMInboxForwardDialog';
import { DMInboxMuteNotificationRulePopup } from './DMInboxMuteNotificationRulePopup';
import { DMInboxRejectResultDialog } from './DMInboxRejectResultDialog';
import { DMInboxReminderHistoryDialog } from './DMInboxReminderHistoryDialog';
import { DMReminderPopup } from './DMReminderPopup';
import type { ReminderChange } from './events';
import { mainEventOf } from './gravity';
import { popupDataOf } from './popupData';
import {
  encounterOf,
  isMuted,
  type ReminderRecord,
  type ReminderSubscription,
  readSubscription,
  withMute,
} from './records';
import type { StateChange } from './resources';
import { aboutOf, dateOf, subscriptionUpdated } from './texts';

/** What the screens that list alerts differ in. */
interface ReminderHost {
  /** For the reports of failures. */
  className: string;
  /** What a task about the alert is called. */
  taskTextOf(reminder: ReminderRecord): string;
  /** Nothing is left to do with it. */
  remove?(reminder: ReminderRecord): void;
}

type EventType = CriticalResultDialogData['event_type'];

/**
 * All that a user does with one alert, from its list or from the pages that it opens. Each of these works for the record
 * that it was opened for, whatever the list shows by then. What the server has stored goes into that record, and is told
 * as `ReminderChanged` to whoever has loaded the alert anew since.
 */
export class ReminderActions {
  readonly className: string;

  constructor(
    readonly parent: DAXELMobile,
    readonly reminder: ReminderRecord,
    private readonly _host: ReminderHost,
  ) {
    this.className = _host.className;
  }

  /** As a tap on it does: on its site's own page, if it has one. */
  async open(): Promise<void> {
    if (this.reminder.subscribe.rcs_ind === 1) this.openRichContent();
    else if (!(await this.openStandard())) return;
    if (this.reminder.read_ind === 0) void this.setRead(true);
  }

  openRichContent(): void {
    const RichContent = screenClass('DMRichContentServicesDialog');
    const page = new RichContent(this.parent, this.reminder);
    const onOpenStandardRemimnderDialog = (reminder: ReminderRecord) =>
      void new ReminderActions(this.parent, reminder, this._host).openStandard();
    // One name for all alerts: the newest answers, and nobody else. The page has been left by then.
    this.parent.mediator.add('ReminderActions', { onOpenStandardRemimnderDialog });
    this.parent.openPage(page.render(), null, true);
  }

  /** False when the user has turned to something else before it could open: it has not been read. */
  async openStandard(): Promise<boolean> {
    if (this.reminder.reminder_type !== 'NOTE' || !mainEventOf(this.reminder)) return this._openPopup();
    this._openNote();
    return true;
  }

  acknowledge(event_type: EventType = ''): void {
    const page = new DMInboxAcknowledgeResultDialog(this.parent, this._criticalResult(event_type));
    this._openCritical(page, { acknowledged_ind: 1, dismissed_ind: 1 });
  }

  reject(event_type: EventType = ''): void {
    const page = new DMInboxRejectResultDialog(this.parent, this._criticalResult(event_type));
    this._openCritical(page, { rejected_ind: 1, dismissed_ind: 1 });
  }

  forward(): void {
    const page = new DMInboxForwardDialog(this.parent, this._criticalResult(''));
    this._openCritical(page, { forwarded_ind: 1 });
  }

  addTask(options: AddTaskOptions = {}): void {
    const { regarding } = this.reminder;
    const task = {
      person_id: regarding.person_id || null,
      encntr_id: encounterOf(regarding) || null,
      task_desc: taskFor(this._host.taskTextOf(this.reminder)),
    };
    const AddTask = screenClass('DMAddTask');
    this.parent.openPage(new AddTask(this.parent, task, options).render(), null, true);
  }

  openHistory(): void {
    const { reminder_id, regarding } = this.reminder;
    const alert = { reminder_id, whose: regarding.display_name, about: aboutOf(this.parent, this.reminder) };
    const page = new DMInboxReminderHistoryDialog(this.parent, alert);
    this.parent.openPage(page.render(), null, true);
  }

  /** `name`: what the subscription is called. */
  mute(name = this.reminder.subscribe.description): void {
    const { reminder_id, regarding, subscribe } = this.reminder;
    const { subscribe_id, type, encntr_id, qual_activity } = subscribe;
    const isNewPatient = type === 'NEW_PATIENT' || qual_activity === 'NEW_PATIENT';
    const popup = new DMInboxMuteNotificationRulePopup(this.parent, {
      reminder_id,
      subscribe_id,
      person_id: regarding.person_id,
      patient_name: regarding.display_name,
      subscription_name: isNewPatient ? 'New patient added to list' : _convertAsciiToChar(name),
      subscription_type: type,
      encntr_id,
      subscribe_data: copyOf(subscribe),
    });
    this.parent.showPopup(popup.render(), true);
    void popup.muted.then(subscription => this._changeMute(subscription, 1));
  }

  async unmute(): Promise<void> {
    const wanted = withMute(copyOf(this.reminder.subscribe), { mute_ind: 0 });
    const storing = store(this, 'unmute', '/notify/subscription/mute', wanted, {
      items: [this._item],
      isDone: ({ status }) => status === 'OK',
      look: this._look(({ subscribe }) => subscribe !== undefined && !isMuted(subscribe)),
      failed: 'Failed to unmute the subscription.',
    });
    const { isDone, reply } = await this.parent.coverWhile(storing);
    if (!isDone) return;
    const [stored] = reply?.list ?? [];
    this._changeMute(stored ? readSubscription(stored) : wanted, 0);
    this._tellUnmuted();
  }

  /** Ends whatever has muted it for the user: for pages that know only that. */
  async endMute(): Promise<void> {
    const { subscribe } = this.reminder;
    const request = { subscribe_id: subscribe.subscribe_id };
    const storing = store(this, 'endMute', '/subscriptions/user/mute/delete', request, {
      items: [this._item],
      look: this._look(({ mute_ind }) => mute_ind === 0),
      failed: 'Failed to unmute the subscription.',
    });
    const { isDone } = await this.parent.coverWhile(storing);
    if (!isDone) return;
    this._changeMute(withMute(copyOf(subscribe), { mute_ind: 0 }), 0);
    this._tellUnmuted();
  }

  async setDismissed(isDismissed: boolean): Promise<boolean> {
    const failed = `Failed to ${isDismissed ? 'dismiss' : 'restore'} the subscription.`;
    const isDone = await this._update({ dismissed_ind: Number(isDismissed) }, { failed, covers: true });
    if (isDone) announce(isDismissed ? 'Dismissed' : 'Restored');
    return isDone;
  }

  async setFollowUp(isFlagged: boolean): Promise<boolean> {
    const followup_tag_ind = Number(isFlagged);
    const failed = `Failed to ${isFlagged ? 'flag' : 'unflag'} the alert for follow-up.`;
    const isDone = await this._update({ followup_tag_ind }, { failed, covers: true });
    if (isDone)
      this.parent.mediator.broadcast('TagIndicatorChanged', [this.reminder.reminder_id, followup_tag_ind]);
    return isDone;
  }

  /** `isAsked`: the user wanted just this, and hears of a failure. */
  async setRead(isRead: boolean, { isAsked = false } = {}): Promise<boolean> {
    const failed = isAsked ? `Failed to mark the alert as ${isRead ? 'read' : 'unread'}.` : undefined;
    const isDone = await this._update({ read_ind: Number(isRead) }, { failed, covers: isAsked });
    if (!isDone) return false;
    this.parent.mediator.broadcast('RefreshInboxMessageCenter');
    return true;
  }

  // Opening

  private async _openPopup(): Promise<boolean> {
    const { parent, reminder } = this;
    const popup = new DMReminderPopup(parent, popupDataOf(parent, reminder));
    void popup.criticalAction.then(action => {
      if (action === 'ACKNOWLEDGE') this.acknowledge();
      if (action === 'REJECT') this.reject();
      if (action === 'FORWARD') this.forward();
    });
    void popup.endorsed.then(() => this._host.remove?.(reminder));
    popup.render();
    // Its buttons would move under the finger when the patient's details come; but a slow network must not keep it back.
    const longEnough = new Promise<void>(resolve => void parent.session.after(3000, resolve));
    const ready = Promise.race([popup.whenReady().catch(() => {}), longEnough]);
    const isWanted = (await findForWish(this, () => ready.then(() => true))) ?? false;
    if (isWanted) parent.showPopup(popup.jqDom, true);
    else popup.destroy();
    return isWanted;
  }

  private _openNote(): void {
    const { parent, reminder } = this;
    const { regarding, reminder_class, reminder_dt_tm, resent_ind, modified_ind } = reminder;
    const ClinicalNoteViewer = screenClass('DMClinicalNoteViewer');
    const viewer = new ClinicalNoteViewer(parent, {
      subscribe_id: reminder.subscribe_id || null,
      reminder_class,
      person_id: regarding.person_id,
      encntr_id: encounterOf(regarding),
      encntr_class: regarding.encntr_class,
      person_name: regarding.display_name,
      event_id: mainEventOf(reminder)?.event_id ?? 0,
      resent: resent_ind,
      modified: modified_ind,
      note_modified_dt_tm: dateOf(parent, reminder_dt_tm, 'MM/DD HH:mm'),
    });
    const list = pages.active;
    parent.openPage(viewer.render(), null, true);
    void this._followCriticalActions(viewer);
    void viewer.endorsed.then(({ action, isLast }) => {
      if (!isLast || isUnanswered(reminder)) return;
      // The viewer goes back first.
      parent.session.after(400, () => isOnScreen(list) && this._askToDismiss(action));
    });
  }

  private async _followCriticalActions(viewer: DMClinicalNoteViewer): Promise<void> {
    while (!viewer.signal.aborted) {
      if ((await viewer.criticalAction()) === 'ACKNOWLEDGE') this.acknowledge('CLINICAL-VIEWER');
      else this.reject('CLINICAL-VIEWER');
    }
  }

  private async _askToDismiss(action: string): Promise<void> {
    const popup = new DMConfirmPopup(this.parent, {
      title: `Document ${action.toLowerCase()}ed correctly`,
      text: 'Do you want to remove this document from the Notify inbox folder?',
    });
    this.parent.showPopup(popup.render(), true);
    await popup.confirmed;
    const failed = 'Failed to dismiss the document.';
    if (await this._update({ dismissed_ind: 1 }, { failed, covers: true }))
      this.parent.mediator.broadcast('RefreshInboxMessageCenter');
  }

  /** `change`: what the server has stored once the page has done its work. */
  private _openCritical(page: CriticalResultPage, change: ReminderChange): void {
    this.parent.openPage(page.render(), null, true);
    void page.stored.then(() => this._change(change));
  }

  private _criticalResult(event_type: EventType): CriticalResultDialogData {
    return criticalResultOf(this.parent, this.reminder, event_type);
  }

  // What the server stores

  private async _update(
    change: StateChange,
    { failed, covers }: { failed?: string; covers: boolean },
  ): Promise<boolean> {
    const request = { reminder_id: this.reminder.reminder_id, ...change };
    const storing = store(this, '_update', '/reminder/update', request, {
      items: [{ ...this._item, id: JSON.stringify(request) }],
      failed,
      look: covers ? this._look(now => isSameRecord(change, now)) : undefined,
    });
    const { isDone } = await (covers ? this.parent.coverWhile(storing) : storing);
    if (isDone) this._change(change);
    return isDone;
  }

  /** When no answer has come: what is shown is as the server has it by now. */
  private _look(isDone: (now: ReminderChange) => boolean) {
    return async <T>(items: T[]): Promise<T[]> => {
      const now = await currentState(this.parent, this.reminder);
      if (now) this._change(now);
      return now && isDone(now) ? items : [];
    };
  }

  /** What has been read, answered or dismissed does not go on waiting among the phone's notifications. */
  private _change(change: ReminderChange): void {
    Object.assign(observable(this.reminder), change);
    if (change.read_ind === 1 || change.dismissed_ind === 1) clearNotifications(this.parent, this.reminder);
    this.parent.mediator.broadcast('ReminderChanged', [this.reminder.reminder_id, change]);
  }

  private _changeMute(subscription: ReminderSubscription, mute_ind: number): void {
    this._change({ mute_ind, subscribe: copyOf(subscription) });
  }

  private _tellUnmuted(): void {
    this.parent.showNotification(subscriptionUpdated('unmuted'), { type: 'success' });
  }

  /** Whose alert it is, for the messages about a failure. */
  private get _item(): { id: number; name: string; encntr_id: number } {
    const { reminder_id: id, regarding, reminder_title } = this.reminder;
    return { id, name: regarding.display_name || reminder_title, encntr_id: encounterOf(regarding) };
  }
}
