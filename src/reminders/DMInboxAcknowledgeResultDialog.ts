import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { Entry } from '../app/requests/journal';
import { isUnset } from '../app/requests/reading';
import type { Verdict } from '../app/requests/store';
import { blockEnter } from '../chart/blockEnter';
import { tellDropped } from '../chart/tellDropped';
import { textIn } from '../chart/textIn';
import { fromField, shownDate, today, toField } from '../fields/eventDates';
import { onDayPicked } from '../fields/pickDate';
import { type ComponentDefaults, whenTrue } from '../framework';
import { taskFor } from '../records/taskFor';
import { screenClass } from '../start';
import { type Markup, markup } from '../ui';
import { type CriticalPageData, CriticalResultPage } from './CriticalResultPage';
import type { CriticalResultDialogData } from './criticalResult';
import template from './DMInboxAcknowledgeResultDialog.html?raw';
import { EarlierAnswers } from './EarlierAnswers';
import { MessageCenterReminder, type WrittenReminder } from './MessageCenterReminder';

type FollowUp = 'ADD-TASK' | 'ADD-REMINDER' | 'NONE';

interface AcknowledgeData extends CriticalPageData, WrittenReminder {
  acknowledge_actions: FollowUp[];
  all_required_done: boolean;
  /** True once the server has stored it. */
  is_acknowledge_action_confirmed: boolean | null;
}

const defaults: ComponentDefaults<DMInboxAcknowledgeResultDialog> = {
  templates: { k7r_tpl_dm_inbox_acknowledge_result_dialog: template },
  uiBindings: {
    acknowledge_actions: ['.k7r-dm-followup'],
    reminder_custom_option_date: ['.k7r-dm-reminder-due'],
    is_acknowledge_action_confirmed: ['.k7r-dm-followup'],
    all_required_done: ['.k7r-jq-dm-page-footer'],
    is_sending: ['.k7r-jq-dm-page-footer'],
  },
  data: {
    acknowledge_actions: [],
    reminder_subject: '',
    reminder_desc: '',
    reminder_custom_option_date: '',
    all_required_done: false,
    is_sending: false,
    is_acknowledge_action_confirmed: null,
  },
};

const followUps: { value: FollowUp; label: string }[] = [
  { value: 'ADD-TASK', label: 'Add to Task List' },
  { value: 'ADD-REMINDER', label: 'Add Reminder to Message Center' },
  { value: 'NONE', label: 'None' },
];

/** In their stored form. */
const subject_limit = 50;
const details_limit = 250;

/** On this page a clinician takes over a critical result, and says what shall follow. */
export class DMInboxAcknowledgeResultDialog extends CriticalResultPage<AcknowledgeData> {
  readonly stored = whenTrue(this.data, 'is_acknowledge_action_confirmed');
  private readonly _earlier = new EarlierAnswers(this, 'acknowledge');
  /** What shall follow. A lock of the app would forget it. */
  private readonly _task = new Entry('Task', this._data.encntr_id);
  private readonly _reminder = new MessageCenterReminder(this);
  private _isComplete = false;

