import { Entry, mayBeDone } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import type { Verdict } from '../app/requests/store';
import { today } from '../fields/eventDates';
import { NewMessages } from '../messagecenter/NewMessages';
import { _convertAsciiToChar } from '../records/storedText';
import type { CriticalPageData, CriticalResultPage } from './CriticalResultPage';

/** What the user says of it on the page. */
export interface WrittenReminder {
  reminder_subject: string;
  reminder_desc: string;
  /** "MM-DD-YYYY", once one has been picked. */
  reminder_custom_option_date: string;
}

const resource = '/message_center/reminder/create';
const normalcies: Partial<Record<number, string>> = { 1: 'Abnormal', 3: 'Abnormal', 4: 'Critical' };

/**
 * A message to oneself about a critical result. It can be changed between two tries: with other words, or for another day,
 * than what has been stored it is one more.
 */
export class MessageCenterReminder {
  readonly draft: Entry;
  /** As it was written at the last try, and when the server stored it. */
  private _sent = '';
  private _stored = '';
  /** Among them it is looked for when no answer has come. */
  private _messages: NewMessages;

  constructor(private readonly _page: CriticalResultPage<CriticalPageData & WrittenReminder>) {
    const { encntr_id, reminder_id } = _page._data;
    this.draft = new Entry('Reminder', encntr_id);
    this._messages = new NewMessages(_page.parent, !mayBeDone(resource, reminder_id));
  }

  /** Just as it is written now. */
  get isStored(): boolean {
    return this._stored === this._written;
  }

  async store(): Promise<Verdict> {
    const { _page: page, _written: written } = this;
    const request = this._makeRequest();
    if (this._sent && this._sent !== written) {
      this._messages = new NewMessages(page.parent, true); // the former one may hold the same words
      await this._messages.whenRead;
    }
    this._sent = written;
    this._messages.startSending();
    const isThere = () => this._isListed(request.text);
    const verdict = await page._store('_createReminder', resource, request, isThere, this.draft);
    if (verdict.outcome === 'done') this._stored = written;
    return verdict;
  }

  /** For who gives it up while it is not stored as it is written. */
  get whatIsLeft(): string {
    if (mayBeDone(resource, this._page._data.reminder_id))
      return 'It is not known whether the reminder has been added to your message-center.';
    return this._stored
      ? 'The reminder has been added to your message-center, but not as you have changed it.'
      : 'No reminder has been added to your message-center.';
  }

  private get _written(): string {
    const { reminder_subject, reminder_desc, reminder_custom_option_date } = this._page._data;
    return JSON.stringify([reminder_subject, reminder_desc, reminder_custom_option_date]);
  }

  private _makeRequest(): RequestOf<typeof resource> {
    const { parent, _data: data } = this._page;
    const acknowledged = parent.daxelMobileUtilities._parseAndFormatDateContent(today());
    const resulted = data.event_dt_tm.replaceAll('/', '-'); // in the site's order already
    return {
      user_id: data.user_id,
      encntr_id: data.encntr_id,
      person_id: data.person_id,
      action_person_id: data.user_id,
      recipient_person_id: data.user_id,
      subject: `Critical Result Reminder for Patient ${data.patient_name}`,
      text: data.reminder_desc,
      note_subject: data.reminder_subject,
      acknowledge_dt_tm: acknowledged,
      notification_dt_tm: resulted,
      res_collection_dt_tm: acknowledged,
      res_dt_tm: resulted,
      res_title: data.event_desc,
      res_val: data.event_value,
      res_normalcy: normalcies[data.status_ind] ?? 'Normal',
      due_dt_tm: data.reminder_custom_option_date || undefined,
    };
  }

  /** Whether the user's messages hold this one about the patient since it was sent. */
  private _isListed(text: string): Promise<boolean> {
    const { user_id, person_id } = this._page._data;
    return this._messages.hold(
      it =>
        it.sender_id === user_id &&
        it.person_id === person_id &&
        _convertAsciiToChar(it.message_detail.msg_text).includes(text),
    );
  }
}
