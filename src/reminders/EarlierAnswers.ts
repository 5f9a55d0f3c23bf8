import { tryAsk } from '../app/requests/ask';
import { markup } from '../ui';
import type { CriticalResultPage } from './CriticalResultPage';
import { answersIn, readHistory, sentenceOf } from './history';
import type { ReminderHistoryEntry } from './resources';

/** What others, or the user elsewhere, have answered to an alert since it came. */
export class EarlierAnswers {
  private _found = Promise.resolve<ReminderHistoryEntry[]>([]);
  private _lookedAt = 0;
  private _isDecided = false;

  constructor(private readonly _page: CriticalResultPage) {}

  /** While the user still fills in the page: then nobody waits for it. */
  look(): void {
    this._lookedAt = Date.now();
    this._found = this._find();
  }

  /** The user reads of them, and says whether their own answer shall go out all the same: only then `send` runs. */
  async send(verb: 'acknowledge' | 'reject', send: () => void): Promise<void> {
    const { _page: page } = this;
    const { parent } = page;
    if (Math.abs(Date.now() - this._lookedAt) > 30_000) this.look();
    const uncover = parent.showLoad(page.jqDom);
    const answers = await this._found;
    uncover();
    if (answers.length === 0 || this._isDecided) {
      send();
      return;
    }
    const dateOf = (answer: ReminderHistoryEntry) =>
      parent.daxelMobileUtilities._parseAndFormatDateContent(answer.activity_dt_tm);
    const question = markup`${page.whose}
      ${answers.map(answer => markup`<p>${sentenceOf(answer)}<br>${dateOf(answer)}</p>`)}
      <p>Do you want to ${verb} it all the same?</p>`;
    parent.showConfirm(question, true, isWanted => {
      this._isDecided = Boolean(isWanted);
      if (isWanted) send();
      else {
        parent.closePage(page.jqDom);
        parent.mediator.broadcast('RefreshInboxList');
      }
    });
  }

  /** None when it can't be told. The page may have been left by then, and the user's answer goes out all the same. */
  private async _find(): Promise<ReminderHistoryEntry[]> {
    const { parent, className, _data: data } = this._page;
    const { reminder_id } = data;
    const options = { timeout: 5000 };
    const asker = { parent, className };
    const reply = await tryAsk(asker, '_find', '/reminder/history/get', { reminder_id }, options);
    return answersIn(readHistory(reply?.history), data);
  }
}