  constructor(parent: DAXELMobile, data: CriticalResultDialogData) {
    super('DMInboxAcknowledgeResultDialog', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { reminder_type, reminder_subtitle: line, performed_by, ...data } = this._data;
    const isNote = reminder_type === 'NOTE';
    const kind = isNote ? 'Note' : 'Result';
    const { const_mobile_inbox_enable_add_reminder_btn_acknowledge_critical_popup: offersReminder } =
      this.parent.config;
    const form = this.renderTemplate('k7r_tpl_dm_inbox_acknowledge_result_dialog', {
      ...data,
      kind,
      is_acknowledged: data.is_acknowledge_action_confirmed,
      choices: followUps
        .filter(
          ({ value }) => value !== 'ADD-REMINDER' || isUnset(offersReminder) || Number(offersReminder) !== 0,
        )
        .map(choice => ({ ...choice, is_chosen: this._wants(choice.value) })),
      wants_reminder: this._wants('ADD-REMINDER'),
      due_date: this._dueDate,
      due_field: toField(data.reminder_custom_option_date), // preset, today could not be picked: nothing would change
      today: toField(today()),
    });
    this._setupEvents(form);
    const title = `Acknowledge Critical ${kind}`;
    const by = isNote ? performed_by : '';
    return this._renderPage({ title, canConfirm: data.all_required_done, line, by }, form);
  }

  _setupEvents(form: HTMLElement): void {
    const { _data: data } = this;
    for (const box of form.querySelectorAll<HTMLInputElement>('[name="followup"]'))
      box.addEventListener('change', () => this._choose(box.value as FollowUp));
    const subject = part(form, '#k7r-dm-reminder-subject', HTMLInputElement);
    subject.addEventListener('input', () => {
      data.reminder_subject = textIn(subject, subject_limit);
    });
    const details = part(form, '#k7r-dm-reminder-desc', HTMLTextAreaElement);
    details.addEventListener('input', () => {
      data.reminder_desc = textIn(details, details_limit);
      this._validateRequiredFields();
    });
    blockEnter(details);
    const due = part(form, '#k7r-dm-reminder-due', HTMLInputElement);
    onDayPicked(due, day => {
      if (!day || day >= toField(today())) this.data.reminder_custom_option_date = fromField(day);
      else due.value = toField(data.reminder_custom_option_date);
    });
  }

  private get _dueDate(): string {
    const { reminder_custom_option_date: date } = this._data;
    return date && shownDate(this.parent, date).replaceAll('/', '-');
  }

  private _wants(followUp: FollowUp): boolean {
    return this._data.acknowledge_actions.includes(followUp);
  }

  private get _lacksReminder(): boolean {
    return this._wants('ADD-REMINDER') && !this._reminder.isStored;
  }

  /** "None" stands alone. */
  private _choose(followUp: FollowUp): void {
    this._earlier.look();
    const others = this._data.acknowledge_actions.filter(it => it !== followUp && it !== 'NONE');
    if (this._wants(followUp)) this.data.acknowledge_actions = others;
    else this.data.acknowledge_actions = followUp === 'NONE' ? ['NONE'] : [...others, followUp];
    this._validateRequiredFields();
  }

  _validateRequiredFields(): void {
    const { acknowledge_actions, reminder_desc } = this._data;
    if (this._lacksReminder && reminder_desc) this._reminder.draft.begin();
    else this._reminder.draft.strike();
    this.data.all_required_done =
      acknowledge_actions.length > 0 && (!this._wants('ADD-REMINDER') || reminder_desc !== '');
  }

  protected override _confirm(): void {
    if (this._data.is_acknowledge_action_confirmed) void this._send();
    else void this._earlier.send(() => void this._send());
  }

  /** Who goes back reads what shall have followed and does not: the alert has left the inbox by then. */
  protected override _destroy(): void {
    const { is_sending, is_acknowledge_action_confirmed, reminder_desc, patient_name } = this._data;
    if (is_sending || this.parent.session.ended) return;
    const isMissed = this._lacksReminder || this._wants('ADD-TASK');
    if (!this._isComplete && is_acknowledge_action_confirmed && isMissed) {
      this.parent.showNotification(
        markup`${this.whose}
          ${this._lacksReminder && markup`<p>${this._reminder.whatIsLeft}</p>`}
          ${this._wants('ADD-TASK') && noTask}`,
        { type: 'warning', untilRead: true },
      );
      this._forgetDrafts(true);
    } else {
      this._forgetDrafts(false);
      if (this._lacksReminder && reminder_desc)
        tellDropped(this.parent, patient_name, `the reminder "${reminder_desc}"`);
    }
  }

  /** `isTold`: a message about them has just opened. They are kept until it has been read. */
  private _forgetDrafts(isTold: boolean): void {
    for (const draft of [this._task, this._reminder.draft])
      if (isTold) draft.tell();
      else draft.strike();
  }

  /** What has been stored at an earlier try is not sent again. */
  private async _send(): Promise<void> {
    const { _data, parent } = this;
    const wantsReminder = this._wants('ADD-REMINDER');
    const wantsTask = this._wants('ADD-TASK');
    if (wantsTask) this._task.begin();
    const [acknowledged, reminded] = await this._cover(
      Promise.all([
        _data.is_acknowledge_action_confirmed ? done : this._acknowledge(),
        this._lacksReminder ? this._reminder.store() : done,
      ]),
    );
    const isLeft = this.signal.aborted;
    this._isComplete = acknowledged.outcome === 'done' && reminded.outcome === 'done';
    const opensTask = this._isComplete && wantsTask && this._isOnScreen;
    const losesTask = wantsTask && !opensTask && (this._isComplete || isLeft);
    const type = acknowledged.outcome === 'done' ? 'warning' : 'error';
    const about = `acknowledge ${_data.reminder_id}`;
    parent.showNotification(
      markup`${this.whose}${outcomeTexts(acknowledged, reminded, wantsReminder)}${losesTask && noTask}
        ${!this._isComplete && markup`<small>Error: ${parent.errorCode}</small>`}`,
      this._isComplete && !losesTask
        ? { type: 'success', about }
        : { type, about, timeout: 8000, untilRead: !this._isOnScreen },
    );
    if (isLeft) this._forgetDrafts(true);
    else if (this._isComplete) this._leave();
    if (opensTask) this._openTask();
  }

  private async _acknowledge(): Promise<Verdict> {
    const { reminder_id, event_id, user_id } = this._data;
    const request = {
      reminder_id,
      event_id,
      user_id,
      dismissed_ind: 1,
      update_message_center_ind: 1,
      acknowledge_prsnl_id: user_id,
    } as const;
    const isThere = () => this._isMarked('acknowledged_ind');
    const verdict = await this._store('_acknowledge', '/reminder/critical/acknowledge', request, isThere);
    if (verdict.outcome === 'done') this.data.is_acknowledge_action_confirmed = true;
    return verdict;
  }

  private _openTask(): void {
    const { person_id, encntr_id, performed_by } = this._data;
    const AddTask = screenClass('DMAddTask');
    const task_desc = taskFor(`${this._event} ${performed_by}`.trim());
    const task = { person_id: person_id || null, encntr_id: encntr_id || null, task_desc };
    this.parent.openPage(new AddTask(this.parent, task, { isWanted: true }).render(), null, true);
  }
}

const noTask = markup`<p>No task has been added.</p>`;
const done: Verdict = { outcome: 'done', words: '' };

function outcomeTexts(acknowledged: Verdict, reminded: Verdict, wantsReminder: boolean): Markup {
  const tell = (title: string, ...lines: (string | false)[]) =>
    markup`<p><b><big>${title}</big></b></p>${lines.filter(Boolean).map(line => markup`<p>${line}</p>`)}`;
  const again = [
    'Please verify your internet connection is active and try again.',
    'If this error persists, please contact IT Services.',
  ];
  const [isAcknowledged, isReminded] = [acknowledged, reminded].map(({ outcome }) => outcome === 'done');
  if (isAcknowledged && isReminded)
    return wantsReminder
      ? tell(
          'Reminder acknowledged + Message-Center Reminder added.',
          'The reminder has been acknowledged successfully and another reminder has been added to your message-center.',
        )
      : tell('Reminder acknowledged.', 'The reminder has been acknowledged successfully.');
  if (isAcknowledged)
    return tell('Reminder acknowledged.', 'Failed to create another reminder.', reminded.words, ...again);
  if (isReminded)
    return tell(
      'Failed to acknowledge the reminder.',
      acknowledged.words,
      wantsReminder && 'The reminder in your message-center has been added.',
      ...again,
    );
  const title = 'Failed to acknowledge the reminder and to create another reminder.';
  return tell(title, acknowledged.words, ...again);
}
