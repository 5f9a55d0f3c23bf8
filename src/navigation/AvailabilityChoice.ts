import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { entryOf } from '../app/requests/journal';
import { Latest } from '../app/requests/Latest';
import { isOn } from '../app/requests/reading';
import type { Session } from '../app/session/Session';
import type { UserPrefs } from '../app/session/sessionResources';
import { type Markup, markup } from '../ui';
import { availabilityView, siteRule } from './availability';

type Change = Pick<UserPrefs, 'availability_status' | 'notify_send_cr_when_dnd' | 'notify_receive_silent_cr'>;

let count = 0;

/** In milliseconds: a network that took an answer away is often back soon. */
const retry = 10_000;

/** Those with a failed change: the server may have taken it, and only its answer was lost. */
const doubts = new WeakSet<Session>();

/**
 * Whether the user may be disturbed, and what becomes of critical results meanwhile. What it shows is what the
 * server has; a change that the server has yet to take is shown as being saved.
 */
export class AvailabilityChoice {
  readonly className = 'DMNavPanel';
  readonly element: HTMLElement;
  private readonly _reads = new Latest();
  /** One change after the other, so that the server ends with the last. */
  private _earlier: Promise<unknown> = Promise.resolve();
  private _unsaved = 0;

  constructor(readonly parent: DAXELMobile) {
    const name = `k7r-dm-user-status-${++count}`;
    this.element = markup`
      <section class="k7r-dm-nav-availability">
        <fieldset class="ui-choices">
          <legend class="ui-unseen">Availability</legend>
          <div class="ui-side-by-side">
            <label class="ui-check"><input type="radio" name="${name}" value="AVAILABLE">Available</label>
            <label class="ui-check"><input type="radio" name="${name}" value="DO_NOT_DISTURB">Don't Disturb</label>
          </div>
        </fieldset>
        <p role="status"></p>
        <label class="ui-check">
          <input type="checkbox" name="alerts">Continue to Receive Notification Alerts for Critical Results
        </label>
        <label class="ui-check">
          <input type="checkbox" name="silentCopy">Continue to Receive a Silent Copy of Critical Results to your inbox
        </label>
      </section>`.toElement();
    this.element.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement) this._save(changeOf(target));
    });
    this.show();
    this._readChoiceMadeElsewhere();
  }

  /** In the panel of the other main page, too. */
  private get _isInDoubt(): boolean {
    return doubts.has(this.parent.session);
  }

  /** Shows what is stored, unless a change is on its way. */
  show(): void {
    if (this._unsaved > 0) return;
    if (this._isInDoubt) this._readPreferences();
    this._draw();
  }

  private _draw(): void {
    const { config, userPrefs } = this.parent;
    const view = availabilityView(config, userPrefs);
    for (const box of this.element.querySelectorAll('input')) {
      if (box.type === 'radio') box.checked = (box.value === 'DO_NOT_DISTURB') === view.isDoNotDisturb;
      else {
        const isOnNow = box.name === 'alerts' ? view.alerts : view.silentCopy;
        box.checked = isOnNow ?? false;
        box.closest('label')?.toggleAttribute('hidden', isOnNow === undefined);
      }
    }
    if (this._isInDoubt) this._describe(markup`Not known whether your last change was saved.`, false);
    else
      this._describe(
        markup`${view.isDoNotDisturb && markup`<ui-icon name="muted"></ui-icon>`}<span>${view.description}</span>`,
        view.isDoNotDisturb,
      );
  }

  private _describe(text: Markup, isMuted: boolean): void {
    const line = this.element.querySelector('[role="status"]');
    line?.classList.toggle('k7r-dm-muted', isMuted);
    line?.replaceChildren(text.toFragment());
  }

  private async _save(change: Change): Promise<void> {
    this._reads.cancel();
    this._unsaved++;
    this._describe(markup`Saving…`, false);
    const request = { ...change };
    const action = 'save user preferences';
    const entry = entryOf('/user/prefs/update', request);
    entry.begin(); // a lock may come while it waits for the change before
    const stored = this._earlier.then(() =>
      tryAsk(this, '_save', '/user/prefs/update', request, { isWrite: true, action, entry }),
    );
    this._earlier = stored;
    if (await stored) this._saved(change);
    else this._refused();
  }

  private _saved(change: Change): void {
    const { userPrefs, mediator } = this.parent;
    this._unsaved--;
    Object.assign(userPrefs, change);
    this.show();
    if (!change.availability_status) return;
    this._readChoiceMadeElsewhere();
    mediator.broadcast('AvailabilityStatusChanged', [change.availability_status]);
  }

  private _refused(): void {
    this._unsaved--;
    doubts.add(this.parent.session);
    this._readPreferences();
  }

  /** In Do Not Disturb the user may have decided about critical results elsewhere. */
  private _readChoiceMadeElsewhere(): void {
    const { config, userPrefs } = this.parent;
    if (userPrefs.availability_status !== 'DO_NOT_DISTURB') return;
    if (isOn(config.const_enable_critical_results) && !siteRule(config)) this._readPreferences();
  }

  private async _readPreferences(): Promise<void> {
    if (this._unsaved > 0) return; // the answer would be older than the change
    const isLatest = this._reads.start();
    // In doubt the user has just been told of the failed change.
    const action = this._isInDoubt ? undefined : 'retrieve user preferences';
    const stored = await tryAsk(this, '_readPreferences', '/user/prefs/get', {}, { action, isLatest });
    if (!isLatest()) return;
    if (!stored) {
      this._draw();
      if (this._isInDoubt) this.parent.session.after(retry, () => this.show());
      return;
    }
    const { mediator, userPrefs } = this.parent;
    const { availability_status, notify_send_cr_when_dnd, notify_receive_silent_cr } = stored;
    doubts.delete(this.parent.session);
    const isOther = availability_status !== userPrefs.availability_status;
    Object.assign(userPrefs, { availability_status, notify_send_cr_when_dnd, notify_receive_silent_cr });
    this.show();
    if (isOther) mediator.broadcast('AvailabilityStatusChanged', [availability_status ?? 'AVAILABLE']);
  }
}

function changeOf({ name, value, checked }: HTMLInputElement): Change {
  if (name === 'alerts') return { notify_send_cr_when_dnd: checked ? 1 : 0 };
  if (name === 'silentCopy') return { notify_receive_silent_cr: checked ? 1 : 0 };
  return { availability_status: value === 'DO_NOT_DISTURB' ? 'DO_NOT_DISTURB' : 'AVAILABLE' };
}
