import type { DAXELMobile } from '../app/DAXELMobile';
import { type Entry, entryOf, mayBeDone } from '../app/requests/journal';
import { store, type Verdict } from '../app/requests/store';
import { type ComponentDefaults, copyOf } from '../framework';
import { DMSelectProviderUtility } from '../recipients/DMSelectProviderUtility';
import { type EntityToken, isSameEntity } from '../recipients/EntityToken';
import { type Markup, markup } from '../ui';
import { type CriticalPageData, CriticalResultPage } from './CriticalResultPage';
import './ForwardingPage.css';

/** What has become of the result on its way to one person. */
type ForwardResultEntry = EntityToken & Verdict;

export interface ForwardingData extends CriticalPageData {
  /** Who shall get it, and has not got it yet. */
  participant_list: EntityToken[];
  /** Of everybody to whom it has been sent, the newest. */
  status_results: ForwardResultEntry[];
}

const resource = '/reminder/forward';

export const forwardingData = { participant_list: [], status_results: [], is_sending: false };

/** What the pages share from which a critical result goes to others: it stays open until everybody chosen has it. */
export abstract class ForwardingPage<D extends ForwardingData> extends CriticalResultPage<D> {
  private _awaited: Entry[] = [];

  constructor(className: string, defaults: ComponentDefaults, parent: DAXELMobile, data: Partial<D>) {
    super(className, defaults, parent, data);
    const { participant_list, encntr_id } = this.data;
    const encounterId = () => encntr_id || null;
    const sendTo = new DMSelectProviderUtility(parent, { participant_list }, { encounterId });
    this.registerChild(sendTo, 'select-provider');
    if (participant_list.length > 0) this._setAwaited(true); // another page has told that they have not got it
  }

  /** Who leaves the page reads who has not got it, also of those who are no longer chosen. */
  protected override _destroy(): void {
    const { participant_list, status_results, is_sending } = this._data;
    if (this._awaited.length === 0 || is_sending || this.parent.session.ended) return;
    const isChosen = isAmong(participant_list);
    const dropped = status_results.filter(result => !isDone(result) && !isChosen(result));
    const missing = [...participant_list, ...dropped];
    const without = namesOf(missing.filter(person => !this._mayHaveIt(person)));
    const unsure = namesOf(missing.filter(person => this._mayHaveIt(person)));
    if (missing.length === 0) this._setAwaited(false);
    else
      this._tellMissing(
        markup`${this.whose}
          ${without && markup`<p>This alert has not been forwarded to ${without}.</p>`}
          ${unsure && markup`<p>It is not known whether ${unsure} got this alert.</p>`}`,
        missing,
      );
  }

  /** The page to forward this result, on which these people are chosen. */
  protected abstract _pageFor(participant_list: EntityToken[]): { render(): HTMLElement };

  /** The place of those who shall get it. */
  protected _sendTo(): HTMLElement {
    return document.createElement('select-provider');
  }

  /** Somebody has got it. */
  protected _forwarded?(): void;

  /**
   * From the first request on somebody chosen may wait for it in vain: until all have it, or the user has read who has
   * not. A lock of the app doesn't end that.
   */
  protected _setAwaited(isAwaited: boolean): void {
    const { participant_list, encntr_id } = this._data;
    for (const entry of this._awaited) if (!entry.mayBeDone) entry.strike();
    this._awaited = isAwaited
      ? participant_list.map(person => entryOf(resource, { encntr_id }, this._idOf(person)))
      : [];
    for (const entry of this._awaited) entry.begin();
  }

  /** Those chosen, but who may have it already only when the user says so; null: the user has thought better of it. */
  protected async _whoGetsIt(): Promise<readonly EntityToken[] | null> {
    const chosen = [...this._data.participant_list];
    const unsure = chosen.filter(person => this._mayHaveIt(person));
    if (unsure.length === 0) return chosen;
    const names = namesOf(unsure);
    const question = `It is not known whether ${names} got this alert. Do you want to forward it to ${names} once more?`;
    const again = await new Promise<boolean | null>(resolve =>
      this.parent.showConfirm(question, true, resolve, true),
    );
    return again === false ? chosen.filter(person => !unsure.includes(person)) : again && chosen;
  }

