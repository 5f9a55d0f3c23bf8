import { onReturn } from '../app/foreground';
import { tryAsk } from '../app/requests/ask';
import { markup } from '../ui';
import type { CriticalResultPage } from './CriticalResultPage';
import { answersIn, readHistory, sentenceOf } from './history';
import type { ReminderHistoryEntry } from './resources';

/**
 * What others, or the user elsewhere, have answered to an alert since it came. It is looked for while the user fills in
 * the page, so that nobody waits for it, and again when the phone comes out of a pocket.
 */
export class EarlierAnswers {
  private _found: Promise<ReminderHistoryEntry[]>;

  constructor(private readonly _page: CriticalResultPage) {
    this._found = this._find();
    _page.own(
      onReturn(() => {
        this._found = this._find();
      }),
    );
  }

  /** The user reads of them, and says whether their own answer shall go out all the same: only then `send` runs. */
  async send(verb: 'acknowledge' | 'reject', send: () => void): Promise<void> {
    const { _page: page } = this;
    const { parent } = page;
    const uncover = parent.showLoad(page.jqDom);
    const answers = await this._found;
    uncover();
    if (answers.length === 0) {
      send();
      return;
    }
    const question = markup`${page.whose}
      ${answers.map(answer => markup`<p>${sentenceOf(answer)}<br>${answer.activity_dt_tm}</p>`)}
      <p>Do you want to ${verb} it all the same?</p>`;
    parent.showConfirm(question, true, isWanted => {
      this._found = Promise.resolve([]);
      if (isWanted) send();
      else {
        parent.closePage(page.jqDom);
        parent.mediator.broadcast('RefreshInboxList');
      }
    });
  }

  /** When it can't be told, the user's answer goes out: the page may have been left by then. */
  private async _find(): Promise<ReminderHistoryEntry[]> {
    const { parent, className, _data: data } = this._page;
    const { reminder_id } = data;
    const options = { timeout: 5000 };
    const asker = { parent, className };
    const reply = await tryAsk(asker, '_find', '/reminder/history/get', { reminder_id }, options);
    return answersIn(readHistory(reply?.history), data);
  }
}
