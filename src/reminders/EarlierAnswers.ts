import { tryAsk } from '../app/requests/ask';
import { type Entry, entryOf } from '../app/requests/journal';
import { markup } from '../ui';
import type { CriticalResultPage } from './CriticalResultPage';
import { answersIn, readHistory, sentenceOf } from './history';
import type { ReminderHistoryEntry } from './resources';

type Verb = 'acknowledge' | 'reject';

/** What others, or the user elsewhere, have answered to an alert since it came. */
export class EarlierAnswers {
  private _found = Promise.resolve<ReminderHistoryEntry[]>([]);
  private _lookedAt = 0;
  private _isDecided = false;

  constructor(
    private readonly _page: CriticalResultPage,
    private readonly _verb: Verb,
  ) {}

  /** While the user still fills in the page: then nobody waits for it. */
  look(): void {
    // The history may lack what is still being sent.
    this._lookedAt = this._other.isUnderWay ? 0 : Date.now();
    this._found = this._find();
  }

  /** The user reads of them, and says whether their own answer shall go out all the same: only then `send` runs. */
  async send(send: () => void): Promise<void> {
    const { _page: page, _verb: verb, _other: other } = this;
    const { parent } = page;
    if (other.isUnderWay) {
      const message = markup`${page.whose}<p>It is still being sent: ${other.what}.</p>`;
      parent.showNotification(message, { type: 'warning' });
      return;
    }
    const answer = this._entryOf(verb);
    answer.begin(); // a lock may come before it is sent
    if (Math.abs(Date.now() - this._lookedAt) > 30_000) this.look();
    const answers = await page._cover(this._found); // who leaves now has sent it
    if (answers.length === 0 || this._isDecided) {
      send();
      return;
    }
    const dateOf = ({ activity_dt_tm }: ReminderHistoryEntry) =>
      parent.daxelMobileUtilities._parseAndFormatDateContent(activity_dt_tm);
    const question = markup`${page.whose}
      ${answers.map(it => markup`<p>${sentenceOf(it)}<br>${dateOf(it)}</p>`)}
      <p>Do you want to ${verb} it all the same?</p>`;
    parent.showConfirm(question, true, isWanted => {
      this._isDecided = Boolean(isWanted);
      if (isWanted) send();
      else {
        if (!answer.mayBeDone) answer.strike();
        parent.closePage(page.jqDom);
        parent.mediator.broadcast('RefreshInboxList');
      }
    });
  }

  private _entryOf(verb: Verb): Entry {
    const { reminder_id, encntr_id } = this._page._data;
    return entryOf(`/reminder/critical/${verb}`, { encntr_id }, reminder_id);
  }

  /** Sent at the same time, either could be stored last. */
  private get _other(): Entry {
    return this._entryOf(this._verb === 'reject' ? 'acknowledge' : 'reject');
  }

  /** None when it can't be told. The page may have been left by then, and the user's answer goes out all the same. */
  private async _find(): Promise<ReminderHistoryEntry[]> {
    const { parent, className, _data: data } = this._page;
    const { reminder_id } = data;
    const options = { timeout: 10_000 }; // it began while the page was filled in
    const asker = { parent, className };
    const reply = await tryAsk(asker, '_find', '/reminder/history/get', { reminder_id }, options);
    return answersIn(readHistory(reply?.history), data);
  }
}