  /** Sends it to all of them at the same time. Those who have not got it stay chosen. */
  protected async _forwardResult(people: readonly EntityToken[]): Promise<void> {
    if (people.length === 0) return;
    this._setAwaited(true);
    const results = await this._cover(Promise.all(people.map(person => this._forwardTo(person))));
    const { participant_list } = this.data;
    const isNew = isAmong(results);
    const isChosen = isAmong(participant_list);
    const former = this._data.status_results.filter(it => !isNew(it) && (isDone(it) || isChosen(it)));
    this.data.status_results = [...former, ...results];
    const hasIt = isAmong(this._data.status_results.filter(isDone));
    const waiting = this._data.participant_list.filter(person => !hasIt(person));
    participant_list.splice(0, participant_list.length, ...waiting);
    this._setAwaited(waiting.length > 0);
    if (results.some(isDone)) this._forwarded?.();
    if (this._isOnScreen) this._showStatusPopup();
    else this._tellLate();
  }

  private async _forwardTo(person: EntityToken): Promise<ForwardResultEntry> {
    const { reminder_id, subscribe_id, event_id } = this._data;
    const request = { reminder_id, forward_prsnl_id: person.parent_entity_id, subscribe_id, event_id };
    const items = [{ id: this._idOf(person), name: person.display_name, encntr_id: this._data.encntr_id }];
    const { outcome, words } =
      (await store(this, '_forwardResult', resource, request, { items })).items[0] ?? unknown;
    return { ...person, outcome, words };
  }

  private _idOf({ parent_entity_id }: EntityToken): string {
    return `${this._data.reminder_id} ${parent_entity_id}`;
  }

  /** Also from an earlier try on another page. */
  private _mayHaveIt(person: EntityToken): boolean {
    return mayBeDone(resource, this._idOf(person));
  }

  private _showStatusPopup(): void {
    const popup = markup`
      <div class="k7r-dm-forward-results">
        <h3>Forward result to:</h3>
        <ul>${this._data.status_results.map(lineOf)}</ul>
        <div class="ui-buttons"><button type="button" class="ui-button ui-primary" data-close>Close</button></div>
      </div>`.toElement();
    const leave = () => this._data.participant_list.length === 0 && this._leave();
    this.parent.showPopup(popup, true, '', null, leave);
  }

  private _tellLate(): void {
    const { participant_list, status_results } = this._data;
    const message = markup`${this.whose}<p>Forward result to:</p><ul class="k7r-dm-forward-results">${status_results.map(lineOf)}</ul>`;
    if (participant_list.length > 0) this._tellMissing(message, participant_list);
    else {
      this.parent.showNotification(message, { type: 'success' });
      this._leave();
    }
  }

  /** The alert may have left the inbox: from here it can still be forwarded. */
  private _tellMissing(message: Markup, missing: readonly EntityToken[]): void {
    const forward = markup`<p><button type="button" class="ui-button" name="forward">Forward</button></p>`;
    const people = copyOf([...missing]);
    const onRead = (tapped?: EventTarget | null) => {
      const isWanted = tapped instanceof Element && tapped.closest('[name="forward"]') !== null;
      if (isWanted) this.parent.openPage(this._pageFor(people).render(), null, true);
    };
    this._tellUntilRead(markup`${message}${forward}`, { onRead });
  }

  protected _tellUntilRead(
    message: Markup,
    { about, onRead }: { about?: string; onRead?: (tapped?: EventTarget | null) => void },
  ): void {
    const onCloseClick = (tapped?: EventTarget | null) => {
      this._setAwaited(false);
      onRead?.(tapped);
    };
    this.parent.showNotification(message, { type: 'error', about, untilRead: true, onCloseClick });
  }
}

const isDone = ({ outcome }: Verdict) => outcome === 'done';

function isAmong(people: readonly EntityToken[]): (person: EntityToken) => boolean {
  return person => people.some(other => isSameEntity(person, other));
}

const unknown: Verdict = { outcome: 'unknown', words: '' };

const signs = {
  done: { icon: 'check', look: 'ui-good', word: 'sent' },
  refused: { icon: 'forbidden', look: 'ui-bad', word: 'not sent' },
  unknown: { icon: 'warning', look: 'ui-warn', word: 'not known' },
};

function lineOf({ display_name, outcome, words }: ForwardResultEntry): Markup {
  const { icon, look, word } = signs[outcome];
  const reason =
    outcome === 'unknown' ? 'No answer has come. It may have been forwarded all the same.' : words;
  return markup`<li>
    <span class="ui-state ${look}"><ui-icon name="${icon}" aria-label="${word}"></ui-icon></span> ${display_name}
    ${outcome !== 'done' && reason && markup`<small class="ui-state ${look}">${reason}</small>`}</li>`;
}

export function namesOf(people: readonly EntityToken[]): string {
  return people.map(({ display_name }) => display_name).join('; ');
}
